/** The scene's side of the pooled effects: all is built at once, then only shown, moved and hidden. */
import type { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Matrix, Vector4 } from "@babylonjs/core/Maths/math.vector";
import { CreateCylinder } from "@babylonjs/core/Meshes/Builders/cylinderBuilder";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import { CreatePlane } from "@babylonjs/core/Meshes/Builders/planeBuilder";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { facingToYaw } from "#control/movement/angles";
import { effectMaterial, type FxBlend } from "#fx/effect-material";
import { PARTICLE_STEP } from "#fx/effect-particles";
import type { EffectQuality } from "#platform/settings/settings-store";
import type { EntityId } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { attachTerrainDrape } from "#world/materials/terrain-drape";
import type { ParticleTextures } from "#world/particles/particle-textures";
import { PARTICLE_GROUP } from "#world/scene/particle-group";
import type { Rgb } from "#world/scene/rgb";
import { FX_BURSTS, FxBurst } from "./fx-bursts";
import type { FxKind } from "./fx-kinds";
import type { FxSlot, FxStage } from "./fx-scheduler";
import { CRIT_GOLD, FX_VIEWS, type FxView, HIT_COLORS, type ViewBuilder } from "./fx-views";
import { type DecalKind, GroundDecals } from "./ground-decals";
import { HitSparks } from "./hit-sparks";

/** Share of the particles on low quality. */
const LOW_SHARE = 0.4;
/** Cells a side of a mark on the ground, so that a wide one follows the terrain. */
const GROUND_CELLS = 8;

interface SlotView extends FxView {
  bursts: FxBurst[];
}

export class FxBackend implements FxStage {
  private readonly views: SlotView[] = [];
  private readonly materials = new Map<string, StandardMaterial>();
  private readonly upright: Mesh;
  private readonly lying: Mesh;
  private readonly sparks: HitSparks;
  private readonly decals: GroundDecals;
  private share = 1;
  private timeScale = 1;

  /** `flash`: that of the entity view. */
  constructor(
    private readonly scene: Scene,
    private readonly textures: ParticleTextures,
    readonly flash: (id: EntityId, on: boolean) => void,
    quality: EffectQuality = "high",
  ) {
    this.upright = CreatePlane("fx_quad", { size: 1, sideOrientation: Mesh.FRONTSIDE }, scene);
    this.lying = CreateGround("fx_groundQuad", { width: 1, height: 1, subdivisions: GROUND_CELLS }, scene);
    // Made upright like the other template, so that the same rotations fit both.
    this.lying.bakeTransformIntoVertices(Matrix.RotationX(-Math.PI / 2));
    for (const template of [this.upright, this.lying]) {
      template.isPickable = false;
      template.setEnabled(false);
    }
    this.sparks = new HitSparks(scene, textures);
    this.decals = new GroundDecals((name) => this.clone(this.lying, name, null), {
      circle: this.material("symbol_01", [0.62, 0.25, 1], "add", true),
      scorch: this.material("scorch_02", [0, 0, 0], "mix", true),
      crack: this.material("dirt_02", [0.22, 0.16, 0.1], "mix", true),
    });
    this.setQuality(quality);
  }

  setQuality(quality: EffectQuality): void {
    this.share = quality === "low" ? LOW_SHARE : 1;
    if (quality === "low") this.decals.hideAll();
  }

  create({ id, kind }: Readonly<FxSlot>): void {
    const root = new TransformNode(`fx_${kind}_${id}`, this.scene);
    const view: SlotView = { root, quads: [], nodes: [], bursts: [] };
    FX_VIEWS[kind].build(this.builder(view));
    const bursts = FX_BURSTS[kind] ?? [];
    view.bursts = bursts.map((spec, n) => new FxBurst(this.scene, this.textures, `${root.name}_burst${n}`, spec));
    for (const { system } of view.bursts) system.updateSpeed = PARTICLE_STEP * this.timeScale;
    root.setEnabled(false);
    this.views[id] = view;
  }

  start(slot: Readonly<FxSlot>): void {
    const { x, z, facing, id } = slot;
    const { root, bursts } = this.views[id]!;
    const y = groundHeight(x, z);
    root.position.set(x, y, z);
    root.rotation.y = facingToYaw(facing);
    root.setEnabled(true);
    for (const burst of bursts) burst.release(slot, y, this.share);
    START_EXTRAS[slot.kind]?.(this, slot);
  }

  draw({ id, kind, size }: Readonly<FxSlot>, progress: number): void {
    FX_VIEWS[kind].draw(this.views[id]!, progress, size);
  }

  stop({ id }: Readonly<FxSlot>): void {
    const { root, bursts } = this.views[id]!;
    root.setEnabled(false);
    for (const burst of bursts) burst.stop();
  }

  tick(dt: number): void {
    this.decals.tick(dt);
  }

  setTimeScale(scale: number): void {
    this.timeScale = scale;
    const systems = this.views.flatMap(({ bursts }) => bursts.map(({ system }) => system));
    for (const system of [this.sparks.system, ...systems]) system.updateSpeed = PARTICLE_STEP * scale;
  }

  /** Shows one of several quads: the others belong to other variants. */
  pick({ id }: Readonly<FxSlot>, variants: number, shown: number): void {
    const { quads } = this.views[id]!;
    for (let n = 0; n < variants; n++) quads[n]!.setEnabled(n === shown);
  }

  spark({ x, z }: Readonly<FxSlot>, color: Rgb, crit: boolean): void {
    this.sparks.emitSparks(x, z, color, crit, this.share);
  }

  mark(kind: DecalKind, { x, z }: Readonly<FxSlot>, size: number): void {
    if (this.share === 1) this.decals.show(kind, x, z, size);
  }

  private builder(view: SlotView): ViewBuilder {
    const { scene } = this;
    const add = (mesh: Mesh, material: StandardMaterial) => {
      mesh.material = material;
      view.quads.push(mesh);
    };
    const addInAir: typeof add = (mesh, material) => {
      mesh.renderingGroupId = PARTICLE_GROUP;
      add(mesh, material);
    };
    const node: ViewBuilder["node"] = (height, behind = 0, parent = view.root) => {
      const added = new TransformNode(`${view.root.name}_node`, scene);
      added.parent = parent;
      added.position.set(0, height, -behind);
      view.nodes.push(added);
      return added;
    };
    const flat: ViewBuilder["flat"] = (height, parent) => {
      const added = node(height, 0, parent);
      added.rotation.x = Math.PI / 2;
      return added;
    };
    const name = `${view.root.name}_quad`;
    return {
      node,
      flat,
      quad: (parent, texture, color, blend = "add") => {
        addInAir(this.clone(this.upright, name, parent), this.material(texture, color, blend, false));
      },
      mark: (height, texture, color) => {
        const quad = this.clone(this.lying, name, flat(height));
        add(quad, this.material(texture, color, "add", true));
      },
      glow: (height, behind, texture, color, blend = "add") => {
        const quad = this.clone(this.upright, name, view.root);
        quad.position.set(0, height, -behind);
        quad.billboardMode = TransformNode.BILLBOARDMODE_ALL;
        addInAir(quad, this.material(texture, color, blend, false));
      },
      column: (texture, color, repeats) => {
        const side = new Vector4(0, 0, repeats, 1);
        const options = { height: 1, diameter: 1, tessellation: 24, cap: Mesh.NO_CAP, faceUV: [side, side, side] };
        const column = CreateCylinder(name, options, scene);
        column.bakeTransformIntoVertices(Matrix.Translation(0, 0.5, 0));
        column.parent = view.root;
        column.isPickable = false;
        addInAir(column, this.material(texture, color, "add", false));
      },
    };
  }

  /** Cheaper than the engine's own `clone`, which copies every field: there are hundreds of quads. */
  private clone(template: Mesh, name: string, parent: TransformNode | null): Mesh {
    const quad = new Mesh(name, this.scene, parent);
    template.geometry!.applyToMesh(quad);
    quad.isPickable = false;
    quad.alwaysSelectAsActiveMesh = true;
    return quad;
  }

  private material(texture: string, color: Rgb, blend: FxBlend, ground: boolean): StandardMaterial {
    const key = `${texture}|${blend}|${color}|${ground ? "d" : ""}`;
    let material = this.materials.get(key);
    if (!material) {
      material = effectMaterial(this.scene, `fx_${key}`, color, blend, this.textures.get(texture));
      if (ground) {
        material.zOffset = -2;
        attachTerrainDrape(material);
      }
      this.materials.set(key, material);
    }
    return material;
  }
}

/** What starts with an effect besides its own view. */
const START_EXTRAS: Partial<Record<FxKind, (backend: FxBackend, slot: Readonly<FxSlot>) => void>> = {
  hit(backend, slot) {
    const variant = HIT_COLORS[slot.variant] ? slot.variant : 0;
    backend.pick(slot, HIT_COLORS.length, variant);
    backend.spark(slot, HIT_COLORS[variant]!, false);
  },
  crit: (backend, slot) => backend.spark(slot, CRIT_GOLD, true),
  shockwave: (backend, slot) => backend.mark("crack", slot, Math.max(2.5, 1.3 * slot.size)),
  impact: (backend, slot) => backend.mark("scorch", slot, 2.4),
  fan: (backend, slot) => backend.mark("circle", slot, 2.8),
  upgradeOk: (backend, slot) => backend.pick(slot, 2, slot.variant === 0 ? 0 : 1),
};
