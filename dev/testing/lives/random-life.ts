/**
 * A player who presses at random beside two others, on a line that delays, stalls and breaks: whatever happens, some
 * things always hold. The same seed lives the same life.
 */
import "../server-habits"; // before the server
import "./request-ledger";
import { vi } from "vitest";
import { ItemPayload } from "#platform/server/item-payload";
import type { PendingRequests } from "#platform/server/pending-requests";
import { actionOf } from "#shared/protocol/action-of";
import type { ClientMessages } from "#shared/protocol/messages";
import type { AnsweredAction } from "#shared/protocol/results";
import { mulberry32, type Rng } from "#shared/random/rng";
import { ClientErrors } from "../../server/http/client-errors";
import { happened } from "../../server/room/events";
import type { Player } from "../../server/room/player";
import type { GameServer } from "../../server/start-server";
import { newItem, placeableSlots } from "../../server/store/bag";
import type { Character } from "../../server/store/character";
import { Friendships } from "../../server/store/friendships";
import { Guilds } from "../../server/store/guilds";
import { Market } from "../../server/store/market";
import { startTestServer, TestPlayer } from "../../server/test-player";
import { BadLine } from "../bad-line";
import { isSeen, press } from "../page-hands";
import { type Habits, habits, OUR_HABITS, saidTo } from "../server-habits";
import { pass, settled } from "../virtual-time";
import { newcomer, playWholeClient, type WholeClient } from "../whole-client";
import { RandomPlayer } from "./random-player";
import { ledger, requestText } from "./request-ledger";
import { shownWords } from "./shown-words";

export interface Life {
  seed: number;
  /** How the server behaved. */
  habits: Habits;
  /** What was done, step by step; the last one showed the faults. */
  steps: string[];
  faults: string[];
}

const HERO = "Ayşe";
const MATES = ["Burak", "İlkışık"];
const PLACES = [
  "npc",
  "merchant",
  "crafter",
  "market",
  "storage",
  "mailbox",
  "scholar",
  "stable",
  "questNpc",
  "hunting ground",
  "vein",
  "mate",
] as const;
const BAG = {
  ...{ hp_s: 50, mp_s: 50, wolf_pelt: 30, iron_ore: 40, healing_herb: 60, u_iron: 60, enchant_add: 20 },
  ...{ s_wheel_ticket: 20, xp_scroll: 3, chest_old_claw: 5, sword_l1: 1, sword_l30: 1, ring_l10: 1, pickaxe: 1 },
};
const STEPS_IN_A_PLACE = 10;
/** Within this time the last answer has come, or never will. */
const QUIET_WITHIN_MS = 30_000;
/** If the world stands still for longer than this, the page has to tell the player why. */
const PATIENCE_MS = 10_000;
/** Once the line is back, the world has to move again within this time. */
const BACK_WITHIN_MS = 15_000;
const INSISTS_MS = 7_000;
const DUEL_MS = 130_000;
/** The page may hold a request back for this long: until an earlier answer, or after a break the own view, has come. */
const HELD_BACK_MS = 5_500;
/**
 * Within this time, the page shows the bag as it is: the smith reveals a result late, and after a break views are late.
 */
const REVEAL_MS = 10_000;

export class RandomLives {
  private client!: WholeClient;
  private readonly asked = new Set<AnsweredAction>();
  /** When the page last received anything, and when the line was or will be repaired. */
  private heardAt = 0;
  private mendedAt = 0;
  /** When the room client last reconnected. */
  private backAt = 0;
  /** Lines of the chat that the server has refused. */
  private refusedLines = 0;
  private readonly heldBack: string[] = [];

  private constructor(
    private readonly server: GameServer,
    private readonly line: BadLine,
    private readonly hero: Character,
    private readonly token: string,
    private readonly mates: readonly TestPlayer[],
  ) {}

  static async begin(): Promise<RandomLives> {
    vi.spyOn(Math, "random").mockImplementation(mulberry32(1));
    const server = await startTestServer();
    vi.setSystemTime(Date.UTC(2026, 2, 4, 9, 5));
    const mates: TestPlayer[] = [];
    const { character, token } = await newcomer(server, HERO);
    for (const name of MATES) {
      const mate = new TestPlayer(
        { ...server, url: BadLine.to(server).url },
        name,
        (await newcomer(server, name)).token,
      );
      await mate.join();
      mates.push(mate);
    }
    const guilds = server.world.part(Guilds);
    const mate = server.world.characters.byName(MATES[0]!)!;
    guilds.join(guilds.found("Sağlamlar", character.id), mate.id);
    server.world.part(Friendships).befriend(character.id, mate.id);
    ledger.owner = character;
    const lives = new RandomLives(server, BadLine.to(server), character, token, mates);
    await lives.enter();
    return lives;
  }

  async end(): Promise<void> {
    this.line.close();
    await settled(this.server.stop());
  }

  async live(seed: number, length: number): Promise<Life> {
    const rng = mulberry32(seed);
    vi.mocked(Math.random).mockImplementation(mulberry32(~seed));
    const player = new RandomPlayer(rng, MATES);
    await this.beginAnew();
    const life: Life = { seed, habits: this.drawHabits(rng), steps: [], faults: [] };
    for (let step = 0; step < length && life.faults.length === 0; step++) {
      const done = step % STEPS_IN_A_PLACE === 0 ? [await this.visit(player)] : [];
      if (rng() < 0.03) Object.assign(this.line.delay, { up: rng() * 400, down: rng() * 400 });
      const act = () => done.push(player.act());
      const isBefore = rng() < 0.5;
      if (isBefore) act();
      // The line breaks more often where that can do harm: after a payment, and during a trade, a duel and the like.
      if (this.hasJustPaid && rng() < 0.5) done.push(this.trouble(player, rng), await this.insist(player));
      else if (rng() < (this.isSomethingOn ? 0.06 : 0.015)) done.push(this.trouble(player, rng));
      if (!isBefore) act();
      this.closeMenu();
      if (rng() < 0.3) done.push(this.companion(player, rng));
      if (rng() < 0.1) this.turnQuests(rng);
      life.steps.push(done.join("; "));
      await pass(player.pick([50, 50, 100, 200]));
      if (this.mendedAt - performance.now() > PATIENCE_MS && rng() < 0.5) life.faults.push(...(await this.sitOut()));
      life.faults.push(...this.faults());
      const isReloaded = rng() < 0.004;
      if (isReloaded) {
        life.steps.push("loads the page anew");
        window.dispatchEvent(new Event("pagehide"));
      }
      if (isReloaded || this.isOut) {
        player.said.length = 0;
        await this.enter();
      }
    }
    if (life.faults.length === 0) life.faults.push(...(await this.faultsWhenQuiet(player)));
    if (life.faults.length > 0) await this.enter(); // else the next life would begin with these faults
    return life;
  }

  /** Chooses at random how the server behaves where the protocol leaves it open. */
  private drawHabits(rng: Rng): Habits {
    const drawn = {
      viewLate: rng() < 0.4 ? 0 : rng() * 1800,
      repeats: rng() < 0.5,
      returnLate: rng() < 0.5 ? 0 : rng() * 2_500,
      chatters: rng() < 0.3,
      answersAll: rng() < 0.5,
      pace: rng() < 0.5 ? 50 : 100,
      answerLate: rng() < 0.7 ? 0 : rng() * 800,
    };
    Object.assign(habits, drawn);
    if (this.player) this.player.room.patchRate = drawn.pace;
    return drawn;
  }

  private async enter(): Promise<void> {
    this.mend();
    this.client = await playWholeClient(this.line.url, this.token);
    const { session } = this.client;
    const { room } = session;
    const send = room.send.bind(room) as (type: string, payload: object) => void;
    const things = thingsMeant(session.pending);
    room.send = (type: keyof ClientMessages, payload: object) => {
      this.asked.add(actionOf(type));
      const knew = (session.self as { handled?: number } | null)?.handled;
      const thing = things.get(payload);
      const since = Math.max(thing?.askedAt ?? Number.POSITIVE_INFINITY, this.mendedAt, this.backAt);
      if (performance.now() - since > HELD_BACK_MS) this.heldBack.push(`${type} goes out late`);
      send(type, { ...payload, knew, meant: thing?.uid, sentAt: performance.now() });
    };
    noteAnswers(session.pending);
    const { events } = room.connection as unknown as { events: { onmessage(event: unknown): void } };
    const { onmessage } = events;
    events.onmessage = (event) => {
      this.heardAt = performance.now();
      onmessage(event);
    };
    this.heardAt = performance.now();
    room.onReconnect(() => {
      this.backAt = performance.now();
    });
    session.inbox.onMessage("result", ({ action, ok }) => {
      if (action === "chat" && !ok) this.refusedLines += 1;
    });
    this.player!.protected = true;
  }

  private mend(): void {
    this.line.mend();
    this.mendedAt = performance.now();
  }

  /** Undefined while the line has been broken for so long that the server has dropped the player. */
  private get player(): Player | undefined {
    return this.server.world.playerNamed(HERO);
  }

  private async beginAnew(): Promise<void> {
    Object.assign(habits, OUR_HABITS);
    ledger.faults.length = 0;
    ledger.payments.length = 0;
    ledger.heard.clear();
    this.heldBack.length = 0;
    this.asked.clear();
    this.refusedLines = 0;
    document.querySelector(".chat-log")!.replaceChildren();
    this.server.world.part(ClientErrors).reports.length = 0;
    for (const mate of this.mates) mate.heard = {};
    for (const name of [HERO, ...MATES]) this.server.world.change(name, stock);
    this.player?.refresh();
    if (this.player) happened("levelled", this.player, 1);
    await pass(200);
  }

  private async visit(player: RandomPlayer): Promise<string> {
    for (let press = 0; press < 12; press++) player.key("Escape");
    this.closeMenu();
    const { info, map } = this.player?.room ?? {};
    if (!info || !map) return "nowhere";
    const where = player.pick(PLACES);
    const isHunt = where === "hunting ground";
    const places = { "hunting ground": info.spawns[0], vein: player.pick(map.veins), mate: map.start };
    const { x, z } = { ...info, ...places }[where] ?? info.merchant;
    for (const name of [HERO, ...MATES])
      Object.assign(this.server.world.playerNamed(name)?.state ?? {}, { x: x + 1, z: z + 1 });
    if (where === "mate") this.mates[0]!.send("tradeRequest", { name: HERO });
    await pass(200);
    player.key(isHunt ? "KeyH" : "KeyE");
    if (!this.client.session.parts.ui.inventory.isOpen) player.key("KeyI");
    const opened = player.pick([true, false]) ? player.openWindow() : "nothing else";
    await pass(50);
    const isTidy = isSeen(".st-sort-row button") && player.pick([true, false]);
    if (isTidy) press(".st-sort-row button");
    const visit = `to ${where}, opens ${opened}${isTidy ? ", tidies the depot" : ""}`;
    if (player.pick([true, false])) return visit;
    press(".inv-sort", "Düzenle");
    await pass(player.pick([50, 100, 200])); // the items may move before or after the next press
    return `${visit}, sorts the bag; ${player.useThing()}`;
  }

  /** Escape opens it when nothing else is left to close, and no other key works under it. */
  private closeMenu(): void {
    this.client.session.parts.menu.close();
  }

  private trouble(player: RandomPlayer, rng: Rng): string {
    const ms = rng() < 0.7 ? 300 + rng() * 3_000 : 3_000 + rng() * 37_000;
    const kinds = {
      cut: () => this.line.cut(),
      "cut behind the requests": () => this.line.cut(true),
      stall: () => this.line.stall("up", "down"),
      "stall up": () => this.line.stall("up"),
      "stall down": () => this.line.stall("down"),
      "change the network": () => this.line.change(),
    };
    const kind = player.pick(Object.keys(kinds) as (keyof typeof kinds)[]);
    kinds[kind]();
    this.mendedAt = performance.now() + ms;
    setTimeout(() => this.mend(), ms);
    return `${kind} for ${Math.round(ms)} ms`;
  }

  /** Presses the same button again and again, until the line has been back for a while. */
  private async insist(player: RandomPlayer): Promise<string> {
    for (let waited = 0; waited < INSISTS_MS && !this.isOut; waited += 200) {
      player.insist();
      await pass(200);
    }
    return "insists";
  }

  /** Whether a payment has no answer yet, though the line is good. */
  private get hasJustPaid(): boolean {
    const { pending, connection } = this.client.session;
    const isQuiet = performance.now() > this.mendedAt && !connection.isDown;
    return isQuiet && pending.unanswered(0).some((sentence) => sentence.includes("yeniden denemeden"));
  }

  /** Whether the page shows a trade, a duel, automatic hunting or work that takes a while. */
  private get isSomethingOn(): boolean {
    const { trade, autoHunt, duel, travelCast } = this.client.session.parts;
    return trade.isOpen || autoHunt.on || duel.opponentId !== null || travelCast.casting;
  }

  /** Ends trades and duels, and work that takes a while. */
  private endAll(): string {
    for (const mate of this.mates) {
      mate.send("tradeCancel", {});
      mate.send("chat", { text: "/teslim" });
    }
    if (this.player) happened("moved", this.player);
    return "all ends";
  }

  /** One of the others does something. */
  private companion(player: RandomPlayer, rng: Rng): string {
    if (performance.now() < this.mendedAt && rng() < 0.5) return this.endAll();
    const mate = player.pick(this.mates);
    const { bag } = this.server.world.characters.byName(mate.name)!;
    const uid = player.pick(bag.filter((item) => item !== null))?.uid ?? "";
    const asked = mate.heard.tradeEvent?.findLast((event) => event.kind === "request");
    const offer = this.server.world.part(Market).of(this.hero.id)[0];
    const acts: { [T in keyof ClientMessages]?: ClientMessages[T] } = {
      tradeRequest: { name: HERO },
      tradeRespond: { id: asked?.kind === "request" ? asked.id : 0, accept: true },
      tradeAdd: { uid },
      tradeGold: { gold: Math.floor(rng() * 900) },
      tradeConfirm: { rev: mate.last("trade")?.view?.rev ?? 0 },
      tradeCancel: {},
      partyInvite: { name: HERO },
      partyLeave: {},
      duelRequest: { name: HERO },
      mailSend: { to: HERO, subject: "Selam", body: "", gold: 5, items: [uid] },
      marketList: { uid, price: 50 },
      marketBuy: { id: offer?.id ?? 0 },
    };
    const type = player.pick(Object.keys(acts) as (keyof typeof acts)[]);
    mate.send(type, acts[type]!);
    return `${mate.name}: ${type}`;
  }

  /** Compares the page after a long life with a new one: both have to show the same texts. */
  async faultsOfAge(): Promise<string[]> {
    Object.assign(habits, OUR_HABITS);
    this.hero.buffs.clear(); // else they could run out between the two pages
    if (this.player) {
      this.player.state.mounted = false; // entering the world ends a ride
      // Sends what the server didn't repeat after a break: that it is missing is no fault of the page.
      this.player.refresh();
      happened("returned", this.player);
      await pass(1_000);
    }
    const old = await shownWords(this.client.session);
    const { prepareMap } = await import("#boot/world-entrance");
    prepareMap(null, false); // else the new page would find the old land
    await this.enter();
    await pass(3_000);
    const fresh = await shownWords(this.client.session);
    return [...old].filter((text) => !fresh.has(text)).map((text) => `only an old page shows: ${apart(text, fresh)}`);
  }

  private turnQuests(rng: Rng): void {
    const count = rng() < 0.5 ? 0 : 1_000;
    for (const { id } of this.client.session.world.map.quests)
      this.hero.quests[id] = { step: 1, active: rng() < 0.5, count };
    this.player?.changed();
  }

  private faults(): string[] {
    return [...ledger.faults, ...this.heldBack, ...this.server.world.part(ClientErrors).reports];
  }

  /** Presses nothing until the game goes on, like a player in a lift. */
  private async sitOut(): Promise<string[]> {
    while (!this.isOut && (performance.now() < this.mendedAt || this.standsStill)) {
      await pass(1_000);
      const faults = this.standstill();
      if (faults.length > 0) return faults;
    }
    return [];
  }

  /** Only a reload helps now. */
  private get isOut(): boolean {
    return this.client.session.ended || this.client.wantsReload();
  }

  private get standsStill(): boolean {
    return performance.now() - this.heardAt > 1_500;
  }

  /** The world does not move on the page, and the player is not told why, or waits for too long. */
  private standstill(): string[] {
    const now = performance.now();
    const silence = Math.round(now - this.heardAt);
    if (this.isOut || silence <= PATIENCE_MS) return [];
    if (!isSeen(".reconnect-banner")) return [`stands still for ${silence} ms without a word`];
    const isLate = now - this.mendedAt > BACK_WITHIN_MS;
    return isLate ? [`stands still for ${silence} ms, though the line is back`] : [];
  }

  /** Repairs the line, waits until everything has arrived, and returns what is still wrong. */
  private async faultsWhenQuiet(player: RandomPlayer): Promise<string[]> {
    player.letGo();
    this.mend();
    Object.assign(this.line.delay, { up: 0, down: 0 });
    await pass(2_000); // else a line that has just died looks like a good one
    this.endAll();
    const isBusy = () => {
      const { connection, pending, parts } = this.client.session;
      const waits = connection.isDown || pending.unanswered(0).length > 0 || this.waiting().length > 0;
      return !this.isOut && (waits || this.standsStill || parts.autoHunt.on);
    };
    for (let waited = 0; waited < QUIET_WITHIN_MS && isBusy(); waited += 1_000) {
      const { autoHunt } = this.client.session.parts;
      if (autoHunt.on) autoHunt.toggle(); // else the bag would go on changing
      await pass(1_000);
    }
    await pass(500);
    const isSettled = () =>
      [...this.wronglyShown(), ...this.wronglyBelieved(), ...this.lostChatLines(player)].length === 0;
    if (!isSettled()) await pass(REVEAL_MS);
    if (this.client.session.parts.duel.opponentId) await pass(DUEL_MS);
    if (this.isOut) {
      player.said.length = 0; // the new page has a new chat
      await this.enter();
      await pass(3_000);
    }
    return [
      ...this.faults(),
      ...this.waiting().map((action) => `waits for ever: ${action}`),
      ...this.wronglyShown(),
      ...this.wronglyBelieved(),
      ...this.lostChatLines(player),
    ];
  }

  /** Lines that the player has sent, but that neither appear in the chat nor were reported as lost. */
  private lostChatLines({ said }: RandomPlayer): string[] {
    const log = document.querySelector(".chat-log")!.textContent;
    const lost = said.filter((line) => !log.includes(line));
    const isTold = lost.length <= this.refusedLines || log.includes("gitmemiş olabilir");
    return isTold ? [] : [`said to nobody: ${lost.join(" ")}`];
  }

  /** What the page still shows as running, though the server has reported its end. */
  private wronglyBelieved(): string[] {
    const { parts, direction } = this.client.session;
    const said = saidTo.get(HERO)!;
    const believed = {
      "a trade": parts.trade.isOpen && !said.trade?.view,
      "a duel": parts.duel.opponentId && !said.duel?.view,
      "automatic hunting": parts.autoHunt.on && !said.autoHunt?.on,
      "work that takes a while": parts.travelCast.casting && said.travelCast?.kind !== "start",
    };
    const faults = Object.entries(believed).flatMap(([what, isWrong]) => (isWrong ? `${what} never ends` : []));
    const runs = this.player && (this.player.direction.x !== 0 || this.player.direction.z !== 0);
    const isLed = direction.x !== 0 || direction.z !== 0 || said.autoHunt?.on;
    if (runs && !isLed) faults.push("the character runs on by itself");
    return faults;
  }

  private waiting(): AnsweredAction[] {
    const { session } = this.client;
    return [...this.asked].filter((action) => session.pending.isPending(action));
  }

  private wronglyShown(): string[] {
    const { bag, gold } = this.hero;
    const { inventory } = this.client.session.parts.ui;
    if (!inventory.isOpen) inventory.toggle(); // it draws only what is seen
    const faults: string[] = [];
    const shownGold = Number(document.querySelector(".inv-gold")!.textContent.replace(/\D/g, ""));
    if (shownGold !== gold) faults.push(`shows ${shownGold} gold, not ${gold}`);
    for (const slot of document.querySelectorAll<HTMLElement>(".inv-grid [data-index]:not([hidden])")) {
      const item = bag[Number(slot.dataset.index)];
      if ((slot.dataset.uid ?? "") !== (item?.uid ?? ""))
        faults.push(`shows another thing in place ${slot.dataset.index}`);
    }
    return faults;
  }
}

/** For each payload that is sent: the item that the player has pressed, and when. */
function thingsMeant(pending: PendingRequests): WeakMap<object, { uid: string; askedAt: number }> {
  const things = new WeakMap<object, { uid: string; askedAt: number }>();
  const begin = pending.begin.bind(pending);
  pending.begin = (type, ask, rule, askedAt) => {
    if (ask instanceof ItemPayload) {
      const { locate, items } = ask;
      const [thing] = items; // none when a row of the bag is bought
      const note = () => {
        const payload = locate();
        if (payload && thing) things.set(payload, { uid: thing.uid, askedAt });
        return payload;
      };
      Object.assign(ask, { locate: note });
    }
    return begin(type, ask, rule, askedAt);
  };
  return things;
}

function noteAnswers(pending: PendingRequests): void {
  for (const name of ["resolve", "resolveShown"] as const) {
    const resolve = pending[name].bind(pending);
    pending[name] = (...answer: Parameters<PendingRequests["resolve"]>) => {
      const request = resolve(...answer);
      if (request) ledger.heard.set(requestText(request.type, request.payload), performance.now());
      return request;
    };
  }
}

function stock(character: Character): void {
  Object.assign(character, {
    level: 55 + Math.floor(Math.random() * 6),
    gold: 5_000_000,
    statPoints: 50,
    skillPoints: 20,
  });
  character.account.premium = 50_000;
  character.pets = { active: null, list: [{ uid: "pet", species: "kedi", name: "Pamuk", level: 1, xp: 0, gear: {} }] };
  character.bag.fill(null);
  // Random slots, so that sorting the bag moves everything.
  const places = Array.from({ length: placeableSlots(character) }, (_, place) => place);
  for (const [itemId, qty] of Object.entries(BAG)) {
    const [place] = places.splice(Math.floor(Math.random() * places.length), 1);
    character.bag[place!] = newItem(itemId, qty);
  }
}

/** The part of the text from which on it differs from all texts of the new page. */
function apart(text: string, fresh: ReadonlySet<string>): string {
  const begins = (length: number) => [...fresh].some((other) => other.startsWith(text.slice(0, length)));
  let same = 0;
  while (same < text.length && begins(same + 1)) same++;
  const likely = [...fresh].find((other) => other.startsWith(text.slice(0, same)));
  return `${text.slice(Math.max(0, same - 40), same + 40)}, in place of ${likely?.slice(same, same + 40)}`;
}
