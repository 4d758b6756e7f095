/**
 * Caches whether shaders are ready. Shadows and glowing outlines ask the engine in every frame, for each part that they draw, whether its shader is
 * ready. Each time it writes down what that shader has to know, twenty lines of text: in a crowd that was half of all
 * the memory that a frame took. Here a yes holds for a while.
 */
import type { DrawWrapper } from "@babylonjs/core/Materials/drawWrapper";
import type { Material } from "@babylonjs/core/Materials/material";
import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";

type IsReady<K> = (part: SubMesh, instanced: boolean, kind: K) => boolean;

interface Answer<K> {
  material: Material;
  instanced: boolean;
  kind: K;
  draws: number;
}

/** Draws for which it holds, at the least: what else changes a shader, as the quality of shadows, shows after them. */
const HOLDS_FOR = 60;

export function cacheReadiness<K>(isReady: IsReady<K>): IsReady<K> {
  const answers = new WeakMap<DrawWrapper, Answer<K>>();
  return function isStillReady(part, instanced, kind) {
    const material = part.getMaterial();
    const known = part._getDrawWrapper();
    const answer = known && answers.get(known);
    if (
      answer &&
      answer.draws > 0 &&
      answer.material === material &&
      answer.instanced === instanced &&
      answer.kind === kind &&
      known.effect?.isReady()
    ) {
      answer.draws--;
      return true;
    }
    if (!isReady(part, instanced, kind)) return false;
    const drawn = part._getDrawWrapper();
    if (material && drawn && isSolid(material, part)) {
      const draws = Math.ceil(HOLDS_FOR * (1 + Math.random())); // a crowd that came at once is not asked about at once
      answers.set(drawn, { material, instanced, kind, draws });
    }
    return true;
  };
}

/** Of leaves and the like the engine notes the picture while it answers. */
function isSolid(material: Material, part: SubMesh): boolean {
  const mesh = part.getMesh();
  return !material.needAlphaTestingForMesh(mesh) && !material.needAlphaBlendingForMesh(mesh);
}
