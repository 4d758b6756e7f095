/**
 * The ground of an open map: the terrain, and over it, each with soft rims, hunting fields, patches of other soil,
 * bare rock, roads and paths, the plaza, the arena's sand and the soil of the boss.
 */
import type { Material } from "@babylonjs/core/Materials/material";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import type { Scene } from "@babylonjs/core/scene";
import { ARENA_PLATFORM } from "#shared/layout/arena-platform";
import { areaScale } from "#shared/layout/map-places";
import { rectCentre } from "#shared/layout/zones";
import type { MapInfo, ZoneKind } from "#shared/protocol/catalogue/map-info";
import type { Quality } from "#shared/protocol/words";
import { mulberry32, type Rng } from "#shared/random/rng";
import type { Steps } from "#shared/steps";
import { ROAD_WIDTH, townRoads } from "#shared/terrain/town-roads";
import type { GroundLayer } from "#world/materials/texture-sets";
import { graphicsPreset } from "#world/scene/graphics-presets";
import type { ThemeLook } from "#world/scene/map-themes";
import { mapRgb, parseHexColor, type Rgb } from "#world/scene/rgb";
import { inBuiltZone } from "./built-zones";
import {
  bevelRectDecal,
  blobDecal,
  bossGroundDecals,
  drapeOnTerrain,
  emptyMeshData,
  type FlatMeshData,
  mergeMeshData,
  pushFlatVertex,
  stripMesh,
} from "./decal-geometry";
import { spawnClearings, trailPaths, trailRibbon } from "./footpaths";
import { terrainGrid } from "./ground-height";
import { GroundMaterials, type GroundSurface } from "./ground-layers";
import type { PaintedGround } from "./ground-textures";
import { slopeOverlay, type TerrainChunk, terrainChunks } from "./terrain-chunks";

/** Metres above the ground. */
const LAYER_LIFT = { field: 0.004, patch: 0.009, road: 0.015, town: 0.02, arena: 0.022, boss: 0.024 };
/** What is drawn over what. */
const LAYER_ORDER = { field: 1, patch: 1.5, road: 2, town: 3, arena: 4, boss: 5 };
/** Metres over which a zone fades out. */
const ZONE_FEATHER = { field: 5, town: 1.2, arena: 0.8 };
const DRAPE_LIFT = 0.02;
const SLOPE_LIFT = 0.015;
const CHUNK_LENGTH = 192;
/** Metres of ground beyond the edge of a flat map. */
const FLAT_MARGIN = 80;
/** Share of patches that come again, smaller. */
const EXTRA_PATCH_RATIO = 0.25;
const FIELD_DARKEN: Rgb = [0.73, 0.77, 0.81];

/** Above these, which lie on the terrain, the plaza and the arena are flat by themselves. */
type Draped = "terrain" | "flat";

export interface Ground {
  applyQuality(quality: Quality): void;
  meshes: readonly Mesh[];
}

export function buildGround(scene: Scene, map: MapInfo, look: ThemeLook, quality: Quality): Steps<Ground> {
  return new GroundBuilder(scene, map, look, quality).build();
}

class GroundBuilder {
  private readonly grid = terrainGrid();
  private readonly pbr: boolean;
  private readonly materials: GroundMaterials;
  private readonly meshes: Mesh[] = [];
  /** 0 to 255. */
  private readonly groundColor: Rgb;

  constructor(
    private readonly scene: Scene,
    private readonly map: MapInfo,
    private readonly look: ThemeLook,
    private readonly quality: Quality,
  ) {
    this.pbr = graphicsPreset(quality).world.materials === "pbr";
    this.materials = new GroundMaterials(scene, quality, map.theme.props);
    this.groundColor = mapRgb(parseHexColor(map.theme.ground), (part) => Math.round(part * 255));
  }

  *build(): Steps<Ground> {
    const chunks = yield* this.buildBase();
    this.buildFields();
    for (const [kind, patch] of this.look.real.patches.entries()) {
      yield;
      this.buildPatches(patch, kind);
    }
    yield;
    this.buildSlopes(chunks);
    yield;
    this.buildRoads();
    yield;
    this.buildPlazas();
    yield;
    this.buildBossGround();
    yield;
    this.materials.applyGroundQuality(this.quality);
    return { applyQuality: (quality) => this.materials.applyGroundQuality(quality), meshes: this.meshes };
  }

  private *buildBase(): Steps<TerrainChunk[]> {
    const { ground } = this.look;
    const material = this.surface("grass", ground, { color: this.groundColor, grain: 26, seed: 1 }, { fades: false });
    if (!this.grid) {
      this.add("ground", flatPlane(this.map.size / 2 + FLAT_MARGIN, ground.tile), material, 0);
      return [];
    }
    const chunks: TerrainChunk[] = [];
    for (const chunk of terrainChunks(this.grid, ground.tile, Math.round(CHUNK_LENGTH / this.grid.step))) {
      this.add(`ground_${chunk.column}_${chunk.row}`, chunk.data, material, 0);
      chunks.push(chunk);
      yield;
    }
    return chunks;
  }

  private buildFields(): void {
    const { field } = this.look;
    const color = mapRgb(this.groundColor, (part, i) => Math.round(part * FIELD_DARKEN[i]));
    this.layer(
      "groundFields",
      this.map.zones
        .filter((zone) => zone.kind === "field")
        .map((zone) => bevelRectDecal(zone, LAYER_LIFT.field, field.tile, ZONE_FEATHER.field)),
      () => this.surface("darkGrass", field, { color, grain: 24, seed: 6 }),
      LAYER_ORDER.field,
    );
  }

  private buildPatches(patch: ThemeLook["real"]["patches"][number], kind: number): void {
    const { layer, radius } = patch;
    const half = this.map.size / 2;
    const scale = areaScale(this.map.size);
    const count = Math.round(patch.count * scale);
    const lift = LAYER_LIFT.patch + 0.001 * kind;
    const pieces: FlatMeshData[] = [];
    const spot = (random: Rng, shrink: number): { x: number; z: number; r: number; seed: number } => ({
      x: (random() * 2 - 1) * (half - 6),
      z: (random() * 2 - 1) * (half - 6),
      r: (radius[0] + random() * (radius[1] - radius[0])) * shrink,
      seed: Math.floor(random() * 1e6),
    });

    const random = mulberry32(9100 + 31 * kind);
    for (let tries = Math.round(400 * scale); tries > 0 && pieces.length < count; tries--) {
      const { x, z, r, seed } = spot(random, 1);
      if (this.freeForPatch(x, z, r)) pieces.push(blobDecal(x, z, r, lift, layer.tile, seed));
    }
    if (this.pbr) {
      const more = mulberry32(9500 + 37 * kind);
      const inside = (x: number, z: number): boolean => Math.max(Math.abs(x), Math.abs(z)) <= half - 4;
      const goal = pieces.length + Math.round(count * EXTRA_PATCH_RATIO);
      for (let tries = count * 6; tries > 0 && pieces.length < goal; tries--) {
        const { x, z, r, seed } = spot(more, 0.8);
        if (inside(x, z) && this.freeForPatch(x, z, r)) {
          pieces.push(blobDecal(x, z, r, lift, layer.tile, seed));
        }
      }
      // small ones at the rims, so that no patch looks like a stamp
      for (const { positions } of [...pieces]) {
        if (more() >= 0.66) continue;
        const [x0, z0] = [positions[0]!, positions[2]!];
        const rim = Math.hypot(positions[6]! - x0, positions[8]! - z0);
        const angle = more() * Math.PI * 2;
        const r = rim * (0.36 + more() * 0.2);
        const [x, z] = [x0 + Math.cos(angle) * rim * 0.95, z0 + Math.sin(angle) * rim * 0.95];
        const seed = Math.floor(more() * 1e6);
        if (inside(x, z) && this.freeForPatch(x, z, r)) {
          pieces.push(blobDecal(x, z, r, lift, layer.tile, seed, 9));
        }
      }
    }
    this.layer(
      `groundPatches${kind}`,
      pieces,
      () => this.surface(`patch${kind}`, layer, { color: [120, 110, 80], grain: 24, seed: 8 + kind }),
      LAYER_ORDER.patch + 0.1 * kind,
    );
  }

  /** Clear of built places and of the cross of main roads. */
  private freeForPatch(x: number, z: number, r: number): boolean {
    const town = this.zone("town");
    const centre = town ? rectCentre(town) : { x: 0, z: 0 };
    return (
      Math.min(Math.abs(x - centre.x), Math.abs(z - centre.z)) >= r + 3 && !inBuiltZone(this.map.zones, x, z, r + 3)
    );
  }

  private buildSlopes(chunks: readonly TerrainChunk[]): void {
    const { ground, real } = this.look;
    const rock = real.patches.find(({ layer }) => /rock|stone|gravel/i.test(layer.color))?.layer ?? real.boss;
    const steep = chunks.map((chunk) => slopeOverlay(chunk, SLOPE_LIFT)).filter((overlay) => overlay !== null);
    if (steep.length === 0) return;
    const data = mergeMeshData(steep);
    data.uvs = data.uvs.map((uv) => (uv * ground.tile) / rock.tile);
    const material = this.surface("slopeRock", rock, { color: [120, 115, 105], grain: 24, seed: 12 });
    material.zOffset = -1.2;
    this.add("groundSlope", data, material, LAYER_ORDER.patch + 0.5);
  }

  private buildRoads(): void {
    const { road, surface } = this.look;
    const pieces = townRoads(this.map).map(({ ax, az, bx, bz }) =>
      stripMesh(ax, az, bx, bz, ROAD_WIDTH, LAYER_LIFT.road, road.tile),
    );
    if (this.pbr && !this.map.dungeon && !this.map.arena) {
      trailPaths(this.map).forEach((path, i) => {
        pieces.push(trailRibbon(path, LAYER_LIFT.road - 0.002, road.tile, i));
      });
      if (this.zone("town")) {
        for (const { x, z, r, seed } of spawnClearings(this.map)) {
          pieces.push(blobDecal(x, z, r, LAYER_LIFT.road - 0.003, road.tile, seed, 30));
        }
      }
    }
    this.layer(
      "groundRoads",
      pieces,
      () => this.surface("dirt", road, { color: [150, 118, 78], grain: 30, seed: 2 }, { roughness: surface.paved }),
      LAYER_ORDER.road,
    );
  }

  private buildPlazas(): void {
    const { town, surface } = this.look;
    const townZone = this.zone("town");
    const arena = this.zone("arena");
    this.layer(
      "groundTown",
      townZone ? [bevelRectDecal(townZone, LAYER_LIFT.town, town.tile, ZONE_FEATHER.town)] : [],
      () => this.surface("plaza", town, { color: [176, 164, 140], grain: 34, seed: 3 }, { roughness: surface.paved }),
      LAYER_ORDER.town,
      "flat",
    );
    this.layer(
      "groundArena",
      arena ? [bevelRectDecal(arena, ARENA_PLATFORM.height + LAYER_LIFT.arena, 5, ZONE_FEATHER.arena)] : [],
      () => this.surface("sand", null, { color: [196, 170, 120], grain: 26, seed: 4 }, { roughness: 1 }),
      LAYER_ORDER.arena,
      "flat",
    );
  }

  private buildBossGround(): void {
    const { boss } = this.look.real;
    const zone = this.zone("boss");
    this.layer(
      "groundBoss",
      zone ? bossGroundDecals(zone, LAYER_LIFT.boss, boss.tile) : [],
      () => this.surface("bossGround", boss, { color: bossGroundColor(this.groundColor), grain: 22, seed: 5 }),
      LAYER_ORDER.boss,
    );
  }

  private zone(kind: ZoneKind): MapInfo["zones"][number] | undefined {
    return this.map.zones.find((zone) => zone.kind === kind);
  }

  private surface(
    name: string,
    layer: GroundLayer | null,
    painted: Omit<PaintedGround, "name">,
    options: Partial<Pick<GroundSurface, "fades" | "roughness">> = {},
  ): Material {
    const { fades = true, roughness = this.look.surface.roughness } = options;
    return this.materials.layerMaterial({ name, layer, painted: { name: `${name}Tex`, ...painted }, fades, roughness });
  }

  private layer(
    name: string,
    pieces: readonly FlatMeshData[],
    material: () => Material,
    order: number,
    lies: Draped = "terrain",
  ): void {
    if (pieces.length === 0) return;
    const flat = mergeMeshData(pieces);
    const surface = material();
    if (lies === "terrain" && this.grid) surface.zOffset = -1;
    this.add(name, lies === "flat" ? flat : drapeOnTerrain(flat, this.grid, DRAPE_LIFT), surface, order);
  }

  private add(
    name: string,
    { positions, normals, uvs, uvs2, indices }: FlatMeshData,
    material: Material,
    order: number,
  ): void {
    const mesh = new Mesh(name, this.scene);
    Object.assign(new VertexData(), { positions, normals, uvs, uvs2, indices }).applyToMesh(mesh);
    mesh.material = material;
    mesh.receiveShadows = true;
    mesh.isPickable = false;
    mesh.alphaIndex = order;
    mesh.freezeWorldMatrix();
    this.meshes.push(mesh);
  }
}

function flatPlane(half: number, tile: number): FlatMeshData {
  const mesh = emptyMeshData();
  for (const [x, z] of [
    [-half, -half],
    [half, -half],
    [half, half],
    [-half, half],
  ] as const) {
    pushFlatVertex(mesh, x, 0, z, tile, 0.5);
  }
  mesh.indices.push(0, 1, 2, 0, 2, 3);
  return mesh;
}

/** A dark ground is lifted and a bright one dimmed, towards a greyish violet; 0 to 255. */
function bossGroundColor([r, g, b]: Rgb): Rgb {
  const luminance = (0.3 * r + 0.59 * g + 0.11 * b) / 255;
  const gain = Math.min(1.4, Math.max(0.55, 0.2 / Math.max(luminance, 0.01)));
  const toward = (part: number, violet: number): number => Math.round(Math.min(255, part * gain) * 0.9 + violet * 0.1);
  return [toward(r, 58), toward(g, 50), toward(b, 64)];
}
