/** Marks that heavy blows leave on the ground for a moment. */
import type { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { groundHeight } from "#world/ground/ground-height";

export type DecalKind = "circle" | "scorch" | "crack";

const DECALS = 8;
/** Seconds. */
const LIFE = 1.5;
const FADE = 0.9;

interface FxDecal {
  mesh: Mesh;
  age: number;
}

export class GroundDecals {
  private readonly decals: FxDecal[];

  /** `quad`: upright, a metre wide. */
  constructor(
    quad: (name: string) => Mesh,
    private readonly materials: Readonly<Record<DecalKind, StandardMaterial>>,
  ) {
    this.decals = Array.from({ length: DECALS }, (_, index) => {
      const mesh = quad(`fx_decal_${index}`);
      mesh.rotation.x = Math.PI / 2;
      mesh.setEnabled(false);
      return { mesh, age: LIFE };
    });
  }

  show(kind: DecalKind, x: number, z: number, size: number): void {
    let taken = this.decals[0]!;
    for (const decal of this.decals) {
      if (taken.age >= LIFE) break;
      if (decal.age > taken.age) taken = decal;
    }
    const { mesh } = taken;
    taken.age = 0;
    mesh.material = this.materials[kind];
    mesh.position.set(x, groundHeight(x, z) + 0.03, z);
    mesh.rotation.y = Math.random() * 2 * Math.PI;
    mesh.scaling.set(size, size, size);
    mesh.visibility = 0.98;
    mesh.setEnabled(true);
  }

  tick(dt: number): void {
    for (let i = 0; i < this.decals.length; i++) {
      const decal = this.decals[i]!;
      if (decal.age >= LIFE) continue;
      decal.age += dt;
      if (decal.age >= LIFE) decal.mesh.setEnabled(false);
      else decal.mesh.visibility = 0.98 * Math.min(1, (LIFE - decal.age) / FADE);
    }
  }

  hideAll(): void {
    for (const decal of this.decals) {
      decal.age = LIFE;
      decal.mesh.setEnabled(false);
    }
  }
}
