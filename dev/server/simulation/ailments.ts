import type { StatusKind } from "#shared/protocol/words";
import type { Player } from "../room/player";
import { type Fighter, strike } from "./damage";

const LASTS_MS: Record<StatusKind, number> = { poison: 6_000, burn: 5_000, bleed: 6_000, slow: 4_000, silence: 3_000 };
/** Share of the full health that each second takes, per cent. */
const HURTS: Partial<Record<StatusKind, number>> = { poison: 1.2, burn: 1.8, bleed: 1.5 };

/** Lays a status on a player. What hurts goes on hurting once a second, however often it is renewed. */
export function afflict(source: Fighter, target: Player, kind: StatusKind, ms = LASTS_MS[kind]): void {
  const { effects, room, state } = target;
  const known = effects.ailment(kind);
  const ailment = effects.addAilment(kind, ms);
  target.refresh();
  room.tell("status", { sourceId: source.id, targetId: target.id, kind, ms, stacks: ailment.stacks });
  const share = HURTS[kind];
  if (!share || ailment === known) return;
  const hurt = (): void => {
    if (effects.ailment(kind) !== ailment || state.dead || target.leaving) return;
    strike(room, source, target, { amount: (state.maxHp * share * ailment.stacks) / 100, dot: kind });
    room.after(1_000, hurt);
  };
  room.after(1_000, hurt);
}

/** Damage over time. */
export function burn(source: Player, target: Fighter, total: number, ms: number): void {
  const { room } = source;
  const seconds = Math.max(1, Math.round(ms / 1_000));
  for (let second = 1; second <= seconds; second++)
    room.after(second * 1_000, () => strike(room, source, target, { amount: total / seconds, dot: "burn" }));
}

/** The player can neither move nor fight. */
export function stun(target: Player, ms: number): void {
  const until = Date.now() + ms;
  if (until <= target.effects.stunnedUntil) return;
  target.effects.stunnedUntil = until;
  target.state.stunned = true;
  target.room.tell("stun", { playerId: target.id, ms });
}
