import {
  AUTO_HUNT_DEFAULTS,
  defaultAutoHuntSettings,
  LOOT_FILTER_LEVELS,
} from "../../../src/shared/character/auto-hunt-defaults";
import { findPath } from "../../../src/shared/collision/find-path";
import { hasLineOfSight, PLAYER_RADIUS } from "../../../src/shared/collision/movement";
import { pickPotion } from "../../../src/shared/items/potions";
import { zoneAt } from "../../../src/shared/layout/zones";
import type { Point, PotionKind } from "../../../src/shared/protocol/words";
import type { AutoHuntSettings, AutoHuntView } from "../../../src/shared/protocol/world/auto-hunt";
import { flag, id, list, nothing, oneOf, record, whole } from "../checks";
import { CLASSES } from "../content/classes";
import { ITEMS } from "../content/items/catalogue";
import { SKILLS } from "../content/skills";
import { refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { distance } from "../simulation/geometry";
import type { Drop } from "../simulation/loot";
import type { Monster } from "../simulation/monster";
import { castSkill } from "../simulation/skill-cast";
import type { Account } from "../store/accounts";
import { hasRoomFor } from "../store/bag";
import type { Character } from "../store/character";
import { vipOf } from "../store/vip";
import { mayTake, take } from "./picking-up";
import { drink } from "./potions";

const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;
/** Turkey's clocks are three hours ahead, all year. */
const TURKEY_MS = 3 * HOUR_MS;
const RADII = [15, 25, 40];
const HOURS_BY_VIP = [4, 5, 5, 6, 6, 7, 7, 8, 8, 10, 10, 12];
const NEWS_MS = 1_000;
const NEW_PATH_MS = 600;

interface Hunt {
  centre: Point;
  startedAt: number;
  kills: number;
  items: number;
  gold: number;
  toldAt: number;
  countedAt: number;
  path: Point[];
  pathAt: number;
}

/** Time used today, by account: all its characters share it. */
class HuntingDays {
  readonly used = new WeakMap<Account, { day: number; ms: number }>();
  readonly settings = new WeakMap<Character, AutoHuntSettings>();
}

const hunts = new WeakMap<Player, Hunt>();
const lastHunts = new WeakMap<Player, Hunt>();

const percent = whole(0, 90);
const settings = record<AutoHuntSettings>({
  radius: oneOf(...RADII),
  gold: flag,
  potions: flag,
  materials: flag,
  chests: flag,
  equip: oneOf(...LOOT_FILTER_LEVELS),
  hpPct: percent,
  mpPct: percent,
  skills: flag,
  skillsOff: list(id, 20),
  bosses: flag,
  stopWhenFull: flag,
});

on("autoHuntSettings", record({ settings }), (player, chosen) => {
  player.world.part(HuntingDays).settings.set(player.character, chosen.settings);
  tell(player);
});

on("autoHuntStart", record({ settings }), (player, chosen) => {
  player.world.part(HuntingDays).settings.set(player.character, chosen.settings);
  const reason = lockOf(player) || whyNotHere(player);
  if (reason) return refused(reason);
  const { x, z } = player.state;
  const now = Date.now();
  const hunt = {
    centre: { x, z },
    startedAt: now,
    kills: 0,
    items: 0,
    gold: 0,
    toldAt: now,
    countedAt: now,
    path: [],
    pathAt: 0,
  };
  hunts.set(player, hunt);
  lastHunts.set(player, hunt);
  tell(player);
  return undefined;
});

on("autoHuntStop", nothing, (player) => stop(player, "Oto Av kapatıldı."));

when("joined", (player) => tell(player));
when("moved", (player) => stop(player, "Hareket ettin, Oto Av durdu."));
when("attacked", (player) => stop(player, "Kendin saldırdın, Oto Av durdu."));
when("died", (player) => stop(player, "Öldün, Oto Av durdu."));
when("left", (player) => hunts.delete(player));
when("killed", (player) => {
  const hunt = hunts.get(player);
  if (hunt) hunt.kills += 1;
});

when("tick", (room, now) => {
  for (const player of room.players.values()) {
    const hunt = hunts.get(player);
    if (!hunt || player.leaving) continue;
    spend(player, now - hunt.countedAt, now);
    hunt.countedAt = now;
    if (leftMs(player, now) === 0) {
      stop(player, "Bugünkü Oto Av süren doldu.");
      continue;
    }
    hunting(player, hunt, now);
    if (now - hunt.toldAt >= NEWS_MS) tell(player);
  }
});

function hunting(player: Player, hunt: Hunt, now: number): void {
  const { state, room } = player;
  if (state.stunned) return;
  const chosen = settingsOf(player);
  drinkBelow(player, "hp", state.hp * 100 < state.maxHp * chosen.hpPct);
  drinkBelow(player, "mp", state.mp * 100 < state.maxMp * chosen.mpPct);

  const loot = nearest(
    player,
    hunt,
    [...room.drops.values()].filter((drop) => wants(player, drop, chosen)),
  );
  if (loot && distance(loot.state, state) < 2) {
    const answer = take(player, loot);
    if (answer.ok) {
      hunt.gold += answer.gold ?? 0;
      hunt.items += loot.item?.qty ?? 0;
      player.changed();
    } else if (chosen.stopWhenFull) stop(player, "Çantan doldu, Oto Av durdu.");
    return;
  }
  const prey = nearest(
    player,
    hunt,
    [...room.monsters.values()].filter((monster) => isPrey(player, monster, chosen)),
  );
  const goal = loot ?? prey;
  player.attackHeld = false;
  if (!goal) {
    walkTo(player, hunt, hunt.centre, 1, now);
    return;
  }
  const reach = goal === prey ? CLASSES[player.character.cls].attackRange * 0.85 + prey.radius : 1;
  const arrived = walkTo(player, hunt, goal.state, reach, now);
  if (!arrived || goal !== prey) return;
  state.facing = Math.atan2(prey.state.z - state.z, prey.state.x - state.x);
  if (!chosen.skills || !useSkill(player, prey, chosen, now)) player.attackHeld = true;
}

function useSkill(player: Player, prey: Monster, { skillsOff }: AutoHuntSettings, now: number): boolean {
  return Object.keys(player.character.skills).some(
    (skill) =>
      SKILLS[skill]?.kind !== "passive" &&
      !skillsOff.includes(skill) &&
      castSkill(player, skill, prey.id, now) === undefined,
  );
}

/** True once the player stands near enough. */
function walkTo(player: Player, hunt: Hunt, goal: Point, near: number, now: number): boolean {
  const { state, direction, room } = player;
  if (distance(goal, state) <= near) {
    direction.x = 0;
    direction.z = 0;
    return true;
  }
  let next = goal;
  if (!hasLineOfSight(room.grid, state, goal, PLAYER_RADIUS)) {
    if (now - hunt.pathAt > NEW_PATH_MS) {
      hunt.pathAt = now;
      hunt.path = findPath(room.grid, state, goal, { bound: room.info.size / 2 }) ?? [];
    }
    while (hunt.path[0] && distance(hunt.path[0], state) < 0.6) hunt.path.shift();
    next = hunt.path[0] ?? goal;
  }
  const facing = Math.atan2(next.z - state.z, next.x - state.x);
  direction.x = Math.cos(facing);
  direction.z = Math.sin(facing);
  state.facing = facing;
  return false;
}

/** Within the chosen distance from where the hunt began. */
function nearest<T extends { state: Point }>(player: Player, hunt: Hunt, candidates: T[]): T | undefined {
  const { radius } = settingsOf(player);
  const { state } = player;
  return candidates
    .filter((candidate) => distance(candidate.state, hunt.centre) <= radius)
    .sort((a, b) => distance(a.state, state) - distance(b.state, state))[0];
}

function isPrey(player: Player, { def, state, target }: Monster, { bosses }: AutoHuntSettings): boolean {
  if (state.dead || state.shielded || (def.kind === "boss" && !bosses)) return false;
  return target === player || def.level <= player.character.level + AUTO_HUNT_DEFAULTS.maxLevelAbove;
}

function wants(player: Player, drop: Drop, chosen: AutoHuntSettings): boolean {
  const { item, state } = drop;
  if (!mayTake(player, drop)) return false;
  if (!item) return chosen.gold;
  if (!hasRoomFor(player.character, item)) return chosen.stopWhenFull;
  const def = ITEMS[item.itemId];
  if (state.isChest) return chosen.chests;
  if (def?.materialKind === "potion") return chosen.potions;
  if (def?.slot === "material") return chosen.materials;
  const levels = ["common", "rare", "epic", "legendary"];
  if (chosen.equip === "none" || chosen.equip === "all") return chosen.equip === "all";
  return levels.indexOf(item.rarity ?? "common") >= levels.indexOf(chosen.equip);
}

function drinkBelow(player: Player, kind: PotionKind, isLow: boolean): void {
  const { character } = player;
  const itemId = isLow ? pickPotion(character.bag, ITEMS, kind, character.level) : null;
  if (itemId && drink(player, itemId).ok) tell(player, { potion: kind });
}

function stop(player: Player, stopText: string): undefined {
  if (!hunts.delete(player)) return;
  player.attackHeld = false;
  player.direction.x = 0;
  player.direction.z = 0;
  tell(player, { stopped: true, stopText });
}

function tell(player: Player, news: Partial<AutoHuntView> = {}): void {
  const now = Date.now();
  const { character } = player;
  const running = hunts.get(player);
  if (running) running.toldAt = now;
  const last = running ?? lastHunts.get(player);
  const used = usedMs(player, now);
  const lock = lockOf(player);
  player.send("autoHunt", {
    on: running !== undefined,
    allowed: lock === "",
    exhausted: leftMs(player, now) === 0,
    lock,
    settings: settingsOf(player),
    now,
    startedAt: last?.startedAt ?? 0,
    kills: last?.kills ?? 0,
    items: last?.items ?? 0,
    gold: last?.gold ?? 0,
    usedMs: used,
    budgetMs: budgetOf(character.account),
    resetAt: (dayOf(now) + 1) * DAY_MS - TURKEY_MS,
    vipLevel: vipOf(character.account).level,
    hoursTable: HOURS_BY_VIP.map((hours, level) => ({ level, hours })),
    radii: RADII,
    ...news,
  });
}

function lockOf(player: Player): string {
  return leftMs(player, Date.now()) === 0 ? "Bugünkü Oto Av süren doldu." : "";
}

function whyNotHere({ room, state }: Player): string {
  const zone = zoneAt(room.info.zones, state.x, state.z);
  if (zone === "town" || zone === "arena") return "Oto Av kasabada ve PvP alanında başlamaz";
  if (room.map.dungeon || room.map.arena || room.map.guildWar) return "Oto Av burada çalışmaz";
  if (state.mounted) return "Önce attan in";
  return state.dead ? "Ölüyken Oto Av başlamaz" : "";
}

const dayOf = (now: number): number => Math.floor((now + TURKEY_MS) / DAY_MS);

function usedMs({ world, character }: Player, now: number): number {
  const used = world.part(HuntingDays).used.get(character.account);
  return used?.day === dayOf(now) ? used.ms : 0;
}

function spend(player: Player, ms: number, now: number): void {
  const { used } = player.world.part(HuntingDays);
  used.set(player.character.account, { day: dayOf(now), ms: usedMs(player, now) + ms });
}

function budgetOf(account: Account): number {
  const { level, active } = vipOf(account);
  return HOURS_BY_VIP[active ? level : 0]! * HOUR_MS;
}

function leftMs(player: Player, now: number): number {
  return Math.max(0, budgetOf(player.character.account) - usedMs(player, now));
}

function settingsOf({ world, character }: Player): AutoHuntSettings {
  return world.part(HuntingDays).settings.get(character) ?? defaultAutoHuntSettings();
}
