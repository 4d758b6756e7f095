import { defaultAutoHuntSettings, LOOT_FILTER_LEVELS } from "#shared/character/auto-hunt-defaults";
import { zoneAt } from "#shared/layout/zones";
import type { AutoHuntSettings, AutoHuntView } from "#shared/protocol/world/auto-hunt";
import { flag, id, list, nothing, oneOf, record, whole } from "../checks";
import { refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { whenChanged } from "../room/when-changed";
import { Hunter } from "../simulation/hunter";
import type { Character } from "../store/character";
import { HUNTING_HOURS, HuntingDays } from "../store/hunting-days";
import { dayOf, nextMidnight } from "../store/turkish-days";
import { vipOf } from "../store/vip";
import { isDueling } from "./dueling";

const RADII = [15, 25, 40];
const NEWS_MS = 1_000;
const USED_UP_TEXT = "Bugünkü Oto Av süren doldu.";

const chosen = new WeakMap<Character, AutoHuntSettings>();
const settingsOf = ({ character }: Player): AutoHuntSettings => chosen.get(character) ?? defaultAutoHuntSettings();

interface Run {
  hunter: Hunter;
  countedAt: number;
  toldAt: number;
}
const runs = new WeakMap<Player, Run>();
/** What the last run of each character has earned. */
const lastHunters = new WeakMap<Character, Hunter>();

const percent = whole(0, 90);
const request = record({
  settings: record<AutoHuntSettings>({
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
  }),
});

on("autoHuntSettings", request, (player, { settings }) => {
  chosen.set(player.character, settings);
  tell(player);
});

on("autoHuntStart", request, (player, { settings }) => {
  chosen.set(player.character, settings);
  const reason = whyNot(player);
  if (reason) return refused(reason);
  const now = Date.now();
  const hunter = new Hunter(player, now);
  runs.set(player, { hunter, countedAt: now, toldAt: now });
  lastHunters.set(player.character, hunter);
  tell(player);
  return undefined;
});

on("autoHuntStop", nothing, (player) => stop(player, "Oto Av kapatıldı."));

when("joined", (player) => tell(player));
when("returned", (player) => tell(player));
whenChanged(
  ({ world, character }, now) => `${dayOf(now)} ${world.part(HuntingDays).budgetMs(character.account)}`,
  (player) => tell(player),
);
when("moved", (player) => stop(player, "Hareket ettin, Oto Av durdu."));
when("attacked", (player) => stop(player, "Kendin saldırdın, Oto Av durdu."));
when("died", (player) => stop(player, "Öldün, Oto Av durdu."));
when("left", (player) => runs.delete(player));
when("killed", (player) => {
  const run = runs.get(player);
  if (run) run.hunter.kills += 1;
});

when("tick", (room, now) => {
  for (const player of room.players.values()) {
    const run = runs.get(player);
    if (run) hunt(player, run, now);
  }
});

function hunt(player: Player, run: Run, now: number): void {
  if (isDueling(player)) {
    stop(player, "Düello başladı, Oto Av durdu."); // else it would run after monsters, out of the ring
    return;
  }
  const { hunter } = run;
  const { account } = player.character;
  const days = player.world.part(HuntingDays);
  days.spend(account, now - run.countedAt, now);
  run.countedAt = now;
  if (days.isUsedUp(account, now)) {
    stop(player, USED_UP_TEXT);
    return;
  }
  const settings = settingsOf(player);
  const potion = hunter.drinkWhenLow(settings);
  hunter.act(settings, now);
  if (hunter.bagFull && settings.stopWhenFull) stop(player, "Çantan doldu, Oto Av durdu.");
  else if (potion || now - run.toldAt >= NEWS_MS) tell(player, { potion });
}

function stop(player: Player, stopText: string): undefined {
  const run = runs.get(player);
  if (!run) return;
  runs.delete(player);
  run.hunter.rest();
  tell(player, { stopped: true, stopText });
}

function tell(player: Player, news: Partial<AutoHuntView> = {}): void {
  const now = Date.now();
  const { account } = player.character;
  const days = player.world.part(HuntingDays);
  const run = runs.get(player);
  if (run) run.toldAt = now;
  const { startedAt = 0, kills = 0, items = 0, gold = 0 } = lastHunters.get(player.character) ?? {};
  const exhausted = days.isUsedUp(account, now);
  player.send("autoHunt", {
    on: run !== undefined,
    allowed: !exhausted,
    exhausted,
    lock: exhausted ? USED_UP_TEXT : "",
    settings: settingsOf(player),
    now,
    startedAt,
    kills,
    items,
    gold,
    usedMs: days.usedMs(account, now),
    budgetMs: days.budgetMs(account),
    resetAt: nextMidnight(now),
    vipLevel: vipOf(account).level,
    hoursTable: HUNTING_HOURS,
    radii: RADII,
    ...news,
  });
}

function whyNot(player: Player): string | null {
  const { room, state, world, character } = player;
  if (world.part(HuntingDays).isUsedUp(character.account, Date.now())) return USED_UP_TEXT;
  const zone = zoneAt(room.info.zones, state.x, state.z);
  if (zone === "town" || zone === "arena") return "Oto Av kasabada ve PvP alanında başlamaz";
  if (room.map.dungeon || room.map.arena || room.map.guildWar) return "Oto Av burada çalışmaz";
  if (isDueling(player)) return "Düelloda Oto Av başlamaz";
  if (state.mounted) return "Önce attan in";
  return state.dead ? "Ölüyken Oto Av başlamaz" : null;
}
