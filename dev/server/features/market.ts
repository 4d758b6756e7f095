import { ITEM_CATEGORIES, isValidPrice, listingFee, MARKET_SORTS, saleProceeds } from "#shared/economy/market-rules";
import { itemActionRefusal } from "#shared/items/item-state";
import { goldAmountText } from "#shared/number-texts";
import type {
  MarketBoxEntry,
  MarketCategory,
  MarketMine,
  MarketQuery,
  MarketSort,
} from "#shared/protocol/economy/market";
import type { ItemDef, ItemInstance } from "#shared/protocol/items";
import type { CharId } from "#shared/protocol/words";
import { id, nothing, number, oneOf, optional, record, text, whole } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { RULES } from "../content/rules";
import { done, refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { exchange } from "../store/bag";
import { Market, type Offer } from "../store/market";
import type { Session } from "../store/sessions";
import type { World } from "../store/world";

const { feePercent, taxPercent, maxListings, maxPrice } = RULES.market;
const FAR = "Pazarcı'nın yanına git";
const GONE = "Bu ilan artık yok";
const PAGE = 10;
const CHECK_EVERY_MS = 10_000;

on(
  "marketSearch",
  record<MarketQuery>({
    text: text(24),
    category: oneOf("", ...ITEM_CATEGORIES),
    cls: oneOf("", "warrior", "assassin", "mage"),
    minLevel: whole(1, 999),
    maxLevel: whole(1, 999),
    sort: oneOf(...MARKET_SORTS),
    page: whole(0, 100_000),
  }),
  (player, query) => {
    const { offers } = player.world.part(Market);
    const found = [...offers.values()].filter(({ item }) => fits(item, query)).sort(ORDERS[query.sort]);
    const pages = Math.max(1, Math.ceil(found.length / PAGE));
    const page = Math.min(query.page, pages - 1);
    const rows = found.slice(page * PAGE, (page + 1) * PAGE).map(({ seller, ...offer }) => ({ ...row(offer), seller }));
    player.send("market", { rows, page, pages, total: found.length });
  },
);

on("marketMine", nothing, (player) => {
  player.send("marketMine", mine(player.world, player.character.id));
});

on("marketList", record({ uid: id, price: number }), (player, { uid, price }) => {
  const { character, world } = player;
  const market = world.part(Market);
  const slot = character.bag.findIndex((item) => item?.uid === uid);
  const item = character.bag[slot];
  const fee = listingFee(price, feePercent);
  if (!isHere(player)) return refused(FAR);
  if (!item) return refused("Eşya artık çantanda değil");
  const refusal = itemActionRefusal(item, "market");
  if (refusal) return refused(refusal);
  if (!isValidPrice(price, maxPrice)) return refused("Geçerli bir fiyat yaz");
  if (market.of(character.id).length >= maxListings) return refused(`En çok ${maxListings} ilanın olabilir`);
  if (character.gold < fee) return refused("İlan ücreti için yeterli altının yok");
  character.gold -= fee;
  character.bag[slot] = null;
  market.add(character.id, character.name, item, price);
  player.show("marketMine", mine(world, character.id));
  return done({ message: `${nameOf(item)} pazarda` });
});

on("marketBuy", record({ id: number }), (player, request) => {
  const { character, world } = player;
  const market = world.part(Market);
  const offer = market.offers.get(request.id);
  if (!isHere(player)) return refused(FAR);
  if (!offer) return refused(GONE);
  const { item, price, sellerId } = offer;
  if (sellerId === character.id) return refused("Kendi ilanını satın alamazsın");
  if (character.gold < price) return refused("Yeterli altının yok");
  if (!exchange(character, [], [item])) return refused("Çantan dolu");
  character.gold -= price;
  market.offers.delete(offer.id);
  const gold = saleProceeds(price, taxPercent);
  leaveInBox(
    world,
    sellerId,
    [{ text: `Satıldı: ${nameOf(item)}`, gold }],
    `${nameOf(item)} satıldı: ${goldAmountText(gold)}`,
  );
  player.show("marketMine", mine(world, character.id));
  return done({ message: `Satın alındı: ${nameOf(item)}` });
});

on("marketCancel", record({ id: number }), (player, request) => {
  const { character, world } = player;
  const market = world.part(Market);
  const offer = market.offers.get(request.id);
  if (!isHere(player)) return refused(FAR);
  if (offer?.sellerId !== character.id) return refused(GONE);
  market.offers.delete(offer.id);
  market.putIntoBox(character.id, { text: "İptal edilen ilan", item: offer.item, gold: 0 });
  player.show("marketMine", mine(world, character.id));
  return done({ message: "İlan iptal edildi, eşya Pazar Kutunda" });
});

on("marketCollect", record({ id: optional(number) }), (player, request) => {
  const { character, world } = player;
  const market = world.part(Market);
  const wanted = market.boxOf(character.id).filter((entry) => request.id === undefined || entry.id === request.id);
  if (!isHere(player)) return refused(FAR);
  if (wanted.length === 0) return refused("Pazar Kutunda bekleyen bir şey yok");
  let collected = 0;
  for (const { id: entry, item, gold } of wanted) {
    if (!exchange(character, [], item ? [item] : [])) continue;
    character.gold += gold;
    market.takeFromBox(character.id, entry);
    collected += 1;
  }
  if (collected === 0) return refused("Çantan dolu");
  player.show("marketMine", mine(world, character.id));
  return done({
    message: collected < wanted.length ? "Çantan doldu, kalanlar kutuda bekliyor" : "Pazar Kutusu toplandı",
  });
});

let nextCheckAt = 0;

/** Offers that found no buyer go back to their sellers. */
when("second", ({ world }, now) => {
  if (now < nextCheckAt) return;
  nextCheckAt = now + CHECK_EVERY_MS;
  const { offers } = world.part(Market);
  for (const offer of offers.values()) {
    if (offer.endsAt > now) continue;
    offers.delete(offer.id);
    const { item, sellerId } = offer;
    const entry = { text: "Satılmayan ilan", item, gold: 0 };
    leaveInBox(world, sellerId, [entry], `${nameOf(item)} satılmadı, Pazar Kutunda bekliyor`);
  }
});

/** Players who are online hear of it at once, all others at their next sign-in. */
export function leaveInBox(
  world: World,
  owner: CharId,
  entries: readonly Omit<MarketBoxEntry, "id">[],
  news: string,
): void {
  const market = world.part(Market);
  for (const entry of entries) market.putIntoBox(owner, entry);
  world.online.get(owner)?.send("marketEvent", { text: news, box: market.boxOf(owner).length });
}

/** Sessions that were told of their box at sign-in. After a change of map they aren't told again. */
const greeted = new WeakSet<Session>();

when("joined", (player) => {
  const { world, character, session } = player;
  const box = world.part(Market).boxOf(character.id).length;
  if (box === 0 || greeted.has(session)) return;
  greeted.add(session);
  player.send("marketEvent", { text: `Pazar Kutunda ${box} kazanç ya da eşya bekliyor`, box });
});

function isHere(player: Player): boolean {
  return player.isNear(player.room.info.market);
}

function mine(world: World, owner: CharId): MarketMine {
  const market = world.part(Market);
  return { listings: market.of(owner).map(row), box: market.boxOf(owner), max: maxListings };
}

function row({ id: offer, item, price, endsAt }: Omit<Offer, "seller">) {
  return { id: offer, item, price, leftMs: Math.max(0, endsAt - Date.now()) };
}

const ORDERS: Record<MarketSort, (a: Offer, b: Offer) => number> = {
  newest: (a, b) => b.id - a.id,
  price_asc: (a, b) => a.price - b.price,
  price_desc: (a, b) => b.price - a.price,
};

function fits({ itemId }: ItemInstance, { text: typed, category, cls, minLevel, maxLevel }: MarketQuery): boolean {
  const def = ITEMS[itemId];
  if (!def || def.levelReq < minLevel || def.levelReq > maxLevel) return false;
  if (category && categoryOf(def) !== category) return false;
  if (cls && def.cls !== cls && (def.cls !== "any" || def.slot === "material")) return false;
  return plain(def.name).includes(plain(typed.trim()));
}

const PLAIN_LETTERS: Record<string, string> = {
  ç: "c",
  ğ: "g",
  k: "g",
  p: "b",
  t: "d",
  ı: "i",
  ö: "o",
  ş: "s",
  ü: "u",
  â: "a",
  î: "i",
};

/**
 * Letters that a word may change into are alike: an ending turns "kılıç" into "kılıcı", and many type without Turkish
 * letters.
 */
function plain(words: string): string {
  return words.toLocaleLowerCase("tr").replace(/[çğkptıöşüâî]/g, (letter) => PLAIN_LETTERS[letter]!);
}

function categoryOf({ slot, materialKind }: ItemDef): MarketCategory {
  if (slot !== "material") return slot;
  return materialKind === "chest" || materialKind === "potion" ? materialKind : "material";
}

function nameOf({ itemId, qty }: ItemInstance): string {
  const name = ITEMS[itemId]?.name ?? itemId;
  return qty > 1 ? `${qty} × ${name}` : name;
}
