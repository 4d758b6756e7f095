/**
 * Magic circles under players who have bought one. The graphics quality decides how many are shown, the nearest first.
 */

import { Constants } from "@babylonjs/core/Engines/constants";
import { Material } from "@babylonjs/core/Materials/material";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3, Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import type { InstancedMesh } from "@babylonjs/core/Meshes/instancedMesh";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { EffectQuality } from "#platform/settings/settings-store";
import { clamp01 } from "#shared/clamp";
import type { EntityId } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { attachTerrainDrape } from "#world/materials/terrain-drape";
import { CosRingPlugin } from "./cos-ring-plugin";
import { COS_RING_LOOKS, type CosRingLook } from "./looks/cosmetic-palettes";

export interface CosRingBudget {
  rings: number;
  auras: number;
  /** Largest distance from the camera target, metres. */
  range: number;
  motes: boolean;
}

const COS_RING_FADE_S = 0.45;
const COS_RING_MOTE_RATE = 5;

export function cosRingBudget(quality: EffectQuality, mobile: boolean): CosRingBudget {
  if (quality === "low") {
    return mobile ? { rings: 0, auras: 0, range: 0, motes: false } : { rings: 6, auras: 4, range: 28, motes: false };
  }
  return mobile ? { rings: 8, auras: 6, range: 32, motes: true } : { rings: 20, auras: 14, range: 48, motes: true };
}

interface RingSet {
  look: CosRingLook;
  template: Mesh;
  plugin: CosRingPlugin;
  motes: ParticleSystem;
  live: Ring[];
}

interface Ring {
  set: RingSet;
  instance: InstancedMesh;
  /** Progress of opening and closing, 0 to 1. */
  open: number;
  closing: boolean;
}

export interface Wanted {
  id: EntityId;
  ring: string;
  x: number;
  z: number;
  distance: number;
}

export class CosmeticRings {
  enabled = true;
  /** `range` and `auras` also limit the cosmetic glows. */
  limits: CosRingBudget;
  private readonly sets = new Map<string, RingSet>();
  private readonly rings = new Map<EntityId, Ring>();
  private readonly textures = new Map<string, Texture>();
  private readonly pool: Wanted[] = [];
  private readonly wanted: Wanted[] = [];
  private clock = 0;

  constructor(
    private readonly scene: Scene,
    quality: EffectQuality,
    private readonly mobile: boolean,
  ) {
    this.limits = cosRingBudget(quality, mobile);
  }

  setQuality(quality: EffectQuality): void {
    this.limits = cosRingBudget(quality, this.mobile);
  }

  /** For tests. `looks`: those that are completely loaded. `ids`: each player with the ring's look. */
  info(): { rings: number; looks: string[]; ids: string[]; budget: CosRingBudget } {
    const looks = [...this.sets.keys()];
    const ids = [...this.rings].map(([id, { set }]) => `${id}:${looks.find((look) => this.sets.get(look) === set)}`);
    return { rings: ids.length, looks, ids, budget: this.limits };
  }

  /** @frame Call it first, then `want` for each player, then `end`. */
  begin(): void {
    this.wanted.length = 0;
  }

  want(id: EntityId, ring: string, x: number, z: number, distance: number): void {
    if (!COS_RING_LOOKS.has(ring)) return;
    const index = this.wanted.length;
    let record = this.pool[index];
    if (!record) {
      record = { id, ring, x, z, distance };
      this.pool.push(record);
    }
    record.id = id;
    record.ring = ring;
    record.x = x;
    record.z = z;
    record.distance = distance;
    this.wanted.push(record);
  }

  end(selfId: EntityId, dt: number): void {
    this.clock += Math.min(0.1, dt);
    if (this.wanted.length === 0 && this.rings.size === 0) return;
    if (!this.enabled) this.wanted.length = 0;
    pickCosRings(this.wanted, selfId, this.limits);

    for (const ring of this.rings.values()) ring.closing = true;
    for (const { id, ring: key, x, z } of this.wanted) {
      const ring = this.ringOf(id, key);
      ring.closing = false;
      ring.instance.position.set(x, groundHeight(x, z) + 0.07, z);
    }
    for (const [id, ring] of this.rings) {
      ring.open = clamp01(ring.open + ((ring.closing ? -1 : 1) * dt) / COS_RING_FADE_S);
      if (ring.closing && ring.open === 0) this.drop(id, ring);
      else ring.instance.scaling.setAll(Math.max(0.001, ring.set.look.size * (1 - (1 - ring.open) ** 2)));
    }
    for (const { plugin, look, motes, live } of this.sets.values()) {
      plugin.angle = this.clock * look.spin;
      plugin.time = this.clock;
      motes.emitRate = this.limits.motes ? COS_RING_MOTE_RATE * live.length : 0;
      if (motes.emitRate > 0 && !motes.isStarted()) motes.start();
    }
  }

  dispose(): void {
    for (const { template, motes } of this.sets.values()) {
      template.dispose(false, true);
      motes.dispose(false);
    }
    for (const texture of this.textures.values()) texture.dispose();
    this.sets.clear();
    this.rings.clear();
  }

  private ringOf(id: EntityId, key: string): Ring {
    const known = this.rings.get(id);
    const set = this.setOf(key);
    if (known?.set === set) return known;
    if (known) this.drop(id, known);
    const instance = set.template.createInstance(`cosRing_${key}_${id}`);
    instance.isPickable = false;
    instance.alwaysSelectAsActiveMesh = true;
    const ring = { set, instance, open: 0, closing: false };
    set.live.push(ring);
    this.rings.set(id, ring);
    return ring;
  }

  private drop(id: EntityId, ring: Ring): void {
    ring.instance.dispose();
    ring.set.live.splice(ring.set.live.indexOf(ring), 1);
    this.rings.delete(id);
  }

  private setOf(key: string): RingSet {
    let set = this.sets.get(key);
    if (!set) {
      const look = COS_RING_LOOKS.get(key)!;
      const material = new StandardMaterial(`cosRing_${key}`, this.scene);
      material.diffuseColor = material.specularColor = material.ambientColor = new Color3(0, 0, 0);
      material.emissiveColor = new Color3(1, 1, 1);
      material.disableLighting = true;
      material.backFaceCulling = false;
      material.fogEnabled = false;
      material.disableDepthWrite = true;
      material.transparencyMode = Material.MATERIAL_ALPHABLEND;
      material.alphaMode = Constants.ALPHA_PREMULTIPLIED;
      material.zOffset = -2.5;
      attachTerrainDrape(material);
      const noise = this.texture(`noise_${look.noise}`, Texture.WRAP_ADDRESSMODE);
      const plugin = new CosRingPlugin(material, look, this.texture(look.tex), this.texture("rim"), noise);

      const template = CreateGround(`cosRing_${key}`, { width: 1, height: 1, subdivisions: 8 }, this.scene);
      template.material = material;
      template.isPickable = false;
      template.isVisible = false;
      const live: Ring[] = [];
      set = { look, template, plugin, motes: buildRingMotes(this.scene, key, look, live), live };
      this.sets.set(key, set);
    }
    return set;
  }

  private texture(name: string, wrap = Texture.CLAMP_ADDRESSMODE): Texture {
    let texture = this.textures.get(name);
    if (!texture) {
      texture = new Texture(`/assets/cosmetic-fx/${name}.png`, this.scene);
      texture.wrapU = texture.wrapV = wrap;
      this.textures.set(name, texture);
    }
    return texture;
  }
}

/** Shortens the list to the own player and the nearest others within the limits. */
export function pickCosRings(wanted: Wanted[], selfId: EntityId, { rings, range }: CosRingBudget): void {
  let kept = 0;
  for (const record of wanted) if (record.id === selfId || record.distance <= range) wanted[kept++] = record;
  wanted.length = kept;
  if (kept > rings) {
    wanted.sort((a, b) => Number(b.id === selfId) - Number(a.id === selfId) || a.distance - b.distance);
    wanted.length = rings;
  }
}

function buildRingMotes(scene: Scene, key: string, look: CosRingLook, live: readonly Ring[]): ParticleSystem {
  const [r, g, b] = look.motes;
  const motes = new ParticleSystem(`cosRingMotes_${key}`, 140, scene);
  motes.particleTexture = new Texture("/assets/mage-fx/star.png", scene);
  motes.emitter = new Vector3(0, 0, 0);
  motes.blendMode = ParticleSystem.BLENDMODE_ADD;
  motes.color1 = new Color4(Math.min(1, r + 0.25), Math.min(1, g + 0.25), Math.min(1, b + 0.25), 1);
  motes.color2 = new Color4(r, g, b, 0.9);
  motes.colorDead = new Color4(r / 2, g / 2, b / 2, 0);
  [motes.minSize, motes.maxSize] = [0.05, 0.14];
  [motes.minLifeTime, motes.maxLifeTime] = [0.8, 1.6];
  [motes.minEmitPower, motes.maxEmitPower] = [0.25, 0.7];
  motes.gravity = new Vector3(0, 0.35, 0);
  motes.emitRate = 0;
  motes.preventAutoStart = true;
  motes.startPositionFunction = (_world, out) => {
    const ring = live[Math.floor(Math.random() * live.length)];
    if (!ring) {
      out.set(0, -1000, 0);
      return;
    }
    const angle = Math.random() * 2 * Math.PI;
    const radius = (0.25 + 0.75 * Math.sqrt(Math.random())) * look.size * 0.46 * ring.open;
    const { x, y, z } = ring.instance.position;
    out.set(x + Math.cos(angle) * radius, y + 0.1, z + Math.sin(angle) * radius);
  };
  motes.startDirectionFunction = (_world, out) => {
    out.set((Math.random() - 0.5) * 0.3, 1, (Math.random() - 0.5) * 0.3);
  };
  return motes;
}
