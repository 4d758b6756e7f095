/** Draws fights: skills, spells, ailments, and the accent by which each hit is felt. */
import type { Scene } from "@babylonjs/core/scene";
import type { EffectQuality } from "#platform/settings/settings-store";
import { parseLook } from "#shared/character/cosmetics";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type {
  BuffMessage,
  CastMessage,
  DamageMessage,
  SpellMessage,
  StatusMessage,
} from "#shared/protocol/combat-messages";
import type { MonsterState, RoomState } from "#shared/protocol/room-state";
import type { ClassId, EntityId, Point } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import type { ParticleTextures } from "#world/particles/particle-textures";
import { fxAttackerClass, impactColor, shouldShowHitFx } from "./hit-accent";
import type { Pose } from "./locate";
import { MeleeFxRunner } from "./melee-fx-runner";
import { isMeleeFxSkill, MeleeFxScript } from "./melee-fx-script";
import { FxBackend } from "./scheduler/fx-backend";
import { hitVariant } from "./scheduler/fx-kinds";
import { FxScheduler } from "./scheduler/fx-scheduler";
import { skipWhileHidden } from "./skip-while-hidden";
import { mageCastCues, spellCues, statusCues } from "./spell-cues";
import { SpellFxRunner } from "./spell-fx-runner";
import { createSpellFx } from "./sprites/create-spell-fx";
import { EventFx } from "./sprites/event-fx";
import { type SkillFxSkin, skillFxSkin } from "./sprites/skill-fx-skins";
import { warmUpFx } from "./warm-up";

export interface FightEffectsOptions {
  scene: Scene;
  textures: ParticleTextures;
  quality: EffectQuality;
  map: MapInfo;
  selfId: EntityId;
  room: { readonly state: Pick<RoomState, "players"> };
  bodies: Bodies;
  /** What the camera looks at. */
  focus: Readonly<Point>;
  hearingDistance(x: number, z: number): number;
}

/** Everybody as drawn. */
interface Bodies {
  readonly monsters: ReadonlyMap<EntityId, { readonly state: MonsterState }>;
  /** Metres within which they are drawn. */
  readonly viewRange: number;
  pose(id: EntityId, out: Pose): boolean;
  flash(id: EntityId, on: boolean): void;
  alive(id: EntityId): boolean;
  attackMs(id: EntityId): number;
  bodyRadius(monster: MonsterState): number;
}

const DEFAULT_RADIUS = 4;
const FULL_TURN = 360;
const DEFAULT_INTERVAL_MS = 800;
const MOST_EFFECTS = { high: 32, low: 12 };
/** Where a hit is drawn, in metres above the ground, and the size of its effect. */
const BODY = { height: 1.05, scale: 1 };
const BOSS = { height: 1.7, scale: 1.8 };

export class FightEffects {
  readonly scheduler: FxScheduler;
  readonly events: EventFx;
  private readonly backend: FxBackend;
  private readonly spells: SpellFxRunner;
  private readonly melee: MeleeFxRunner;
  private readonly meleeScript: MeleeFxScript;
  private quality: EffectQuality;
  private readonly victim: Pose = { x: 0, z: 0, facing: 0 };
  private readonly striker: Pose = { x: 0, z: 0, facing: 0 };

  constructor(private readonly options: FightEffectsOptions) {
    const { scene, textures, quality, map, bodies, focus } = options;
    this.quality = quality;
    const locate = (id: EntityId, out: Pose) => bodies.pose(id, out);
    this.backend = new FxBackend(scene, textures, (id, on) => bodies.flash(id, on), quality);
    this.scheduler = new FxScheduler(this.backend, {
      locate,
      focus(out) {
        out.x = focus.x;
        out.z = focus.z;
      },
      skillSize: (id) => map.skills[id]?.radius || DEFAULT_RADIUS,
      attacker: (id) => hitVariant(this.classOf(id)),
    });
    this.scheduler.skipSkill = isMeleeFxSkill;
    const locateDrawn = (id: EntityId, out: Pose) =>
      locate(id, out) && options.hearingDistance(out.x, out.z) < bodies.viewRange;
    this.spells = new SpellFxRunner(scene, createSpellFx(scene, quality), locateDrawn, (id) => bodies.alive(id));
    this.meleeScript = new MeleeFxScript({
      classOf: this.classOf,
      area(id) {
        const skill = map.skills[id];
        return skill ? { radius: skill.radius || DEFAULT_RADIUS, angleDeg: skill.angleDeg || FULL_TURN } : null;
      },
    });
    this.events = new EventFx(scene, quality);
    this.melee = new MeleeFxRunner(scene, this.events, locate);
    this.setQuality(quality);
  }

  /** Steps of the warm-up, which can wait until the world is visible. */
  warmUp(): (() => void)[] {
    const { selfId } = this.options;
    const stages = { spells: this.spells.fx, events: this.events, scheduler: this.scheduler };
    const cls = this.classOf(selfId);
    return cls ? warmUpFx(cls, stages, this.sourceSkin(selfId)) : [];
  }

  setQuality(quality: EffectQuality): void {
    this.quality = quality;
    this.scheduler.setLimit(MOST_EFFECTS[quality]);
    this.backend.setQuality(quality);
    this.spells.fx.setQuality(quality);
    this.events.setQuality(quality);
  }

  readonly onDamage = skipWhileHidden((message: DamageMessage, now: number) => {
    this.scheduler.onDamage(message);
    if (message.dot) return;
    const skin = this.sourceSkin(message.sourceId);
    this.melee.play(this.meleeScript.damage(message, now), now, skin);
    this.accent(message, skin);
  });

  readonly onCast = skipWhileHidden((message: CastMessage, now: number) => {
    const { sourceId, skillId, dash } = message;
    const skin = this.sourceSkin(sourceId);
    this.melee.play(this.meleeScript.cast(message), now, skin);
    this.spells.play(mageCastCues(message, this.mageContext), now, skin);
    if (dash && skillId) this.scheduler.onDash(dash, skillId);
  });

  readonly onBuff = skipWhileHidden((message: BuffMessage) => this.scheduler.onBuff(message));

  readonly onSpell = skipWhileHidden((message: SpellMessage, now: number) => {
    this.spells.play(spellCues(message), now, this.sourceSkin(message.sourceId));
  });

  readonly onStatus = skipWhileHidden((message: StatusMessage, now: number) => {
    this.spells.play(statusCues(message), now, this.sourceSkin(message.sourceId));
  });

  private readonly classOf = (id: EntityId): ClassId | "" => this.options.room.state.players.get(id)?.cls ?? "";

  private readonly mageContext = {
    classOf: this.classOf,
    intervalOf: (id: EntityId) => {
      const { bodies, map } = this.options;
      return Math.min(bodies.attackMs(id), map.classes.mage?.attackIntervalMs ?? DEFAULT_INTERVAL_MS);
    },
  };

  /** Monsters have none. */
  private sourceSkin(id: EntityId): SkillFxSkin | null {
    const player = this.options.room.state.players.get(id);
    return player ? skillFxSkin(parseLook(player.cosFx).skillFx) : null;
  }

  private accent(message: DamageMessage, skin: SkillFxSkin | null): void {
    const { sourceId, targetId, crit, skillId, immune, amount } = message;
    const { victim, striker, events } = this;
    const { bodies, hearingDistance, selfId, map } = this.options;
    if (immune || amount <= 0 || !bodies.pose(targetId, victim)) return;
    const attacker = fxAttackerClass(this.classOf(sourceId));
    const shows = shouldShowHitFx({
      low: this.quality === "low",
      own: sourceId === selfId || targetId === selfId,
      dist: hearingDistance(victim.x, victim.z),
      attacker,
      crit,
      skill: Boolean(skillId),
      running: events.accents,
    });
    if (!shows) return;
    const monster = bodies.monsters.get(targetId)?.state;
    const isBoss = monster !== undefined && map.monsters[monster.type]?.kind === "boss";
    const { height, scale } = isBoss ? BOSS : BODY;
    const ground = { x: victim.x, y: groundHeight(victim.x, victim.z), z: victim.z };
    if (!skillId) {
      const at = { ...ground, y: ground.y + height };
      // in the middle of a large body nobody would see it
      if (isBoss && bodies.pose(sourceId, striker)) moveTowards(at, striker, bodies.bodyRadius(monster));
      events.basicHit(at, attacker, crit, isBoss);
    } else if (attacker !== "monster") events.skillImpact(ground, impactColor(skillId, attacker, skin?.glow), scale);
  }
}

/** Not past the goal. */
function moveTowards(at: Point, goal: Readonly<Point>, metres: number): void {
  const way = Math.hypot(goal.x - at.x, goal.z - at.z);
  const share = way > metres ? metres / way : 0;
  at.x += (goal.x - at.x) * share;
  at.z += (goal.z - at.z) * share;
}
