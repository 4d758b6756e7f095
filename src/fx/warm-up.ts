/**
 * Warm-up: plays the effects of a class once where nobody can see them. Textures and shaders come in meanwhile;
 * else the first skill of a visit would show only some of its layers.
 */
import type { CastShape } from "#shared/protocol/combat-messages";
import type { ClassId } from "#shared/protocol/words";
import type { BossFx } from "./boss/boss-fx";
import { EVENT_FX_KINDS } from "./scheduler/fx-kinds";
import type { FxScheduler } from "./scheduler/fx-scheduler";
import type { EventFx } from "./sprites/event-fx";
import type { SkillFxSkin } from "./sprites/skill-fx-skins";
import type { SpellFxLibrary } from "./sprites/spell-fx-library";

export interface FxStages {
  spells: SpellFxLibrary;
  events: EventFx;
  scheduler: FxScheduler;
}

/** Metres: beyond what the camera draws. */
const FAR_AWAY = 5000;
const SHORT_MS = 400;

const at = { x: FAR_AWAY, y: 0, z: FAR_AWAY };
const beside = { x: FAR_AWAY + 3, y: 0, z: FAR_AWAY };
const there = () => at;

type Step = (stages: FxStages) => void;

const SKILLS: Readonly<Record<ClassId, readonly Step[]>> = {
  warrior: [
    ({ events }) => events.cleave(there, 4, SHORT_MS, 0),
    ({ events }) => events.quake(at, 4, 0),
    ({ events }) => events.slam(at),
    ({ events }) => events.warcry(there),
    ({ events }) => events.skillHit(at, 1, false),
    ({ events }) => events.ironShimmer(at),
  ],
  assassin: [
    ({ events }) => events.stab(at, beside),
    ({ events }) => events.fan(at, 0, 4, 90),
    ({ events }) => events.finisher(there, SHORT_MS),
    ({ events }) => events.xSlash(at),
    ({ events }) => events.shadowStep(at, beside),
    ({ events }) => events.critFlash(at),
  ],
  mage: [
    ({ spells }) => spells.bolt(at, beside, SHORT_MS),
    ({ spells }) => spells.fireball(at, beside, SHORT_MS),
    ...(["fire", "ice", "blood", "lightning"] as const).map(
      (school): Step =>
        ({ spells }) =>
          spells.castCircle(at, school, SHORT_MS),
    ),
    ({ spells }) => spells.burn(at, SHORT_MS),
    ({ spells }) => spells.iceRing(at),
    ({ spells }) => spells.freeze(at, SHORT_MS),
    ({ spells }) => spells.bloodPillar(at),
    ({ spells }) => spells.bloodDrain(at, beside, SHORT_MS),
    ({ spells }) => spells.chainLightning([at, beside]),
    ({ spells }) => spells.lightningStrike(at),
  ],
};

/** Steps, each short enough for one frame. `skin`: that of the player's skills. */
export function warmUpFx(cls: ClassId, stages: FxStages, skin: SkillFxSkin | null): (() => void)[] {
  const { spells, events, scheduler } = stages;
  return [
    () => events.basicHit(at, cls, true),
    () => events.basicHit(at, "monster", true),
    () => scheduler.playAt("hit", at.x, at.z),
    () => scheduler.playAt("crit", at.x, at.z),
    ...SKILLS[cls].map((play) => () => {
      spells.skin = events.skin = skin;
      play(stages);
      spells.skin = events.skin = null;
    }),
    () => events.skillImpact(at, [1, 1, 1]),
    () => events.levelUp(there),
    () => scheduler.playAt("levelUp", at.x, at.z),
    ...EVENT_FX_KINDS.map((kind) => () => scheduler.prepare(kind)),
  ];
}

/** Warms up the marks of boss attacks, which must be visible at once. The cast ends by itself, like a lost one. */
export function warmUpBossFx(bossFx: BossFx): void {
  const shapes: CastShape[] = [{ kind: "circle", x: at.x, z: at.z, facing: 0, radius: 3 }];
  const cast = { bossId: "", skillId: "", name: "", type: "slam", theme: "nature", ms: 0, shapes } as const;
  bossFx.cast(cast, performance.now());
}
