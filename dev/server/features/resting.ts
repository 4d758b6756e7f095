import { inRect } from "#shared/layout/zones";
import { formatCount, goldAmountText } from "#shared/number-texts";
import type { CharId } from "#shared/protocol/words";
import { flag, record } from "../checks";
import { xpToNext } from "../content/classes";
import { done, refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { grantXp } from "../simulation/experience";
import type { Session } from "../store/sessions";
import { weekOf } from "../store/turkish-days";

const HOUR = 3_600_000;
const CAP_MS = 8 * HOUR;
/** Shorter rests are not worth a question, and a change of map is no rest. */
const LEAST_MS = 5 * 60_000;
const IDLE_AFTER_MS = 10 * 60_000;
const DOUBLE_PRICE = 60;
const DOUBLES_A_WEEK = 1;
/** What each hour of rest gives: per cent of the level's experience, and gold for each level. */
const XP_PERCENT = 4;
const GOLD_PER_LEVEL = 25;

interface Rest {
  ms: number;
  leftAt: number;
  doubledWeek: number;
  /** Session in which the player was asked. After "later", the next sign-in or a higher reward asks again. */
  askedIn: Session | null;
}

class Rests {
  private readonly byOwner = new Map<CharId, Rest>();

  of(owner: CharId): Rest {
    const rest = this.byOwner.get(owner) ?? { ms: 0, leftAt: 0, doubledWeek: 0, askedIn: null };
    this.byOwner.set(owner, rest);
    return rest;
  }
}

const restOf = ({ world, character }: Player): Rest => world.part(Rests).of(character.id);

on("restCollect", record({ double: flag }), (player, { double }) => {
  const { character } = player;
  const { account } = character;
  const rest = restOf(player);
  const gained = gainsOf(player);
  if (rest.ms < LEAST_MS) return refused("Biriken bir şey yok");
  if (double && doublesLeft(rest) === 0) return refused("Bu haftaki hızlandırma hakkın bitti");
  if (double && account.premium < DOUBLE_PRICE) return refused("Yeterli Ejder Paran yok");
  if (double) {
    account.premium -= DOUBLE_PRICE;
    rest.doubledWeek = weekOf(Date.now());
  }
  const factor = double ? 2 : 1;
  rest.ms = 0;
  character.gold += gained.gold * factor;
  grantXp(player, gained.xp * factor);
  player.show("rest", { view: null });
  return done({
    message: `Dinlendin: +${formatCount(gained.xp * factor)} tecrübe, +${goldAmountText(gained.gold * factor)}`,
  });
});

when("joined", (player) => {
  const rest = restOf(player);
  const away = rest.leftAt > 0 ? Date.now() - rest.leftAt : 0;
  rest.leftAt = 0;
  if (away >= LEAST_MS) gather(rest, away);
  if (rest.askedIn !== player.session) ask(player);
});
when("left", (player) => {
  const { world, character } = player;
  if (!world.online.has(character.id)) restOf(player).leftAt = Date.now();
});

/** Since when somebody stands still. */
const stillSince = new WeakMap<Player, number>();

when("moved", (player) => {
  const since = stillSince.get(player);
  stillSince.delete(player);
  if (since && Date.now() - since >= IDLE_AFTER_MS) ask(player);
});
when("second", (room, now) => {
  for (const player of room.players.values()) {
    const { direction, state } = player;
    const isStill = direction.x === 0 && direction.z === 0 && !player.attackHeld;
    if (!isStill || !room.info.zones.some((zone) => zone.kind === "town" && inRect(zone, state.x, state.z, 0))) {
      stillSince.delete(player);
      continue;
    }
    const since = stillSince.get(player) ?? now;
    stillSince.set(player, since);
    if (now - since >= IDLE_AFTER_MS) gather(restOf(player), 1_000);
  }
});

function gather(rest: Rest, ms: number): void {
  rest.ms = Math.min(CAP_MS, rest.ms + ms);
  rest.askedIn = null;
}

/** Asks only where the question can't cover a fight. */
function ask(player: Player): void {
  const rest = restOf(player);
  if (rest.ms < LEAST_MS || player.isAway) return;
  rest.askedIn = player.session;
  const view = { ms: rest.ms, capMs: CAP_MS, doublePrice: DOUBLE_PRICE, doublesLeft: doublesLeft(rest) };
  player.send("rest", { view: { ...view, ...gainsOf(player) } });
}

function gainsOf(player: Player): { xp: number; gold: number } {
  const hours = restOf(player).ms / HOUR;
  const { level } = player.character;
  return {
    xp: Math.round((hours * xpToNext(level) * XP_PERCENT) / 100),
    gold: Math.round(hours * level * GOLD_PER_LEVEL),
  };
}

function doublesLeft({ doubledWeek }: Rest): number {
  return doubledWeek === weekOf(Date.now()) ? 0 : DOUBLES_A_WEEK;
}
