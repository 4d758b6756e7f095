/** A place that shimmers faintly: something lies there for whoever searches. A map has at most one. */

import { Constants } from "@babylonjs/core/Engines/constants";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { RawTexture } from "@babylonjs/core/Materials/Textures/rawTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { CreatePlane } from "@babylonjs/core/Meshes/Builders/planeBuilder";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { clamp01 } from "#shared/clamp";
import { groundDistance } from "#shared/ground-distance";
import type { HiddenSpotMessage, WorldObject } from "#shared/protocol/world/world-objects";
import { groundHeight } from "#world/ground/ground-height";
import { groundGlow } from "#world/materials/ground-glow";
import { attachTerrainDrape } from "#world/materials/terrain-drape";

const COLOR = new Color3(1, 0.8, 0.35);
const TEXTURE_SIZE = 64;
const STAR_PERIOD_MS = 1800;
/** Share of its period in which a star flashes. */
const STAR_SHARE = 0.35;
const STARS = [
  { x: 0, y: 0.55, z: 0, phase: 0 },
  { x: 0.45, y: 0.35, z: 0.2, phase: 0.21 },
  { x: -0.35, y: 0.8, z: -0.3, phase: 0.43 },
  { x: 0.15, y: 1.05, z: -0.4, phase: 0.62 },
  { x: -0.4, y: 0.3, z: 0.35, phase: 0.83 },
] as const;

interface Shimmer {
  root: TransformNode;
  halo: Mesh;
  haloMaterial: StandardMaterial;
  pool: Mesh;
  poolMaterial: StandardMaterial;
  stars: Mesh[];
}

export class HiddenSpot {
  private spot: WorldObject | null = null;
  /** The page's clock minus the server's. */
  private clockOffset = 0;
  private shimmer: Shimmer | null = null;

  constructor(private readonly scene: Scene) {}

  /** `receivedAt`: page ms at which the message came, also when it was kept for later. */
  set({ now, spot }: HiddenSpotMessage, receivedAt: number): void {
    this.clockOffset = receivedAt - now;
    this.spot = spot;
    if (spot) {
      this.shimmer ??= buildShimmer(this.scene);
      this.shimmer.root.position.set(spot.x, groundHeight(spot.x, spot.z), spot.z);
    }
    this.shimmer?.root.setEnabled(spot !== null);
  }

  /** The spot's id, also if it isn't ready yet: the server decides. */
  nearest(x: number, z: number, range: number): string | null {
    return this.spot && groundDistance(this.spot.x - x, this.spot.z - z) <= range ? this.spot.id : null;
  }

  ready(now: number): boolean {
    return this.spot !== null && this.spot.readyAt + this.clockOffset <= now;
  }

  /** @frame */
  frame(now: number): void {
    if (!this.spot || !this.shimmer) return;
    const { halo, haloMaterial, pool, poolMaterial, stars } = this.shimmer;
    const ready = this.ready(now);
    const wave = 0.5 + 0.5 * Math.sin(now / 520);
    poolMaterial.alpha = ready ? 0.45 + 0.35 * wave : 0.12;
    pool.scaling.setAll(ready ? 1 + 0.08 * wave : 0.8);
    if (halo.isEnabled(false) !== ready) halo.setEnabled(ready);
    haloMaterial.alpha = 0.25 + 0.3 * wave;
    for (let k = 0; k < stars.length; k++) {
      const star = stars[k]!;
      const { y, phase } = STARS[k]!;
      if (star.isVisible !== ready) star.isVisible = ready;
      if (!ready) continue;
      const time = (now / STAR_PERIOD_MS + phase) % 1;
      const brightness = time < STAR_SHARE ? Math.sin((time / STAR_SHARE) * Math.PI) : 0;
      star.scaling.setAll(0.08 + 0.6 * brightness);
      star.position.y = y + 0.15 * Math.sin(now / 900 + k);
    }
  }
}

function buildShimmer(scene: Scene): Shimmer {
  const root = new TransformNode("hiddenSpot", scene);
  const shape = {
    star: drawTexture(scene, "hiddenStarTex", starLight),
    pool: drawTexture(scene, "hiddenPoolTex", (u, v) => Math.max(0, 1 - Math.hypot(u, v)) ** 2 * 0.9),
  };
  const starMaterial = glowMaterial(scene, "hiddenStar", shape.star, 1);
  const poolMaterial = attachTerrainDrape(glowMaterial(scene, "hiddenPool", shape.pool, 0.5));
  const haloMaterial = glowMaterial(scene, "hiddenHalo", shape.pool, 0.4);
  const part = (mesh: Mesh, material: StandardMaterial): Mesh => {
    mesh.material = material;
    mesh.isPickable = false;
    mesh.parent = root;
    return mesh;
  };
  const sprite = (name: string, size: number, material: StandardMaterial): Mesh => {
    const mesh = part(CreatePlane(name, { size }, scene), material);
    mesh.billboardMode = Mesh.BILLBOARDMODE_ALL;
    return mesh;
  };
  const halo = sprite("hiddenSpotHalo", 1.3, haloMaterial);
  halo.position.y = 0.6;
  const pool = groundGlow(scene, "hiddenSpotPool", 2.4, poolMaterial);
  pool.parent = root;
  pool.position.y = 0.06;
  const stars = STARS.map(({ x, y, z }, k) => {
    const star = sprite(`hiddenSpotStar_${k}`, 1, starMaterial);
    star.position.set(x, y, z);
    return star;
  });
  return { root, halo, haloMaterial, pool, poolMaterial, stars };
}

function glowMaterial(scene: Scene, name: string, texture: Texture, alpha: number): StandardMaterial {
  const material = new StandardMaterial(name, scene);
  material.disableLighting = true;
  material.diffuseColor = material.specularColor = Color3.Black();
  material.emissiveColor = COLOR;
  material.opacityTexture = texture;
  material.alpha = alpha;
  material.alphaMode = Constants.ALPHA_ADD;
  material.backFaceCulling = false;
  material.disableDepthWrite = true;
  return material;
}

/** Four points and a soft core. */
function starLight(u: number, v: number): number {
  const ray = (along: number, across: number): number =>
    Math.exp(-26 * Math.abs(across)) * Math.max(0, 1 - Math.abs(along));
  return (ray(v, u) + ray(u, v)) * 0.9 + Math.exp(-30 * (u * u + v * v));
}

/** White; `alpha` of a point between -1 and 1. */
function drawTexture(scene: Scene, name: string, alpha: (u: number, v: number) => number): Texture {
  const pixels = new Uint8Array(TEXTURE_SIZE * TEXTURE_SIZE * 4).fill(255);
  const at = (texel: number): number => ((texel + 0.5) / TEXTURE_SIZE) * 2 - 1;
  for (let y = 0; y < TEXTURE_SIZE; y++) {
    for (let x = 0; x < TEXTURE_SIZE; x++) {
      pixels[(y * TEXTURE_SIZE + x) * 4 + 3] = clamp01(alpha(at(x), at(y))) * 255;
    }
  }
  const texture = RawTexture.CreateRGBATexture(pixels, TEXTURE_SIZE, TEXTURE_SIZE, scene);
  texture.name = name;
  texture.hasAlpha = true;
  texture.wrapU = texture.wrapV = Texture.CLAMP_ADDRESSMODE;
  return texture;
}
