/** Fills the client's list of asset hashes, `asset-manifest.txt`, from the files in `assets/` at every build. */
import { createHash } from "node:crypto";
import { readdir, readFile } from "node:fs/promises";
import { dirname, join, relative, sep } from "node:path";
import { fileURLToPath } from "node:url";
import type { Plugin } from "vite";

const ASSETS = fileURLToPath(new URL("../assets", import.meta.url));

export function assetManifest(): Plugin {
  return {
    name: "asset-manifest",
    enforce: "pre",
    apply: "build",
    async load(id) {
      if (!id.endsWith("/asset-manifest.txt?raw")) return null;
      return `export default ${JSON.stringify(await manifestOf(ASSETS))}`;
    },
  };
}

export async function manifestOf(root: string): Promise<string> {
  const found = await readdir(root, { recursive: true, withFileTypes: true }).catch(() => []);
  const files = found.filter((entry) => entry.isFile()).map((entry) => join(entry.parentPath, entry.name));
  const lines: string[] = [];
  let folder = "";
  for (const file of files.sort(byFolder)) {
    const path = `/${relative(root, file).split(sep).join("/")}`;
    const parent = dirname(path);
    if (parent !== folder) lines.push(parent);
    folder = parent;
    lines.push(`${path.slice(parent.length).replace(/^\//, "")}\t${await contentHash(file)}`);
  }
  return lines.join("\n");
}

/** Files of one folder stay together, whatever its sub-folders are called. */
function byFolder(a: string, b: string): number {
  return dirname(a) === dirname(b) ? compare(a, b) : compare(dirname(a), dirname(b));
}

function compare(a: string, b: string): number {
  return a < b ? -1 : Number(a > b);
}

async function contentHash(file: string): Promise<string> {
  return createHash("sha256")
    .update(await readFile(file))
    .digest("base64url")
    .slice(0, 8);
}
