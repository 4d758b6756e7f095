/**
 * Draws the land's trees, rocks and goods: each model is merged once, and every place where it stands is an instance of
 * that. In the distance coarser models take over, and small things are left out.
 */
import { VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import type { Material } from "@babylonjs/core/Materials/material";
import { MultiMaterial } from "@babylonjs/core/Materials/multiMaterial";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Quality } from "#shared/protocol/words";
import type { Steps } from "#shared/steps";
import { lowestTerrainHeight, terrainHeight } from "#world/ground/ground-height";
import { attachWind } from "#world/materials/attach-plugins";
import { mergeMeshes, vertexLayout } from "./merge-meshes";
import type { ModelSource } from "./model-source";
import { PROP_LOD, propCastsShadow, propCategory, writeSwayWeights } from "./prop-detail";
import { hasLowVariant } from "./prop-sets";

export interface PropPlacerOptions {
  quality: Quality;
  pbr: boolean;
  wind: boolean;
  /** For every material of a model; `low`: of a coarse one. */
  material(material: Material, low: boolean): Material;
  caster(mesh: AbstractMesh): void;
}

export interface PropSpotOptions {
  /** Sideways; 1 when absent. */
  sx?: number;
  sz?: number;
  /** Lift, metres. */
  y?: number;
  /** Metres round its middle within which it touches the ground. */
  seatR?: number;
  sway?: boolean;
  /** Far hills: they throw no shadows. */
  backdrop?: boolean;
}

interface Spot {
  x: number;
  y: number;
  z: number;
  height: number;
  yaw: number;
  sx: number;
  sz: number;
  backdrop: boolean;
}

/** Meshes of one model that share shadow and vertex layout. */
interface TemplatePart {
  mesh: Mesh;
  casts: boolean;
  group: string;
}

/** From these metres on another mesh, or nothing. */
type Switch = readonly [metres: number, mesh: Mesh | null];

/** Share of a slope's drop by which a thing sinks in, so that its lower side doesn't float. */
const SINK = 0.35;

export interface PlacedProps {
  sources: Mesh[];
  instances: number;
  sways: boolean;
}

export class PropPlacer {
  private readonly spots = new Map<string, Spot[]>();
  /** Tallest place of each model that sways. */
  private readonly swaying = new Map<string, number>();
  private readonly switches: { mesh: Mesh; steps: readonly Switch[] }[] = [];
  private lodScale = 1;

  constructor(
    private readonly models: ModelSource,
    private readonly options: PropPlacerOptions,
  ) {}

  place(
    model: string,
    x: number,
    z: number,
    height: number,
    yaw: number,
    { sx = 1, sz = 1, y = 0, seatR, sway = false, backdrop = false }: PropSpotOptions = {},
  ): void {
    const ground = terrainHeight(x, z);
    const seat = backdrop ? ground : lowestTerrainHeight(x, z, seatR ?? Math.min(1.4, 0.2 * height * Math.max(sx, sz)));
    const spot = { x, y: y + seat - (ground - seat) * SINK, z, height, yaw, sx, sz, backdrop };
    const spots = this.spots.get(model);
    if (spots) spots.push(spot);
    else this.spots.set(model, [spot]);
    if (sway) this.swaying.set(model, Math.max(this.swaying.get(model) ?? 0, height));
  }

  /** Once, after everything is placed. */
  *build(): Steps<PlacedProps> {
    const sources: Mesh[] = [];
    let instances = 0;
    for (const [model, spots] of this.spots) {
      yield;
      const parts = this.template(model);
      this.addSwitches(model, parts);
      for (const part of parts) {
        sources.push(part.mesh);
        for (const [k, spot] of spots.entries()) {
          this.stand(part, spot, k);
          yield;
        }
        instances += spots.length - 1;
      }
    }
    return { sources, instances, sways: this.options.wind && this.swaying.size > 0 };
  }

  /** Stretches all distances. */
  setLodScale(factor: number): void {
    if (factor === this.lodScale) return;
    this.lodScale = factor;
    for (const { mesh, steps } of this.switches) {
      for (const [, other] of steps) mesh.removeLODLevel(other as Mesh);
      this.applySwitches(mesh, steps);
    }
  }

  private stand({ mesh, casts }: TemplatePart, spot: Spot, k: number): void {
    const instance = k === 0 ? mesh : mesh.createInstance(`${mesh.name}_${k}`);
    instance.position.set(spot.x, spot.y, spot.z);
    instance.rotation.y = spot.yaw;
    instance.scaling.set(spot.height * spot.sx, spot.height, spot.height * spot.sz);
    instance.isPickable = false;
    instance.freezeWorldMatrix();
    // submeshes need no bounds of their own: an instance is drawn as a whole
    for (const part of instance.subMeshes) part.setBoundingInfo(instance.getBoundingInfo());
    if (casts && !spot.backdrop) this.options.caster(instance);
  }

  private addSwitches(model: string, parts: readonly TemplatePart[]): void {
    const lod = PROP_LOD[this.options.quality];
    const category = propCategory(model);
    const end = category && lod[category];
    const coarse = this.options.pbr && lod.low !== null && hasLowVariant(model) && (end === null || lod.low < end);
    const lowParts = coarse ? this.template(`${model}_low`, this.swaying.get(model)) : [];
    // Each part switches to the coarse part of its group. One without a partner would be missing: then none is used.
    const isWhole = lowParts.every(({ group }) => parts.some((part) => part.group === group));
    for (const { mesh, group } of parts) {
      const steps: Switch[] = [];
      const low = isWhole ? lowParts.findIndex((part) => part.group === group) : -1;
      if (low >= 0) steps.push([lod.low!, lowParts.splice(low, 1)[0]!.mesh]);
      if (end !== null) steps.push([end, null]);
      if (steps.length === 0) continue;
      this.switches.push({ mesh, steps });
      this.applySwitches(mesh, steps);
    }
    for (const { mesh } of lowParts) mesh.dispose();
  }

  private applySwitches(mesh: Mesh, steps: readonly Switch[]): void {
    for (const [metres, other] of steps) mesh.addLODLevel(metres * this.lodScale, other);
  }

  /** The model at a height of one metre, as few meshes as possible; empty when it is not loaded. */
  private template(model: string, swayHeight = this.swaying.get(model)): TemplatePart[] {
    const root = this.models.prop(model, 0, 0, 1);
    if (!root) return [];
    const groups = new Map<string, Mesh[]>();
    for (const mesh of root.getChildMeshes(false)) {
      if (!(mesh instanceof Mesh) || !mesh.material || mesh.getTotalVertices() === 0) continue;
      mesh.computeWorldMatrix(true);
      const group = `${propCastsShadow(model, mesh.material.name)}#${vertexLayout(mesh)}`;
      groups.set(group, [...(groups.get(group) ?? []), mesh]);
    }
    const parts: TemplatePart[] = [];
    for (const [group, meshes] of groups) {
      const mesh = this.mergeTemplate(model, meshes);
      if (!mesh) continue;
      this.finishTemplate(mesh, model, swayHeight);
      parts.push({ mesh, casts: group.startsWith("true"), group });
    }
    root.dispose();
    return parts;
  }

  private mergeTemplate(model: string, meshes: readonly Mesh[]): Mesh | null {
    let failure: unknown;
    try {
      const merged = mergeMeshes(meshes);
      if (merged) return merged;
    } catch (error) {
      failure = error;
    }
    console.warn("realistic template merge failed", model, failure);
    return null;
  }

  private finishTemplate(mesh: Mesh, model: string, swayHeight: number | undefined): void {
    mesh.name = `real_${model.replace(/^ph\//, "")}`;
    const low = model.endsWith("_low");
    const { material } = mesh;
    if (material instanceof MultiMaterial) {
      const own = new MultiMaterial(`${mesh.name}_multi`, mesh.getScene());
      own.subMaterials = material.subMaterials.map((part) => part && this.options.material(part, low));
      mesh.material = own;
      material.dispose();
    } else {
      mesh.material = this.options.material(material!, low);
    }
    if (swayHeight !== undefined && this.options.wind) {
      const positions = mesh.getVerticesData(VertexBuffer.PositionKind)!;
      writeSwayWeights(mesh, swayHeight, (vertex) => positions[vertex * 3 + 1]! * swayHeight);
      for (const part of mesh.material instanceof MultiMaterial ? mesh.material.subMaterials : [mesh.material])
        attachWind(part);
    }
    mesh.isPickable = false;
    mesh.receiveShadows = true;
  }
}
