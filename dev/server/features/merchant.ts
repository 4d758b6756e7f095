import { collectJunkSale, sellPrice } from "#shared/items/item-disposal";
import { itemActionRefusal } from "#shared/items/item-state";
import { formatCount, goldAmountText } from "#shared/number-texts";
import { id, nothing, optional, record, whole } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { RULES } from "../content/rules";
import { SHOP } from "../content/shop";
import { done, refused } from "../room/answers";
import { on } from "../room/messages";
import { BAG_SIZE, newItem, putIntoBag, takeFromSlot } from "../store/bag";
import { QUEST_ITEMS } from "./bag";

const FAR = "Satıcı'nın yanına git";
const MOST_AT_ONCE = 99;

on("shopBuy", record({ itemId: id, qty: whole(1, MOST_AT_ONCE) }), (player, { itemId, qty }) => {
  const { character, room } = player;
  if (!player.isNear(room.info.merchant)) return refused(FAR);
  const def = SHOP.includes(itemId) ? ITEMS[itemId] : undefined;
  if (!def) return refused("Satıcı bunu satmıyor");
  if (qty > 1 && !def.stackable) return refused("Bundan bir kerede bir tane alınır");
  if (character.gold < def.price * qty) return refused("Yeterli altının yok");
  if (!putIntoBag(character, newItem(itemId, qty))) return refused("Çantan dolu");
  character.gold -= def.price * qty;
  return done();
});

on(
  "shopSell",
  record({ invIndex: whole(0, BAG_SIZE - 1), qty: optional(whole(1, 1_000_000)) }),
  (player, { invIndex, qty }) => {
    const { character, room } = player;
    if (!player.isNear(room.info.merchant)) return refused(FAR);
    const item = character.bag[invIndex];
    const price = ITEMS[item?.itemId ?? ""]?.price ?? 0;
    if (!item) return refused("Eşya artık orada değil");
    const refusal = itemActionRefusal(item, "sell") ?? (price <= 0 ? "Bu eşya satılamaz" : null);
    if (refusal) return refused(refusal);
    const gold = sellPrice(price, RULES.sellDivisor) * takeFromSlot(character.bag, invIndex, qty ?? item.qty);
    character.gold += gold;
    return done({ message: `Satıldı: +${goldAmountText(gold)}` });
  },
);

on("sellJunk", nothing, (player) => {
  const { character, room } = player;
  if (!player.isNear(room.info.merchant)) return refused(FAR);
  const sale = collectJunkSale(character.bag, ITEMS, RULES.sellDivisor, QUEST_ITEMS);
  if (sale.count === 0) return refused("Satılacak çöp eşya yok");
  for (const index of sale.indices) character.bag[index] = null;
  character.gold += sale.gold;
  return done({ message: `${formatCount(sale.count)} parça çöp satıldı: +${goldAmountText(sale.gold)}` });
});
