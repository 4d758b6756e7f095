/** A deployed page in memory, for tests of the app's updates and downloads. */

import { createHash } from "node:crypto";
import type { BuildDescriptor, DeployManifest } from "#shared/protocol/shell-bridge";

export class FakeSite {
  readonly build: BuildDescriptor = { v: 1, buildId: "abcdef0123456789", minShell: 1, apkUrl: "", codeBytes: 0 };
  /** Any other status than 200 answers every request, without the file. */
  status = 200;
  readonly asked: string[] = [];
  private readonly contents: Map<string, string>;
  readonly manifest: DeployManifest;

  constructor(files: Record<string, string>, code: string[]) {
    this.contents = new Map(Object.entries(files));
    this.manifest = { ...this.build, code, files: {} };
    for (const [path, content] of this.contents) {
      const hash = createHash("sha256").update(content).digest("hex").slice(0, 16);
      this.manifest.files[path] = [content.length, hash];
    }
  }

  /** Changes the file's content but not its entry in the manifest, as after a broken deployment. */
  spoil(path: string): void {
    this.contents.set(path, "?");
  }

  readonly fetch = async (address: string | URL): Promise<Response> => {
    const path = new URL(address).pathname.slice(1);
    this.asked.push(path);
    const { buildId, minShell } = this.build;
    if (path === "app-build.json") return this.answer(JSON.stringify(this.build));
    if (path === "app-manifest.json") return this.answer(JSON.stringify({ ...this.manifest, buildId, minShell }));
    return this.answer(this.contents.get(path));
  };

  private answer(body: string | undefined): Response {
    return body === undefined ? new Response("", { status: 404 }) : new Response(body, { status: this.status });
  }
}
