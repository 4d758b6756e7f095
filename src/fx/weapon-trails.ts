/**
 * The short bright ribbons behind the blades of warriors and assassins. They are kept in the space of the one who
 * swings, so that a runner does not smear them over the ground, and a slow blade leaves nothing.
 */

import { VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import type { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Matrix, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import type { EffectQuality } from "#platform/settings/settings-store";
import { clamp01 } from "#shared/clamp";
import type { Rgb } from "#world/scene/rgb";
import { effectMaterial } from "./effect-material";

export interface TrailStyle {
  /** Ms. */
  life: number;
  alpha: number;
  tint: Rgb;
  /** Along the blade, from its grip at 0 to its tip at 1. */
  from: number;
  to: number;
}

export type SwingKind = "basic" | "ride" | "skill";

const STEEL: Rgb = [0.82, 0.9, 1];
const SHADE: Rgb = [0.78, 0.82, 1];

const TRAIL_STYLES: Readonly<Record<"warrior" | "assassin", Readonly<Record<SwingKind, TrailStyle>>>> = {
  warrior: {
    basic: { life: 130, alpha: 0.42, tint: STEEL, from: 0.2, to: 0.95 },
    ride: { life: 150, alpha: 0.5, tint: STEEL, from: 0.2, to: 0.95 },
    skill: { life: 210, alpha: 0.85, tint: [0.78, 0.9, 1], from: 0.12, to: 1 },
  },
  assassin: {
    basic: { life: 120, alpha: 0.55, tint: SHADE, from: 0.15, to: 0.95 },
    ride: { life: 140, alpha: 0.6, tint: SHADE, from: 0.15, to: 0.95 },
    skill: { life: 190, alpha: 1, tint: [0.78, 0.6, 1], from: 0.1, to: 1 },
  },
};

const PAIRS = 22;
const TRAIL_SAMPLES = { high: PAIRS, low: 10 };
/** On high quality, the most ribbons that are ever made; on low, the most that run at once. */
const TRAIL_LIMITS = { high: 12, low: 4 };
/** Metres a second: below it a blade leaves nothing, this much above it the whole ribbon. */
const TRAIL_MIN_SPEED = 1.2;
const SPEED_RAMP = 3.8;
/** A ribbon lasts a little over three frames, however slow they are. */
const MIN_LIFE_FRAMES = 3.2;

export interface TrailsInfo {
  busy: number;
  pooled: number;
  /** Length of a frame, smoothed. */
  frameMs: number;
  started: number;
  /** Metres, and metres a second. */
  trails: { samples: number; topSpeed: number; shown: boolean; length: number }[];
}

interface Sample {
  base: Vector3;
  tip: Vector3;
  at: number;
  speed: number;
}

interface WeaponTrail {
  mesh: Mesh;
  positions: Float32Array;
  colors: Float32Array;
  uvs: Float32Array;
  /** Newest first; only the first `count` are valid. */
  samples: Sample[];
  count: number;
  style: TrailStyle;
  until: number;
  /** Null while it waits in the pool. */
  blade: TransformNode | null;
  root: TransformNode | null;
}

const toRoot = new Matrix();
const point = new Vector3();

export class WeaponTrails {
  private readonly trails: WeaponTrail[] = [];
  private readonly materials = new Map<Rgb, StandardMaterial>();
  private readonly texture: Texture;
  /** By which factor swings take longer. */
  timeScale = 1;
  private started = 0;
  private frameMs = 16;
  private lastUpdateAt = 0;

  constructor(
    private readonly scene: Scene,
    private quality: EffectQuality = "high",
  ) {
    this.texture = loadStrip(scene);
  }

  get info(): TrailsInfo {
    const busy = this.trails.filter(({ blade }) => blade);
    return {
      busy: busy.length,
      pooled: this.trails.length - busy.length,
      frameMs: this.frameMs,
      started: this.started,
      trails: busy.map(({ samples, count, mesh }) => ({
        samples: count,
        topSpeed: Math.max(0, ...samples.slice(0, count).map(({ speed }) => speed)),
        shown: mesh.isEnabled(false),
        length: Vector3.Distance(samples[0]!.base, samples[0]!.tip),
      })),
    };
  }

  setQuality(quality: EffectQuality): void {
    this.quality = quality;
  }

  /** Call it right after the swing has started; `ms`: what is left of it. */
  swing(
    root: TransformNode,
    blades: readonly TransformNode[],
    cls: "warrior" | "assassin",
    kind: SwingKind,
    ms: number,
    own = false,
  ): void {
    if (ms <= 0 || !trailWanted(this.quality, kind, own)) return;
    const style = TRAIL_STYLES[cls][kind];
    const until = performance.now() + ms * this.timeScale;
    for (const blade of blades) {
      let trail = this.trails.find((running) => running.blade === blade);
      if (trail) trail.until = Math.max(trail.until, until);
      else {
        trail = this.acquire() ?? undefined;
        if (!trail) return;
        trail.until = until;
        trail.count = 0;
        this.started++;
      }
      trail.blade = blade;
      trail.root = root;
      trail.style = style;
      trail.mesh.material = this.materialOf(style.tint);
    }
  }

  /** @frame Page ms; once the bodies have taken this frame's pose. */
  update(now: number): void {
    if (this.lastUpdateAt > 0) this.frameMs = 0.8 * this.frameMs + 0.2 * Math.min(250, now - this.lastUpdateAt);
    this.lastUpdateAt = now;
    for (const trail of this.trails) {
      const { blade, root } = trail;
      if (!blade || !root) continue;
      const life = Math.max(trail.style.life, MIN_LIFE_FRAMES * this.frameMs) * this.timeScale;
      if (blade.isDisposed() || root.isDisposed() || now > trail.until + life) {
        trail.blade = trail.root = null;
        trail.mesh.setEnabled(false);
        continue;
      }
      if (now <= trail.until + this.frameMs && blade.isEnabled()) {
        takeSample(trail, blade, root, now, TRAIL_SAMPLES[this.quality], this.timeScale);
      }
      draw(trail, root, now, life);
    }
  }

  dispose(): void {
    for (const { mesh } of this.trails) mesh.dispose();
    for (const material of this.materials.values()) material.dispose();
    this.texture.dispose();
    this.trails.length = 0;
    this.materials.clear();
  }

  private acquire(): WeaponTrail | null {
    let busy = 0;
    for (const trail of this.trails) if (trail.blade) busy++;
    if (this.quality === "low" && busy >= TRAIL_LIMITS.low) return null;
    const idle = this.trails.find((trail) => !trail.blade);
    if (idle) return idle;
    if (this.trails.length >= TRAIL_LIMITS.high) return null;
    const trail = buildTrail(this.scene, this.trails.length);
    this.trails.push(trail);
    return trail;
  }

  private materialOf(tint: Rgb): StandardMaterial {
    let material = this.materials.get(tint);
    if (!material) {
      material = effectMaterial(this.scene, "weaponTrailMat", tint, "add", this.texture);
      this.materials.set(tint, material);
    }
    return material;
  }
}

function trailWanted(quality: EffectQuality, kind: SwingKind, own: boolean): boolean {
  return quality === "high" || own || kind === "skill";
}

/** Old and slow parts of a ribbon fade. */
export function trailAlpha(style: TrailStyle, age: number, speed: number, life = style.life): number {
  const left = 1 - age / life;
  if (left <= 0) return 0;
  return style.alpha * left * left * clamp01((speed - TRAIL_MIN_SPEED) / SPEED_RAMP);
}

function loadStrip(scene: Scene): Texture {
  const texture = new Texture("/assets/mage-fx/slash_strip2.png", scene, false, true);
  texture.hasAlpha = true;
  texture.wrapU = texture.wrapV = Texture.CLAMP_ADDRESSMODE;
  return texture;
}

function buildTrail(scene: Scene, index: number): WeaponTrail {
  const mesh = new Mesh(`weaponTrail_${index}`, scene);
  const data = new VertexData();
  const positions = new Float32Array(PAIRS * 2 * 3);
  const colors = new Float32Array(PAIRS * 2 * 4).fill(1);
  const uvs = new Float32Array(PAIRS * 2 * 2);
  const indices: number[] = [];
  for (let v = 0; v < (PAIRS - 1) * 2; v += 2) indices.push(v, v + 2, v + 1, v + 1, v + 2, v + 3);
  data.positions = positions;
  data.colors = colors;
  data.uvs = uvs;
  data.indices = indices;
  data.applyToMesh(mesh, true);
  mesh.hasVertexAlpha = true;
  mesh.isPickable = false;
  mesh.receiveShadows = false;
  mesh.alwaysSelectAsActiveMesh = true;
  mesh.doNotSyncBoundingInfo = true;
  mesh.setEnabled(false);
  const samples = Array.from({ length: PAIRS }, () => ({ base: new Vector3(), tip: new Vector3(), at: 0, speed: 0 }));
  const style = TRAIL_STYLES.warrior.basic;
  return { mesh, positions, colors, uvs, samples, count: 0, style, until: 0, blade: null, root: null };
}

function takeSample(
  trail: WeaponTrail,
  blade: TransformNode,
  root: TransformNode,
  now: number,
  limit: number,
  timeScale: number,
): void {
  // The arm has moved since the engine last computed these matrices.
  const bladeInWorld = blade.computeWorldMatrix(true);
  root.getWorldMatrix().invertToRef(toRoot);
  bladeInWorld.multiplyToRef(toRoot, toRoot);

  const { samples, style } = trail;
  const newest = samples.pop()!;
  const previous = trail.count > 0 ? samples[0]! : null;
  samples.unshift(newest);
  Vector3.TransformCoordinatesFromFloatsToRef(0, style.from, 0, toRoot, newest.base);
  Vector3.TransformCoordinatesFromFloatsToRef(0, style.to, 0, toRoot, newest.tip);
  newest.at = now;
  newest.speed = previous
    ? (timeScale * Vector3.Distance(newest.tip, previous.tip)) / Math.max(0.004, (now - previous.at) / 1000)
    : 0;
  trail.count = Math.min(trail.count + 1, limit);
}

function draw(trail: WeaponTrail, root: TransformNode, now: number, life: number): void {
  const { mesh, positions, colors, uvs, samples, count, style } = trail;
  let visible = false;
  if (count >= 2) {
    const toWorld = root.computeWorldMatrix(true);
    // Spreads all pairs over the visible part, up to the first sample that is too old.
    let last = 1;
    while (last < count - 1 && now - samples[last]!.at < life) last++;
    for (let pair = 0; pair < PAIRS; pair++) {
      const place = (pair / (PAIRS - 1)) * last;
      const index = Math.min(last - 1, Math.floor(place));
      const share = place - index;
      const before = samples[Math.max(0, index - 1)]!;
      const newer = samples[index]!;
      const older = samples[index + 1]!;
      const after = samples[Math.min(count - 1, index + 2)]!;
      const age = now - (newer.at + (older.at - newer.at) * share);
      const speed = (newer.speed * (1 - share) + older.speed + after.speed * share) / 2;
      const alpha = trailAlpha(style, age, speed, life);
      if (alpha > 0.01) visible = true;
      curve(before.base, newer.base, older.base, after.base, share);
      Vector3.TransformCoordinatesToRef(point, toWorld, point).toArray(positions, pair * 6);
      curve(before.tip, newer.tip, older.tip, after.tip, share);
      Vector3.TransformCoordinatesToRef(point, toWorld, point).toArray(positions, pair * 6 + 3);
      colors[pair * 8 + 3] = 0.35 * alpha;
      colors[pair * 8 + 7] = alpha;
      uvs[pair * 4] = uvs[pair * 4 + 2] = Math.min(1, age / life);
      uvs[pair * 4 + 3] = 1;
    }
  }
  if (mesh.isEnabled(false) !== visible) mesh.setEnabled(visible);
  if (!visible) return;
  mesh.updateVerticesData(VertexBuffer.PositionKind, positions);
  mesh.updateVerticesData(VertexBuffer.ColorKind, colors);
  mesh.updateVerticesData(VertexBuffer.UVKind, uvs);
}

/** Writes `point`, between `b` and `c`. A fast blade turns so far in a frame that straight lines would show corners. */
function curve(a: Vector3, b: Vector3, c: Vector3, d: Vector3, t: number): void {
  const t2 = t * t;
  const t3 = t2 * t;
  const ofA = 0.5 * (2 * t2 - t3 - t);
  const ofB = 0.5 * (3 * t3 - 5 * t2 + 2);
  const ofC = 0.5 * (4 * t2 - 3 * t3 + t);
  const ofD = 0.5 * (t3 - t2);
  point.set(
    a.x * ofA + b.x * ofB + c.x * ofC + d.x * ofD,
    a.y * ofA + b.y * ofB + c.y * ofC + d.y * ofD,
    a.z * ofA + b.z * ofB + c.z * ofC + d.z * ofD,
  );
}
