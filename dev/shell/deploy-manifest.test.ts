import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { parseBuildDescriptor } from "#boot/shell/build-descriptor";
import { filesBelow } from "../asset-manifest-plugin";
import { writeDeployManifest } from "./deploy-manifest";

test("a build has the same name until one of its files changes", async () => {
  const page = await mkdtemp(join(tmpdir(), "page-"));
  const tree = { path: "assets/tree.glb", bytes: 4, digest: Buffer.alloc(32, 0xab) };
  const deploy = async () => {
    await writeDeployManifest(page, await filesBelow(page), [tree]);
    return parseBuildDescriptor(await readFile(join(page, "app-build.json"), "utf8"))!;
  };
  await writeFile(join(page, "index.html"), "<page>");
  const first = await deploy();
  expect(first.codeBytes).toBe(6);
  expect((await deploy()).buildId).toBe(first.buildId);
  const { code, files } = JSON.parse(await readFile(join(page, "app-manifest.json"), "utf8"));
  expect(code).toEqual(["index.html"]);
  expect(files[tree.path]).toEqual([4, "abababababababab"]);
  const versions = await readFile(join(page, "asset-versions.json"));
  expect(JSON.parse(versions.toString())).toEqual({ [tree.path]: "abababababababab" });
  expect(files["asset-versions.json"]).toEqual([versions.length, expect.stringMatching(/^[0-9a-f]{16}$/)]);

  tree.digest = Buffer.alloc(32);
  expect((await deploy()).buildId).not.toBe(first.buildId);
  await rm(page, { recursive: true });
});
