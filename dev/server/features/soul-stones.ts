import { countItem } from "#shared/items/bag";
import { isBound } from "#shared/items/item-state";
import {
  isSocketable,
  itemSockets,
  nextStoneLevel,
  SOCKET_REFUSAL_TEXTS,
  socketRefusal,
  stoneById,
} from "#shared/items/sockets";
import { findUsable } from "#shared/items/systems";
import type { GiftConsent, ItemDef, ItemInstance, ItemRef } from "#shared/protocol/items";
import { id, record, whole, yes } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { SYSTEMS } from "../content/systems";
import { done, refused } from "../room/answers";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import {
  exchange,
  giftTag,
  hasRoomFor,
  itemAt,
  newItem,
  putIntoBag,
  takeFromBag,
  takeFromSlot,
  wholly,
} from "../store/bag";
import { needsGifts, pay } from "../store/payment";
import { itemRef } from "./bag";
import { SMITH_FAR } from "./upgrading";

const { config } = SYSTEMS;
/** Fills the socket of a stone that broke. */
const BROKEN = "broken";

type Target = GiftConsent & { target: ItemRef };

on(
  "socketAdd",
  record<Target & { stoneUid: string }>({ target: itemRef, stoneUid: id, acceptGift: yes }),
  (player, { target, stoneUid, acceptGift }) => {
    const { character } = player;
    const work = begin(player, target);
    if (typeof work === "string") return refused(work);
    const { item, def, sockets } = work;
    const slot = character.bag.findIndex((piece) => piece?.uid === stoneUid);
    const piece = character.bag[slot];
    if (!piece) return refused("Taş artık çantanda değil");
    const stone = stoneById(SYSTEMS, piece.itemId);
    const refusal = socketRefusal(SYSTEMS, def, item, stone);
    if (refusal || !stone) return refused(SOCKET_REFUSAL_TEXTS[refusal || "not_stone"]);
    if (isBound(piece) && !isBound(item)) {
      if (!acceptGift) return refused("Bu taş bir hediye: takılan eşya da hediye olur. Önce onaylamalısın.");
      item.bound = true;
    }
    takeFromSlot(character.bag, slot, 1);
    const success = Math.random() * 100 < stone.addChance;
    if (success || config.socket_fail_breaks) sockets[sockets.indexOf("")] = success ? piece.itemId : BROKEN;
    item.sockets = sockets;
    player.refresh();
    const name = ITEMS[piece.itemId]?.name;
    return done({ success, message: success ? `${name} yuvaya oturdu` : `${name} kırıldı` });
  },
);

on("socketOpen", record<Target>({ target: itemRef, acceptGift: yes }), (player, { target, acceptGift }) => {
  const work = begin(player, target);
  if (typeof work === "string") return refused(work);
  const { item, sockets } = work;
  if (sockets.length >= config.socket_max) return refused(SOCKET_REFUSAL_TEXTS.max);
  const refusal = useTool(player, "socket_open", item, acceptGift);
  if (refusal) return refused(refusal);
  item.sockets = [...sockets, ""];
  player.refresh();
  return done({ message: "Yeni bir yuva açıldı" });
});

on(
  "socketRemove",
  record<Target & { index: number }>({ target: itemRef, index: whole(0, 9), acceptGift: yes }),
  (player, { target, index, acceptGift }) => {
    const work = begin(player, target);
    if (typeof work === "string") return refused(work);
    const { item, sockets } = work;
    const held = sockets[index];
    if (held === undefined) return refused(SOCKET_REFUSAL_TEXTS.bad_index);
    if (held === "") return refused(SOCKET_REFUSAL_TEXTS.empty);
    const isKept = config.socket_remove_keeps_stone && stoneById(SYSTEMS, held);
    const stone = isKept ? newItem(held, 1, giftTag(isBound(item))) : null;
    if (stone && !hasRoomFor(player.character, stone)) return refused("Çantan dolu");
    const refusal = useTool(player, "socket_remove", item, acceptGift);
    if (refusal) return refused(refusal);
    if (stone) putIntoBag(player.character, stone);
    sockets[index] = "";
    item.sockets = sockets;
    player.refresh();
    return done({ message: "Yuva boşaltıldı" });
  },
);

on("stoneCombine", record({ itemId: id }), (player, { itemId }) => {
  const { character, room } = player;
  const { stone_combine_count: count, stone_combine_fail_keeps: keeps } = config;
  if (!player.isNear(room.info.npc)) return refused(SMITH_FAR);
  const stone = stoneById(SYSTEMS, itemId);
  const next = stone && nextStoneLevel(SYSTEMS, stone);
  if (!stone || !next || stone.combineChance <= 0) return refused("Bu taş birleştirilemez");
  if (countItem(character.bag, itemId) < count) return refused(`${count} adet gerekli`);
  if (character.gold < stone.combineGold) return refused("Yeterli altının yok");
  const combined = [{ itemId, qty: count }];
  const result = newItem(next.item, 1, giftTag(needsGifts(character, combined)));
  let hasRoom = false;
  // Room is asked for before luck: with a full bag, only failures would count.
  const success = wholly([character], () => {
    hasRoom = exchange(character, combined, [result]);
    return hasRoom && Math.random() * 100 < stone.combineChance;
  });
  if (!hasRoom) return refused("Çantan dolu");
  if (!success) takeFromBag(character, itemId, keeps ? 1 : count);
  character.gold -= stone.combineGold;
  return done({
    success,
    message: success ? `${ITEMS[next.item]?.name} ortaya çıktı` : "Taşlar birleşmedi, biri kırıldı",
  });
});

interface Work {
  item: ItemInstance;
  def: ItemDef;
  sockets: string[];
}

/** What lies on the anvil, or why nothing can be done with it. */
function begin(player: Player, ref: ItemRef): Work | string {
  const { character, room } = player;
  if (!player.isNear(room.info.npc)) return SMITH_FAR;
  const item = itemAt(character, ref);
  const def = item && ITEMS[item.itemId];
  if (!item || !isSocketable(def) || !def) return SOCKET_REFUSAL_TEXTS.not_socketable;
  return { item, def, sockets: itemSockets(SYSTEMS, def, item) };
}

function useTool({ character }: Player, use: "socket_open" | "socket_remove", item: ItemInstance, acceptGift?: true) {
  const itemId = findUsable(SYSTEMS, use)?.item ?? "";
  const payment = pay(character, { materials: [{ itemId, qty: 1 }] }, acceptGift || isBound(item));
  if (payment.refusal === undefined && payment.withGifts) item.bound = true;
  return payment.refusal;
}
