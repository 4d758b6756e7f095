import { attackHitDelayMs, attackInterval } from "#shared/character/cast-timing";
import { mountedAttackRange } from "#shared/character/mounts";
import type { CastMessage } from "#shared/protocol/combat-messages";
import { CLASSES, POWER_DATA } from "../content/classes";
import { RULES } from "../content/rules";
import type { Player } from "../room/player";
import { type Fighter, playerBlow, strike } from "./damage";
import { foesIn } from "./foes";
import { distance, facingDifference } from "./geometry";

/** A little beside the target still hits. */
const SWING_ANGLE = 150;
/** A foe who has stepped this far out of reach is still hit: the client lets players strike on until then. */
const REACH_SLACK = 0.5;
const THROW_MS_PER_METRE = 30;
/** Pause after a kill, in which the client can say whether it goes on: else the next blow hits a peaceful neighbour. */
const WORD_MS = 300;

/** One blow after the other while the attack is held. */
export function keepAttacking(player: Player, now: number): void {
  const { state, character, stats } = player;
  if (!player.attackHeld || state.dead || state.stunned || now < player.nextAttackAt || now < player.castingUntil)
    return;
  const { cls } = character;
  const { attackIntervalMs } = CLASSES[cls];
  const interval = attackInterval(attackIntervalMs, stats.attackSpeedPct, RULES.attackSpeedCap) / player.pace;
  player.nextAttackAt = now + interval;

  const range = CLASSES[cls].attackRange;
  const reach = RULES.mountFight ? mountedAttackRange(RULES.mountFight, cls, range, state.mounted) : range;
  const area = { x: state.x, z: state.z, radius: reach + REACH_SLACK, angleDeg: SWING_ANGLE, facing: state.facing };
  const foes = foesIn(player, area);
  const [target] = foes.sort((a, b) => aside(player, a) - aside(player, b));
  const flyMs = target ? flight(player, target) : 0;
  const cast: CastMessage = { sourceId: player.id };
  if (target && state.mounted) cast.ride = { targetId: target.id, flyMs };
  else if (target && POWER_DATA.classes[cls].boltSpeed) cast.bolt = { targetId: target.id, flyMs };
  player.room.tell("cast", cast);
  if (!target) return;
  player.room.after(attackHitDelayMs(interval) + flyMs, () => {
    if (state.dead || player.leaving) return;
    strike(player.room, player, target, playerBlow(player, target));
    if (target.state.dead) player.nextAttackAt = Math.max(player.nextAttackAt, Date.now() + WORD_MS);
  });
}

/** How far a foe is beside the player's direction: players turn exactly to the one whom they choose among several. */
function aside({ state }: Player, foe: Fighter): number {
  const direction = Math.atan2(foe.state.z - state.z, foe.state.x - state.x);
  return Math.abs(facingDifference(direction, state.facing));
}

/** Ms until a bolt, or what is thrown from the saddle, reaches the target; 0 for a blow at close range. */
function flight({ state, character }: Player, target: Fighter): number {
  const { boltSpeed } = POWER_DATA.classes[character.cls];
  const gap = distance(state, target.state);
  if (state.mounted) return character.cls === "warrior" ? 0 : Math.round(gap * THROW_MS_PER_METRE);
  return boltSpeed ? Math.round((gap / boltSpeed) * 1_000) : 0;
}
