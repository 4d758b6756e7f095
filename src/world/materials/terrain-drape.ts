/** Lays flat marks (rings, glows, shades) onto the terrain while they are drawn, so that they can move for free. */
import { Constants } from "@babylonjs/core/Engines/constants";
import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import { RawTexture } from "@babylonjs/core/Materials/Textures/rawTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { UniformBuffer } from "@babylonjs/core/Materials/uniformBuffer";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";
import type { Scene } from "@babylonjs/core/scene";
import type { TerrainGrid } from "#shared/terrain/terrain-sample";
import { terrainGrid } from "#world/ground/ground-height";

const heightTextures = new WeakMap<Scene, { grid: TerrainGrid; texture: Texture }>();

/** The heights as they stand in the grid, for the shader to read. */
function drapeHeightTexture(scene: Scene, grid: TerrainGrid): Texture {
  const known = heightTextures.get(scene);
  if (known?.grid === grid) return known.texture;
  known?.texture.dispose();
  const side = grid.n + 1;
  const texture = RawTexture.CreateRTexture(
    grid.h,
    side,
    side,
    scene,
    false,
    false,
    Texture.NEAREST_SAMPLINGMODE,
    Constants.TEXTURETYPE_FLOAT,
  );
  texture.wrapU = texture.wrapV = Texture.CLAMP_ADDRESSMODE;
  heightTextures.set(scene, { grid, texture });
  return texture;
}

const draped = new WeakSet<Material>();

/** For the material of a flat decal; place its mesh at `groundHeight`. Flat maps need nothing. */
export function attachTerrainDrape<M extends Material>(material: M): M {
  if (!terrainGrid() || draped.has(material)) return material;
  draped.add(material);
  new TerrainDrapePlugin(material);
  return material;
}

class TerrainDrapePlugin extends MaterialPluginBase {
  /** Read here, because the engine clones a plugin by passing it nothing but the material. */
  private readonly grid = terrainGrid();
  private readonly heights: Texture | null;

  constructor(material: Material) {
    super(material, "TerrainDrape", 220, { TDRAPE: false });
    this.heights = this.grid && drapeHeightTexture(material.getScene(), this.grid);
    draped.add(material);
    this._enable(true);
  }

  override getClassName(): string {
    return "TerrainDrapePlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.TDRAPE = this.heights !== null;
  }

  override isReadyForSubMesh(): boolean {
    return this.heights?.isReady() ?? true;
  }

  override getSamplers(samplers: string[]): void {
    samplers.push("tDrapeH");
  }

  override getUniforms(): { ubo: { name: string; size: number; type: string }[]; vertex: string } {
    return { ubo: [{ name: "vTDrape", size: 4, type: "vec4" }], vertex: "uniform vec4 vTDrape;" };
  }

  override bindForSubMesh(uniforms: UniformBuffer): void {
    if (!this.grid || !this.heights) return;
    uniforms.updateFloat4("vTDrape", this.grid.x0, this.grid.z0, this.grid.step, this.grid.n);
    uniforms.setTexture("tDrapeH", this.heights);
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "vertex") return null;
    return {
      // cut into the same two triangles as the terrain's mesh
      CUSTOM_VERTEX_DEFINITIONS: `
        #ifdef TDRAPE
          uniform highp sampler2D tDrapeH;
          float drapeTexel(vec2 cell) { return texture2D(tDrapeH, (cell + .5) / (vTDrape.w + 1.)).r; }
          float drapeHeight(vec2 p) {
            vec2 g = clamp((p - vTDrape.xy) / vTDrape.z, 0., vTDrape.w - .001);
            vec2 c = floor(g);
            vec2 f = g - c;
            float a = drapeTexel(c);
            float d = drapeTexel(c + 1.);
            if (f.x >= f.y) {
              float b = drapeTexel(c + vec2(1., 0.));
              return a + (b - a) * f.x + (d - b) * f.y;
            }
            float e = drapeTexel(c + vec2(0., 1.));
            return a + (e - a) * f.y + (d - e) * f.x;
          }
        #endif`,
      CUSTOM_VERTEX_UPDATE_WORLDPOS: `
        #ifdef TDRAPE
          worldPos.y += drapeHeight(worldPos.xz) - drapeHeight(finalWorld[3].xz);
          vPositionW = worldPos.xyz;
        #endif`,
    };
  }
}

RegisterClass("BABYLON.TerrainDrapePlugin", TerrainDrapePlugin);
