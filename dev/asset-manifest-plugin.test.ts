import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { filesBelow, manifestOf } from "./asset-manifest-plugin";

test("lists every file under its address, with a hash of its content", async () => {
  const root = await mkdtemp(join(tmpdir(), "assets-"));
  await mkdir(join(root, "icons", "small"), { recursive: true });
  await writeFile(join(root, "icons", "kılıç.webp"), "sword");
  await writeFile(join(root, "icons", "small", "copy.webp"), "sword");
  await writeFile(join(root, "icons", "zar.webp"), "dice");
  const manifest = manifestOf(await filesBelow(root));
  await rm(root, { recursive: true });
  const [, hash] = /kılıç\.webp\t([\w-]{8})$/m.exec(manifest) ?? [];
  expect(manifest.replaceAll(`\t${hash}`, " sword")).toMatch(
    /^\/icons\nkılıç\.webp sword\nzar\.webp\t[\w-]{8}\n\/icons\/small\ncopy\.webp sword$/,
  );
});
