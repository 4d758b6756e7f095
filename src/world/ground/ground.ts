/**
 * The ground of an open map, each of its layers with soft rims. See `ground-shapes.ts` for what lies where.
 */
import type { Material } from "@babylonjs/core/Materials/material";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import type { Scene } from "@babylonjs/core/scene";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Quality } from "#shared/protocol/words";
import type { Steps } from "#shared/steps";
import type { GroundLayer } from "#world/materials/texture-sets";
import type { ThemeLook } from "#world/scene/map-themes";
import { mapRgb, parseHexColor, type Rgb } from "#world/scene/rgb";
import { terrainGrid } from "./ground-height";
import { GroundMaterials, type GroundSurface } from "./ground-layers";
import { type GroundLayerName, type GroundMesh, type GroundShapes, slopeRock } from "./ground-shapes";
import type { PaintedGround } from "./ground-textures";

/** What is drawn over what. */
const LAYER_ORDER = { field: 1, patch: 1.5, road: 2, town: 3, arena: 4, boss: 5 };
const FIELD_DARKEN: Rgb = [0.73, 0.77, 0.81];

export interface Ground {
  applyQuality(quality: Quality): void;
  meshes: readonly Mesh[];
}

export function buildGround(
  scene: Scene,
  map: MapInfo,
  look: ThemeLook,
  quality: Quality,
  shapes: GroundShapes,
): Steps<Ground> {
  return new GroundBuilder(scene, map, look, quality, shapes).build();
}

class GroundBuilder {
  private readonly materials: GroundMaterials;
  private readonly meshes: Mesh[] = [];
  /** 0 to 255. */
  private readonly groundColor: Rgb;

  constructor(
    private readonly scene: Scene,
    map: MapInfo,
    private readonly look: ThemeLook,
    private readonly quality: Quality,
    private readonly shapes: GroundShapes,
  ) {
    this.materials = new GroundMaterials(scene, quality);
    this.groundColor = mapRgb(parseHexColor(map.theme.ground), (part) => Math.round(part * 255));
  }

  *build(): Steps<Ground> {
    const { ground, field, road, town, real, surface } = this.look;
    const color = this.groundColor;
    const grass = this.surface("grass", ground, { color, grain: 26, seed: 1 }, { fades: false });
    for (const [name, shape] of this.shapes.base) {
      this.add(name, shape, grass, 0);
      yield;
    }
    const darker = mapRgb(color, (part, i) => Math.round(part * FIELD_DARKEN[i]));
    this.layer("groundFields", LAYER_ORDER.field, () =>
      this.surface("darkGrass", field, { color: darker, grain: 24, seed: 6 }),
    );
    for (const [kind, { layer }] of real.patches.entries()) {
      yield;
      this.layer(`groundPatches${kind}`, LAYER_ORDER.patch + 0.1 * kind, () =>
        this.surface(`patch${kind}`, layer, { color: [120, 110, 80], grain: 24, seed: 8 + kind }),
      );
    }
    yield;
    this.layer(
      "groundSlope",
      LAYER_ORDER.patch + 0.5,
      () => this.surface("slopeRock", slopeRock(this.look), { color: [120, 115, 105], grain: 24, seed: 12 }),
      -1.2,
    );
    yield;
    const paved = { roughness: surface.paved };
    this.layer("groundRoads", LAYER_ORDER.road, () =>
      this.surface("dirt", road, { color: [150, 118, 78], grain: 30, seed: 2 }, paved),
    );
    yield;
    this.layer(
      "groundTown",
      LAYER_ORDER.town,
      () => this.surface("plaza", town, { color: [176, 164, 140], grain: 34, seed: 3 }, paved),
      0,
    );
    yield;
    this.layer(
      "groundArena",
      LAYER_ORDER.arena,
      () => this.surface("sand", null, { color: [196, 170, 120], grain: 26, seed: 4 }, { roughness: 1 }),
      0,
    );
    yield;
    this.layer("groundBoss", LAYER_ORDER.boss, () =>
      this.surface("bossGround", real.boss, { color: bossGroundColor(color), grain: 22, seed: 5 }),
    );
    yield;
    this.materials.applyGroundQuality(this.quality);
    return { applyQuality: (quality) => this.materials.applyGroundQuality(quality), meshes: this.meshes };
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

  /** `zOffset`: keeps it in front of the terrain on which it lies. */
  private layer(
    name: GroundLayerName,
    order: number,
    material: () => Material,
    zOffset = terrainGrid() ? -1 : 0,
  ): void {
    const shape = this.shapes.layers.get(name);
    if (!shape) return;
    const surface = material();
    surface.zOffset = zOffset;
    this.add(name, shape, surface, order);
  }

  private add(name: string, shape: GroundMesh, material: Material, order: number): void {
    const mesh = new Mesh(name, this.scene);
    Object.assign(new VertexData(), shape).applyToMesh(mesh);
    mesh.material = material;
    mesh.receiveShadows = true;
    mesh.isPickable = false;
    mesh.alphaIndex = order;
    mesh.freezeWorldMatrix();
    this.meshes.push(mesh);
  }
}

/** A dark ground is lifted and a bright one dimmed, towards a greyish violet; 0 to 255. */
function bossGroundColor([r, g, b]: Rgb): Rgb {
  const luminance = (0.3 * r + 0.59 * g + 0.11 * b) / 255;
  const gain = Math.min(1.4, Math.max(0.55, 0.2 / Math.max(luminance, 0.01)));
  const toward = (part: number, violet: number): number => Math.round(Math.min(255, part * gain) * 0.9 + violet * 0.1);
  return [toward(r, 58), toward(g, 50), toward(b, 64)];
}
