import type { Scene } from "@babylonjs/core/scene";
import { solidMaterials } from "./attach-plugins";

/** Ground, plants, what is built, and the crowd: fires, gates and seals change their colours all the time. */
const LASTING = /^(crowd_|ground_|groundPatches|cover_|grass_|real_|town_|kit_|props$|gatepost|arenaPlatform)/;

/**
 * Freezes the materials of the land: else the engine would check each against its shader in every frame.
 * Call it again after everything that changes the shaders, as another quality or a new lamp does.
 */
export function freezeLand(scene: Scene): void {
  for (const material of solidMaterials(scene, (name) => LASTING.test(name))) material.freeze();
}
