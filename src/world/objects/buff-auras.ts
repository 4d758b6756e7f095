/** Light under players whose skills make them stronger for a while. */
import { Constants } from "@babylonjs/core/Engines/constants";
import { Material } from "@babylonjs/core/Materials/material";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3, Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { EffectQuality } from "#platform/settings/settings-store";
import type { EntityId, Point } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { groundGlow } from "#world/materials/ground-glow";
import { attachTerrainDrape } from "#world/materials/terrain-drape";
import type { ParticleTextures } from "#world/particles/particle-textures";
import type { Rgb } from "#world/scene/rgb";

export interface AuraPlayer {
  readonly state: { readonly dead: boolean; readonly buffs?: string };
  readonly avatar: Readonly<Point> & { readonly root: { isEnabled(): boolean } };
}

type Rgba = readonly [number, number, number, number];

interface AuraStyle {
  swirl: { texture: string; color: Rgb };
  glow: Rgb;
  mote: { texture: string; colors: readonly [first: Rgba, second: Rgba, dead: Rgba] };
}

const BUFF_AURA_STYLES: ReadonlyMap<string, AuraStyle> = new Map<string, AuraStyle>([
  [
    "warrior_warcry",
    {
      swirl: { texture: "twirl_01", color: [1, 0.5, 0.14] },
      glow: [1, 0.3, 0.06],
      mote: {
        texture: "fire_01",
        colors: [
          [1, 0.55, 0.15, 0.9],
          [1, 0.3, 0.06, 0.9],
          [0.5, 0.05, 0, 0],
        ],
      },
    },
  ],
  [
    "assassin_shadowstep",
    {
      swirl: { texture: "twirl_02", color: [0.62, 0.3, 1] },
      glow: [0.4, 0.15, 0.8],
      mote: {
        texture: "spark_05",
        colors: [
          [0.85, 0.6, 1, 0.9],
          [0.6, 0.3, 1, 0.9],
          [0.3, 0.1, 0.7, 0],
        ],
      },
    },
  ],
]);

/** Metres. */
const SWIRL_HALF = 1.6;
const GLOW_HALF = 2.2;
const MOTE_RATE = { low: 8, high: 22 };
const MOST_AURAS = 16;
/** Most entries in `shown`. */
const MEMORY = 200;

interface Aura {
  buff: string;
  swirl: Mesh;
  glow: Mesh;
  motes: ParticleSystem;
}

export class BuffAuras {
  private readonly auras = new Map<EntityId, Aura>();
  private readonly materials = new Map<string, StandardMaterial>();
  /** By the text of a player's buffs: the one buff whose aura shows. */
  private readonly shown = new Map<string, string | null>();
  private now = 0;

  constructor(
    private readonly scene: Scene,
    private readonly textures: ParticleTextures,
    private quality: EffectQuality,
  ) {}

  get info(): { count: number; buffs: string[] } {
    return { count: this.auras.size, buffs: Array.from(this.auras.values(), ({ buff }) => buff) };
  }

  setQuality(quality: EffectQuality): void {
    this.quality = quality;
    for (const { motes } of this.auras.values()) motes.emitRate = MOTE_RATE[quality];
  }

  /** @frame With all players in view. */
  update(now: number, players: ReadonlyMap<EntityId, AuraPlayer>): void {
    this.now = now;
    players.forEach(this.updateOne);
    for (const id of this.auras.keys()) if (!players.has(id)) this.remove(id);
  }

  /** A single function for `forEach`: a loop over the map would allocate at each step. */
  private readonly updateOne = ({ state, avatar }: AuraPlayer, id: EntityId): void => {
    const { now } = this;
    const buff = state.dead || !state.buffs || !avatar.root.isEnabled() ? null : this.auraBuff(state.buffs);
    let aura = this.auras.get(id);
    if (aura && aura.buff !== buff) {
      this.remove(id);
      aura = undefined;
    }
    if (!buff || (!aura && this.auras.size >= MOST_AURAS)) return;
    if (!aura) {
      aura = this.build(buff, BUFF_AURA_STYLES.get(buff)!);
      this.auras.set(id, aura);
    }
    const { x, z } = avatar;
    const ground = groundHeight(x, z);
    aura.swirl.position.set(x, ground + 0.12, z);
    aura.swirl.rotation.y = now / 420;
    aura.swirl.visibility = 0.8 + 0.18 * Math.sin(now / 170);
    aura.glow.position.set(x, ground + 0.1, z);
    aura.glow.visibility = 0.7 + 0.25 * Math.sin(now / 260);
    (aura.motes.emitter as Vector3).set(x, ground + 0.2, z);
  };

  private auraBuff(buffs: string): string | null {
    let buff = this.shown.get(buffs);
    if (buff === undefined) {
      buff = buffs.split(",").find((id) => BUFF_AURA_STYLES.has(id)) ?? null;
      if (this.shown.size >= MEMORY) this.shown.clear();
      this.shown.set(buffs, buff);
    }
    return buff;
  }

  private remove(id: EntityId): void {
    const aura = this.auras.get(id)!;
    aura.motes.dispose(false);
    aura.swirl.dispose();
    aura.glow.dispose();
    this.auras.delete(id);
  }

  private build(buff: string, { swirl, glow, mote }: AuraStyle): Aura {
    const glowMaterial = this.material(`${buff}_glow`, "light_01", glow, 0.95, 2);
    const swirlMaterial = this.material(`${buff}_swirl`, swirl.texture, swirl.color, 1, 3);
    return {
      buff,
      swirl: groundGlow(this.scene, "buffAuraSwirl", 2 * SWIRL_HALF, swirlMaterial),
      glow: groundGlow(this.scene, "buffAuraGlow", 2 * GLOW_HALF, glowMaterial),
      motes: this.buildMotes(mote),
    };
  }

  private buildMotes({ texture, colors }: AuraStyle["mote"]): ParticleSystem {
    const motes = new ParticleSystem("buffAuraMotes", 48, this.scene);
    motes.particleTexture = this.textures.get(texture);
    motes.blendMode = ParticleSystem.BLENDMODE_ADD;
    motes.emitter = Vector3.Zero();
    motes.createDirectedCylinderEmitter(0.9, 0.3, 0.5, new Vector3(-0.15, 1, -0.15), new Vector3(0.15, 1, 0.15));
    motes.emitRate = MOTE_RATE[this.quality];
    motes.updateSpeed = 0.016;
    [motes.minLifeTime, motes.maxLifeTime] = [0.7, 1.3];
    [motes.minSize, motes.maxSize] = [0.22, 0.5];
    [motes.minEmitPower, motes.maxEmitPower] = [1.2, 2.4];
    motes.gravity = new Vector3(0, 0.8, 0);
    motes.color1 = new Color4(...colors[0]);
    motes.color2 = new Color4(...colors[1]);
    motes.colorDead = new Color4(...colors[2]);
    motes.start();
    return motes;
  }

  private material(name: string, texture: string, color: Rgb, alpha: number, layer: number): StandardMaterial {
    let material = this.materials.get(name);
    if (!material) {
      material = new StandardMaterial(`buffAura_${name}`, this.scene);
      material.disableLighting = true;
      material.diffuseColor = material.specularColor = material.ambientColor = Color3.Black();
      material.emissiveColor = new Color3(...color);
      material.diffuseTexture = this.textures.get(texture);
      material.useAlphaFromDiffuseTexture = true;
      material.transparencyMode = Material.MATERIAL_ALPHABLEND;
      material.alphaMode = Constants.ALPHA_ADD;
      material.alpha = alpha;
      material.backFaceCulling = false;
      material.fogEnabled = false;
      material.disableDepthWrite = true;
      material.zOffset = -2 * layer;
      attachTerrainDrape(material);
      this.materials.set(name, material);
    }
    return material;
  }
}
