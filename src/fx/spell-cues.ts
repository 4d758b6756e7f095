/** Which effects a mage's casts, spells and ailments have, and when. */
import { attackHitDelayMs, skillHitDelayMs } from "#shared/character/cast-timing";
import type { CastMessage, SpellMessage, StatusMessage } from "#shared/protocol/combat-messages";
import type { EntityId } from "#shared/protocol/words";
import type { FxCue, SpellFxCall } from "./cue-queue";
import type { MeleeFxContext } from "./melee-fx-script";
import type { School } from "./sprites/fx-palettes";

const SKILL_SCHOOLS: ReadonlyMap<string, School> = new Map([
  ["mage_fire", "fire"],
  ["mage_ice", "ice"],
  ["mage_lightning", "lightning"],
  ["mage_blood", "blood"],
]);

/** When a bolt leaves the staff and when it would hit: shares of a basic attack's time. */
const BOLT_LAUNCH_FRACTION = 0.55;
const BOLT_HIT_FRACTION = 0.65;
const SHORTEST_CIRCLE_MS = 300;
const MOST_DRAINS = 4;
const DRAIN = { delayMs: 120, ms: 600 };

const schoolOfSkill = (skillId: string): School => SKILL_SCHOOLS.get(skillId) ?? "arcane";

const atOnce = (...calls: SpellFxCall[]): FxCue<SpellFxCall>[] => calls.map((call) => ({ delayMs: 0, call }));

export interface MageCastContext {
  classOf: MeleeFxContext["classOf"];
  /** Ms between two of a mage's basic attacks. */
  intervalOf(id: EntityId): number;
}

export function mageCastCues(
  { sourceId, skillId, castMs = 0, bolt, ride, aim }: CastMessage,
  { classOf, intervalOf }: MageCastContext,
): FxCue<SpellFxCall>[] {
  const from = { id: sourceId };
  if (!skillId) {
    const flight = bolt ?? ride;
    if (classOf(sourceId) !== "mage" || !flight) return [];
    const hitAtMs = attackHitDelayMs(intervalOf(sourceId));
    const delayMs = Math.round((hitAtMs * BOLT_LAUNCH_FRACTION) / BOLT_HIT_FRACTION);
    const flyMs = Math.max(1, flight.flyMs + hitAtMs - delayMs);
    return [{ delayMs, call: { fx: "bolt", from, to: { id: flight.targetId }, flyMs, school: "arcane" } }];
  }
  if (!aim) return [];
  const hitAtMs = skillHitDelayMs(skillId, castMs);
  const cues = atOnce({
    fx: "castCircle",
    at: from,
    school: schoolOfSkill(skillId),
    ms: Math.max(SHORTEST_CIRCLE_MS, castMs),
  });
  if (skillId === "mage_fire" && aim.targetId) {
    const to = { id: aim.targetId };
    cues.push({ delayMs: hitAtMs, call: { fx: "fireball", from, to, flyMs: Math.max(1, aim.flyMs) } });
  }
  if (skillId === "mage_blood") {
    cues.push(...atOnce({ fx: "castCircle", at: { x: aim.x, z: aim.z }, school: "blood", ms: hitAtMs }));
  }
  return cues;
}

export function spellCues({ sourceId, skillId, x, z, targets, radius }: SpellMessage): FxCue<SpellFxCall>[] {
  const caster = { id: sourceId };
  const victims = targets.map((id) => ({ id }));
  const [first] = victims;
  switch (skillId) {
    case "mage_ice":
      return atOnce({ fx: "iceRing", at: caster, radius: radius || 4 });
    case "mage_blood": {
      const drains = victims.slice(0, MOST_DRAINS).map((from): FxCue<SpellFxCall> => {
        return { delayMs: DRAIN.delayMs, call: { fx: "bloodDrain", from, to: caster, ms: DRAIN.ms } };
      });
      return [...atOnce({ fx: "bloodPillar", at: { x, z }, radius: radius || 3 }), ...drains];
    }
  }
  if (!first) return [];
  if (skillId === "mage_fire") return atOnce({ fx: "fireBurst", at: first, radius: 1.2 });
  if (skillId === "mage_lightning") {
    return atOnce({ fx: "chainLightning", points: [caster, ...victims] }, { fx: "lightningStrike", at: first });
  }
  return atOnce({ fx: "impact", at: first, school: schoolOfSkill(skillId) });
}

export function statusCues({ targetId, kind, ms }: StatusMessage): FxCue<SpellFxCall>[] {
  const at = { id: targetId };
  if (kind === "burn" || kind === "freeze") return atOnce({ fx: kind, at, ms });
  return atOnce({ fx: "impact", at, school: "ice" });
}
