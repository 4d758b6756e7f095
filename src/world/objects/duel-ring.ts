import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { CreateTorus } from "@babylonjs/core/Meshes/Builders/torusBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import type { Point } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { attachTerrainDrape } from "#world/materials/terrain-drape";

const DUEL_RING_COLOR = new Color3(1, 0.5, 0.12);
/** Metres over the ground. */
const DUEL_RING_LIFT = 0.07;
const SHAPE = { thickness: 0.34, tessellation: 96 };
const SQUASH = 0.12;

/** The glowing line on the ground that no duellist may cross. */
export class DuelRing {
  private shown: { info: Point & { radius: number }; mesh: Mesh; material: StandardMaterial } | null = null;

  constructor(private readonly scene: Scene) {}

  /** Null while it is hidden. */
  get info(): Readonly<Point & { radius: number }> | null {
    return this.shown?.info ?? null;
  }

  show(x: number, z: number, radius: number): void {
    this.hide();
    const material = new StandardMaterial("duelRingMat", this.scene);
    material.disableLighting = true;
    material.emissiveColor = DUEL_RING_COLOR;
    material.diffuseColor = Color3.Black();
    material.specularColor = Color3.Black();
    material.alpha = 0.9;
    const mesh = CreateTorus("duelRing", { ...SHAPE, diameter: radius * 2 }, this.scene);
    mesh.scaling.y = SQUASH;
    mesh.position.set(x, groundHeight(x, z) + DUEL_RING_LIFT, z);
    mesh.isPickable = false;
    mesh.receiveShadows = false;
    mesh.material = attachTerrainDrape(material);
    this.shown = { info: { x, z, radius }, mesh, material };
  }

  hide(): void {
    this.shown?.mesh.dispose();
    this.shown?.material.dispose();
    this.shown = null;
  }

  /** @frame */
  update(now: number): void {
    if (this.shown) this.shown.material.alpha = 0.72 + 0.2 * Math.sin(now / 420);
  }
}
