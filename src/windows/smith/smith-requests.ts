import { FULL_BONUSES } from "#shared/items/bonus-text";
import { isBound } from "#shared/items/item-state";
import { stoneById } from "#shared/items/sockets";
import { findUsable } from "#shared/items/systems";
import type { BagSlot, GiftConsent, ItemInstance, ItemRef, MaterialKind } from "#shared/protocol/items";
import { confirmDialog } from "#ui/frame/dialogs";
import { materialItemId } from "#ui/items/item-lookup";
import { systemsOf, upgradeConfirmText } from "#ui/items/item-texts";
import { soulStoneLines } from "#ui/items/soul-stone-lines";
import { GIFT_QUESTION, GIFT_YES, giftConsent } from "#windows/gift-consent";
import type { ItemContext } from "#windows/item-context";
import { whereItLies } from "#windows/item-places";
import { upgradeInfo } from "./smith-model";

export interface Anvil {
  /** The item that lies on the anvil. */
  selected(): ItemRef | null;
  /** An attempt has been sent: its outcome is held back for a moment. */
  attempt(action: "upgrade" | "enchantAdd", item: ItemInstance, isBig: boolean): void;
}

/** What the smith asks before he does it. */
export function smithRequests(items: ItemContext, anvil: Anvil) {
  const { map, host } = items;
  const request: typeof items.request = (type, payload) => !items.revealBusy() && items.request(type, payload);
  const ask = (question: string, lines: Parameters<typeof confirmDialog>[2], yes: string) =>
    confirmDialog(host, question, lines, yes);
  const oneOf = (kind: MaterialKind) => ({ itemId: materialItemId(map, kind) ?? "", qty: 1 });

  /** Uids of items that were protected at their last attempt. */
  const protectedUids = new Set<string>();

  const targeted = <P extends object>(item: ItemInstance, about: P) =>
    whereItLies(items, item, (target) => ({ target, ...about }));

  /** Null when nothing can be done to it now. */
  const atWork = () => {
    const ref = anvil.selected();
    const item = ref && items.itemAt(ref);
    return item && !items.revealBusy() ? item : null;
  };
  const toolConsent = (kind: "socket_open" | "socket_remove", item: ItemInstance) => {
    const tool = findUsable(systemsOf(map), kind);
    return giftConsent(items, tool ? [{ itemId: tool.item, qty: 1 }] : [], item);
  };

  return {
    async upgrade(blessing: boolean, protection: boolean): Promise<void> {
      const item = atWork();
      const view = items.shown;
      if (!item || !view) return;
      const step = map.upgrade[item.plus];
      const materials = step ? [{ itemId: step.materialItem, qty: step.materialQty }] : [];
      if (blessing) materials.push(oneOf("blessing"));
      if (protection) materials.push(oneOf("protection"));

      const { mitik, maxed, chance, downgradeOnFail } = upgradeInfo(item, map, view.inventory, view.gold);
      // The tick disappears when the last charm is used, and a player who goes on clicking may not notice.
      if (protectedUids.has(item.uid) && !protection && downgradeOnFail) {
        const risk = { text: `Başarısız olursa eşya +${item.plus - 1} seviyesine düşer.`, danger: true };
        if (!(await ask("Bu kez korumasız yükseltilsin mi?", [risk], "Evet, dene"))) return;
      }
      const isMortal = mitik !== null && !maxed;
      if (isMortal) {
        const { title, lines, ok } = upgradeConfirmText(
          items.nameOf(item),
          mitik.lives,
          mitik.left,
          chance,
          protection,
        );
        if (!(await ask(title, lines, ok))) return;
      }
      const consent = await giftConsent(items, materials, item);
      if (!consent) return;
      const confirmed = isMortal ? { mitikConfirm: true as const } : {};
      const means = { blessing, protection, ...consent, ...confirmed };
      if (
        request(
          "upgrade",
          whereItLies(items, item, (place) => ({ ...place, ...means })),
        )
      ) {
        if (protection) protectedUids.add(item.uid);
        else protectedUids.delete(item.uid);
        anvil.attempt("upgrade", item, true);
      }
    },
    async enchantAdd(ref: ItemRef | null): Promise<void> {
      const item = ref && items.itemAt(ref);
      if (!item || items.revealBusy()) return;
      const consent = await giftConsent(items, [oneOf("enchant_add")], item);
      if (!consent) return;
      if (request("enchantAdd", targeted(item, consent))) {
        anvil.attempt("enchantAdd", item, item.bonuses.length === FULL_BONUSES - 1);
      }
    },
    /** Asks first when there is a question. */
    async enchantChange(ref: ItemRef, question: string | null): Promise<void> {
      const item = items.itemAt(ref);
      if (!item || items.revealBusy()) return;
      if (question && !(await ask(question, [], "Evet, yenile"))) return;
      const consent = await giftConsent(items, [oneOf("enchant_change")], item);
      if (consent) request("enchantChange", targeted(item, consent));
    },
    async socketAdd(stoneUid: string): Promise<void> {
      const item = atWork();
      const stone = items.latest?.inventory.find((slot) => slot?.uid === stoneUid);
      if (!item || !stone) return;
      let consent: GiftConsent = {};
      if (isBound(stone) && !isBound(item)) {
        if (!(await ask(GIFT_QUESTION, ["Bu taş bir hediye: takılan eşya da hediye olur."], GIFT_YES))) return;
        consent = { acceptGift: true };
      }
      const systems = systemsOf(map);
      const chance = stoneById(systems, stone.itemId)?.addChance ?? 0;
      const failure = systems.config.socket_fail_breaks
        ? "Başarısız olursa taş kırılır ve yuvayı doldurur."
        : "Başarısız olursa taş yok olur.";
      const lines = [`Başarı şansı: %${chance}. ${failure}`];
      if (await ask(`${items.nameOf(stone)} takılsın mı?`, lines, "Evet, tak"))
        request("socketAdd", targeted(item, { stoneUid, ...consent }));
    },
    async socketOpen(): Promise<void> {
      const item = atWork();
      const consent = item && (await toolConsent("socket_open", item));
      if (consent) request("socketOpen", targeted(item, consent));
    },
    async socketRemove(index: number): Promise<void> {
      const item = atWork();
      const consent = item && (await toolConsent("socket_remove", item));
      if (!consent) return;
      const held = soulStoneLines(item, map)?.lines[index];
      if (!held) return;
      const isKept = held.kind === "stone" && systemsOf(map).config.socket_remove_keeps_stone;
      const after = isKept ? "Taş çantana döner." : "Yuvadaki taş yok olur.";
      if (await ask("Yuva boşaltılsın mı?", [held.text, after], "Evet, sök"))
        request("socketRemove", targeted(item, { index, ...consent }));
    },
    async stoneCombine(itemId: string): Promise<void> {
      const isFree = (slot: BagSlot) => slot?.itemId === itemId && !isBound(slot);
      const losesFreeOne = items.latest?.inventory.some(isFree);
      const qty = systemsOf(map).config.stone_combine_count;
      const consent = losesFreeOne ? await giftConsent(items, [{ itemId, qty }], null) : {};
      if (consent) request("stoneCombine", { itemId });
    },
  };
}
