/**
 * Shows on the ground where a boss is about to hit: the bright part grows until it fills the dark one, then it lands.
 */
import { CreateSphere } from "@babylonjs/core/Meshes/Builders/sphereBuilder";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { clamp01 } from "#shared/clamp";
import type {
  BossAttackType,
  BossCastEndMessage,
  BossCastMessage,
  BossTheme,
  CastShape,
} from "#shared/protocol/combat-messages";
import type { MonsterState } from "#shared/protocol/room-state";
import type { EntityId } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { attachTerrainDrape } from "#world/materials/terrain-drape";
import type { Rgb } from "#world/scene/rgb";
import type { BossFxEntries } from "./boss-fx-entry";
import { asEffect, type BossMaterials, ON_GROUND } from "./boss-materials";
import { HEAL_SHIELD_COLOR, themeColors } from "./boss-themes";
import { telegraphFill, telegraphOutline, telegraphRim } from "./telegraph-shapes";

export interface TelegraphCast {
  readonly bossId: EntityId;
  readonly type: BossAttackType;
  readonly theme: BossTheme;
  readonly shapes: readonly CastShape[];
  /** None for a heal. */
  readonly markers: readonly TelegraphMarker[];
  /** Page ms. */
  readonly start: number;
  readonly ms: number;
  /** When it landed; null while it is cast. */
  flashAt: number | null;
}

interface TelegraphMarker {
  root: TransformNode;
  base: Mesh;
  fill: Mesh;
  rim: Mesh;
  glow: Mesh;
  line: boolean;
}

/** Ms that a landed cast flashes. */
export const LANDING_MS = 420;
/** How much longer a cast is shown when the message about its end got lost. */
export const LOST_END_MS = 1500;

const TELEGRAPH_PALETTES = {
  danger: { base: [0.16, 0.02, 0.02], fill: [0.8, 0.14, 0.07], rim: [0.94, 0.88, 0.78] },
  summon: { base: [0.07, 0.03, 0.12], fill: [0.5, 0.3, 0.8], rim: [0.86, 0.8, 0.95] },
} as const satisfies Record<string, Record<string, Rgb>>;
const TELEGRAPH_ALPHAS = { base: 0.45, fill: 0.55, rim: 0.9, flash: 0.6 };
/** Metres above the ground. */
const HEIGHTS = { base: 0.06, fill: 0.075, rim: 0.09, underRim: -0.005 };
const RIM_WIDTH = 0.16;
const GLOW_WIDTH = 0.7;

interface HealShield {
  sphere: Mesh;
  start: number;
  ms: number;
}

export class BossTelegraphs {
  /** In order of arrival. */
  readonly casts: TelegraphCast[] = [];
  /** Counted since the player entered the map. */
  readonly counts = { casts: 0, landings: 0, cancellations: 0, heals: 0 };
  private readonly shields = new Map<EntityId, HealShield>();

  constructor(private readonly materials: BossMaterials) {}

  get shieldCount(): number {
    return this.shields.size;
  }

  start({ bossId, type, theme, shapes, ms }: BossCastMessage, now: number): void {
    this.counts.casts++;
    const replaced = this.running(bossId);
    if (replaced) this.remove(replaced);
    if (type === "heal") this.buildShield(bossId, shapes[0], now, ms);
    const markers = type === "heal" ? [] : shapes.map((shape) => this.buildMarker(shape, type === "summon"));
    this.casts.push({ bossId, type, theme, shapes, markers, start: now, ms, flashAt: null });
  }

  /** Returns the cast if it has landed; null if it was cancelled. */
  end({ bossId, landed }: BossCastEndMessage, now: number): TelegraphCast | null {
    const cast = this.running(bossId);
    if (!cast) return null;
    if (cast.type === "heal") this.removeShield(bossId);
    if (!landed) {
      this.counts.cancellations++;
      this.remove(cast);
      return null;
    }
    if (cast.type === "heal") this.counts.heals++;
    this.counts.landings++;
    cast.flashAt = now;
    const { flash } = themeColors(cast.theme);
    const paint = { color: flash, alpha: TELEGRAPH_ALPHAS.flash, blend: "mix", layer: 3 } as const;
    const material = attachTerrainDrape(this.materials.get(`flash_${cast.theme}`, paint));
    for (const { base, fill, rim } of cast.markers) {
      base.setEnabled(false);
      rim.setEnabled(false);
      fill.scaling.set(1, 1, 1);
      fill.material = material;
      fill.visibility = 1;
    }
    return cast;
  }

  /** @frame */
  update(now: number, monsters: BossFxEntries<MonsterState>): void {
    for (let n = this.casts.length - 1; n >= 0; n--) {
      const cast = this.casts[n]!;
      if (cast.flashAt !== null) this.fade(cast, (now - cast.flashAt) / LANDING_MS);
      else if (now - cast.start > cast.ms + LOST_END_MS) this.remove(cast);
      else grow(cast, now);
    }
    for (const [bossId, shield] of this.shields) {
      const boss = monsters.get(bossId);
      if (now - shield.start > shield.ms + LOST_END_MS || boss?.state.dead) this.removeShield(bossId);
      else if (boss) placeShield(shield, boss.avatar.x, boss.avatar.z, now);
    }
  }

  private running(bossId: EntityId): TelegraphCast | undefined {
    return this.casts.find((cast) => cast.bossId === bossId && cast.flashAt === null);
  }

  private remove(cast: TelegraphCast): void {
    for (const { root } of cast.markers) root.dispose();
    this.casts.splice(this.casts.indexOf(cast), 1);
  }

  private fade(cast: TelegraphCast, faded: number): void {
    if (faded >= 1) this.remove(cast);
    else for (const { fill } of cast.markers) fill.visibility = (1 - faded) ** 2;
  }

  private buildMarker(shape: CastShape, summons: boolean): TelegraphMarker {
    const { scene } = this.materials;
    const name = summons ? "summon" : "danger";
    const outline = telegraphOutline(shape);
    const root = new TransformNode("bossTelegraph", scene);
    root.position.set(shape.x, groundHeight(shape.x, shape.z), shape.z);
    root.rotation.y = -shape.facing;
    const part = (key: "base" | "fill" | "rim" | "glow", data: VertexData, layer: number): Mesh => {
      const paint = key === "glow" ? "fill" : key;
      const material = this.materials.get(`${name}_${key}`, {
        color: TELEGRAPH_PALETTES[name][paint],
        alpha: TELEGRAPH_ALPHAS[key === "glow" ? "rim" : key],
        blend: "mix",
        layer,
      });
      const mesh = asEffect(new Mesh(`bossTelegraph_${key}`, scene), attachTerrainDrape(material));
      data.applyToMesh(mesh);
      mesh.hasVertexAlpha = Boolean(data.colors);
      mesh.alphaIndex = ON_GROUND + layer;
      mesh.parent = root;
      return mesh;
    };
    const base = part("base", telegraphFill(outline, 0.62), 1);
    const fill = part("fill", telegraphFill(outline, 0.5), 2);
    const rim = part("rim", telegraphRim(outline, RIM_WIDTH), 3);
    const glow = part("glow", telegraphRim(outline, GLOW_WIDTH, 0), 3);
    base.position.y = HEIGHTS.base;
    fill.position.y = HEIGHTS.fill;
    rim.position.y = HEIGHTS.rim;
    glow.parent = rim;
    glow.position.y = HEIGHTS.underRim;
    const line = shape.kind === "line";
    fill.scaling.set(SMALLEST, 1, line ? 1 : SMALLEST);
    return { root, base, fill, rim, glow, line };
  }

  private buildShield(bossId: EntityId, shape: CastShape | undefined, now: number, ms: number): void {
    this.removeShield(bossId);
    const { x = 0, z = 0, radius = 3.5 } = shape ?? {};
    const paint = { color: HEAL_SHIELD_COLOR, alpha: 0.32, blend: "add", layer: 6 } as const;
    const sphere = CreateSphere("bossHealShield", { diameter: 2 * radius, segments: 20 }, this.materials.scene);
    asEffect(sphere, this.materials.get("heal_shield", paint)).scaling.y = 0.85;
    const shield = { sphere, start: now, ms };
    placeShield(shield, x, z, now);
    this.shields.set(bossId, shield);
  }

  private removeShield(bossId: EntityId): void {
    this.shields.get(bossId)?.sphere.dispose();
    this.shields.delete(bossId);
  }
}

/** Share of its size from which a marker grows. */
const SMALLEST = 0.02;

function grow({ markers, start, ms }: TelegraphCast, now: number): void {
  const p = telegraphProgress(now - start, ms);
  const pulse = 0.78 + 0.22 * Math.sin(now / (p > 0.7 ? 45 : 90));
  const size = Math.max(SMALLEST, p);
  for (const { fill, rim, glow, line } of markers) {
    fill.scaling.x = size;
    if (!line) fill.scaling.z = size;
    fill.visibility = 0.55 + 0.45 * p;
    rim.visibility = pulse;
    glow.visibility = 0.45 + 0.55 * p * pulse;
  }
}

function telegraphProgress(elapsed: number, ms: number): number {
  return ms > 0 ? clamp01(elapsed / ms) : 1;
}

function placeShield({ sphere, start, ms }: HealShield, x: number, z: number, now: number): void {
  sphere.position.set(x, groundHeight(x, z) + 0.4, z);
  sphere.rotation.y = now / 900;
  sphere.visibility = 0.55 + 0.25 * Math.sin(now / 140) + 0.2 * Math.min(1, (now - start) / Math.max(1, ms));
}
