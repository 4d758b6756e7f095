import type { DuelEvent, DuelView } from "#shared/protocol/social/duel";
import { flag, number, record, text } from "../checks";
import { type Answer, done, refused } from "../room/answers";
import { command } from "../room/chat-commands";
import { happened, when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { type Asked, Requests } from "../room/requests";
import { rescueWhen } from "../simulation/death";
import { allowFight, isInArena } from "../simulation/foes";
import { distance } from "../simulation/geometry";
import { hears } from "./chatting";

const RADIUS = 12;
const REACH = 15;
const COUNTDOWN_MS = 3_000;
const FIGHT_MS = 120_000;
const RETURN_MS = 5_000;

interface Duel {
  players: [Player, Player];
  centre: { x: number; z: number };
  fightAt: number;
  endsAt: number;
  /** Until when somebody must be back in the ring. */
  out: Map<Player, number>;
}

const duels = new Map<Player, Duel>();

export const isDueling = (player: Player): boolean => duels.has(player);

const challenges = new Requests(
  ({ id, to }) => tell(to, { kind: "requestEnd", id }),
  ({ from, to }) => tell(from, { kind: "notice", text: `${to.character.name} meydan okumana cevap vermedi` }),
);

on("duelRequest", record({ name: text(40) }), (player, { name }) => challenge(player, name));
command(["duello", "düello"], challenge);

on("duelRespond", record({ id: number, accept: flag }), (player, { id, accept }) => {
  const request = challenges.take(id, player);
  if (!request) return refused("Meydan okumanın süresi doldu");
  const { from } = request;
  if (!accept) {
    tell(from, { kind: "notice", text: `${player.character.name} meydan okumanı kabul etmedi` });
    return undefined;
  }
  const refusal = whyNot(player, from);
  if (refusal) return refused(refusal);
  challenges.settle(request);
  begin(from, player);
  return undefined;
});

command(["teslim"], (player) => {
  const duel = duels.get(player);
  if (!duel) return refused("Düelloda değilsin");
  finish(duel, opponentOf(duel, player), "teslim oldu", "Teslim oldun");
  return undefined;
});

allowFight((a, b) => {
  const duel = duels.get(a);
  return duel !== undefined && duel === duels.get(b) && Date.now() >= duel.fightAt;
});

rescueWhen((player) => {
  const duel = duels.get(player);
  if (!duel) return false;
  player.state.hp = 1;
  finish(duel, opponentOf(duel, player), "yenildi", "Canın tükendi");
  return true;
});

/** A page that still loads the map drops questions: they are sent again when it is ready. */
when("arrived", (player) => {
  for (const request of challenges.openTo(player)) ask(request);
});

when("returned", (player) => {
  const duel = duels.get(player);
  player.send("duel", { view: duel ? viewFor(player, duel) : null });
  const backUntil = duel?.out.get(player);
  if (backUntil !== undefined) tell(player, { kind: "out", ms: backUntil - Date.now() });
});

when("left", (player) => {
  const duel = duels.get(player);
  if (duel) finish(duel, opponentOf(duel, player), "düelloyu bıraktı", "Düelloyu bıraktın");
});

when("tick", ({ players }, now) => {
  for (const player of players.values()) {
    const duel = duels.get(player);
    if (duel && now >= duel.fightAt) watch(duel, player, now);
  }
});

function challenge(player: Player, name: string): Answer | undefined {
  const other = player.world.playerNamed(name.trim());
  if (!other) return refused("Bu isimde çevrimiçi bir oyuncu yok");
  const refusal = whyNot(player, other);
  if (refusal) return refused(refusal);
  const request = challenges.ask(player, other);
  if (!request) return refused(`${other.character.name} henüz cevap vermedi`);
  ask(request);
  return done({ message: `${other.character.name} adlı oyuncuya meydan okudun` });
}

function ask({ id, from, to, until }: Asked): void {
  tell(to, { kind: "request", id, name: from.character.name, ms: until - Date.now() });
}

function whyNot(player: Player, other: Player): string | null {
  const { name } = other.character;
  if (other === player) return "Kendine meydan okuyamazsın";
  if (other.room !== player.room || distance(player.state, other.state) > REACH) return `${name} çok uzakta`;
  if (player.state.dead || other.state.dead) return "Ölüler düello yapmaz";
  if (player.isAway || isInArena(player) || isInArena(other)) return "Burada düello yapılmaz";
  if (duels.has(player)) return "Zaten düellodasın";
  if (duels.has(other)) return `${name} şu an düelloda`;
  return hears(other, player) ? null : "Bu oyuncuya meydan okuyamazsın";
}

function begin(a: Player, b: Player): void {
  const fightAt = Date.now() + COUNTDOWN_MS;
  const centre = { x: (a.state.x + b.state.x) / 2, z: (a.state.z + b.state.z) / 2 };
  const duel: Duel = { players: [a, b], centre, fightAt, endsAt: fightAt + FIGHT_MS, out: new Map() };
  for (const player of duel.players) {
    duels.set(player, duel);
    restore(player);
    player.readyAt.clear();
  }
  for (const player of duel.players) player.send("duel", { view: viewFor(player, duel) });
}

function viewFor(player: Player, duel: Duel): DuelView {
  const { id, character } = opponentOf(duel, player);
  const countdownMs = duel.fightAt - Date.now();
  const about = { centre: duel.centre, radius: RADIUS, countdownMs, durationMs: FIGHT_MS };
  return { opponentId: id, opponentName: character.name, ...about };
}

/** Whoever stays outside the ring too long loses; nobody wins when time runs out. */
function watch(duel: Duel, player: Player, now: number): void {
  if (now >= duel.endsAt) {
    finish(duel, null);
    return;
  }
  const { out } = duel;
  const until = out.get(player);
  if (distance(player.state, duel.centre) <= RADIUS) {
    if (out.delete(player)) tell(player, { kind: "in" });
  } else if (until === undefined) {
    out.set(player, now + RETURN_MS);
    tell(player, { kind: "out", ms: RETURN_MS });
  } else if (now >= until) finish(duel, opponentOf(duel, player), "halkadan çıktı", "Halkadan çıktın");
}

/** How it ended: as the winner and as the loser read it. */
function finish(duel: Duel, winner: Player | null, how = "", ownEnd = ""): void {
  for (const player of duel.players) duels.delete(player);
  for (const player of duel.players) {
    const loser = winner && opponentOf(duel, winner);
    const { duel: score } = player.character;
    if (winner) score[player === winner ? "wins" : "losses"] += 1;
    const verdict = winner === null ? "draw" : player === winner ? "win" : "lose";
    const banner = { win: "Zafer!", lose: "Yenildin!", draw: "Berabere!" }[verdict];
    let words = "Süre doldu, kazanan yok.";
    if (loser) words = player === loser ? `${ownEnd}.` : `${loser.character.name} ${how}.`;
    player.send("duelEvent", { kind: "end", verdict, banner, text: words }); // after leaving, it is read on the next page
    if (player.leaving) continue;
    player.effects.clearAilments();
    player.refresh();
    if (player === winner) happened("did", player, "duel");
    player.send("duel", { view: null });
  }
}

function restore(player: Player): void {
  const { state } = player;
  player.effects.clearAilments();
  state.stunned = false;
  player.refresh();
  state.hp = state.maxHp;
  state.mp = state.maxMp;
}

function opponentOf({ players: [a, b] }: Duel, player: Player): Player {
  return player === a ? b : a;
}

function tell(player: Player, event: DuelEvent): void {
  if (!player.leaving) player.send("duelEvent", event);
}
