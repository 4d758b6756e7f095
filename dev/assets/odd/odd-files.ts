/** A folder of asset files as they could come from elsewhere: the project's own, some of them written in other ways. */

import { copyFileSync, cpSync, existsSync, rmSync, truncateSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { NodeIO } from "@gltf-transform/core";
import { ALL_EXTENSIONS } from "@gltf-transform/extensions";
import { MeshoptEncoder } from "meshoptimizer";
import {
  asBands,
  compressed,
  type Form,
  inCentimetres,
  withColours,
  withEdges,
  withOldColours,
  withoutIndices,
  withoutNormals,
  withoutSurface,
  withPlacedTextures,
  withSharedVertices,
  withTwoSkins,
} from "./odd-forms";

/** Models below `assets/` that are written in another way and look as before, also in their low-quality files. */
const ODD_MODELS: Readonly<Record<string, Form>> = {
  "creatures/hound.glb": withoutIndices,
  "polyhaven/tree_oak.glb": withoutIndices,
  "lp-weapon-pack/sword_1.glb": withoutIndices,
  "meshy-warrior/warrior_lvl1.glb": withoutNormals,
  "polyhaven/crate_a.glb": withoutNormals,
  "meshy-assassin/assassin_lvl1.glb": withSharedVertices,
  "meshy-mage/mage_lvl1.glb": withPlacedTextures,
  "polyhaven/tree_fir_a.glb": withPlacedTextures,
  "creatures/lizard.glb": asBands,
  "polyhaven/crate_b.glb": asBands,
  "creatures/scorpion.glb": withColours,
  "polyhaven/lantern.glb": withEdges,
  "trevo-fantasy-weapons/knights_longsword.glb": withEdges,
  "mixamo-monsters/goblin.glb": inCentimetres,
  "creatures/snake.glb": inCentimetres,
  "polyhaven/barrel.glb": inCentimetres,
  "meshy-npc/npc_merchant.glb": withTwoSkins,
  "meshy-warrior/warrior_lvl10a.glb": withTwoSkins,
  "torvex-adventurers-extra/weapons/shield_round.gltf": () => {}, // with its data in separate files
  "torvex-halloween-bits/lantern_standing.gltf": () => {},
};

const LOST = [
  "assets/polyhaven/bucket_low.glb",
  "assets/polyhaven/bucket.glb",
  "assets/ostravine-nature/CommonTree_1.glb",
  "sfx/zevra-fx/coins_1.ogg",
];
const SPOILT: Readonly<Record<string, Form>> = {
  "assets/creatures/spider.glb": compressed,
  "assets/creatures/spider_low.glb": compressed,
  "assets/pets/baykus.glb": withoutSurface,
  "assets/polyhaven/axe.glb": withOldColours,
};
const CUT_OFF = [
  "assets/polyhaven/table.glb",
  "assets/polyhaven/table_low.glb",
  "assets/polyhaven-ground/snow_02_Color.jpg",
  "music/zevra/town.ogg",
];
/** Replaced by Git LFS pointers, as when a repository was cloned without its large files. */
const POINTERS = ["assets/polyhaven-ground/leafy_grass_NormalGL.jpg", "icons/armor_l1.webp"];
/** These two swap their names: the game reads a file by its ending. */
const RENAMED = [
  "assets/torvex-skeletons-extra/weapons/Skeleton_Shield_Large_B.gltf",
  "assets/rings/ring_01.glb",
] as const;
/** One of this model's pictures is a Git LFS pointer. */
const HALF_LIT = "assets/torvex-halloween-bits/lantern_standing.gltf";
const POINTER =
  "version https://git-lfs.github.com/spec/v1\noid sha256:4665a5ea423c2713d436b5ee50593a9640e0018c1550b5a0\n";

/** What can't be shown, whatever the game does. */
export const FAULTY = [...LOST, ...Object.keys(SPOILT), ...CUT_OFF, ...POINTERS, ...RENAMED, HALF_LIT];

export async function makeOddFiles(from: string, to: string): Promise<void> {
  cpSync(from, to, { recursive: true });
  await MeshoptEncoder.ready;
  const io = new NodeIO()
    .registerExtensions(ALL_EXTENSIONS)
    .registerDependencies({ "meshopt.encoder": MeshoptEncoder });
  const rewrite = async (path: string, form: Form) => {
    const model = await io.read(join(from, path));
    await form(model);
    await io.write(join(to, path), model);
  };
  for (const [name, form] of Object.entries(ODD_MODELS)) {
    const path = `assets/${name}`;
    await rewrite(path, form);
    const coarse = path.replace(".glb", "_low.glb");
    if (coarse !== path && existsSync(join(from, coarse))) await rewrite(coarse, form);
  }
  for (const [path, form] of Object.entries(SPOILT)) await rewrite(path, form);
  for (const [path, other] of [RENAMED, RENAMED.toReversed()]) copyFileSync(join(from, other!), join(to, path!));
  for (const path of LOST) rmSync(join(to, path));
  for (const path of CUT_OFF) truncateSync(join(to, path), 3000);
  for (const path of [...POINTERS, join(dirname(HALF_LIT), "emissive_1.webp")]) writeFileSync(join(to, path), POINTER);
}
