/**
 * The base of all effects of spells, blows and events: pooled sprites that a step function moves each
 * frame, and bursts of particles that share one system for each preset.
 */
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Observer } from "@babylonjs/core/Misc/observable";
import type { Scene } from "@babylonjs/core/scene";
import type { FxBlend } from "#fx/effect-material";
import type { WorldPoint } from "#fx/locate";
import type { EffectQuality } from "#platform/settings/settings-store";
import type { Rgb } from "#world/scene/rgb";
import { FxPuffs } from "./fx-puffs";
import { type FxJob, FxSprite, type SpriteMode } from "./fx-sprite";
import { MAGE_PUFFS, type PuffPreset } from "./puff-presets";
import { type SkillFxSkin, tintBySkin } from "./skill-fx-skins";

/** Sprites for each combination of mode, texture and blend. */
const SPRITE_POOL_SIZE = 24;
const LOW_COUNT_SHARE = 0.35;
/** Longest time in seconds that a frame counts, so that effects don't jump ahead after a stall. */
const LONGEST_STEP = 0.1;

/** Sprite sheets: columns and rows. */
const ATLAS_GRIDS: ReadonlyMap<string, readonly [columns: number, rows: number]> = new Map([
  ["lightning_4x1", [4, 1]],
  ["electro_1x4", [1, 4]],
  ["electric_splat_2x2", [2, 2]],
  ["blood_2x2", [2, 2]],
  ["ice_shards_2x2", [2, 2]],
  ["shadow_4x4", [4, 4]],
]);

/** Textures that exist without their colours, for skins. */
const GREY_TEXTURES: ReadonlySet<string> = new Set([
  "fire_4x4",
  "explosion_3x3",
  "blood_2x2",
  "ring_thin",
  "ring_wave",
  "ring_spiky",
  "ground_crack",
  "frost",
  "ice_shards_2x2",
  "lightning_4x1",
  "electro_1x4",
  "electric_splat_2x2",
  "beam_red",
  "fire_crack",
  "glow_ball",
  "flare",
  "star",
]);

function greyVariant(texture: string): string {
  return GREY_TEXTURES.has(texture) ? `${texture}~g` : texture;
}

function textureFile(name: string): string {
  return name.endsWith("~g") ? `/assets/cosmetic-fx/grey/${name.slice(0, -2)}.png` : `/assets/mage-fx/${name}.png`;
}

const along = new Vector3();
const towards = new Vector3();
const side = new Vector3();

export class SpriteFx {
  /** While an effect is being started or moved: whose colours it takes. */
  skin: SkillFxSkin | null = null;
  /** By which factor everything takes longer. */
  slowMo = 1;
  protected low: boolean;
  private readonly textures = new Map<string, Texture>();
  private readonly pools = new Map<string, FxSprite[]>();
  private readonly puffs: FxPuffs[] = [];
  /** The same systems, by skin and by the name of the preset. */
  private readonly puffsBySkin = new Map<SkillFxSkin | null, Map<string, FxPuffs>>();
  private readonly jobs: FxJob[] = [];
  /** Index of the job that is being updated: this may add and remove jobs. */
  private turn = 0;
  private updatedAt = performance.now();
  private readonly frame: Observer<Scene>;
  private warned = false;

  constructor(
    protected readonly scene: Scene,
    quality: EffectQuality,
  ) {
    this.low = quality === "low";
    this.frame = scene.onBeforeRenderObservable.add(() => this.update());
  }

  /** Applies only to effects that start later. */
  setQuality(quality: EffectQuality): void {
    this.low = quality === "low";
  }

  /** @frame */
  update(now = performance.now()): void {
    const dt = Math.min(LONGEST_STEP, Math.max(0, now - this.updatedAt) / 1000) / this.slowMo;
    this.updatedAt = now;
    for (this.turn = 0; this.turn < this.jobs.length; this.turn++) this.advance(this.jobs[this.turn]!, dt, now);
    this.skin = null;
    for (const puffs of this.puffs) puffs.release(this.slowMo);
  }

  dispose(): void {
    this.scene.onBeforeRenderObservable.remove(this.frame);
    this.jobs.length = 0;
    for (const pool of this.pools.values()) for (const sprite of pool) sprite.dispose();
    for (const puffs of this.puffs) puffs.dispose();
    for (const texture of this.textures.values()) texture.dispose();
    this.pools.clear();
    this.puffs.length = 0;
    this.puffsBySkin.clear();
    this.textures.clear();
  }

  /** Takes a sprite from its pool. Give it to a job at once, whose step places it. */
  protected sprite(mode: SpriteMode, texture: string, blend: FxBlend, color: Rgb, cell = 0): FxSprite {
    const { skin } = this;
    const shown = skin ? greyVariant(texture) : texture;
    const grid = ATLAS_GRIDS.get(texture);
    const key = `${mode}|${shown}|${blend}`;
    let pool = this.pools.get(key);
    if (!pool) {
      pool = [];
      this.pools.set(key, pool);
    }
    let sprite = pool.find(({ busy }) => !busy);
    if (!sprite && pool.length >= SPRITE_POOL_SIZE) {
      sprite = pool.reduce((oldest, other) => (other.since < oldest.since ? other : oldest));
      if (sprite.job) this.cancel(sprite.job);
    }
    if (!sprite) {
      const texture = grid ? this.cellTexture(shown, grid) : this.texture(shown);
      sprite = new FxSprite(this.scene, `${key}_${pool.length}`, mode, blend, texture, grid !== undefined);
      pool.push(sprite);
    }
    sprite.take(skin ? tintBySkin(skin, color) : color, performance.now());
    sprite.setCell(cell);
    return sprite;
  }

  /** Several of a kind, fewer on low quality. */
  protected layers(high: number, low: number, build: (index: number) => FxSprite): FxSprite[] {
    return Array.from({ length: this.low ? low : high }, (_, index) => build(index));
  }

  /** Starts an effect. Layers that this quality leaves out may be null. */
  protected job(
    ms: number,
    layers: readonly (FxSprite | null)[],
    step: FxJob["step"],
    end: FxJob["end"] = null,
    follow: FxJob["follow"] = null,
  ): void {
    const sprites = layers.filter((layer) => layer !== null);
    const now = performance.now();
    const job: FxJob = { startedAt: now, ms, step, sprites, end, follow, skin: this.skin };
    for (const sprite of sprites) sprite.job = job;
    this.jobs.push(job);
    step(0, 0, now);
  }

  /** Emits particles around a point with the next frame. */
  protected emit(
    preset: string,
    at: WorldPoint,
    count: number,
    radius: number,
    dx: number,
    dy: number,
    dz: number,
    spread: number,
  ): void {
    if (count > 0) this.puffsOf(preset)?.queue(at, count, radius, dx, dy, dz, spread);
  }

  /** How many particles the quality allows. */
  protected n(count: number): number {
    const allowed = this.low ? count * LOW_COUNT_SHARE : count;
    return allowed > 0 ? Math.max(1, Math.round(allowed)) : 0;
  }

  /** Presets of a subclass go before the common ones. */
  protected puffStyle(_preset: string): PuffPreset | null {
    return null;
  }

  /** Spans a `free` sprite between two points, across the line of sight. */
  protected stretch(mesh: Mesh, from: Vector3, to: Vector3, width: number): void {
    to.subtractToRef(from, along);
    const length = along.length();
    along.normalize();
    Vector3.LerpToRef(from, to, 0.5, mesh.position);
    const camera = this.scene.activeCamera;
    if (camera) camera.globalPosition.subtractToRef(mesh.position, towards);
    else towards.set(0, 1, 0);
    const alike = Vector3.Dot(towards, along);
    along.scaleAndAddToRef(-alike, towards);
    towards.normalize();
    Vector3.CrossToRef(towards, along, side);
    mesh.rotationQuaternion ??= new Quaternion();
    Quaternion.RotationQuaternionFromAxisToRef(along, side, towards, mesh.rotationQuaternion);
    mesh.scaling.set(length, width, 1);
  }

  private advance(job: FxJob, dt: number, now: number): void {
    this.skin = job.skin;
    try {
      // A job that was started during this frame would have a negative age.
      const p = Math.max(0, now - job.startedAt) / (job.ms * this.slowMo);
      if (p < 1 && (!job.follow || job.follow())) {
        job.step(p, dt, now);
        return;
      }
      this.cancel(job);
      job.end?.();
    } catch (error) {
      this.cancel(job);
      if (!this.warned) console.warn("Efekt çizilemedi:", error);
      this.warned = true;
    }
  }

  /** Releases a job's sprites, without calling its `end`. */
  private cancel(job: FxJob): void {
    const index = this.jobs.indexOf(job);
    if (index < 0) return;
    this.jobs.splice(index, 1);
    if (index <= this.turn) this.turn--;
    for (const sprite of job.sprites) if (sprite.job === job) sprite.release();
  }

  private puffsOf(name: string): FxPuffs | null {
    const { skin } = this;
    let presets = this.puffsBySkin.get(skin);
    if (!presets) {
      presets = new Map();
      this.puffsBySkin.set(skin, presets);
    }
    let puffs = presets.get(name);
    if (!puffs) {
      const preset = this.puffStyle(name) ?? MAGE_PUFFS.get(name);
      if (!preset) return null;
      const file = skin ? greyVariant(preset.texture) : preset.texture;
      const texture = this.texture(file, preset.sheet !== undefined);
      puffs = new FxPuffs(this.scene, `mageFx_${name}${skin ? `@${skin.id}` : ""}`, preset, texture, skin);
      presets.set(name, puffs);
      this.puffs.push(puffs);
    }
    return puffs;
  }

  /** `fromTop`: particle systems count the cells of a sprite sheet downwards. */
  private texture(name: string, fromTop = false): Texture {
    let texture = this.textures.get(name);
    if (!texture) {
      texture = loadTexture(this.scene, name, fromTop);
      this.textures.set(name, texture);
    }
    return texture;
  }

  private cellTexture(name: string, [columns, rows]: readonly [number, number]): Texture {
    // Not shared, because each sprite shows another cell. The engine still loads the file only once.
    const texture = loadTexture(this.scene, name);
    texture.uScale = 1 / columns;
    texture.vScale = 1 / rows;
    return texture;
  }
}

function loadTexture(scene: Scene, name: string, fromTop = false): Texture {
  const texture = new Texture(textureFile(name), scene, false, !fromTop, Texture.TRILINEAR_SAMPLINGMODE);
  texture.hasAlpha = true;
  texture.wrapU = texture.wrapV = Texture.CLAMP_ADDRESSMODE;
  return texture;
}
