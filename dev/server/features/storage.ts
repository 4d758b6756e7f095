import { isExpiring } from "#shared/items/item-state";
import { goldAmountText } from "#shared/number-texts";
import { either, nothing, number, optional, record, whole } from "../checks";
import { type Answer, done, refused } from "../room/answers";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { BAG_SIZE, placeableSlots, placeFor } from "../store/bag";
import { type Depot, Depots, MOST_PAGES, nextPagePrice, SLOTS_PER_PAGE } from "../store/depots";
import { moveBetween, type Slots } from "../store/slots";
import { tidy } from "./bag";

const FAR = "Depocu'nun yanına git";
/** A second press must not buy the next page, whose higher price nobody has seen. */
const PRICE_SEEN_MS = 1_000;
const NOT_EXPIRING = "Süreli eşya depoya konamaz";

const slot = whole(0, MOST_PAGES * SLOTS_PER_PAGE - 1);
const invIndex = whole(0, BAG_SIZE - 1);
const qty = optional(whole(1, 1_000_000));

interface Shelves {
  bag: Slots;
  depot: Slots;
}

on("storageOpen", nothing, (player) => work(player, () => null));

on("storagePut", record({ invIndex, slot: optional(slot), qty }), (player, request) =>
  work(player, ({ bag, depot }) => {
    const item = bag.slots[request.invIndex];
    if (!item) return "Eşya artık çantanda değil";
    if (isExpiring(item)) return NOT_EXPIRING;
    const place = request.slot ?? placeFor(depot.slots, depot.size, item);
    return place < 0 ? "Depo dolu" : moveBetween(bag, request.invIndex, depot, place, request.qty);
  }),
);

on("storageTake", record({ slot, invIndex: optional(invIndex), qty }), (player, request) =>
  work(player, ({ bag, depot }) => {
    const item = depot.slots[request.slot];
    if (!item) return "Eşya artık depoda değil";
    const place = request.invIndex ?? placeFor(bag.slots, bag.size, item);
    if (place < 0) return "Çantan dolu";
    const other = bag.slots[place];
    return other && isExpiring(other) ? NOT_EXPIRING : moveBetween(depot, request.slot, bag, place, request.qty);
  }),
);

on("storageMove", record({ from: slot, to: slot }), (player, { from, to }) =>
  work(player, ({ depot }) => moveBetween(depot, from, depot, to)),
);

on("storageSort", nothing, (player) =>
  work(player, ({ depot }) => {
    tidy(depot.slots, depot.size);
    return null;
  }),
);

on(
  "storageGold",
  either(record<{ deposit: number }>({ deposit: number }), record<{ withdraw: number }>({ withdraw: number })),
  (player, request) =>
    work(player, (_, depot) => {
      const { character } = player;
      const deposited = "deposit" in request ? request.deposit : -request.withdraw;
      if (deposited > character.gold) return "Yeterli altının yok";
      if (-deposited > depot.gold) return "Depoda o kadar altın yok";
      character.gold -= deposited;
      depot.gold += deposited;
      return null;
    }),
);

on("storageBuyPage", nothing, (player) => {
  const { character, world } = player;
  const depot = world.part(Depots).of(character.account);
  const price = nextPagePrice(depot);
  if (!isHere(player)) return refused(FAR);
  if (price === null) return refused("Deponun bütün sayfaları açık");
  if (character.gold < price) return refused("Yeterli altının yok");
  if (Date.now() < depot.pageAt + PRICE_SEEN_MS) return refused("Bir sayfa az önce açıldı, yeni fiyata bak");
  depot.pageAt = Date.now();
  character.gold -= price;
  depot.pages += 1;
  showDepot(player, depot);
  return done({ message: `Deponun ${depot.pages}. sayfası açıldı: -${goldAmountText(price)}` });
});

/** Runs `act`, then shows the depot. Only a refusal is answered with a text. */
function work(player: Player, act: (shelves: Shelves, depot: Depot) => string | null): Answer | undefined {
  const { character, world } = player;
  if (!isHere(player)) return refused(FAR);
  const depot = world.part(Depots).of(character.account);
  const shelves = {
    bag: { slots: character.bag, size: placeableSlots(character) },
    depot: { slots: depot.slots, size: depot.pages * SLOTS_PER_PAGE },
  };
  const refusal = act(shelves, depot);
  if (refusal) return refused(refusal);
  showDepot(player, depot);
  return undefined;
}

/** Also updates the account's other characters at the storage keeper: they agree to the price that they see. */
function showDepot({ world, character }: Player, depot: Depot): void {
  for (const owner of world.online.values())
    if (owner.character.account === character.account && isHere(owner)) owner.show("storage", viewOf(depot));
}

function isHere(player: Player): boolean {
  return player.isNear(player.room.info.storage);
}

function viewOf(depot: Depot) {
  return {
    pages: depot.pages,
    maxPages: MOST_PAGES,
    slotsPerPage: SLOTS_PER_PAGE,
    items: depot.slots.flatMap((item, place) => (item ? [{ slot: place, item }] : [])),
    gold: depot.gold,
    nextPagePrice: nextPagePrice(depot),
  };
}
