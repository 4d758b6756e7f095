/** Everything that a boss fight draws on the ground and on the fighters. */
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { EffectQuality } from "#platform/settings/settings-store";
import type { BossAttackType, BossCastEndMessage, BossCastMessage } from "#shared/protocol/combat-messages";
import type { MonsterState, PlayerState } from "#shared/protocol/room-state";
import type { EntityId } from "#shared/protocol/words";
import type { ParticleTextures } from "#world/particles/particle-textures";
import { AURA_EMBER_RATES, enrageAuras, immuneBubbles } from "./boss-auras";
import { BossBreath } from "./boss-breath";
import { BossBursts } from "./boss-bursts";
import type { BossFxEntries } from "./boss-fx-entry";
import { BossMaterials } from "./boss-materials";
import { BossTelegraphs } from "./boss-telegraphs";
import { statusMarks, stunStars } from "./status-marks";

export interface BossFxInfo {
  /** For each cast, the kinds of its shapes. */
  telegraphs: string[][];
  flashes: number;
  auras: number;
  shields: number;
  bubbles: number;
  /** Player id, "|" and what he suffers from. */
  statuses: string[];
  stunned: EntityId[];
  particles: number;
  /** Counted since the player entered the map. */
  casts: number;
  landings: number;
  cancellations: number;
  heals: number;
  stuns: number;
  breaths: number;
}

export class BossFx {
  /** Metres, by monster type. */
  bodyRadius: (type: string) => number = () => 1;

  private low = false;
  private readonly materials;
  private readonly telegraphs;
  private readonly bursts;
  private readonly breath;
  private readonly bubbles;
  private readonly auras;
  private readonly statuses;
  private readonly stuns;

  /** `onEnrage`: once for each enrage, with the place of the monster. */
  constructor(
    private readonly scene: Scene,
    textures: ParticleTextures,
    quality: EffectQuality,
    onEnrage: (x: number, z: number) => void,
  ) {
    const isLow = () => this.low;
    this.materials = new BossMaterials(scene, textures);
    this.telegraphs = new BossTelegraphs(this.materials);
    this.bursts = new BossBursts(scene, textures);
    this.breath = new BossBreath(scene, textures);
    this.bubbles = immuneBubbles(this.materials, (type) => this.bodyRadius(type), isLow);
    this.auras = enrageAuras(this.materials, textures, isLow, onEnrage);
    this.statuses = statusMarks(this.materials);
    this.stuns = stunStars(this.materials);
    this.setQuality(quality);
  }

  get info(): BossFxInfo {
    const { telegraphs, auras, bubbles, statuses, stuns, breath, scene } = this;
    const systems = scene.particleSystems.filter(({ name }) => name.startsWith("boss")) as ParticleSystem[];
    return {
      telegraphs: telegraphs.casts
        .filter(({ flashAt }) => flashAt === null)
        .map(({ shapes }) => shapes.map(({ kind }) => kind)),
      flashes: telegraphs.casts.filter(({ flashAt }) => flashAt !== null).length,
      auras: auras.marks.size,
      shields: telegraphs.shieldCount,
      bubbles: bubbles.marks.size,
      statuses: [...statuses.marks].flatMap(([id, { marks }]) => marks.map(({ kind }) => `${id}|${kind}`)),
      stunned: [...stuns.marks.keys()],
      particles: systems.reduce((sum, system) => sum + system.getActiveCount(), 0),
      ...telegraphs.counts,
      stuns: stuns.built,
      breaths: breath.count,
    };
  }

  setQuality(quality: EffectQuality): void {
    this.low = quality === "low";
    for (const { embers } of this.auras.marks.values()) embers.emitRate = AURA_EMBER_RATES[quality];
  }

  cast(message: BossCastMessage, now: number): void {
    this.telegraphs.start(message, now);
  }

  end(message: BossCastEndMessage, now: number): void {
    const landed = this.telegraphs.end(message, now);
    if (landed) this.bursts.land(landed, this.low);
  }

  /** @frame After the scheduler; page ms. `monsters`: the entity view's own map. */
  update(now: number, monsters: BossFxEntries<MonsterState>): void {
    this.materials.syncBlend();
    this.telegraphs.update(now, monsters);
    this.auras.update(now, monsters);
    this.bubbles.update(now, monsters);
    this.breath.update(now, this.telegraphs.casts, monsters, this.low);
  }

  /** @frame */
  updateStuns(now: number, players: BossFxEntries<PlayerState>): void {
    this.stuns.update(now, players);
  }

  /** @frame */
  updateStatuses(now: number, players: BossFxEntries<PlayerState>): void {
    this.statuses.update(now, players);
  }
}

/** The camera shakes when one lands near the player. */
export function isGroundBlast(type: BossAttackType): boolean {
  return type === "slam" || type === "cone" || type === "line" || type === "meteor";
}

/** Key of the sound. Some types have none: the audio player ignores unknown keys. */
export function bossCastSound(type: BossAttackType): string {
  return `boss.${type}`;
}
