/** Gives the monsters around the player a voice, and knows when a boss fight is on. */

import { groundDistance } from "#shared/ground-distance";
import type { MonsterDef } from "#shared/protocol/catalogue/monsters";
import type { EntityId, Point } from "#shared/protocol/words";
import { FAINTEST_GAIN } from "./hearing";
import { MONSTER_VOICES, type VoiceFamily, type VoiceKind } from "./monster-voice-table";
import type { SoundGroup } from "./sound-player";
import { SOUND_TABLE } from "./sound-table";

export interface MonsterVoicesDeps {
  play(key: string, gain: number, rate: number, group: SoundGroup): boolean;
  /** Catalogue entry by monster type. */
  info(type: string): Pick<MonsterDef, "model" | "kind"> | null;
  random?: () => number;
}

/** Only valid during the call: the caller may reuse one object for all monsters. */
export interface VoicedMonster extends Point {
  type: string;
  dead: boolean;
  /** Below its full hit points. */
  hurt: boolean;
  /** Metres a second. */
  speed: number;
}

/** Any `Map` of monsters fits. */
export interface VoicedMonsters {
  forEach(hear: (monster: VoicedMonster, id: EntityId) => void): void;
}

export interface VoiceProfile {
  /** Null for monsters without a voice. */
  family: VoiceFamily | null;
  rate: number;
  gain: number;
  /** Metres. */
  range: number;
}

const VOICE_RANGE = 26;
const BOSS_VOICE_RATE = 0.85;
const BOSS_VOICE_GAIN = 1.4;
const BOSS_VOICE_RANGE = 44;
const MOVING_SPEED = 0.5;

const AGGRO = { range: 12, pauseMs: 12_000 };
const IDLE = { range: 16, apartMs: 3500, firstMs: 4000, firstSpreadMs: 12_000, nextMs: 9000 };
const VOICE_IDLE_QUIET_MS = 6000;
const IDLE_SPREAD_MS = 13_000;
const ATTACK_PAUSE_MS = 2400;
const HURT = { pauseMs: 900, apartMs: 450, share: 0.5 };

const BOSS_NEAR = 32;
/** Metres up to which a boss counts as near, so that its fight chooses the music. */
const BOSS_FAR = 48;
const BOSS_FIGHT_WINDOW_MS = 8000;

interface MonsterVoiceTrack {
  readonly type: string;
  readonly voice: VoiceProfile;
  readonly boss: boolean;
  x: number;
  z: number;
  wasDead: boolean;
  wasMoving: boolean;
  lastAggro: number;
  lastHurt: number;
  lastAttack: number;
  /** When it last moved, struck or was struck. */
  lastActive: number;
  nextIdle: number;
  /** Number of the last `update` in which it was there; older tracks are removed. */
  seen: number;
}

function voiceProfile(model: string, kind: string): VoiceProfile {
  if (kind === "stone" || model.startsWith("stone")) return { family: null, rate: 1, gain: 0, range: 0 };
  const { family, rate } = MONSTER_VOICES.get(model) ?? { family: "undead", rate: 1 };
  if (kind !== "boss") return { family, rate, gain: 1, range: VOICE_RANGE };
  return { family, rate: rate * BOSS_VOICE_RATE, gain: BOSS_VOICE_GAIN, range: BOSS_VOICE_RANGE };
}

/** 1 beside the player, 0 at the end of the range. */
function voiceFalloff(distance: number, range: number): number {
  return distance < range ? (1 - Math.max(0, distance) / range) ** 2 : 0;
}

export class MonsterVoices {
  private readonly tracks = new Map<EntityId, MonsterVoiceTrack>();
  private readonly random: () => number;
  private listenerX = 0;
  private listenerZ = 0;
  private lastIdle = Number.NEGATIVE_INFINITY;
  private lastHurtAny = Number.NEGATIVE_INFINITY;
  /** Only a living boss counts. */
  bossNear = false;
  private fightUntil = 0;
  private pass = 0;
  private now = 0;
  private nearestBoss = 0;
  private fighting = false;

  constructor(private readonly deps: MonsterVoicesDeps) {
    this.random = deps.random ?? Math.random;
  }

  /** @frame While the own character is in the room; the listener is its predicted position. */
  update(now: number, listener: Point, monsters: VoicedMonsters): void {
    this.listenerX = listener.x;
    this.listenerZ = listener.z;
    this.pass += 1;
    this.now = now;
    this.nearestBoss = Number.POSITIVE_INFINITY;
    this.fighting = false;
    monsters.forEach(this.hear);
    for (const id of this.tracks.keys()) if (this.tracks.get(id)!.seen !== this.pass) this.tracks.delete(id);
    this.bossNear = this.nearestBoss <= (this.bossNear ? BOSS_FAR : BOSS_NEAR);
    if (!this.bossNear) this.fightUntil = 0;
    else if (this.fighting) this.fightUntil = now + BOSS_FIGHT_WINDOW_MS;
  }

  /** On every `damage` message. `sourceId`: null for damage over time. Players have no track here. */
  onHit(sourceId: EntityId | null, targetId: EntityId, now: number): void {
    const source = this.tracks.get(sourceId ?? "");
    if (source && !source.wasDead) {
      source.lastActive = now;
      if (now - source.lastAttack >= ATTACK_PAUSE_MS) {
        source.lastAttack = now;
        this.speak(source, "attack");
      }
    }
    const target = this.tracks.get(targetId);
    if (!target || target.wasDead) return;
    target.lastActive = now;
    if (now - target.lastHurt < HURT.pauseMs || now - this.lastHurtAny < HURT.apartMs) return;
    if (this.random() >= HURT.share) return;
    target.lastHurt = now;
    if (this.speak(target, "hurt")) this.lastHurtAny = now;
  }

  /** Whether the music of boss fights has to play. */
  bossFight(now: number): boolean {
    return this.bossNear && now < this.fightUntil;
  }

  private readonly hear = (monster: VoicedMonster, id: EntityId): void => {
    const track = this.trackOf(id, monster, this.now);
    track.seen = this.pass;
    const distance = this.distanceTo(monster.x, monster.z);
    if (track.boss && !monster.dead) {
      this.nearestBoss = Math.min(this.nearestBoss, distance);
      if (distance <= BOSS_FAR && (monster.hurt || monster.speed > MOVING_SPEED)) this.fighting = true;
    }
    this.follow(track, monster, distance, this.now);
  };

  private trackOf(id: EntityId, monster: VoicedMonster, now: number): MonsterVoiceTrack {
    const known = this.tracks.get(id);
    if (known && known.type === monster.type) return known; // the type may arrive later than the monster
    const { model, kind } = this.deps.info(monster.type) ?? { model: "", kind: "normal" };
    const never = Number.NEGATIVE_INFINITY;
    const track: MonsterVoiceTrack = {
      type: monster.type,
      voice: voiceProfile(model, kind),
      boss: kind === "boss",
      x: monster.x,
      z: monster.z,
      wasDead: monster.dead,
      wasMoving: false,
      lastAggro: never,
      lastHurt: never,
      lastAttack: never,
      lastActive: never,
      nextIdle: now + IDLE.firstMs + IDLE.firstSpreadMs * this.random(),
      seen: this.pass,
    };
    this.tracks.set(id, track);
    return track;
  }

  private follow(track: MonsterVoiceTrack, monster: VoicedMonster, distance: number, now: number): void {
    const { x, z, dead } = monster;
    const dx = x - track.x;
    const dz = z - track.z;
    const hasDied = dead && !track.wasDead;
    const moving = !dead && monster.speed > MOVING_SPEED;
    const startsMoving = moving && !track.wasMoving;
    track.x = x;
    track.z = z;
    track.wasDead = dead;
    track.wasMoving = moving;
    if (hasDied) this.speak(track, "death");
    if (dead) return;
    if (startsMoving && now - track.lastAggro > AGGRO.pauseMs && distance <= AGGRO.range) {
      const comesCloser = dx * (x - this.listenerX) + dz * (z - this.listenerZ) < 0;
      if (comesCloser && distance > 0.01) {
        track.lastAggro = now;
        track.lastActive = now;
        this.speak(track, "aggro");
      }
    }
    if (now < track.nextIdle) return;
    track.nextIdle = now + IDLE.nextMs + IDLE_SPREAD_MS * this.random();
    const isQuiet = now - track.lastActive > VOICE_IDLE_QUIET_MS && now - this.lastIdle > IDLE.apartMs;
    if (!moving && isQuiet && distance <= IDLE.range && this.speak(track, "idle")) this.lastIdle = now;
  }

  private speak({ voice, x, z }: MonsterVoiceTrack, kind: VoiceKind): boolean {
    const key = `mon.${voice.family}.${kind}`;
    const gain = voiceFalloff(this.distanceTo(x, z), voice.range);
    if (gain < FAINTEST_GAIN || !SOUND_TABLE.has(key)) return false;
    return this.deps.play(key, gain * voice.gain, voice.rate, "monster");
  }

  private distanceTo(x: number, z: number): number {
    return groundDistance(x - this.listenerX, z - this.listenerZ);
  }
}
