import {
  OFFER_CHANGED_TEXT,
  PLAYER_OFFLINE_TEXT,
  type TradeRefusal,
  tradeRefusalText,
} from "#shared/economy/trade-rules";
import { itemActionRefusal } from "#shared/items/item-state";
import type { TradeEvent, TradeView } from "#shared/protocol/economy/trade";
import type { ItemInstance } from "#shared/protocol/items";
import { flag, id, nothing, number, record, text } from "../checks";
import { type Answer, done, refused } from "../room/answers";
import { command } from "../room/chat-commands";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { type Asked, Requests } from "../room/requests";
import { isInArena } from "../simulation/foes";
import { distance } from "../simulation/geometry";
import { putIntoBag, wholly } from "../store/bag";
import { Friendships } from "../store/friendships";
import { hears } from "./chatting";
import { isDueling } from "./dueling";
import { dismount } from "./riding";

const REACH = 6;
const TOO_FAR = 10;
const MOST_ITEMS = 12;
const LOCK_MS = 3_000;
const OPEN_MS = 5 * 60_000;
const NO_TRADE = "Açık bir ticaretin yok";

interface Side {
  player: Player;
  /** As they were when the other side saw them. */
  items: ItemInstance[];
  gold: number;
  confirmed: boolean;
}

interface Trade {
  sides: [Side, Side];
  rev: number;
  lockedUntil: number;
  endsAt: number;
}

const trades = new Map<Player, Trade>();

const requests = new Requests(
  ({ id: request, to }) => tell(to, { kind: "requestEnd", id: request }),
  ({ from, to }) => tell(from, { kind: "notice", text: `${to.character.name} ticaret isteğine cevap vermedi` }),
);

on("tradeRequest", record({ name: text(40) }), (player, { name }) => request(player, name));
command(["ticaret"], request);

on("tradeRespond", record({ id: number, accept: flag }), (player, { id: wanted, accept }) => {
  const asked = requests.take(wanted, player);
  if (!asked) return refused("Ticaret isteğinin süresi doldu");
  const { from } = asked;
  if (!accept) {
    tell(from, { kind: "notice", text: `${player.character.name} ticaret isteğini reddetti` });
    return undefined;
  }
  const refusal = whyNot(player, from);
  if (refusal) return refused(tradeRefusalText(refusal, from.character.name));
  requests.settle(asked);
  open(from, player);
  return undefined;
});

on("tradeAdd", record({ uid: id }), (player, { uid }) =>
  edit(player, ({ items }) => {
    const item = player.character.bag.find((own) => own?.uid === uid);
    if (!item) return "Eşya artık çantanda değil";
    if (items.some((offered) => offered.uid === uid)) return "Bu eşya zaten teklifte";
    if (items.length >= MOST_ITEMS) return `Bir teklife en fazla ${MOST_ITEMS} eşya konabilir`;
    const refusal = itemActionRefusal(item, "trade");
    if (!refusal) items.push(structuredClone(item));
    return refusal;
  }),
);

on("tradeRemove", record({ uid: id }), (player, { uid }) =>
  edit(player, ({ items }) => {
    const index = items.findIndex((offered) => offered.uid === uid);
    if (index < 0) return "Bu eşya teklifte değil";
    items.splice(index, 1);
    return null;
  }),
);

on("tradeGold", record({ gold: number }), (player, { gold }) =>
  edit(player, (side) => {
    if (gold > player.character.gold) return "Yeterli altının yok";
    side.gold = gold;
    return null;
  }),
);

on("tradeConfirm", record({ rev: number }), (player, { rev }) => {
  const trade = trades.get(player);
  if (!trade) return refused(NO_TRADE);
  if (rev !== trade.rev || dropStale(trade)) return refused(OFFER_CHANGED_TEXT);
  if (Date.now() < trade.lockedUntil) return refused("Teklif az önce değişti, yeniden kontrol et");
  if (trade.sides.every(({ items, gold }) => items.length === 0 && gold === 0)) return refused("İki teklif de boş");
  sideOf(trade, player).confirmed = true;
  if (trade.sides.every(({ confirmed }) => confirmed)) complete(trade);
  else show(trade);
  return undefined;
});

on("tradeCancel", nothing, (player) => {
  const trade = trades.get(player);
  if (!trade) return refused(NO_TRADE);
  close(trade, `${player.character.name} ticareti iptal etti`);
  return undefined;
});

/** A page that still loads the map drops questions: they are sent again when it is ready. */
when("arrived", (player) => {
  for (const asked of requests.openTo(player)) ask(asked);
});
when("returned", (player) => {
  const trade = trades.get(player);
  player.send("trade", { view: trade ? viewFor(player, trade) : null });
});
when("left", (player) => end(player, "Diğer oyuncu ayrıldı, ticaret iptal oldu"));
when("died", (player) => end(player, "Ticaret iptal oldu"));
when("second", ({ players }, now) => {
  for (const player of players.values()) {
    const trade = trades.get(player);
    if (!trade) continue;
    const [a, b] = trade.sides;
    if (now >= trade.endsAt) close(trade, "Ticaretin süresi doldu");
    else if (distance(a.player.state, b.player.state) > TOO_FAR) close(trade, "Uzaklaştınız, ticaret iptal oldu");
    else if (isDueling(player)) close(trade, "Düello başladı, ticaret iptal oldu");
  }
});

function request(player: Player, name: string): Answer | undefined {
  const other = player.world.playerNamed(name.trim());
  if (!other) return refused(PLAYER_OFFLINE_TEXT);
  const refusal = whyNot(player, other);
  const asked = refusal ? null : requests.ask(player, other);
  if (!asked) return refused(tradeRefusalText(refusal ?? "pending", other.character.name));
  ask(asked);
  return done({ message: `${other.character.name} adlı oyuncuya ticaret isteği gönderildi` });
}

function ask({ id: asked, from, to, until }: Asked): void {
  tell(to, { kind: "request", id: asked, name: from.character.name, ms: until - Date.now() });
}

function whyNot(player: Player, other: Player): TradeRefusal | null {
  const { world, character, state, room } = player;
  if (other === player) return "self";
  if (world.part(Friendships).blockedBy(character.id).has(other.character.id)) return "blocked";
  if (!hears(other, player)) return "offline";
  if (other.character.account === character.account) return "same_account";
  if (other.room !== room) return "other_map";
  if (state.dead) return "dead";
  if (other.state.dead) return "target_dead";
  if (distance(state, other.state) > REACH + 1) return "far";
  if (trades.has(player)) return "busy";
  if (trades.has(other)) return "target_busy";
  if (isInArena(player)) return "arena";
  if (isInArena(other)) return "target_arena";
  if (isDueling(player)) return "duel";
  return isDueling(other) ? "target_duel" : null;
}

function open(a: Player, b: Player): void {
  const side = (player: Player): Side => ({ player, items: [], gold: 0, confirmed: false });
  const trade: Trade = { sides: [side(a), side(b)], rev: 1, lockedUntil: 0, endsAt: Date.now() + OPEN_MS };
  for (const player of [a, b]) {
    trades.set(player, trade);
    dismount(player, "trade");
  }
  show(trade);
}

/** Every change cancels both confirmations, and gives the players time to look at it. */
function edit(player: Player, act: (side: Side) => string | null): Answer | undefined {
  const trade = trades.get(player);
  if (!trade) return refused(NO_TRADE);
  const refusal = act(sideOf(trade, player));
  if (refusal) return refused(refusal);
  changed(trade);
  return undefined;
}

function changed(trade: Trade): void {
  trade.rev += 1;
  trade.lockedUntil = Date.now() + LOCK_MS;
  for (const side of trade.sides) side.confirmed = false;
  show(trade);
}

/** Takes out of the offers what is no longer as it was shown; answers whether there was any. */
function dropStale(trade: Trade): boolean {
  let isStale = false;
  for (const side of trade.sides) {
    const { bag, gold } = side.player.character;
    const kept = side.items.filter((offered) => {
      const own = bag.find((item) => item?.uid === offered.uid);
      return own && JSON.stringify(own) === JSON.stringify(offered) && itemActionRefusal(own, "trade") === null;
    });
    isStale ||= kept.length < side.items.length || gold < side.gold;
    side.items = kept;
    side.gold = Math.min(side.gold, gold);
  }
  if (isStale) changed(trade);
  return isStale;
}

function complete(trade: Trade): void {
  const [a, b] = trade.sides;
  const owners = [a.player.character, b.player.character];
  const isSwapped = wholly(owners, () => {
    for (const { player, items } of trade.sides)
      for (const { uid } of items) {
        const { bag } = player.character;
        bag[bag.findIndex((item) => item?.uid === uid)] = null;
      }
    return (
      b.items.every((item) => putIntoBag(a.player.character, { ...item })) &&
      a.items.every((item) => putIntoBag(b.player.character, { ...item }))
    );
  });
  if (!isSwapped) {
    changed(trade);
    for (const { player } of trade.sides)
      tell(player, { kind: "notice", text: "Çantalardan birinde yer yok, ticaret tamamlanamadı", error: true });
    return;
  }
  a.player.character.gold += b.gold - a.gold;
  b.player.character.gold += a.gold - b.gold;
  forget(trade);
  for (const { player } of trade.sides) {
    player.changed();
    tell(player, { kind: "done", text: "Ticaret tamamlandı" });
    player.send("trade", { view: null });
  }
}

function end(player: Player, reason: string): void {
  const trade = trades.get(player);
  if (trade) close(trade, reason);
}

function close(trade: Trade, reason: string): void {
  forget(trade);
  for (const { player } of trade.sides) {
    if (!player.leaving) player.send("trade", { view: null });
    // A player who has left reads it on the next page.
    player.send("tradeEvent", { kind: "notice", text: player.leaving ? "Ticaret iptal oldu" : reason });
  }
}

function forget({ sides }: Trade): void {
  for (const { player } of sides) trades.delete(player);
}

function show(trade: Trade): void {
  for (const { player } of trade.sides) player.send("trade", { view: viewFor(player, trade) });
}

function viewFor(player: Player, trade: Trade): TradeView {
  const now = Date.now();
  const { rev, lockedUntil, endsAt, sides } = trade;
  const offer = ({ items, gold, confirmed }: Side) => ({ items, gold, confirmed });
  const mine = sideOf(trade, player);
  const theirs = sides[mine === sides[0] ? 1 : 0];
  return {
    rev,
    partnerName: theirs.player.character.name,
    lockMs: Math.max(0, lockedUntil - now),
    leftMs: endsAt - now,
    mine: offer(mine),
    theirs: offer(theirs),
  };
}

function sideOf({ sides: [a, b] }: Trade, player: Player): Side {
  return a.player === player ? a : b;
}

function tell(player: Player, event: TradeEvent): void {
  if (!player.leaving) player.send("tradeEvent", event);
}
