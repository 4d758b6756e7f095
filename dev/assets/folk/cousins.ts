/**
 * Names that the catalogue knows and no map uses. Each gets the plain body of somebody who is used, in a dye of its own:
 * recognisable when it does turn up, and a tenth of the work and size.
 */

import { BODIES } from "../bodies/catalogue";
import { SERVANT_CLIPS } from "../clips/monsters";
import { recorded } from "../clips/recorded";
import { addClips } from "../kit/file/animated";
import { nodesByName } from "../kit/file/clip-file";
import { glbFile } from "../kit/file/output";
import { openModel } from "../software-renderer/model-surface";
import { POPULATION } from "./catalogue";

/**
 * Ties spare model names to an existing body and a tint, and turns such a body into a finished
 * GLB. The table is filled while the module loads, through two helpers that write the job name and
 * source path of a person or a beast. cousinFile then takes one entry with the bytes of its body,
 * tints every material and, for people only, swaps the clips for a shared set fitted to the size
 * of the file.
 */
interface Cousin {
  /** Job that makes the body it is taken from. */
  of: `${"body" | "folk" | "beast"} ${string}`;
  /** The file of that body. */
  from: string;
  /**
   * Multiplies the base colour, so [1, 1, 1] leaves the body as it is and lower numbers darken it.
   */
  dye: readonly [red: number, green: number, blue: number];
}

/**
 * BODIES wins over POPULATION for both job and path. An inhabitant marked single has no low file,
 * so its path stays; the others go from x.glb to x_low.glb. A key in neither table throws while
 * COUSINS is being built, since the ! checks nothing at run time.
 */
const person = (key: string, dye: Cousin["dye"] = [1, 1, 1]): Cousin => ({
  of: BODIES[key] ? `body ${key}` : `folk ${key}`,
  from: (BODIES[key] ?? POPULATION[key])!.path.replace(".glb", POPULATION[key]?.single ? ".glb" : "_low.glb"),
  dye,
});
/**
 * "snake" gives the job "beast cSnake" and the file creatures/snake_low.glb.
 */
const beast = (name: string, dye: Cousin["dye"]): Cousin => ({
  of: `beast c${name[0]!.toUpperCase()}${name.slice(1)}`,
  from: `creatures/${name}_low.glb`,
  dye,
});

export const COUSINS: Readonly<Record<string, Cousin>> = {
  "torvex-adventurers/Knight.glb": person("mwLvl50"),
  "torvex-adventurers/Barbarian.glb": person("mwLvl20"),
  "torvex-adventurers/Rogue_Hooded.glb": person("maLvl30"),
  "torvex-adventurers-extra/characters/Rogue.glb": person("maLvl20"),
  "torvex-skeletons/Skeleton_Warrior.glb": person("mxSkeletonzombie"),
  "torvex-skeletons/Skeleton_Rogue.glb": person("mxSkeletonzombie", [0.86, 0.74, 0.62]),
  "torvex-skeletons-extra/characters/Skeleton_Mage.glb": person("mxVampire", [0.8, 0.84, 1]),
  "ostravine-monsters/Skeleton.glb": person("mxSkeletonzombie", [1, 0.95, 0.84]),
  "ostravine-monsters/Ghost.glb": person("mxNightshade", [0.8, 0.96, 1]),
  "ostravine-monsters/Ghost_Skull.glb": person("mxNightshade", [1, 0.84, 0.78]),
  "ostravine-monsters/Goblin.glb": person("mxGoblin", [0.72, 0.92, 0.56]),
  "ostravine-monsters/Orc_A.glb": person("mxWarrok", [0.74, 0.9, 0.6]),
  "ostravine-monsters/Yeti_A.glb": person("mxMutant"),
  "ostravine-monsters/Yeti_B.glb": person("mxMutant", [0.78, 0.86, 1]),
  "ostravine-monsters/Yeti_C.glb": person("mxMutant", [0.8, 0.66, 0.54]),
  "ostravine-monsters/Goleling.glb": person("mxPumpkinhulk", [0.9, 1, 0.86]),
  "ostravine-monsters/Goleling_Evolved.glb": person("mxPumpkinhulk", [1, 0.78, 0.62]),
  "ostravine-monsters/Demon_A.glb": person("mxDemon"),
  "ostravine-monsters/Demon_B.glb": person("mxCh30", [1, 0.8, 0.7]),
  "ostravine-monsters/Demon_C.glb": person("mxDemon", [0.72, 0.62, 0.9]),
  "ostravine-monsters/Blue_Demon.glb": person("mxCh50", [0.6, 0.8, 1]),
  "ostravine-monsters/Alien.glb": person("mxMaw", [0.7, 1, 0.8]),
  "ostravine-monsters/Crab.glb": beast("scorpion", [1, 0.7, 0.56]),
  "ostravine-monsters/Snake.glb": beast("snake", [0.8, 1, 0.66]),
  "ostravine-monsters/Spider.glb": beast("spider", [0.8, 0.74, 0.94]),
  "ostravine-monsters/Husky.glb": beast("hound", [1, 1, 1]),
  "ostravine-monsters/Wolf_B.glb": beast("hound", [0.6, 0.58, 0.64]),
  "ostravine-monsters/Dragon_Evolved.glb": beast("dragon", [1, 0.66, 0.56]),
  "procedural/scorpion.glb": beast("scorpion", [0.94, 0.82, 0.58]),
};

export async function cousinFile({ of, dye }: Cousin, body: Uint8Array): Promise<Uint8Array> {
  const model = await openModel(body);
  for (const material of model.getRoot().listMaterials()) material.setBaseColorFactor([...dye, 1]);
  const [kind, key = ""] = of.split(" ");
  if (kind !== "beast") {
    for (const clip of model.getRoot().listAnimations()) {
      // Disposing a clip leaves its key times and values in the document, so they go first, while
      // the samplers can still be listed. Tracks may share them; what one track has disposed of is
      // null for the next, hence the optional call.
      for (const track of clip.listSamplers())
        for (const part of [track.getInput(), track.getOutput()]) part?.dispose();
      clip.dispose();
    }
    const { skeleton } = (BODIES[key] ?? POPULATION[key])!.make();
    // Pelvis height in the file over that in the bare skeleton: 1.2 against 1.0 gives 1.2, the
    // scale for the new clips. The file must have a node named pelvis.
    const size = nodesByName(model).get("pelvis")!.getTranslation()[1] / skeleton.offset("pelvis")[1];
    addClips(model, recorded(SERVANT_CLIPS)(skeleton), size);
  }
  return glbFile(model);
}
