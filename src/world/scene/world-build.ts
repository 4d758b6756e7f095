/** What the steps of building a world share. */

import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import type { MapInfo, MapZone } from "#shared/protocol/catalogue/map-info";
import type { Quality } from "#shared/protocol/words";
import { lowestTerrainHeight } from "#world/ground/ground-height";
import { legacyMaterialFrom } from "#world/materials/world-materials";
import { BuildingKit } from "#world/props/kits/building-kit";
import { MeshKit } from "#world/props/kits/mesh-kit";
import { mergeCasters } from "#world/props/merge-casters";
import type { ModelSource } from "#world/props/model-source";
import { brightenLeafCards } from "#world/props/prop-detail";
import { PropPlacer } from "#world/props/prop-placer";
import { type PropSet, realPropSet } from "#world/props/prop-sets";
import { graphicsPreset, type WorldPreset } from "./graphics-presets";
import { type ThemeLook, themeVariant } from "./map-themes";

/** A model of the layout that will be merged with others. */
export interface SpawnedProp {
  readonly root: TransformNode;
  /** A far hill: outside the shadows. */
  backdrop: boolean;
  /** Height of a plant that sways; null for all else. */
  swayHeight: number | null;
}

export class WorldBuild {
  readonly tier: WorldPreset;
  readonly pbr: boolean;
  readonly look: ThemeLook;
  readonly town: MapZone | null;
  readonly arena: MapZone | null;
  /** Null for an unknown biome. */
  readonly set: PropSet | null;
  /** Null for an unknown biome. */
  readonly building: BuildingKit | null;
  /** Null for an unknown biome. */
  readonly kit: MeshKit | null;
  /** Null for an unknown biome. */
  readonly placer: PropPlacer | null;
  readonly spawned: SpawnedProp[] = [];
  private readonly solid: Mesh[] = [];

  constructor(
    readonly scene: Scene,
    readonly map: MapInfo,
    readonly quality: Quality,
    readonly models: ModelSource,
    private readonly shadows: ShadowGenerator,
  ) {
    this.tier = graphicsPreset(quality).world;
    this.pbr = this.tier.materials === "pbr";
    this.look = themeVariant(map.theme.props, !this.pbr);
    this.town = map.zones.find((zone) => zone.kind === "town") ?? null;
    this.arena = map.zones.find((zone) => zone.kind === "arena") ?? null;
    this.set = realPropSet(map.theme.props);
    this.building = this.set && new BuildingKit();
    this.kit = this.set && new MeshKit(quality === "low" ? map.size : undefined);
    this.placer = this.set && this.buildPlacer();
  }

  /** Stands on the terrain and is merged later; null when the model is not loaded. */
  spawn(model: string, x: number, z: number, height: number, yaw: number): SpawnedProp | null {
    const root = this.models.prop(model, x, z, height, yaw);
    if (!root) return null;
    root.position.y += lowestTerrainHeight(x, z, 0.25 * height);
    const prop: SpawnedProp = { root, backdrop: false, swayHeight: null };
    this.spawned.push(prop);
    return prop;
  }

  /** Makes a node throw shadows: its parts always, the node itself only if the quality has shadows of the world. */
  addCaster(node: TransformNode): void {
    if (this.tier.shadows.world && node instanceof AbstractMesh) this.shadows.addShadowCaster(node, false);
    for (const part of node.getChildMeshes(false)) this.shadows.addShadowCaster(part, false);
  }

  /**
   * For a mesh that never moves. A `backdrop` has no shadows; `solid` meshes throw theirs together, see `castSolid`.
   */
  finish(mesh: Mesh, as: "caster" | "solid" | "backdrop"): void {
    mesh.isPickable = false;
    mesh.freezeWorldMatrix();
    if (as === "backdrop") return;
    mesh.receiveShadows = true;
    if (as === "solid") this.solid.push(mesh);
    else this.addCaster(mesh);
  }

  /** Once, after everything is built. */
  castSolid(): void {
    if (this.tier.shadows.world) for (const mesh of mergeCasters(this.solid)) this.addCaster(mesh);
  }

  private buildPlacer(): PropPlacer {
    const { quality, pbr, scene } = this;
    return new PropPlacer(this.models, {
      quality,
      pbr,
      wind: this.tier.wind,
      material: (material, low) => {
        if (!pbr) return material instanceof PBRMaterial ? legacyMaterialFrom(scene, material) : material;
        brightenLeafCards(material, low);
        return material;
      },
      caster: (mesh) => this.addCaster(mesh),
    });
  }
}
