import { formatCount, goldAmountText } from "#shared/number-texts";
import type { GuildWarEvent, GuildWarInfo, WarSide } from "#shared/protocol/social/guild-war";
import { flag, nothing, number, record, text } from "../checks";
import { mapOf } from "../content/maps/maps";
import { done, refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import { homeOf, type Player } from "../room/player";
import { whenChanged } from "../room/when-changed";
import { allowFight, isInArena } from "../simulation/foes";
import { type Declaration, GuildWars, WAR_MINUTES, type War, type Warrior } from "../store/guild-wars";
import { type Guild, Guilds, note } from "../store/guilds";
import type { World } from "../store/world";
import { allowed, membersOnline, showAll } from "./guild";

const BATTLEFIELD = "savas";
const ANSWER_MS = 120_000;
/** Pause after a declaration has ended: a late answer to it must not accept the next one, with another wager. */
const ANSWERS_ARRIVE_MS = 5_000;
const FAREWELL_MS = 20_000;
const PROTECTED_MS = 5_000;
const REPORT_EVERY_MS = 5_000;
const FEED_LENGTH = 20;
const HISTORY_LENGTH = 10;
const MOST_WAGER = 1e9;

const RULES: GuildWarInfo["rules"] = {
  killTarget: 15,
  minutes: WAR_MINUTES,
  minOnline: 1,
  feePercent: 5,
  winXp: 600,
  loseXp: 150,
  cooldownMinutes: 2,
};

on("guildWarView", nothing, show);

on("guildWarDeclare", record({ name: text(40), wager: number }), (player, { name, wager }) => {
  const { world } = player;
  const wars = world.part(GuildWars);
  const own = allowed(player, "war");
  if (typeof own === "string") return refused(own);
  const enemy = world.part(Guilds).byName(name.trim());
  if (!enemy) return refused("Bu isimde bir lonca yok");
  if (enemy === own.guild) return refused("Kendi loncana savaş ilan edemezsin");
  const declaration: Declaration = { from: own.guild, to: enemy, wager, expiresAt: Date.now() + ANSWER_MS };
  const refusal = whyNot(world, declaration);
  if (refusal) return refused(refusal);
  if (wars.declarations.some(({ from }) => from === own.guild)) return refused("Zaten bir savaş ilanın var");
  if ((mayDeclareAt.get(own.guild) ?? 0) > Date.now())
    return refused("Önceki savaş ilanına verilen cevap yolda olabilir, birkaç saniye bekle");
  wars.declarations.push(declaration);
  for (const member of membersOnline(world, enemy)) ask(member, declaration);
  refreshAll(world, [own.guild, enemy]);
  return done({ message: `${enemy.name} loncasına savaş ilan edildi` });
});

on("guildWarRespond", record({ fromGuildId: number, accept: flag }), (player, { fromGuildId, accept }) => {
  const { world } = player;
  const wars = world.part(GuildWars);
  const own = allowed(player, "war");
  if (typeof own === "string") return refused(own);
  const declaration = wars.declarations.find(({ from, to }) => from.id === fromGuildId && to === own.guild);
  if (!declaration) return refused("Bu savaş ilanı artık yok");
  const { from, to, wager } = declaration;
  if (!accept) {
    drop(wars, declaration);
    tell(world, from, { kind: "notice", text: `${to.name} savaşı kabul etmedi` });
    refreshAll(world, [from, to]);
    return done();
  }
  const refusal = whyNot(world, declaration);
  if (refusal) return refused(refusal);
  const { guilds } = wars.begin(declaration);
  guilds.forEach((guild, side) => {
    const enemy = guilds[1 - side]!.name;
    guild.gold -= wager;
    if (wager > 0) note(guild, { action: "war_wager", name: enemy, gold: wager });
    tell(world, guild, { kind: "start", enemy });
    showAll(world, guild);
  });
  refreshAll(world, guilds);
  return done({ message: "Savaş başlıyor!" });
});

on("guildWarCancel", nothing, (player) => {
  const { world } = player;
  const own = allowed(player, "war");
  if (typeof own === "string") return refused(own);
  const wars = world.part(GuildWars);
  const declaration = wars.declarations.find(({ from }) => from === own.guild);
  if (!declaration) return refused("Geri çekilecek bir savaş ilanı yok");
  drop(wars, declaration);
  refreshAll(world, [declaration.from, declaration.to]);
  return done({ message: "Savaş ilanı geri çekildi" });
});

on("guildWarJoin", nothing, (player) => {
  const { world, character, state } = player;
  const guild = world.part(Guilds).of(character.id);
  const war = guild && world.part(GuildWars).of(guild);
  if (!guild || !war || war.phase === "ended") return refused("Katılacak bir savaş yok");
  if (player.room.map.guildWar) return refused("Zaten savaş alanındasın");
  if (state.dead) return refused("Ölüyken savaşa katılamazsın");
  if (player.isAway || isInArena(player)) return refused("Buradan savaşa gidilmez");
  player.save();
  character.returnTo = character.place;
  player.travel({ mapId: BATTLEFIELD, channel: war.id, ...baseOf(war.guilds.indexOf(guild) as WarSide) });
  return undefined;
});

/** A player who was away when the battlefield closed enters the last map at once, without loading it first. */
when("located", (world, character) => {
  const { mapId, channel } = character.place;
  if (mapId === BATTLEFIELD && !world.part(GuildWars).byNumber(channel)) character.place = homeOf(character);
});

/** Whoever comes only now, into the world or the guild, has not heard of a war that was declared or has begun. */
when("arrived", tellOfWar);
whenChanged(({ world, character }) => world.part(Guilds).of(character.id)?.id ?? 0, tellOfWar);

function tellOfWar(player: Player): void {
  const { world, character, room } = player;
  const wars = world.part(GuildWars);
  const guild = world.part(Guilds).of(character.id);
  if (!guild) return;
  for (const declaration of wars.declarations) if (declaration.to === guild) ask(player, declaration);
  const war = wars.of(guild);
  if (war && war.phase !== "ended" && !room.map.guildWar)
    player.send("guildWarEvent", { kind: "start", enemy: war.guilds.find((other) => other !== guild)!.name });
}

when("arrived", tellOutcome);
when("returned", tellOutcome);

function tellOutcome(player: Player): void {
  const { unheard } = player.world.part(GuildWars);
  const news = unheard.get(player.character.id);
  if (!news || player.isLost) return;
  unheard.delete(player.character.id);
  player.send("guildWarEvent", { kind: "notice", text: news });
}

when("joined", (player) => {
  const war = warOf(player);
  const warrior = war && enlist(war, player);
  if (!war || !warrior) return;
  player.base = baseOf(warrior.side);
  protect(player);
  report(war, player.room);
});

/** The guild has rested and may fight again, or the player's rank has changed, and with it what he may do. */
whenChanged(({ world, character }, now) => {
  const guild = world.part(Guilds).of(character.id);
  return [(guild?.restsUntil ?? 0) > now, guild?.members.get(character.id)?.rank].join();
}, show);

allowFight((a, b) => {
  const war = warOf(a);
  if (war?.phase !== "fight" || a.room !== b.room) return false;
  return war.warriors.get(a.character.id)?.side !== war.warriors.get(b.character.id)?.side;
});

when("died", (player, killer) => {
  const war = warOf(player);
  const victim = war?.warriors.get(player.character.id);
  if (!war || !victim || war.phase !== "fight" || killer.kind !== "player") return;
  const winner = war.warriors.get(killer.character.id);
  if (!winner || winner.side === victim.side) return;
  victim.deaths += 1;
  winner.kills += 1;
  war.score[winner.side] += 1;
  war.feed = [...war.feed, { at: Date.now(), killer: winner.name, victim: victim.name, side: winner.side }].slice(
    -FEED_LENGTH,
  );
  if (war.score[winner.side] >= RULES.killTarget) finish(player.world, war);
  refreshAll(player.world, war.guilds);
  report(war, player.room);
});

const mayDeclareAt = new WeakMap<Guild, number>();
const protectedUntil = new WeakMap<Player, number>();
const reportedAt = new WeakMap<War, number>();
const wasDead = new WeakSet<Player>();

when("second", (room, now) => {
  const { world } = room;
  const wars = world.part(GuildWars);
  for (const war of wars.wars) advance(world, war, now);
  for (const declaration of wars.declarations)
    if (declaration.expiresAt <= now) {
      const { from, to } = declaration;
      drop(wars, declaration);
      tell(world, from, { kind: "notice", text: `${to.name} savaş ilanına cevap vermedi` });
      refreshAll(world, [from, to]);
    }
  if (!room.map.guildWar) return;
  const war = wars.byNumber(room.channel);
  for (const player of room.players.values()) {
    if (!war || sideOf(war, player) === null) player.goHome();
    if (wasDead.has(player) && !player.state.dead) protect(player);
    if (player.state.dead) wasDead.add(player);
    else wasDead.delete(player);
    player.protected = now < (protectedUntil.get(player) ?? 0);
  }
  if (!war || now - (reportedAt.get(war) ?? 0) < REPORT_EVERY_MS) return;
  reportedAt.set(war, now);
  report(war, room);
});

function advance(world: World, war: War, now: number): void {
  const { phase } = war;
  if (war.phase === "prepare" && now >= war.fightAt) war.phase = "fight";
  if (war.phase === "fight" && now >= war.endsAt) finish(world, war);
  if (war.phase !== phase) {
    refreshAll(world, war.guilds);
    reportedAt.delete(war); // the next second reports the new phase to the battlefield
  }
  if (war.closesAt && now >= war.closesAt) {
    world.part(GuildWars).wars.delete(war);
    refreshAll(world, war.guilds);
  }
}

/** Whoever leads wins both wagers, less the fee; a draw returns them. */
function finish(world: World, war: War): void {
  const { score, guilds, wager } = war;
  const now = Date.now();
  const winner = score[0] === score[1] ? null : score[0] > score[1] ? 0 : 1;
  const prize = Math.floor((2 * wager * (100 - RULES.feePercent)) / 100);
  war.phase = "ended";
  war.closesAt = now + FAREWELL_MS;
  guilds.forEach((guild, side) => {
    const enemy = guilds[1 - side]!.name;
    const verdict = winner === null ? "draw" : winner === side ? "win" : "lose";
    const gold = { win: prize, draw: wager, lose: 0 }[verdict];
    guild.gold += gold;
    guild.xp += verdict === "win" ? RULES.winXp : RULES.loseXp;
    guild.wars[({ win: "wins", draw: "draws", lose: "losses" } as const)[verdict]] += 1;
    guild.restsUntil = now + RULES.cooldownMinutes * 60_000;
    guild.history.unshift({ verdict, enemy, score: [score[side]!, score[1 - side]!] });
    guild.history.length = Math.min(guild.history.length, HISTORY_LENGTH);
    note(guild, { action: `war_${verdict}`, name: enemy, gold });
    if (verdict === "draw" && wager > 0) note(guild, { action: "war_refund", name: enemy, gold });
    const how = { win: "kazanıldı", draw: "berabere bitti", lose: "kaybedildi" }[verdict];
    const money = gold > 0 ? ` Kasaya ${goldAmountText(gold)} girdi.` : "";
    const news = `${enemy} loncasıyla savaş ${how}: ${score[side]} – ${score[1 - side]}.${money}`;
    for (const member of guild.members.keys()) world.part(GuildWars).unheard.set(member, news);
    for (const member of membersOnline(world, guild)) tellOutcome(member);
    showAll(world, guild);
  });
  const best = [...war.warriors.values()].sort((a, b) => b.kills - a.kills || a.deaths - b.deaths).slice(0, 5);
  const [most, least] = [RULES.winXp, RULES.loseXp].map(formatCount);
  const shares = winner === null ? `İki lonca da ${least}` : `Kazanan ${most}, kaybeden ${least}`;
  const lines = [`${shares} lonca tecrübesi aldı.`];
  if (wager > 0)
    lines.push(winner === null ? "Bahisler iade edildi." : `Kazananın kasasına ${goldAmountText(prize)} girdi.`);
  war.result = { reason: "end", winner, top: best, lines };
}

function whyNot(world: World, { from, to, wager }: Declaration): string | null {
  const wars = world.part(GuildWars);
  const now = Date.now();
  if (wager > MOST_WAGER || from.gold < wager) return "Lonca kasasında bahse yetecek altın yok";
  if (to.gold < wager) return `${to.name} loncasının kasası bu bahse yetmiyor`;
  if (wars.of(from) || wars.of(to)) return "Loncalardan biri şu an savaşta";
  if (from.restsUntil > now || to.restsUntil > now) return "Loncalardan biri az önce savaştı, biraz beklemeli";
  const areThere = [from, to].every((guild) => membersOnline(world, guild).length >= RULES.minOnline);
  return areThere ? null : `Her iki loncadan en az ${RULES.minOnline} üye çevrimiçi olmalı`;
}

function drop(wars: GuildWars, declaration: Declaration): void {
  wars.declarations = wars.declarations.filter((open) => open !== declaration);
  mayDeclareAt.set(declaration.from, Date.now() + ANSWERS_ARRIVE_MS);
}

/** The war on whose battlefield the player stands. */
function warOf({ room, world }: Player): War | undefined {
  return room.map.guildWar ? world.part(GuildWars).byNumber(room.channel) : undefined;
}

function enlist(war: War, player: Player): Warrior | undefined {
  const side = sideOf(war, player);
  if (side === null) return undefined;
  const { id, name } = player.character;
  const warrior = war.warriors.get(id) ?? { name, side, kills: 0, deaths: 0 };
  war.warriors.set(id, warrior);
  return warrior;
}

/** Null for whoever has left the guild meanwhile. */
function sideOf(war: War, { world, character }: Player): WarSide | null {
  const guild = world.part(Guilds).of(character.id);
  const side = guild ? war.guilds.indexOf(guild) : -1;
  return side < 0 ? null : (side as WarSide);
}

function baseOf(side: WarSide): { x: number; z: number } {
  const { start } = mapOf(BATTLEFIELD);
  return side === 0 ? start : { x: -start.x, z: -start.z };
}

function protect(player: Player): void {
  protectedUntil.set(player, Date.now() + PROTECTED_MS);
  player.protected = true;
}

function report(war: War, { players }: Player["room"]): void {
  const present: [number, number] = [0, 0];
  for (const player of players.values()) {
    const side = sideOf(war, player);
    if (side !== null) present[side] += 1;
  }
  const { phase, fightAt, endsAt, closesAt, score, feed, result, guilds } = war;
  for (const player of players.values()) {
    const me = war.warriors.get(player.character.id);
    if (!me) continue;
    player.send("guildWarLive", {
      now: Date.now(),
      phase,
      fightAt,
      endsAt,
      closesAt,
      protectedUntil: protectedUntil.get(player) ?? 0,
      mySide: me.side,
      names: [guilds[0].name, guilds[1].name],
      present,
      score,
      killTarget: RULES.killTarget,
      me: { kills: me.kills, deaths: me.deaths },
      feed,
      result,
    });
  }
}

function refreshAll(world: World, guilds: readonly Guild[]): void {
  for (const guild of guilds) for (const member of membersOnline(world, guild)) show(member);
}

function tell(world: World, guild: Guild, event: GuildWarEvent): void {
  for (const member of membersOnline(world, guild)) member.send("guildWarEvent", event);
}

/** Asks the player, if he may answer for the guild. */
function ask(player: Player, { from, wager, expiresAt }: Declaration): void {
  if (typeof allowed(player, "war") === "string") return;
  const request = { fromGuildId: from.id, fromName: from.name, wager, ms: expiresAt - Date.now() };
  player.send("guildWarEvent", { kind: "request", ...request });
}

function show(player: Player): void {
  const { world, character } = player;
  const wars = world.part(GuildWars);
  const guild = world.part(Guilds).of(character.id);
  const war = guild && wars.of(guild);
  const side = war && guild ? war.guilds.indexOf(guild) : 0;
  const outgoing = wars.declarations.find(({ from }) => from === guild);
  player.send("guildWar", {
    now: Date.now(),
    inGuild: guild !== undefined,
    canDeclare: typeof allowed(player, "war") !== "string",
    rules: RULES,
    record: guild?.wars ?? { wins: 0, losses: 0, draws: 0 },
    war: war
      ? {
          enemy: war.guilds[1 - side]!.name,
          score: [war.score[side]!, war.score[1 - side]!],
          phase: war.phase,
          fightAt: war.fightAt,
          endsAt: war.endsAt,
          wager: war.wager,
          joinable: war.phase !== "ended",
        }
      : null,
    incoming: wars.declarations
      .filter(({ to }) => to === guild)
      .map(({ from, wager, expiresAt }) => ({ fromGuildId: from.id, fromName: from.name, wager, expiresAt })),
    outgoing: outgoing ? { toName: outgoing.to.name, wager: outgoing.wager, expiresAt: outgoing.expiresAt } : null,
    cooldownUntil: guild?.restsUntil ?? 0,
    history: guild?.history ?? [],
  });
}
