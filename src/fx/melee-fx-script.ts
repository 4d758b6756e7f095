/** Which effects the skills of warriors and assassins have, and when: they land with the blow of the animation. */
import { skillHitDelayMs } from "#shared/character/cast-timing";
import type { CastMessage, DamageMessage } from "#shared/protocol/combat-messages";
import type { ClassId, EntityId } from "#shared/protocol/words";
import type { FxCue, MeleeFxCall } from "./cue-queue";

interface SkillArea {
  radius: number;
  angleDeg: number;
}

const MELEE_FX_SKILLS: ReadonlySet<string> = new Set([
  "warrior_cleave",
  "warrior_quake",
  "warrior_slam",
  "warrior_warcry",
  "assassin_stab",
  "assassin_fan",
  "assassin_finisher",
  "assassin_shadowstep",
]);

/** Areas of skills that the map's catalogue lacks. */
const MELEE_FX_AREAS: ReadonlyMap<string, SkillArea> = new Map([
  ["warrior_quake", { radius: 6, angleDeg: 360 }],
  ["assassin_fan", { radius: 5, angleDeg: 90 }],
]);
const USUAL_AREA: SkillArea = { radius: 4, angleDeg: 360 };

/** Size of the mark on each victim; 1 for all other skills. */
const SKILL_HIT_SIZE: ReadonlyMap<string, number> = new Map([
  ["warrior_quake", 1.1],
  ["warrior_slam", 1.5],
  ["assassin_stab", 1.1],
  ["assassin_fan", 0.85],
  ["assassin_finisher", 1.3],
]);

/** Hits within this time are one blow on several victims. */
const SAME_BLOW_MS = 250;
const SHIMMER_PAUSE_MS = 450;
const MEMORY = 256;

export function isMeleeFxSkill(skillId: string): boolean {
  return MELEE_FX_SKILLS.has(skillId);
}

export interface MeleeFxContext {
  /** "" for monsters and unknown ids. */
  classOf(id: EntityId): ClassId | "";
  /** Radius 4 and 360 degrees where the skill has none; null for an unknown skill. */
  area(skillId: string): SkillArea | null;
}

export class MeleeFxScript {
  /** Page ms, by caster and skill. */
  private readonly firstHits = new Map<string, number>();
  private readonly shimmers = new Map<EntityId, number>();

  constructor(private readonly context: MeleeFxContext) {}

  cast({ sourceId, skillId, castMs, dash }: CastMessage): FxCue<MeleeFxCall>[] {
    if (!skillId || !isMeleeFxSkill(skillId)) return [];
    const at = { id: sourceId };
    const hitAtMs = skillHitDelayMs(skillId, castMs);
    const { radius, angleDeg } = this.context.area(skillId) ?? MELEE_FX_AREAS.get(skillId) ?? USUAL_AREA;
    switch (skillId) {
      case "warrior_cleave":
        return [{ delayMs: 0, call: { fx: "cleave", at, radius, ms: hitAtMs + 350, hitAtMs } }];
      case "warrior_quake":
        return [{ delayMs: hitAtMs, call: { fx: "quake", at, radius } }];
      case "warrior_warcry":
        return [{ delayMs: hitAtMs, call: { fx: "warcry", at } }];
      case "assassin_fan":
        return [{ delayMs: hitAtMs, call: { fx: "fan", at, facing: 0, radius, angleDeg } }];
      case "assassin_finisher":
        return [{ delayMs: 0, call: { fx: "finisher", at, hitAtMs } }];
      case "assassin_shadowstep": {
        if (!dash) return [];
        const from = { x: dash.fromX, z: dash.fromZ };
        return [{ delayMs: 0, call: { fx: "shadowStep", from, to: { x: dash.toX, z: dash.toZ } } }];
      }
      default:
        return []; // drawn when it hits
    }
  }

  /** Not for damage over time. */
  damage({ sourceId, targetId, skillId = "", crit }: DamageMessage, now: number): FxCue<MeleeFxCall>[] {
    const calls: MeleeFxCall[] = [];
    const at = { id: targetId };
    const attacker = this.context.classOf(sourceId);
    if (isMeleeFxSkill(skillId)) {
      if (passed(this.firstHits, `${sourceId}:${skillId}`, now, SAME_BLOW_MS)) {
        if (skillId === "warrior_slam") calls.push({ fx: "slam", at });
        else if (skillId === "assassin_stab") calls.push({ fx: "stab", from: { id: sourceId }, to: at });
        else if (skillId === "assassin_finisher") calls.push({ fx: "xSlash", at });
      }
      calls.push({
        fx: "skillHit",
        at,
        size: SKILL_HIT_SIZE.get(skillId) ?? 1,
        assassin: skillId.startsWith("assassin"),
      });
    }
    if (crit && attacker === "assassin") calls.push({ fx: "critFlash", at });
    if (!attacker && this.context.classOf(targetId) === "warrior") {
      if (passed(this.shimmers, targetId, now, SHIMMER_PAUSE_MS)) calls.push({ fx: "ironShimmer", at });
    }
    return calls.map((call) => ({ delayMs: 0, call }));
  }
}

/** True when the pause since the last time is over. Then `now` becomes the last time. */
function passed(times: Map<string, number>, key: string, now: number, pauseMs: number): boolean {
  const last = times.get(key);
  if (last !== undefined && now - last <= pauseMs) return false;
  times.set(key, now);
  if (times.size > MEMORY) times.clear();
  return true;
}
