/**
 * Caches whether shaders are ready. Shadow maps and glowing outlines ask this in every frame for each submesh, on ultra
 * for each tree in every cascade, and each time the engine builds the shader's defines, twenty lines of text. Here the
 * answer "ready" holds for a while.
 * @engine A slower `npm run bench crowd` when this no longer fits.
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

/** "Ready" holds for at least this many draws. Changes to a shader, such as of shadow quality, show only after them. */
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
      const draws = Math.ceil(HOLDS_FOR * (1 + Math.random())); // spreads a crowd that came at once over several frames
      answers.set(drawn, { material, instanced, kind, draws });
    }
    return true;
  };
}

/** For leaves and the like the engine also stores the alpha texture in this call, so it cannot be skipped. */
function isSolid(material: Material, part: SubMesh): boolean {
  const mesh = part.getMesh();
  return !material.needAlphaTestingForMesh(mesh) && !material.needAlphaBlendingForMesh(mesh);
}
