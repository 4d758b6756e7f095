/**
 * The shapes of the ground of an open map: the terrain, and over it hunting fields, patches of other soil, bare rock,
 * roads and paths, the plaza, the arena's sand and the soil of the boss. Mere numbers, which a worker can work out.
 */
import { ARENA_PLATFORM } from "#shared/layout/arena-platform";
import { areaScale } from "#shared/layout/map-places";
import { rectCentre } from "#shared/layout/zones";
import type { MapInfo, ZoneKind } from "#shared/protocol/catalogue/map-info";
import { mulberry32, type Rng } from "#shared/random/rng";
import type { Steps } from "#shared/steps";
import type { TerrainGrid } from "#shared/terrain/terrain-sample";
import { ROAD_WIDTH, townRoads } from "#shared/terrain/town-roads";
import type { GroundLayer } from "#world/materials/texture-sets";
import type { ThemeLook } from "#world/scene/map-themes";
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
import { slopeOverlay, type TerrainChunk, terrainChunks } from "./terrain-chunks";

export type GroundLayerName =
  | "groundFields"
  | `groundPatches${number}`
  | "groundSlope"
  | "groundRoads"
  | "groundTown"
  | "groundArena"
  | "groundBoss";

/** Typed arrays, as the graphics card takes them. */
export interface GroundMesh {
  positions: Float32Array;
  normals: Float32Array;
  uvs: Float32Array;
  uvs2: Float32Array;
  indices: Uint16Array | Uint32Array;
}

export interface GroundShapes {
  /** The terrain by name, in pieces. */
  base: Map<string, GroundMesh>;
  /** What lies on it, as far as the map has it. */
  layers: Map<GroundLayerName, GroundMesh>;
}

/** Metres above the ground. */
const LAYER_LIFT = { field: 0.004, patch: 0.009, road: 0.015, town: 0.02, arena: 0.022, boss: 0.024 };
/** Metres over which a zone fades out. */
const ZONE_FEATHER = { field: 5, town: 1.2, arena: 0.8 };
const DRAPE_LIFT = 0.02;
const SLOPE_LIFT = 0.015;
const CHUNK_LENGTH = 192;
/** Metres of ground beyond the edge of a flat map. */
const FLAT_MARGIN = 80;
/** Additional, smaller patches, as a share of the others. */
const EXTRA_PATCH_RATIO = 0.25;

/** `grid`: null for a flat map. `fine`: with paths, and more patches. */
export function groundShapes(
  map: MapInfo,
  look: ThemeLook,
  grid: TerrainGrid | null,
  fine: boolean,
): Steps<GroundShapes> {
  return new GroundShaper(map, look, grid, fine).shape();
}

/** The rock that shows on steep slopes. */
export function slopeRock({ real }: ThemeLook): GroundLayer {
  return real.patches.find(({ layer }) => /rock|stone|gravel/i.test(layer.color))?.layer ?? real.boss;
}

class GroundShaper {
  private readonly shapes: GroundShapes = { base: new Map(), layers: new Map() };

  constructor(
    private readonly map: MapInfo,
    private readonly look: ThemeLook,
    private readonly grid: TerrainGrid | null,
    private readonly fine: boolean,
  ) {}

  *shape(): Steps<GroundShapes> {
    const chunks = yield* this.shapeBase();
    this.shapeFields();
    for (const [kind, patch] of this.look.real.patches.entries()) {
      yield;
      this.shapePatches(patch, kind);
    }
    yield;
    this.shapeSlopes(chunks);
    yield;
    this.shapeRoads();
    yield;
    this.shapePlazas();
    yield;
    this.shapeBossGround();
    return this.shapes;
  }

  private *shapeBase(): Steps<TerrainChunk[]> {
    const { tile } = this.look.ground;
    const { base } = this.shapes;
    if (!this.grid) {
      base.set("ground", groundMesh(flatPlane(this.map.size / 2 + FLAT_MARGIN, tile)));
      return [];
    }
    const chunks: TerrainChunk[] = [];
    for (const chunk of terrainChunks(this.grid, tile, Math.round(CHUNK_LENGTH / this.grid.step))) {
      base.set(`ground_${chunk.column}_${chunk.row}`, groundMesh(chunk.data));
      chunks.push(chunk);
      yield;
    }
    return chunks;
  }

  private shapeFields(): void {
    const fields = this.map.zones.filter((zone) => zone.kind === "field");
    const { tile } = this.look.field;
    this.drape(
      "groundFields",
      fields.map((zone) => bevelRectDecal(zone, LAYER_LIFT.field, tile, ZONE_FEATHER.field)),
    );
  }

  private shapePatches(patch: ThemeLook["real"]["patches"][number], kind: number): void {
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
    if (this.fine) {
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
    this.drape(`groundPatches${kind}`, pieces);
  }

  /** True when a patch here touches neither a built place nor the two main roads. */
  private freeForPatch(x: number, z: number, r: number): boolean {
    const town = this.zone("town");
    const centre = town ? rectCentre(town) : { x: 0, z: 0 };
    return (
      Math.min(Math.abs(x - centre.x), Math.abs(z - centre.z)) >= r + 3 && !inBuiltZone(this.map.zones, x, z, r + 3)
    );
  }

  private shapeSlopes(chunks: readonly TerrainChunk[]): void {
    const steep = chunks.map((chunk) => slopeOverlay(chunk, SLOPE_LIFT)).filter((overlay) => overlay !== null);
    if (steep.length === 0) return;
    const data = mergeMeshData(steep);
    const scale = this.look.ground.tile;
    const { tile } = slopeRock(this.look);
    data.uvs = data.uvs.map((uv) => (uv * scale) / tile);
    this.shapes.layers.set("groundSlope", groundMesh(data));
  }

  private shapeRoads(): void {
    const { tile } = this.look.road;
    const pieces = townRoads(this.map).map(({ ax, az, bx, bz }) =>
      stripMesh(ax, az, bx, bz, ROAD_WIDTH, LAYER_LIFT.road, tile),
    );
    if (this.fine && !this.map.dungeon && !this.map.arena) {
      trailPaths(this.map).forEach((path, i) => {
        pieces.push(trailRibbon(path, LAYER_LIFT.road - 0.002, tile, i));
      });
      if (this.zone("town")) {
        for (const { x, z, r, seed } of spawnClearings(this.map)) {
          pieces.push(blobDecal(x, z, r, LAYER_LIFT.road - 0.003, tile, seed));
        }
      }
    }
    this.drape("groundRoads", pieces);
  }

  /** These zones are flat, so their shapes needn't follow the terrain. */
  private shapePlazas(): void {
    const { layers } = this.shapes;
    const town = this.zone("town");
    if (town) {
      const { tile } = this.look.town;
      layers.set("groundTown", groundMesh(bevelRectDecal(town, LAYER_LIFT.town, tile, ZONE_FEATHER.town)));
    }
    const arena = this.zone("arena");
    if (arena) {
      const height = ARENA_PLATFORM.height + LAYER_LIFT.arena;
      layers.set("groundArena", groundMesh(bevelRectDecal(arena, height, 5, ZONE_FEATHER.arena)));
    }
  }

  private shapeBossGround(): void {
    const zone = this.zone("boss");
    if (zone) this.drape("groundBoss", bossGroundDecals(zone, LAYER_LIFT.boss, this.look.real.boss.tile));
  }

  private zone(kind: ZoneKind): MapInfo["zones"][number] | undefined {
    return this.map.zones.find((zone) => zone.kind === kind);
  }

  private drape(name: GroundLayerName, pieces: readonly FlatMeshData[]): void {
    if (pieces.length === 0) return;
    this.shapes.layers.set(name, groundMesh(drapeOnTerrain(mergeMeshData(pieces), this.grid, DRAPE_LIFT)));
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

function groundMesh({ positions, normals, uvs, uvs2, indices }: FlatMeshData): GroundMesh {
  return {
    positions: new Float32Array(positions),
    normals: new Float32Array(normals),
    uvs: new Float32Array(uvs),
    uvs2: new Float32Array(uvs2),
    indices: positions.length / 3 > 2 ** 16 ? new Uint32Array(indices) : new Uint16Array(indices),
  };
}
