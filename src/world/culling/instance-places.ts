/**
 * Plants and stones stand still. Where those in view stand, the engine would send to the graphics card anew in every frame,
 * and for each pass of it.
 */
import { Buffer } from "@babylonjs/core/Buffers/buffer";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";

/** Numbers of a place: a matrix. */
const PLACE_SIZE = 16;

/** The engine keeps this for itself. */
interface Instanced {
  readonly _instanceDataStorage: { readonly dataStorageRenderPass?: { readonly instancesBuffer: Buffer | null } };
}

/** `mesh`: whose instances are drawn. It has a buffer from its first frame on, and another one when more come into view. */
export function sendOnChange(mesh: Mesh): void {
  const buffer = (mesh as unknown as Instanced)._instanceDataStorage.dataStorageRenderPass?.instancesBuffer;
  if (!buffer || Object.hasOwn(buffer, "updateDirectly")) return;
  const sent: number[] = [];
  buffer.updateDirectly = (places, offset, count = 0, useBytes) => {
    let hasChanged = false;
    for (let i = 0; i < count * PLACE_SIZE; i++) {
      const number = (places as Float32Array)[i]!;
      if (sent[i] === number) continue;
      sent[i] = number;
      hasChanged = true;
    }
    if (hasChanged) Buffer.prototype.updateDirectly.call(buffer, places, offset, count, useBytes);
  };
}
