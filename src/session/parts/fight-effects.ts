/** Draws fights: skills, spells, ailments, and the accent by which each hit is felt. */
import { fxAttackerClass, impactColor, shouldShowHitFx } from "#fx/hit-accent";
import type { Pose } from "#fx/locate";
import { MeleeFxRunner } from "#fx/melee-fx-runner";
import { isMeleeFxSkill, MeleeFxScript } from "#fx/melee-fx-script";
import { FxBackend } from "#fx/scheduler/fx-backend";
import { hitVariant } from "#fx/scheduler/fx-kinds";
import { FxScheduler } from "#fx/scheduler/fx-scheduler";
import { mageCastCues, spellCues, statusCues } from "#fx/spell-cues";
import { SpellFxRunner } from "#fx/spell-fx-runner";
import { createSpellFx } from "#fx/sprites/create-spell-fx";
import { EventFx } from "#fx/sprites/event-fx";
import { type SkillFxSkin, skillFxSkin } from "#fx/sprites/skill-fx-skins";
import { warmUpFx } from "#fx/warm-up";
import { type EffectQuality, effectiveQuality } from "#platform/settings/settings-store";
import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import { parseLook } from "#shared/character/cosmetics";
import type {
  BuffMessage,
  CastMessage,
  DamageMessage,
  SpellMessage,
  StatusMessage,
} from "#shared/protocol/combat-messages";
import type { ClassId, EntityId, Point } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import type { ViewParts } from "./build-views";

const DEFAULT_RADIUS = 4;
const FULL_TURN = 360;
const DEFAULT_INTERVAL_MS = 800;
const MOST_EFFECTS = { high: 32, low: 12 };
/** Metres above the ground where a hit is seen, and how much larger that is on a boss. */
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

  constructor(
    private readonly session: WorldSession,
    private readonly world: LoadedWorld,
    private readonly views: ViewParts,
  ) {
    const { scene, textures, settings, camera, map } = world;
    const { entities } = views;
    this.quality = effectiveQuality(settings.state.quality);
    const locate = (id: EntityId, out: Pose) => entities.pose(id, out);
    this.backend = new FxBackend(scene, textures, (id, on) => entities.flash(id, on), this.quality);
    this.scheduler = new FxScheduler(this.backend, {
      locate,
      focus(out) {
        out.x = camera.camera.target.x;
        out.z = camera.camera.target.z;
      },
      skillSize: (id) => map.skills[id]?.radius || DEFAULT_RADIUS,
      attacker: (id) => hitVariant(this.classOf(id)),
    });
    this.scheduler.skipSkill = isMeleeFxSkill;
    this.spells = new SpellFxRunner(scene, createSpellFx(scene, this.quality), locate, (id) => entities.alive(id));
    this.meleeScript = new MeleeFxScript({
      classOf: this.classOf,
      area(id) {
        const skill = map.skills[id];
        return skill ? { radius: skill.radius || DEFAULT_RADIUS, angleDeg: skill.angleDeg || FULL_TURN } : null;
      },
    });
    this.events = new EventFx(scene, this.quality);
    this.melee = new MeleeFxRunner(scene, this.events, locate);
    this.setQuality(this.quality);
    const { selfId } = session;
    const stages = { spells: this.spells.fx, events: this.events, scheduler: this.scheduler };
    const cls = this.classOf(selfId);
    if (cls) warmUpFx(cls, stages, this.sourceSkin(selfId));
  }

  setQuality(quality: EffectQuality): void {
    this.quality = quality;
    this.scheduler.setLimit(MOST_EFFECTS[quality]);
    this.backend.setQuality(quality);
    this.spells.fx.setQuality(quality);
    this.events.setQuality(quality);
  }

  onDamage(message: DamageMessage, now: number): void {
    this.scheduler.onDamage(message);
    if (message.dot) return;
    const skin = this.sourceSkin(message.sourceId);
    this.melee.play(this.meleeScript.damage(message, now), now, skin);
    this.accent(message, skin);
  }

  onCast(message: CastMessage, now: number): void {
    const { sourceId, skillId, dash } = message;
    const skin = this.sourceSkin(sourceId);
    this.melee.play(this.meleeScript.cast(message), now, skin);
    this.spells.play(mageCastCues(message, this.mageContext), now, skin);
    if (dash && skillId) this.scheduler.onDash(dash, skillId);
  }

  onBuff(message: BuffMessage): void {
    this.scheduler.onBuff(message);
  }

  onSpell(message: SpellMessage, now: number): void {
    this.spells.play(spellCues(message), now, this.sourceSkin(message.sourceId));
  }

  onStatus(message: StatusMessage, now: number): void {
    this.spells.play(statusCues(message), now, this.sourceSkin(message.sourceId));
  }

  private readonly classOf = (id: EntityId): ClassId | "" => this.session.room.state.players.get(id)?.cls ?? "";

  private readonly mageContext = {
    classOf: this.classOf,
    intervalOf: (cls: ClassId) => this.world.map.powerData?.classes[cls]?.attackIntervalMs ?? DEFAULT_INTERVAL_MS,
  };

  /** Monsters have none. */
  private sourceSkin(id: EntityId): SkillFxSkin | null {
    const player = this.session.room.state.players.get(id);
    return player ? skillFxSkin(parseLook(player.cosFx).skillFx) : null;
  }

  private accent(message: DamageMessage, skin: SkillFxSkin | null): void {
    const { sourceId, targetId, crit, skillId, immune, amount } = message;
    const { victim, striker, events } = this;
    const { entities, hearingDistance } = this.views;
    if (immune || amount <= 0 || !entities.pose(targetId, victim)) return;
    const attacker = fxAttackerClass(this.classOf(sourceId));
    const shows = shouldShowHitFx({
      low: this.quality === "low",
      own: sourceId === this.session.selfId || targetId === this.session.selfId,
      dist: hearingDistance(victim.x, victim.z),
      attacker,
      crit,
      skill: Boolean(skillId),
      running: events.accents,
    });
    if (!shows) return;
    const monster = entities.monsters.get(targetId)?.state;
    const isBoss = monster !== undefined && this.world.map.monsters[monster.type]?.kind === "boss";
    const { height, scale } = isBoss ? BOSS : BODY;
    const ground = { x: victim.x, y: groundHeight(victim.x, victim.z), z: victim.z };
    if (!skillId) {
      const at = { ...ground, y: ground.y + height };
      // in the middle of a large body nobody would see it
      if (isBoss && entities.pose(sourceId, striker)) moveTowards(at, striker, entities.bodyRadius(monster));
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
