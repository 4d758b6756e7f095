/** A textured quad of the effects. It goes back to its pool when its effect ends. */
import type { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Matrix } from "@babylonjs/core/Maths/math.vector";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import { CreatePlane } from "@babylonjs/core/Meshes/Builders/planeBuilder";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import { effectMaterial, type FxBlend } from "#fx/effect-material";
import type { WorldPoint } from "#fx/locate";
import { attachTerrainDrape } from "#world/materials/terrain-drape";
import { PARTICLE_GROUP } from "#world/scene/particle-group";
import type { Rgb } from "#world/scene/rgb";
import { MELEE_WHITE } from "./fx-palettes";
import { PARK_POSITION } from "./fx-puffs";
import type { SkillFxSkin } from "./skill-fx-skins";

/**
 * `bill` faces the camera, `billY` stands upright on its lower edge, `ground` lies on the terrain with its top to +z,
 * `free` is turned by the effect.
 */
export type SpriteMode = "bill" | "billY" | "ground" | "free";

/** A running effect. */
export interface FxJob {
  startedAt: number;
  ms: number;
  /** `p`: progress, 0 to below 1. `dt`: seconds since the last frame. `now`: page ms. */
  step: (p: number, dt: number, now: number) => void;
  sprites: readonly FxSprite[];
  end: (() => void) | null;
  /** False once what it follows is gone, which ends it. */
  follow: (() => boolean) | null;
  skin: SkillFxSkin | null;
}

/** Enough to follow the terrain under a wide ring. */
const GROUND_CELLS = 8;
/** Puts the origin on the lower edge. */
const STAND_UP = Matrix.Translation(0, 0.5, 0);

export class FxSprite {
  readonly mesh: Mesh;
  private readonly material: StandardMaterial;
  busy = false;
  /** Page time at which the sprite was last taken from its pool. */
  since = 0;
  job: FxJob | null = null;

  constructor(
    scene: Scene,
    name: string,
    private readonly mode: SpriteMode,
    blend: FxBlend,
    texture: Texture,
    /** With a texture of its own, which shows one cell of a sprite sheet. */
    private readonly hasCells: boolean,
  ) {
    const material = effectMaterial(scene, `mageFxMat_${name}`, MELEE_WHITE, blend, texture);
    this.material = material;
    const mesh = buildMesh(scene, `mageFx_${name}`, mode);
    if (mode === "ground") {
      material.zOffset = -2;
      attachTerrainDrape(material);
    } else mesh.renderingGroupId = PARTICLE_GROUP;
    mesh.material = material;
    mesh.isPickable = false;
    mesh.receiveShadows = false;
    mesh.applyFog = false;
    mesh.alwaysSelectAsActiveMesh = true;
    mesh.doNotSyncBoundingInfo = true;
    this.mesh = mesh;
  }

  take(color: Rgb, now: number): void {
    const { mesh, material } = this;
    this.busy = true;
    this.since = now;
    material.emissiveColor.set(Math.min(1, color[0]), Math.min(1, color[1]), Math.min(1, color[2]));
    mesh.setEnabled(true);
    mesh.visibility = 1;
    mesh.position.copyFrom(PARK_POSITION);
    mesh.rotationQuaternion = null;
    mesh.rotation.setAll(0);
    mesh.scaling.setAll(1);
  }

  release(): void {
    this.busy = false;
    this.job = null;
    this.mesh.setEnabled(false);
  }

  /** @frame Metres; `turn` in radians: in the sprite's plane, or on the ground. */
  place(at: WorldPoint, lift: number, size: number, visibility: number, turn = 0): void {
    this.placeSized(at, lift, size, size, visibility, turn);
  }

  /** @frame */
  placeSized(at: WorldPoint, lift: number, width: number, height: number, visibility: number, turn = 0): void {
    const { mesh } = this;
    mesh.position.set(at.x, at.y + lift, at.z);
    mesh.visibility = visibility;
    if (this.mode === "ground") {
      mesh.scaling.set(width, 1, height);
      mesh.rotation.y = turn;
    } else {
      mesh.scaling.set(width, height, 1);
      mesh.rotation.z = turn;
    }
  }

  /** Cells run from the top left to the right, then down. */
  setCell(cell: number): void {
    if (!this.hasCells) return;
    const texture = this.material.diffuseTexture as Texture;
    const columns = Math.round(1 / texture.uScale);
    const rows = Math.round(1 / texture.vScale);
    texture.uOffset = (cell % columns) / columns;
    texture.vOffset = (rows - 1 - (Math.floor(cell / columns) % rows)) / rows;
  }

  dispose(): void {
    if (this.hasCells) this.material.diffuseTexture?.dispose();
    this.material.dispose();
    this.mesh.dispose();
  }
}

function buildMesh(scene: Scene, name: string, mode: SpriteMode): Mesh {
  if (mode === "ground") return CreateGround(name, { width: 1, height: 1, subdivisions: GROUND_CELLS }, scene);
  const mesh = CreatePlane(name, { size: 1 }, scene);
  if (mode === "bill") mesh.billboardMode = Mesh.BILLBOARDMODE_ALL;
  if (mode === "billY") {
    mesh.bakeTransformIntoVertices(STAND_UP);
    mesh.billboardMode = Mesh.BILLBOARDMODE_Y;
  }
  return mesh;
}
