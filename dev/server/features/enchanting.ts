import { FULL_BONUSES } from "#shared/items/bonus-text";
import { enchantGapText, exceedsEnchantGap } from "#shared/items/smith-scaling";
import type { GiftConsent, ItemDef, ItemInstance, ItemRef } from "#shared/protocol/items";
import type { Bonus } from "#shared/protocol/words";
import { nothing, record, yes } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { RULES } from "../content/rules";
import { ENCHANT_ADD } from "../content/smith";
import { announce } from "../room/announcing";
import { done, refused } from "../room/answers";
import { on } from "../room/messages";
import { drawBonuses } from "../simulation/loot";
import { itemAt } from "../store/bag";
import type { Character } from "../store/character";
import { wornItems } from "../store/character-stats";
import { pay } from "../store/payment";
import { itemRef } from "./bag";

const GONE = "Eşya artık orada değil";

const target = record<GiftConsent & { target: ItemRef }>({ target: itemRef, acceptGift: yes });

on("enchantAdd", target, (player, { target: ref, acceptGift }) => {
  const { character, world } = player;
  const [item, def] = gearAt(character, ref);
  if (!item || !def) return refused(GONE);
  const count = item.bonuses.length;
  if (count >= FULL_BONUSES) return refused("Eşyada boş efsun yuvası yok");
  const refusal = use(character, "enchant_add", item, acceptGift);
  if (refusal) return refused(refusal);
  const success = Math.random() * 100 < (ENCHANT_ADD[count] ?? 0);
  if (success) {
    const taken = item.bonuses.map(({ id }) => id);
    item.bonuses = [...item.bonuses, ...drawBonuses(1, def.levelReq, taken)];
    if (item.bonuses.length === FULL_BONUSES)
      announce(world, {
        text: `${character.name}, ${def.name} üzerinde 5/5 yaptı!`,
        kind: "five_of_five",
        tier: "medium",
      });
  }
  player.refresh();
  return done({ success, message: success ? `${def.name}: yeni bir efsun` : "Efsun tutmadı" });
});

on("enchantChange", target, (player, { target: ref, acceptGift }) => {
  const { character } = player;
  const [item, def] = gearAt(character, ref);
  if (!item || !def) return refused(GONE);
  if (item.bonuses.length === 0) return refused("Bu eşyada değiştirilecek efsun yok");
  const refusal = use(character, "enchant_change", item, acceptGift);
  if (refusal) return refused(refusal);
  item.bonuses = drawBonuses(item.bonuses.length, def.levelReq);
  player.refresh();
  return done({ message: `${def.name}: efsunlar yenilendi` });
});

interface Transfer {
  source: ItemInstance;
  target: ItemInstance;
  /**
   * The lists of bonuses before and after. They are compared by identity: a list that was changed since is another one.
   */
  lost: Bonus[];
  moved: Bonus[];
  emptied: Bonus[];
  until: number;
}

const transfers = new WeakMap<Character, Transfer>();

on(
  "transfer",
  record<GiftConsent & { source: ItemRef; target: ItemRef }>({ source: itemRef, target: itemRef, acceptGift: yes }),
  (player, request) => {
    const { character } = player;
    const [source, sourceDef] = gearAt(character, request.source);
    const [receiver, receiverDef] = gearAt(character, request.target);
    if (!source || !sourceDef || !receiver || !receiverDef) return refused(GONE);
    if (source === receiver) return refused("Kaynak ve hedef aynı eşya olamaz");
    if (source.bonuses.length === 0) return refused("Kaynak eşyada efsun yok");
    if (sourceDef.slot !== receiverDef.slot) return refused("Efsunlar yalnızca aynı türde eşyaya aktarılabilir");
    const [from, to] = [sourceDef.levelReq, receiverDef.levelReq];
    const gap = RULES.transferMaxLevelGap;
    if (exceedsEnchantGap(from, to, gap)) return refused(enchantGapText(from, to, gap));
    const refusal = use(character, "transfer", receiver, request.acceptGift);
    if (refusal) return refused(refusal);

    const [moved, lost, emptied] = [source.bonuses, receiver.bonuses, [] as Bonus[]];
    const until = Date.now() + RULES.transferUndoSeconds * 1_000;
    transfers.set(character, { source, target: receiver, lost, moved, emptied, until });
    receiver.bonuses = moved;
    source.bonuses = emptied;
    player.refresh();
    return done({ message: `Efsunlar aktarıldı: ${receiverDef.name}` });
  },
);

on("transferUndo", nothing, (player) => {
  const { character } = player;
  const last = transfers.get(character);
  transfers.delete(character);
  if (!last || Date.now() > last.until) return refused("Aktarma artık geri alınamaz");
  const own = [...character.bag, ...wornItems(character)];
  const isUntouched = last.source.bonuses === last.emptied && last.target.bonuses === last.moved;
  if (!isUntouched || !own.includes(last.source) || !own.includes(last.target))
    return refused("Eşyalar değişti, aktarma geri alınamaz");
  last.source.bonuses = last.moved;
  last.target.bonuses = last.lost;
  player.refresh();
  return done({ message: "Aktarma geri alındı" });
});

function gearAt(character: Character, ref: ItemRef): [item: ItemInstance | null, def: ItemDef | undefined] {
  const item = itemAt(character, ref);
  const def = item ? ITEMS[item.itemId] : undefined;
  return def?.slot === "material" ? [null, undefined] : [item, def];
}

/** Spends one piece of a material on the item. Returns why that isn't possible, if it isn't. */
function use(character: Character, itemId: string, item: ItemInstance, acceptGift?: true): string | undefined {
  const payment = pay(character, { materials: [{ itemId, qty: 1 }] }, acceptGift || item.bound === true);
  if (payment.refusal === undefined && payment.withGifts) item.bound = true;
  return payment.refusal;
}
