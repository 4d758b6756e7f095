/**
 * Writes the files by which the app learns of a deployed page: `app-build.json` names the newest build,
 * `app-manifest.json` lists all its files with size and hash, and `asset-versions.json` the hashes of the assets alone.
 */

import { createHash } from "node:crypto";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { BuildDescriptor, DeployManifest } from "#shared/protocol/shell-bridge";

const FORMAT = 1;
const OLDEST_SHELL = 1;
const PACKAGE_ADDRESS = "/indir/ZevraOnline.apk";
const ASSET_VERSIONS = "asset-versions.json";
const OWN_FILES: ReadonlySet<string> = new Set(["app-build.json", "app-manifest.json", ASSET_VERSIONS]);

export interface DeployedFile {
  /** Relative to the site's root, without a leading "/". */
  path: string;
  bytes: number;
  digest: Buffer;
}

/** `page`: folder of the built page. The assets keep their folders, at the site's root. */
export async function writeDeployManifest(
  page: string,
  pageFiles: readonly DeployedFile[],
  assets: readonly DeployedFile[],
): Promise<void> {
  const code = pageFiles.filter(({ path }) => !OWN_FILES.has(path));
  const inFolders = assets.filter(({ path }) => path.includes("/"));
  const versions = JSON.stringify(Object.fromEntries(inFolders.map((file) => [file.path, shortHash(file.digest)])));
  const list = { path: ASSET_VERSIONS, bytes: Buffer.byteLength(versions), digest: sha256(versions) };
  const files: DeployManifest["files"] = {};
  for (const { path, bytes, digest } of [...code, ...inFolders, list]) files[path] = [bytes, shortHash(digest)];
  const buildId = shortHash(sha256(JSON.stringify(files)));
  const build = { v: FORMAT, buildId, minShell: OLDEST_SHELL, apkUrl: PACKAGE_ADDRESS };
  const descriptor: BuildDescriptor = { ...build, codeBytes: code.reduce((sum, { bytes }) => sum + bytes, 0) };
  const manifest: DeployManifest = { ...build, code: code.map(({ path }) => path), files };
  await writeFile(join(page, ASSET_VERSIONS), versions);
  await writeFile(join(page, "app-build.json"), JSON.stringify(descriptor));
  await writeFile(join(page, "app-manifest.json"), JSON.stringify(manifest));
}

function sha256(text: string): Buffer {
  return createHash("sha256").update(text).digest();
}

function shortHash(digest: Buffer): string {
  return digest.toString("hex").slice(0, 16);
}
