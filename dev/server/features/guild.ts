import { isTransferable, itemActionRefusal } from "#shared/items/item-state";
import { formatCount } from "#shared/number-texts";
import type { GuildEvent, GuildRole, GuildView } from "#shared/protocol/social/guild";
import type { CharId } from "#shared/protocol/words";
import { canManageMember, type GuildRight, guildRoleAllows } from "#shared/social/guild-rules";
import { either, flag, id, nothing, number, oneOf, record, text, whole } from "../checks";
import { GUILD_TASKS } from "../content/guild-tasks";
import { ITEMS } from "../content/items/catalogue";
import { mapOf } from "../content/maps/maps";
import { type Answer, done, refused } from "../room/answers";
import { command } from "../room/chat-commands";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { whenChanged } from "../room/when-changed";
import { exchange } from "../store/bag";
import type { Character } from "../store/character";
import { GuildWars } from "../store/guild-wars";
import { GUILD_LEVELS, type Guild, Guilds, guildLevel, guildXpBonus, type Member, note } from "../store/guilds";
import { dayOf } from "../store/turkish-days";
import type { World } from "../store/world";
import { hears } from "./chatting";

const CREATE_LEVEL = 5;
const CREATE_GOLD = 1_000;
const NAME = /^[\p{L}\d]+( [\p{L}\d]+)*$/u;
const INVITE_MS = 600_000;
const REST_MS = 24 * 3_600_000;
const BANK_SLOTS = 40;
const MEDALS = 3;
/** What a plain member may take out each day. */
const DAILY = { gold: 5_000, items: 3 };

const NO_GUILD = "Bir loncada değilsin";
const NOT_ALLOWED = "Rütben buna yetmiyor";

const byName = record({ name: text(40) });
const byId = record({ id: number });

interface Own {
  guild: Guild;
  me: Member;
}

on("guild", nothing, (player) => {
  show(player);
});

on("guildCreate", byName, (player, { name: typed }) => {
  const { world, character } = player;
  const guilds = world.part(Guilds);
  const name = typed.trim();
  const refusal = whyNotFree(world, character.id);
  if (refusal) return refused(refusal);
  if (name.length < 3 || name.length > 16 || !NAME.test(name))
    return refused("Lonca adı 3-16 karakter olmalı; yalnız harf, rakam ve boşluk kullan");
  if (guilds.byName(name)) return refused("Bu isimde bir lonca zaten var");
  if (character.level < CREATE_LEVEL) return refused(`Lonca kurmak için Sv. ${CREATE_LEVEL} olmalısın`);
  if (character.gold < CREATE_GOLD) return refused("Yeterli altının yok");
  character.gold -= CREATE_GOLD;
  const others = guilds.appliedTo(character.id);
  const guild = guilds.found(name, character.id);
  note(guild, { action: "create", name: character.name, gold: CREATE_GOLD });
  for (const changed of [guild, ...others]) showAll(world, changed);
  return done({ message: `${name} loncası kuruldu!` });
});

on("guildApply", byName, ({ world, character }, { name }) => {
  const guild = world.part(Guilds).byName(name.trim());
  const refusal = whyNotFree(world, character.id);
  if (refusal || !guild) return refused(refusal ?? "Bu isimde bir lonca yok");
  if (guild.applications.has(character.id)) return refused("Başvurun cevap bekliyor");
  guild.applications.add(character.id);
  showAll(world, guild);
  const deciders = membersOnline(world, guild).filter((member) => typeof allowed(member, "decide") !== "string");
  tellEach(deciders, `${character.name} loncaya başvurdu`);
  return done({ message: `${guild.name} loncasına başvurdun` });
});

on("guildRespond", record({ guildId: number, accept: flag }), (player, { guildId, accept }) => {
  const { world, character } = player;
  const guilds = world.part(Guilds);
  const isInvited = guilds.invitesOf(character.id).some((invite) => invite.guildId === guildId);
  const guild = guilds.byNumber(guildId);
  if (!isInvited || !guild) return refused("Davetin süresi doldu");
  if (accept) return takeIn(world, guild, character.id) ?? done();
  guilds.dropInvite(character.id, guildId);
  show(player);
  return done();
});

on("guildInvite", byName, (player, { name }) => invite(player, name));
command(["lonca davet"], invite);
command(["l"], (player, words) => {
  const guild = player.world.part(Guilds).of(player.character.id);
  if (!guild) return refused(NO_GUILD);
  const line = { from: player.character.name, text: words, flag: player.character.flag };
  if (words)
    for (const member of membersOnline(player.world, guild)) if (hears(member, player)) member.send("guildChat", line);
  return undefined;
});

on("guildDecide", record({ id: number, accept: flag }), (player, { id: applicant, accept }) => {
  const { world } = player;
  const own = allowed(player, "decide");
  if (typeof own === "string") return refused(own);
  if (!own.guild.applications.has(applicant)) return refused("Bu başvuru artık yok");
  const refusal = accept ? takeIn(world, own.guild, applicant) : undefined;
  if (refusal) return refusal;
  own.guild.applications.delete(applicant);
  showAll(world, own.guild);
  return done();
});

on("guildSetRank", record({ id: number, rank: oneOf("officer", "member") }), (player, { id: other, rank }) =>
  change(player, "promote", other, (member) => {
    member.rank = rank;
  }),
);

on("guildLead", byId, (player, { id: other }) =>
  change(player, "lead", other, (member, { guild, me }) => {
    member.rank = "leader";
    me.rank = "officer";
    note(guild, { action: "lead", name: nameOf(player.world, other) });
    tellOf(player.world, guild, other, "Artık loncanın lideri sensin", "artık loncanın lideri");
  }),
);

on("guildKick", byId, (player, { id: other }) =>
  change(player, "kick", other, (_, { guild }) => {
    tellOf(player.world, guild, other, "Loncadan çıkarıldın", "loncadan çıkarıldı");
    dismiss(player.world, other);
    note(guild, { action: "kick", name: player.character.name });
  }),
);

on("guildLeave", nothing, (player) => {
  const { world, character } = player;
  const own = ownOf(player);
  if (!own) return refused(NO_GUILD);
  const { guild, me } = own;
  if (guild.members.size > 1 && me.rank === "leader") return refused("Önce liderliği bir üyeye devret");
  if (guild.members.size === 1) {
    const war = world.part(GuildWars).of(guild);
    if (war && war.phase !== "ended") return refused("Savaş bitmeden lonca dağıtılamaz");
    if (guild.bank.length > 0) return refused("Önce kasadaki eşyaları al");
    character.gold += guild.gold;
    guild.gold = 0;
  }
  leave(world, guild, character);
  return done({ message: `${guild.name} loncasından ayrıldın` });
});

when("deleted", (world, character) => {
  const guild = world.part(Guilds).of(character.id);
  if (guild) leave(world, guild, character);
});

on(
  "guildDeposit",
  either(record<{ gold: number }>({ gold: whole(1, 1e12) }), record<{ uid: string }>({ uid: id })),
  (player, request) => {
    const { world, character } = player;
    const own = ownOf(player);
    if (!own) return refused(NO_GUILD);
    const { guild } = own;
    if ("gold" in request) {
      if (character.gold < request.gold) return refused("Yeterli altının yok");
      character.gold -= request.gold;
      guild.gold += request.gold;
      note(guild, { action: "deposit", name: character.name, gold: request.gold });
    } else {
      const slot = character.bag.findIndex((item) => item?.uid === request.uid);
      const item = character.bag[slot];
      if (!item) return refused("Eşya artık çantanda değil");
      if (!isTransferable(item)) return refused(itemActionRefusal(item, "bank") ?? "");
      if (guild.bank.length >= BANK_SLOTS) return refused("Lonca kasası dolu");
      character.bag[slot] = null;
      lastEntry += 1;
      guild.bank.push({ id: lastEntry, item });
      note(guild, { action: "deposit", name: character.name, item: named(item) });
    }
    showAll(world, guild);
    return done();
  },
);

let lastEntry = 0;

on(
  "guildWithdraw",
  either(record<{ gold: number }>({ gold: whole(1, 1e12) }), record<{ id: number }>({ id: number })),
  (player, request) => {
    const { world, character } = player;
    const own = ownOf(player);
    if (!own) return refused(NO_GUILD);
    const { guild, me } = own;
    const left = leftToday(me);
    if ("gold" in request) {
      if (guild.gold < request.gold) return refused("Kasada o kadar altın yok");
      if (left && left.gold < request.gold) return refused(`Bugün en çok ${formatCount(left.gold)} altın çekebilirsin`);
      guild.gold -= request.gold;
      character.gold += request.gold;
      me.taken.gold += request.gold;
      note(guild, { action: "withdraw", name: character.name, gold: request.gold });
    } else {
      const entry = guild.bank.find((known) => known.id === request.id);
      if (!entry) return refused("Eşya artık kasada değil");
      if (left?.items === 0) return refused("Bugün kasadan başka eşya alamazsın");
      if (!exchange(character, [], [entry.item])) return refused("Çantan dolu");
      guild.bank.splice(guild.bank.indexOf(entry), 1);
      me.taken.items += 1;
      note(guild, { action: "withdraw", name: character.name, item: named(entry.item) });
    }
    showAll(world, guild);
    return done();
  },
);

when("joined", (player) => {
  const { world, character } = player;
  const guild = world.part(Guilds).of(character.id);
  if (guild) showAll(world, guild);
  else show(player);
});
/** The view also changes at midnight, by another guild's gains, and when an invitation or the wait for a guild ends. */
whenChanged(({ world, character }, now) => {
  const guilds = world.part(Guilds);
  const isFree = (guilds.freeAt.get(character.id) ?? 0) <= now;
  return [dayOf(now), rankOf(world, character.id), guilds.invitesOf(character.id).length, isFree].join();
}, show);
when("left", ({ world, character }) => {
  const guild = world.part(Guilds).of(character.id);
  if (guild) showAll(world, guild);
});

when("did", (player, deed) => {
  const { world } = player;
  const own = ownOf(player);
  if (!own) return;
  const { guild, me } = own;
  if (deed === "kill") {
    guild.xp += 1;
    me.contribution += 1;
  }
  for (const { name, rewardXp, rewardGold } of guild.tasks.count(GUILD_TASKS, deed, Date.now())) {
    guild.xp += rewardXp;
    guild.gold += rewardGold;
    me.contribution += Math.round(rewardXp / 10);
    note(guild, { action: "quest", name, gold: rewardGold });
    tellEach(membersOnline(world, guild), `Görev tamamlandı: ${name}`);
    showAll(world, guild);
  }
});

function invite(player: Player, name: string): Answer {
  const { world, character } = player;
  const own = allowed(player, "invite");
  if (typeof own === "string") return refused(own);
  const { guild } = own;
  const other = world.playerNamed(name.trim());
  if (!other || !hears(other, player)) return refused("Bu isimde çevrimiçi bir oyuncu yok");
  const refusal = whyNotFree(world, other.character.id);
  if (refusal) return refused(`${other.character.name} şu an bir loncaya giremez`);
  if (guild.members.size >= memberCap(guild)) return refused("Lonca dolu");
  world
    .part(Guilds)
    .invite(other.character.id, { guildId: guild.id, from: character.name, until: Date.now() + INVITE_MS });
  show(other);
  tell(other, { kind: "invite", guildId: guild.id, guildName: guild.name, from: character.name, ms: INVITE_MS });
  return done({ message: `${other.character.name} loncaya davet edildi` });
}

/** Undefined when it went well. */
function takeIn(world: World, guild: Guild, newcomer: CharId): Answer | undefined {
  const refusal = whyNotFree(world, newcomer);
  if (refusal) return refused(refusal);
  if (guild.members.size >= memberCap(guild)) return refused("Lonca dolu");
  const others = world.part(Guilds).appliedTo(newcomer);
  world.part(Guilds).join(guild, newcomer);
  note(guild, { action: "join", name: nameOf(world, newcomer) });
  for (const changed of new Set([guild, ...others])) showAll(world, changed);
  tellOf(world, guild, newcomer, `${guild.name} loncasına katıldın`, "loncaya katıldı");
  return undefined;
}

function change(player: Player, right: GuildRight, other: CharId, act: (member: Member, own: Own) => void): Answer {
  const own = allowed(player, right);
  if (typeof own === "string") return refused(own);
  const member = own.guild.members.get(other);
  if (!member || other === player.character.id) return refused("Bu oyuncu loncanda değil");
  if (!canManageMember(own.me.rank, member.rank)) return refused(NOT_ALLOWED);
  act(member, own);
  showAll(player.world, own.guild);
  return done();
}

function leave(world: World, guild: Guild, { id, name }: Character): void {
  world.part(Guilds).freeAt.set(id, Date.now() + REST_MS); // not for those who are thrown out: it was not their will
  dismiss(world, id);
  note(guild, { action: "leave", name });
  showAll(world, guild);
  tellEach(membersOnline(world, guild), `${name} loncadan ayrıldı`);
}

function dismiss(world: World, member: CharId): void {
  world.part(Guilds).leave(member);
  const player = world.online.get(member);
  if (player) show(player);
}

function whyNotFree(world: World, character: CharId): string | null {
  const guilds = world.part(Guilds);
  if (guilds.of(character)) return "Zaten bir loncadasın";
  return (guilds.freeAt.get(character) ?? 0) > Date.now() ? "Loncadan ayrıldıktan sonra 24 saat beklenir" : null;
}

function ownOf({ world, character }: Player): Own | undefined {
  const guild = world.part(Guilds).of(character.id);
  const me = guild?.members.get(character.id);
  return guild && me && { guild, me };
}

/** The player's guild, or why the player may not do this in it. */
export function allowed(player: Player, right: GuildRight): Own | string {
  const own = ownOf(player);
  if (!own) return NO_GUILD;
  return guildRoleAllows(own.me.rank, right) ? own : NOT_ALLOWED;
}

function leftToday({ rank, taken }: Member): { gold: number; items: number } | null {
  const day = dayOf(Date.now());
  if (taken.day !== day) Object.assign(taken, { day, gold: 0, items: 0 });
  if (guildRoleAllows(rank, "withdrawFree")) return null;
  return { gold: Math.max(0, DAILY.gold - taken.gold), items: Math.max(0, DAILY.items - taken.items) };
}

/** Among all guilds; 0 without one. */
function rankOf(world: World, character: CharId): number {
  const guilds = world.part(Guilds);
  const guild = guilds.of(character);
  return guild ? guilds.ranking().indexOf(guild) + 1 : 0;
}

function memberCap(guild: Guild): number {
  return 15 + 3 * guildLevel(guild);
}

export function membersOnline(world: World, { members }: Guild): Player[] {
  return [...members.keys()].map((member) => world.online.get(member)).filter((player) => player !== undefined);
}

/** Sends the guild's view to every member. */
export function showAll(world: World, guild: Guild): void {
  for (const member of membersOnline(world, guild)) show(member);
}

function show(player: Player): void {
  const { world, character, state } = player;
  const guilds = world.part(Guilds);
  const own = ownOf(player);
  const ranking = rankOf(world, character.id);
  const badge = ranking <= MEDALS ? ranking : 0;
  state.guild = own?.guild.name ?? "";
  state.guildBadge = badge;
  player.send("guild", {
    view: own ? { ...viewOf(world, own), ranking, ...(badge > 0 && { badge }) } : null,
    invites: guilds.invitesOf(character.id).map(({ guildId, from }) => {
      return { guildId, guildName: guilds.byNumber(guildId)?.name ?? "", from };
    }),
    now: Date.now(),
    cooldownUntil: guilds.freeAt.get(character.id) ?? 0,
    createLevel: CREATE_LEVEL,
    createGold: CREATE_GOLD,
  });
}

const ORDER: readonly GuildRole[] = ["leader", "officer", "member"];

function viewOf(world: World, { guild, me }: Own): GuildView {
  const level = guildLevel(guild);
  const now = Date.now();
  const { name, xp, members, applications, gold, bank, tasks, log } = guild;
  return {
    name,
    level,
    xp,
    levelXp: GUILD_LEVELS[level - 1] ?? 0,
    nextXp: GUILD_LEVELS[level] ?? null,
    xpBonusPercent: guildXpBonus(guild),
    members: [...members]
      .sort(([, a], [, b]) => ORDER.indexOf(a.rank) - ORDER.indexOf(b.rank))
      .flatMap(([member, { rank, contribution }]) => {
        const character = world.characters.byNumber(member);
        if (!character) return [];
        const { name: title, cls, level: own, flag: code, dungeon, place } = character;
        const online = world.online.has(member);
        const mapName = online ? mapOf(dungeon?.mapId ?? place.mapId).name : "";
        return [{ id: member, name: title, cls, level: own, flag: code, rank, contribution, online, mapName }];
      }),
    memberCap: memberCap(guild),
    myRank: me.rank,
    applications: [...applications].flatMap((applicant) => {
      const character = world.characters.byNumber(applicant);
      return character ? [{ id: applicant, name: character.name, cls: character.cls, level: character.level }] : [];
    }),
    bankGold: gold,
    bank,
    bankSlots: BANK_SLOTS,
    dailyLeft: leftToday(me),
    quests: GUILD_TASKS.map((task) => {
      const { progress } = tasks.of(task, now);
      const { name: title, period, target, rewardXp, rewardGold } = task;
      return { name: title, period, progress, target, done: progress >= target, rewardXp, rewardGold };
    }),
    log,
  };
}

function named({ itemId, qty, plus }: { itemId: string; qty: number; plus: number }): string {
  const name = ITEMS[itemId]?.name ?? itemId;
  return `${name}${plus > 0 ? ` +${plus}` : ""}${qty > 1 ? ` ×${qty}` : ""}`;
}

/** Tells all members what happened to one of them, who gets a text without the name. */
function tellOf(world: World, guild: Guild, id: CharId, toSelf: string, toOthers: string): void {
  for (const member of membersOnline(world, guild)) {
    tell(member, { kind: "notice", text: member.character.id === id ? toSelf : `${nameOf(world, id)} ${toOthers}` });
  }
}

function tellEach(players: readonly Player[], text: string): void {
  for (const player of players) tell(player, { kind: "notice", text });
}

function nameOf(world: World, id: CharId): string {
  return world.characters.byNumber(id)?.name ?? "";
}

function tell(player: Player, event: GuildEvent): void {
  player.send("guildEvent", event);
}
