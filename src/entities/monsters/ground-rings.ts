/** Flat marks on the ground: a soft shadow under each body, and a burning ring under elite monsters and bosses. */

import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import type { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import type { InstancedMesh } from "@babylonjs/core/Meshes/instancedMesh";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import type { Avatar } from "#entities/avatar/avatar";
import { radialTexture } from "#world/materials/ground-glow";
import { attachTerrainDrape } from "#world/materials/terrain-drape";
import { GroundShades } from "./ground-shades";

const GROUND_SHADE_ALPHA = 0.5;
const ELITE_RING_COLOR = "#ffb02e";
const ELITE_RING_SIZE = (bodyHeight: number): number => Math.max(1.7, bodyHeight * 1.15);
const BOSS_RING_COLOR = "#e02418";

interface Mark {
  template: Mesh;
  material: StandardMaterial;
}

export class GroundRings {
  private elite: Mark | null = null;
  private boss: Mark | null = null;
  private ring: Texture | null = null;
  private shade: (Mark & { shades: GroundShades }) | null = null;

  constructor(private readonly scene: Scene) {}

  setEliteAura(avatar: Avatar, on: boolean, height: number, boss: boolean): void {
    if (!on) {
      avatar.aura?.dispose();
      avatar.aura = null;
    } else if (!avatar.aura) {
      const mark = boss ? this.bossMark() : this.eliteMark();
      avatar.aura = place(mark, avatar, boss ? "bossAura" : "eliteAura", ELITE_RING_SIZE(height), 0.09);
    }
  }

  /** Call it once for each avatar. `size`: metres. */
  setGroundShade(avatar: Avatar, size: number): void {
    if (avatar.shade) return;
    avatar.shade = { width: size, length: size, shown: true };
  }

  /** @frame Call it before `layShade`. */
  beginShades(): void {
    this.shade?.shades.begin();
  }

  /** @frame Call it for each avatar, after all of them have been positioned. */
  layShade({ root, shade, seen }: Avatar): void {
    if (!seen || !shade?.shown || !root.isEnabled(false)) return;
    this.shade ??= this.buildShades();
    this.shade.shades.add(root, shade);
  }

  /** @frame Call it after `layShade`. */
  endShades(): void {
    this.shade?.shades.end();
  }

  /** @frame */
  pulse(glowTime: number): void {
    if (this.elite) this.elite.material.alpha = 0.62 + 0.2 * Math.sin(2.4 * glowTime);
    if (this.boss) this.boss.material.alpha = 0.5 + 0.18 * Math.sin(1.3 * glowTime);
  }

  dispose(): void {
    for (const mark of [this.elite, this.boss, this.shade]) mark?.template.dispose(false, true);
    this.elite = this.boss = this.shade = this.ring = null;
  }

  private buildShades(): Mark & { shades: GroundShades } {
    const shape = radialTexture(this.scene, "groundShadeTex", [
      [0, 1],
      [0.35, 0.8],
      [0.7, 0.28],
      [1, 0],
    ]);
    const mark = buildMark(this.scene, "groundShade", 4, -2, [0, 0, 0], shape);
    mark.material.alpha = GROUND_SHADE_ALPHA;
    mark.material.fogEnabled = false;
    return { ...mark, shades: new GroundShades(mark.template) };
  }

  private ringShape(): Texture {
    this.ring ??= ringTexture(this.scene);
    return this.ring;
  }

  private eliteMark(): Mark {
    this.elite ??= buildMark(this.scene, "eliteRing", 6, -3, color(ELITE_RING_COLOR), this.ringShape());
    return this.elite;
  }

  private bossMark(): Mark {
    this.boss ??= buildMark(this.scene, "bossRing", 6, -3, color(BOSS_RING_COLOR), this.ringShape());
    return this.boss;
  }
}

function place(mark: Mark, avatar: Avatar, name: string, size: number, height: number): InstancedMesh {
  const instance = mark.template.createInstance(name);
  instance.parent = avatar.root;
  instance.position.y = height;
  instance.scaling.setAll(size);
  instance.isPickable = false;
  return instance;
}

function buildMark(
  scene: Scene,
  name: string,
  subdivisions: number,
  zOffset: number,
  emissive: readonly [number, number, number],
  shape: Texture,
): Mark {
  const material = new StandardMaterial(`${name}Mat`, scene);
  material.diffuseColor = material.specularColor = new Color3(0, 0, 0);
  material.emissiveColor = new Color3(...emissive);
  material.disableLighting = true;
  material.opacityTexture = shape;
  material.backFaceCulling = false;
  material.disableDepthWrite = true;
  material.zOffset = zOffset;
  attachTerrainDrape(material);

  const template = CreateGround(name, { width: 1, height: 1, subdivisions }, scene);
  template.material = material;
  template.isPickable = false;
  template.isVisible = false;
  return { template, material };
}

/** A white ring with a transparent middle. */
function ringTexture(scene: Scene): Texture {
  const texture = new DynamicTexture("eliteRingTex", 128, scene, true);
  const pen = texture.getContext() as CanvasRenderingContext2D;
  const light = pen.createRadialGradient(64, 64, 20, 64, 64, 64);
  for (const [at, alpha] of [
    [0, 0],
    [0.55, 0.12],
    [0.82, 0.95],
    [0.92, 0.5],
    [1, 0],
  ] as const)
    light.addColorStop(at, `rgba(255, 255, 255, ${alpha})`);
  pen.fillStyle = light;
  pen.fillRect(0, 0, 128, 128);
  texture.update();
  texture.hasAlpha = true;
  return texture;
}

function color(hex: string): [number, number, number] {
  const { r, g, b } = Color3.FromHexString(hex);
  return [r, g, b];
}
