/**
 * Writes what the app reads of a deployed page: `app-build.json`, which build there is, and `app-manifest.json`, its
 * files with size and hash.
 */

import { createHash } from "node:crypto";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { BuildDescriptor, DeployManifest } from "#shared/protocol/shell-bridge";

const FORMAT = 1;
const OLDEST_SHELL = 1;
const PACKAGE_ADDRESS = "/indir/ZevraOnline.apk";
const OWN_FILES: ReadonlySet<string> = new Set(["app-build.json", "app-manifest.json"]);

export interface DeployedFile {
  /** From the site's root, without a "/" in front. */
  path: string;
  bytes: number;
  digest: Buffer;
}

/** `page`: folder of the built page. The assets lie at the site's root, in their folders. */
export async function writeDeployManifest(
  page: string,
  pageFiles: readonly DeployedFile[],
  assets: readonly DeployedFile[],
): Promise<void> {
  const code = pageFiles.filter(({ path }) => !OWN_FILES.has(path));
  const files: DeployManifest["files"] = {};
  for (const { path, bytes, digest } of [...code, ...assets.filter(({ path }) => path.includes("/"))]) {
    files[path] = [bytes, digest.toString("hex").slice(0, 16)];
  }
  const fingerprint = createHash("sha256").update(JSON.stringify(files)).digest("hex");
  const build = { v: FORMAT, buildId: fingerprint.slice(0, 16), minShell: OLDEST_SHELL, apkUrl: PACKAGE_ADDRESS };
  const descriptor: BuildDescriptor = { ...build, codeBytes: code.reduce((sum, { bytes }) => sum + bytes, 0) };
  const manifest: DeployManifest = { ...build, code: code.map(({ path }) => path), files };
  await writeFile(join(page, "app-build.json"), JSON.stringify(descriptor));
  await writeFile(join(page, "app-manifest.json"), JSON.stringify(manifest));
}
