/**
 * Tells the built page and the Android app which files belong to it: fills the client's list of asset hashes,
 * `asset-manifest.txt`, and writes the lists that the app reads beside the page.
 */
import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import type { Plugin } from "vite";
import { filesIn, filledAssetFolder } from "./asset-folder.ts";
import { type DeployedFile, writeDeployManifest } from "./shell/deploy-manifest.ts";

export function assetManifest(): Plugin {
  let folder = "";
  let assets: DeployedFile[] = [];
  return {
    name: "asset-manifest",
    enforce: "pre",
    apply: "build",
    buildStart() {
      folder = filledAssetFolder();
    },
    async load(id) {
      if (!id.endsWith("/asset-manifest.txt?raw")) return null;
      assets = await filesBelow(folder);
      return `export default ${JSON.stringify(manifestOf(assets))}`;
    },
    async writeBundle({ dir }) {
      if (dir) await writeDeployManifest(dir, await filesBelow(dir), assets);
    },
  };
}

export function manifestOf(files: readonly DeployedFile[]): string {
  const lines: string[] = [];
  let folder = "";
  for (const { path, digest } of files.toSorted((a, b) => byFolder(a.path, b.path))) {
    const parent = dirname(`/${path}`);
    if (parent !== folder) lines.push(parent);
    folder = parent;
    lines.push(`${basename(path)}\t${digest.toString("base64url").slice(0, 8)}`);
  }
  return lines.join("\n");
}

/** Includes the files of all sub-folders. */
export async function filesBelow(root: string): Promise<DeployedFile[]> {
  const described: DeployedFile[] = [];
  for (const path of filesIn(root)) {
    const content = await readFile(join(root, path));
    described.push({ path, bytes: content.length, digest: createHash("sha256").update(content).digest() });
  }
  return described;
}

/** Lists the files of one folder together, before or after those of its sub-folders. */
function byFolder(a: string, b: string): number {
  return dirname(a) === dirname(b) ? compare(a, b) : compare(dirname(a), dirname(b));
}

function compare(a: string, b: string): number {
  return a < b ? -1 : Number(a > b);
}
