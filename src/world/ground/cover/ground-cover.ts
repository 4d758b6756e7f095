/**
 * Pebbles, flowers and fallen leaves around the player. The land is filled square by square as the camera comes near,
 * one square a frame at most; what grows in a square is always the same.
 */

import { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import type { Scene } from "@babylonjs/core/scene";
import type { Collider } from "#shared/collision/collider-grid";
import { groundDistance } from "#shared/ground-distance";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Quality } from "#shared/protocol/words";
import { terrainGrid, terrainHeight } from "#world/ground/ground-height";
import { attachCloudShade, attachWind } from "#world/materials/attach-plugins";
import { freezeMaterial } from "#world/materials/frozen-materials";
import { COVER_FADE } from "#world/materials/material-state";
import { CoverFadePlugin } from "#world/materials/plugins/cover-fade-plugin";
import { cameraTarget } from "#world/scene/camera-target";
import { ATLAS_SIZE, packCoverAtlas } from "./cover-atlas";
import { buildCoverGeometry } from "./cover-geometry";
import { COVER_CELL, coverFactor, placeCoverCell } from "./cover-placement";
import { coverTexture } from "./cover-texture";
import type { CoverSet } from "./ground-cover-sets";

/** Metres, a factor on all numbers, and pixels a side of the atlas. */
const COVER_QUALITY: Readonly<Record<Quality, { radius: number; density: number; atlas: number }>> = {
  low: { radius: 24, density: 0.3, atlas: 512 },
  high: { radius: 40, density: 1, atlas: 1024 },
  ultra: { radius: 56, density: 1.5, atlas: 1024 },
};
const COVER_TOUCH = { radius: 0.85, density: 0.6 };
const PLAN_EVERY_MS = 250;

export interface GroundCoverOptions {
  quality: Quality;
  pbr: boolean;
  wind: boolean;
  touch: boolean;
}

export interface GroundCoverHandle {
  /** True when something sways: the wind has to be switched on. */
  readonly sways: boolean;
  readonly info: GroundCoverInfo;
  dispose(): void;
}

export interface GroundCoverInfo {
  /** Squares on which something grows. */
  chunks: number;
  pieces: number;
  triangles: number;
  /** The atlas is painted. */
  ready: boolean;
}

/** Streams around the camera target by itself. */
export function streamGroundCover(
  scene: Scene,
  map: MapInfo,
  colliders: readonly Collider[],
  set: CoverSet,
  options: GroundCoverOptions,
): GroundCoverHandle {
  return new GroundCover(scene, map, colliders, set, options);
}

interface PlannedCell {
  column: number;
  row: number;
  distance: number;
}

class GroundCover implements GroundCoverHandle {
  readonly sways: boolean;
  private readonly radius: number;
  private readonly density: number;
  private readonly rects: ReturnType<typeof packCoverAtlas>;
  private readonly factor: ReturnType<typeof coverFactor>;
  private readonly material: PBRMaterial | StandardMaterial;
  private atlas: Texture | null = null;
  private disposed = false;
  /** By column and row; null where nothing grows. */
  private readonly cells = new Map<string, { column: number; row: number; mesh: Mesh | null; pieces: number }>();
  /** Farthest first: the next one stands at the end. */
  private pending: PlannedCell[] = [];
  private plannedAt = Number.NEGATIVE_INFINITY;
  private readonly plannedFor = { x: Number.POSITIVE_INFINITY, z: 0 };
  private readonly step: { remove(): void };

  constructor(
    private readonly scene: Scene,
    map: MapInfo,
    private readonly colliders: readonly Collider[],
    private readonly set: CoverSet,
    private readonly options: GroundCoverOptions,
  ) {
    const { quality, pbr, wind, touch } = options;
    const { radius, density, atlas } = COVER_QUALITY[quality];
    this.radius = radius * (touch ? COVER_TOUCH.radius : 1);
    this.density = density * (touch ? COVER_TOUCH.density : 1);
    COVER_FADE.end = this.radius;
    COVER_FADE.start = 0.62 * this.radius;
    this.factor = coverFactor(map);
    this.rects = packCoverAtlas(set.sprites, ATLAS_SIZE);
    this.sways = wind && pbr && set.pieces.some((piece) => piece.sway);
    this.material = this.buildMaterial();
    const pixels = Math.min(atlas, scene.getEngine().getCaps().maxTextureSize);
    void coverTexture(scene, set.sprites, this.rects, pixels).then((texture) => this.takeAtlas(texture));
    this.step = scene.onBeforeRenderObservable.add(() => this.frame(performance.now()));
  }

  get info(): GroundCoverInfo {
    const info = { chunks: 0, pieces: 0, triangles: 0, ready: this.atlas !== null };
    for (const { mesh, pieces } of this.cells.values()) {
      if (!mesh) continue;
      info.chunks++;
      info.pieces += pieces;
      info.triangles += mesh.getTotalIndices() / 3;
    }
    return info;
  }

  dispose(): void {
    this.disposed = true;
    this.step.remove();
    for (const { mesh } of this.cells.values()) mesh?.dispose();
    this.cells.clear();
    this.atlas?.dispose();
    this.material.dispose();
  }

  private buildMaterial(): PBRMaterial | StandardMaterial {
    const { scene, set, options } = this;
    let material: PBRMaterial | StandardMaterial;
    if (options.pbr) {
      material = new PBRMaterial("groundCover", scene);
      material.albedoColor = new Color3(...set.lift.pbr);
      material.metallic = 0;
      material.roughness = 0.95;
    } else {
      material = new StandardMaterial("groundCover", scene);
      material.specularColor = Color3.Black();
      material.ambientColor = new Color3(0.8, 0.8, 0.8);
      material.useAlphaFromDiffuseTexture = true;
    }
    material.transparencyMode = Material.MATERIAL_ALPHATEST;
    material.alphaCutOff = 0.4;
    material.backFaceCulling = false;
    new CoverFadePlugin(material);
    if (this.sways) attachWind(material);
    attachCloudShade(material);
    freezeMaterial(material);
    return material;
  }

  private takeAtlas(texture: Texture | null): void {
    if (!texture || this.disposed || this.scene.isDisposed) {
      texture?.dispose();
      return;
    }
    this.atlas = texture;
    if (this.material instanceof PBRMaterial) this.material.albedoTexture = texture;
    else {
      texture.level = this.set.lift.legacy;
      this.material.diffuseTexture = texture;
    }
  }

  private frame(now: number): void {
    const target = cameraTarget(this.scene);
    if (!target || !this.atlas) return;
    COVER_FADE.x = target.x;
    COVER_FADE.z = target.z;
    const { plannedFor } = this;
    const hasMoved = target.x !== plannedFor.x || target.z !== plannedFor.z;
    if (hasMoved && now - this.plannedAt > PLAN_EVERY_MS) {
      this.plannedAt = now;
      plannedFor.x = target.x;
      plannedFor.z = target.z;
      this.plan(target.x, target.z);
    }
    const next = this.pending.pop();
    if (next && !this.cells.has(cellKey(next.column, next.row))) this.buildCell(next.column, next.row);
  }

  private plan(x: number, z: number): void {
    const reach = this.radius + 0.72 * COVER_CELL;
    const distanceTo = (column: number, row: number): number =>
      groundDistance((column + 0.5) * COVER_CELL - x, (row + 0.5) * COVER_CELL - z);
    this.pending.length = 0;
    for (let column = Math.floor((x - reach) / COVER_CELL); column <= (x + reach) / COVER_CELL; column++) {
      for (let row = Math.floor((z - reach) / COVER_CELL); row <= (z + reach) / COVER_CELL; row++) {
        const distance = distanceTo(column, row);
        if (distance < reach && !this.cells.has(cellKey(column, row))) this.pending.push({ column, row, distance });
      }
    }
    this.pending.sort((a, b) => b.distance - a.distance);
    for (const [key, { column, row, mesh }] of this.cells) {
      if (distanceTo(column, row) <= reach + COVER_CELL) continue;
      mesh?.dispose();
      this.cells.delete(key);
    }
  }

  private buildCell(column: number, row: number): void {
    const { scene, set, options } = this;
    const low = options.quality === "low";
    const placements = placeCoverCell(set, this.factor, this.colliders, column, row, this.density, low);
    let mesh: Mesh | null = null;
    if (placements.length > 0) {
      const height = terrainGrid() ? terrainHeight : null;
      mesh = new Mesh(`cover_${column}_${row}`, scene);
      const geometry = buildCoverGeometry(set, this.rects, placements, height);
      Object.assign(new VertexData(), geometry).applyToMesh(mesh);
      mesh.geometry!.clearCachedData();
      mesh.hasVertexAlpha = false; // alpha holds the sway, not an opacity
      mesh.material = this.material;
      mesh.isPickable = false;
      mesh.receiveShadows = true;
      mesh.doNotSyncBoundingInfo = true;
      mesh.freezeWorldMatrix();
    }
    this.cells.set(cellKey(column, row), { column, row, mesh, pieces: placements.length });
  }
}

function cellKey(column: number, row: number): string {
  return `${column},${row}`;
}
