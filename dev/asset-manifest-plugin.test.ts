import { mkdir, mkdtemp, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { filesBelow, manifestOf } from "./asset-manifest-plugin";

test("lists every file under its address, with a hash of its content, also behind links", async () => {
  const root = await mkdtemp(join(tmpdir(), "assets-"));
  const elsewhere = await mkdtemp(join(tmpdir(), "small-"));
  await mkdir(join(root, "icons"));
  await symlink(elsewhere, join(root, "icons", "small"));
  await symlink("nowhere", join(root, "icons", "lost.webp"));
  await writeFile(join(root, "icons", "kılıç.webp"), "sword");
  await writeFile(join(elsewhere, "copy.webp"), "sword");
  await writeFile(join(root, "icons", "zar.webp"), "dice");
  const manifest = manifestOf(await filesBelow(root));
  for (const folder of [root, elsewhere]) await rm(folder, { recursive: true });
  const [, hash] = /kılıç\.webp\t([\w-]{8})$/m.exec(manifest) ?? [];
  expect(manifest.replaceAll(`\t${hash}`, " sword")).toMatch(
    /^\/icons\nkılıç\.webp sword\nzar\.webp\t[\w-]{8}\n\/icons\/small\ncopy\.webp sword$/,
  );
});
