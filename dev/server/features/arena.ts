import { formatCount } from "#shared/number-texts";
import type { CharId } from "#shared/protocol/words";
import type { ArenaEvent, ArenaResult, ArenaRewardItem, ArenaView } from "#shared/protocol/world/arena";
import { id, record } from "../checks";
import { mapOf } from "../content/maps/maps";
import { refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import { homeOf, type Player } from "../room/player";
import { whenChanged } from "../room/when-changed";
import type { WorldRoom } from "../room/world-room";
import { ARENA_PLANS, type ArenaPlan, arenaEvent, FAREWELL_MS } from "../simulation/arena-schedule";
import { grantXp } from "../simulation/experience";
import { Monster } from "../simulation/monster";
import { newItem, putIntoBag } from "../store/bag";
import { BossRecords } from "../store/boss-records";
import { Market } from "../store/market";
import { vipOf } from "../store/vip";
import type { World } from "../store/world";

const ARENA = "arena";
/** Share of the boss's health that earns a reward. */
const LEAST_SHARE = 0.002;
const SHOWN_RANKS = 5;
const CLAIMED = "Bu savaşın ödülünü zaten aldın.";
/** For a victory in the arena of the VIP players. */
const VIP_POINTS = 15;

interface Fight {
  plan: ArenaPlan;
  startsAt: number;
  endsAt: number;
  boss: Monster;
  /** By character: a lost connection costs nobody the damage done. */
  damage: Map<CharId, { name: string; vip: number; amount: number; counted: number }>;
  /** Set when the fight ends, like `closesAt`. */
  outcome?: ArenaResult["outcome"];
  closesAt?: number;
  results: Map<CharId, ArenaResult>;
}

/** Fights that were won before their time was over, each by its arena and its start: nobody enters any more. */
class WonFights {
  readonly keys = new Set<string>();
}

const fights = new WeakMap<WorldRoom, Fight>();
/** Who took the reward of which fight. */
const claimed = new Set<string>();

on("arenaEnter", record({ kind: id }), (player, { kind }) => {
  const plan = ARENA_PLANS.find((known) => known.kind === kind);
  const { room, character, state } = player;
  if (!plan || state.dead || !player.isNear(room.info.teleporter)) return refused("Işınlayıcı'nın yanına git");
  if (player.isAway) return refused("Buradan arenaya gidilmez");
  const { open, startsAt } = eventOf(player.world, plan, Date.now());
  if (claimed.has(claimKey({ plan, startsAt }, character.id))) return refused(CLAIMED);
  if (!open) return refused("Bu arena şu an kapalı");
  if (plan.vipOnly && !vipOf(character.account).active) return refused("Bu arena yalnız VIP oyunculara açık");
  player.save();
  character.returnTo = character.place;
  player.travel({ mapId: ARENA, channel: 0, ...mapOf(ARENA).start });
  return undefined;
});

/** A player who was away when the arena closed enters the last map at once, without loading the arena first. */
when("located", (_, character) => {
  const now = Date.now();
  const isOpen = ARENA_PLANS.some((plan) => arenaEvent(plan, now).open || arenaEvent(plan, now - FAREWELL_MS).open);
  if (character.place.mapId === ARENA && !isOpen) character.place = homeOf(character);
});

when("joined", showEvents);
whenChanged(({ world }, now) => ARENA_PLANS.map((plan) => eventOf(world, plan, now).phase).join(), showEvents);

function showEvents(player: Player): void {
  const now = Date.now();
  player.send("arenaEvents", { now, events: ARENA_PLANS.map((plan) => eventOf(player.world, plan, now)) });
}

function eventOf(world: World, plan: ArenaPlan, now: number): ArenaEvent {
  const event = arenaEvent(plan, now);
  return world.part(WonFights).keys.has(fightKey({ plan, ...event }))
    ? { ...event, phase: "over", open: false }
    : event;
}

when("second", (room, now) => {
  if (room.map.id === ARENA) runArena(room, now);
});

when("fell", (room, monster) => {
  const fight = fights.get(room);
  if (fight?.boss === monster) finish(room, fight, "won");
});

function runArena(room: WorldRoom, now: number): void {
  const fight = fights.get(room) ?? prepare(room, now);
  if (!fight) {
    sendHome(room);
    return;
  }
  const { boss } = fight;
  countDamage(fight);
  if (now >= fight.startsAt && boss.frozenUntil > 0 && !boss.state.dead) {
    boss.frozenUntil = 0;
    boss.state.shielded = false;
  }
  if (now >= fight.endsAt && !fight.closesAt) {
    room.removeMonster(boss);
    finish(room, fight, "escaped");
  }
  for (const player of room.players.values()) {
    if (fight.outcome && !fight.results.has(player.character.id)) settle(fight, player, fight.outcome);
    player.send("arena", view(fight, player, room.players.size, now));
  }
  if (fight.closesAt && now >= fight.closesAt) {
    fights.delete(room);
    sendHome(room);
  }
}

/** The boss sleeps in the middle until the fight begins. */
function prepare(room: WorldRoom, now: number): Fight | null {
  const plan = ARENA_PLANS.find((known) => eventOf(room.world, known, now).open);
  if (!plan) return null;
  const { startsAt, endsAt } = arenaEvent(plan, now);
  const lair = { x: 0, z: 24, radius: 30 };
  const boss = new Monster(plan.boss, lair, lair);
  boss.frozenUntil = startsAt;
  boss.state.shielded = now < startsAt;
  room.addMonster(boss);
  const fight: Fight = { plan, startsAt, endsAt, boss, damage: new Map(), results: new Map() };
  fights.set(room, fight);
  return fight;
}

/**
 * Adds new damage to the ranking, which keeps it when the boss calms down and its `wounds` are cleared. A player who
 * left and came back has two entries in `wounds`.
 */
function countDamage({ boss, damage }: Fight): void {
  const totals = new Map<CharId, number>();
  for (const [{ character }, wound] of boss.wounds) {
    const { id: charId, name, account } = character;
    totals.set(charId, (totals.get(charId) ?? 0) + wound);
    if (!damage.has(charId)) damage.set(charId, { name, vip: vipOf(account).level, amount: 0, counted: 0 });
  }
  for (const [charId, row] of damage) {
    const total = totals.get(charId) ?? 0;
    row.amount += total < row.counted ? total : total - row.counted;
    row.counted = total;
  }
}

function ranking({ damage }: Fight) {
  return [...damage]
    .sort(([, a], [, b]) => b.amount - a.amount)
    .map(([charId, { name, vip, amount }], index) => ({ charId, rank: index + 1, name, vip, damage: amount }));
}

function view(fight: Fight, player: Player, participants: number, now: number): ArenaView {
  const { plan, boss, startsAt, endsAt, closesAt } = fight;
  const rows = ranking(fight);
  const own = rows.find(({ charId }) => charId === player.character.id);
  const result = fight.results.get(player.character.id);
  const running = now < startsAt ? "gathering" : "fight";
  return {
    kind: plan.kind,
    bossName: plan.bossName,
    participants,
    hp: boss.state.hp,
    maxHp: boss.state.maxHp,
    phase: result?.outcome ?? running,
    startsAt,
    endsAt,
    closesAt,
    top: rows.slice(0, SHOWN_RANKS).map(({ charId: _, ...row }) => row),
    me: {
      rank: own?.rank ?? 0,
      damage: own?.damage ?? 0,
      minDamage: leastDamage(fight),
      claimed: claimed.has(claimKey(fight, player.character.id)),
    },
    rewards: [`${plan.bossName} Sandığı`, "Altın ve tecrübe", "İlk üçe: Üstat Taşı"],
    result,
  };
}

function finish(room: WorldRoom, fight: Fight, outcome: ArenaResult["outcome"]): void {
  countDamage(fight);
  fight.closesAt = Date.now() + FAREWELL_MS;
  fight.outcome = outcome;
  if (outcome === "won") room.world.part(WonFights).keys.add(fightKey(fight));
  for (const { charId, damage } of ranking(fight)) room.world.part(BossRecords).note(charId, damage);
  for (const player of room.earners) settle(fight, player, outcome);
}

/** Rewards a player and shows the result: at the end, or when a player who was on the way arrives. */
function settle(fight: Fight, player: Player, outcome: ArenaResult["outcome"]): void {
  const rows = ranking(fight);
  const totalDamage = rows.reduce((sum, { damage }) => sum + damage, 0);
  const pct = (damage: number): number => (totalDamage > 0 ? (damage / totalDamage) * 100 : 0);
  const top = rows.slice(0, SHOWN_RANKS).map(({ charId: _, ...row }) => ({ ...row, pct: pct(row.damage) }));
  const { id: charId } = player.character;
  const { rank, damage } = rows.find((row) => row.charId === charId) ?? { rank: 0, damage: 0 };
  const earned = outcome === "won" && damage >= leastDamage(fight) && !claimed.has(claimKey(fight, charId));
  const reward = earned ? pay(player, fight, rank) : { items: [], gold: 0, xp: 0, vipPoints: 0 };
  fight.results.set(charId, {
    outcome,
    totalDamage,
    top,
    me: { rank, damage, pct: pct(damage) },
    claimed: earned,
    note: earned ? undefined : whyUnpaid(fight, outcome, damage),
    ...reward,
  });
}

function whyUnpaid(fight: Fight, outcome: ArenaResult["outcome"], damage: number): string {
  if (outcome !== "won") return `${fight.plan.bossName} ayakta kaldı; ödül ancak devrilince verilir.`;
  const least = leastDamage(fight);
  return damage < least ? `Ödül için en az ${formatCount(least)} hasar gerekir.` : CLAIMED;
}

/** What finds no room in the bag waits in the market's box. */
function pay(player: Player, fight: Fight, rank: number): Pick<ArenaResult, "items" | "gold" | "xp" | "vipPoints"> {
  const { character, world } = player;
  claimed.add(claimKey(fight, character.id));
  const items: ArenaRewardItem[] = [];
  for (const itemId of [`chest_${fight.plan.boss}`, ...(rank <= 3 ? ["mastery_stone"] : [])]) {
    const item = newItem(itemId);
    const box = !putIntoBag(character, item);
    if (box) world.part(Market).putIntoBox(character.id, { text: `${fight.plan.name} ödülü`, item, gold: 0 });
    items.push({ itemId, qty: 1, box });
  }
  const vipPoints = fight.plan.vipOnly ? VIP_POINTS : 0;
  character.account.vipPoints += vipPoints;
  const gold = 500 + character.level * 100;
  const xp = 200 + character.level * 150;
  character.gold += gold;
  grantXp(player, xp);
  return { items, gold, xp, vipPoints };
}

function leastDamage({ boss }: Fight): number {
  return Math.ceil(boss.state.maxHp * LEAST_SHARE);
}

function fightKey({ plan, startsAt }: Pick<Fight, "plan" | "startsAt">): string {
  return `${plan.kind}:${startsAt}`;
}

function claimKey(fight: Pick<Fight, "plan" | "startsAt">, charId: CharId): string {
  return `${fightKey(fight)}:${charId}`;
}

function sendHome(room: WorldRoom): void {
  for (const player of room.players.values()) player.goHome();
}
