/**
 * Materials of things that keep their looks. In each frame, the engine checks every material for changes, but a frozen
 * one only once: later textures, lights and qualities would never show on it. Here the frozen materials are checked
 * again whenever something has changed, so that callers don't have to think of it.
 * @engine Textures that come late never show, and a change of quality leaves ghosts, when this no longer fits.
 */
import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import type { Scene } from "@babylonjs/core/scene";
import { solidMaterials } from "./attach-plugins";

/** Names of meshes whose materials can be frozen. Fires, gates and seals can't: their colours change all the time. */
const LASTING =
  /^(ground(_|Patches|Fields|Slope|Roads|Town|Arena|Boss|Wear)|grass_|real_|town_|kit_|props$|gatepost|arenaPlatform)/;

interface Frozen {
  readonly material: Material;
  /** The engine's change counter of the material, at the last check. */
  changes: number;
}

/** For each scene: its frozen materials, and a function that lets the engine check the changed ones again. */
const frozenIn = new WeakMap<Scene, { frozen: Frozen[]; refresh(): void }>();

/** Freezes the materials of the land that are there by now. */
export function freezeLand(scene: Scene): void {
  const materials = solidMaterials(scene, (name) => LASTING.test(name));
  withoutInstances(scene, () => {
    for (const material of materials) freezeMaterial(material);
  });
}

/**
 * Use it to change many materials at once: for each, the engine goes through all meshes of the scene. Most of these are
 * instances, which have no shaders of their own and can be left out.
 */
export function withoutInstances(scene: Scene, change: () => void): void {
  const { meshes } = scene;
  scene.meshes = meshes.filter((mesh) => !mesh.isAnInstance);
  try {
    change();
  } finally {
    scene.meshes = meshes;
  }
}

/**
 * Ends `blockMaterialDirtyMechanism`. The engine would go through all meshes for each material to say that anything may
 * have changed; here each mesh is told once.
 */
export function unblockMaterials(scene: Scene): void {
  const { meshes } = scene;
  scene.meshes = [];
  scene.blockMaterialDirtyMechanism = false;
  scene.meshes = meshes;
  for (const mesh of meshes) {
    if (mesh.isAnInstance) continue;
    for (const part of mesh.subMeshes ?? []) (part.materialDefines as MaterialDefines | null)?.markAllAsDirty();
  }
}

/** Only for a material that lives as long as its scene. */
export function freezeMaterial(material: Material): void {
  if (material.isFrozen) return;
  if (material.needDepthPrePass) keepShaderInDepthPass(material);
  material.freeze();
  const scene = material.getScene();
  const { frozen } = frozenIn.get(scene) ?? watchFrozen(scene);
  frozen.push({ material, changes: material._drawCacheVersion });
}

/**
 * For transparent bodies with a depth pre-pass. The engine gives that pass a shader of its own, without colours: it
 * would switch between the two in every frame, and a frozen material, checked only once, could keep the wrong one.
 */
export function keepShaderInDepthPass(material: Material): void {
  const engine = material.getScene().getEngine();
  const isReady = material.isReadyForSubMesh.bind(material);
  material.isReadyForSubMesh = (mesh, part, instanced) => {
    const writesColor = engine.getColorWrite();
    engine.setColorWrite(true);
    const ready = isReady(mesh, part, instanced);
    engine.setColorWrite(writesColor);
    return ready;
  };
}

/** Checks the frozen materials now: after many changes, this would make the next frame too long. */
export function refreshFrozenMaterials(scene: Scene): void {
  frozenIn.get(scene)?.refresh();
}

function watchFrozen(scene: Scene): { frozen: Frozen[] } {
  const frozen: Frozen[] = [];
  let lampsChanged = false; // the engine's change counters ignore lamps
  const onLamps = () => {
    lampsChanged = true;
  };
  scene.onNewLightAddedObservable.add(onLamps);
  scene.onLightRemovedObservable.add(onLamps);
  const hasChanged = ({ material, changes }: Frozen) => lampsChanged || material._drawCacheVersion !== changes;
  const refresh = () => {
    withoutInstances(scene, () => {
      for (const one of frozen) {
        if (!hasChanged(one)) continue;
        one.material.markDirty(true);
        one.changes = one.material._drawCacheVersion;
      }
    });
    lampsChanged = false;
  };
  scene.onBeforeRenderObservable.add(() => {
    for (let i = 0; i < frozen.length; i++) if (hasChanged(frozen[i]!)) return refresh();
  });
  const watched = { frozen, refresh };
  frozenIn.set(scene, watched);
  return watched;
}
