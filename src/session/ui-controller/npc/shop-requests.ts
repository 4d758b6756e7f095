/** Premium shop, rows of the bag, crafting and pets: what is asked before it is done. */

import type { ShopRequests, UiContext } from "#session/ui-controller/ui-context";
import { PREMIUM_PASS_ID } from "#shared/economy/season-pass";
import { formatCount, goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { PremiumProduct } from "#shared/protocol/catalogue/shop";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import { confirmDialog } from "#ui/frame/dialogs";
import { petReleaseLines } from "#windows/pets/pet-model";
import { productDurationText } from "#windows/shop/product-texts";

export function createShopRequests(ui: UiContext): ShopRequests {
  const { map, host, hud } = ui.deps;

  const materialsOf = (recipeId: string, count: number) => {
    const recipe = map.recipes.find(({ id }) => id === recipeId);
    return (recipe?.materials ?? []).map(({ itemId, qty }) => ({ itemId, qty: qty * count }));
  };

  const requests: ShopRequests = {
    async premiumBuy(product) {
      const { question, lines } = purchaseQuestion(product);
      if (await confirmDialog(host, question, lines, "Satın Al")) ui.request("premiumBuy", { productId: product.id });
    },
    async buyRow(row, price) {
      const lines = [`Fiyat: ${goldAmountText(price)}`, "Açılan satır kalıcıdır (8 göz)."];
      // The request names no row: a second one would open the next, dearer one.
      if (await confirmDialog(host, `3. sayfanın ${row}. satırı açılsın mı?`, lines, "Aç")) {
        ui.request("invRowBuy", EMPTY_PAYLOAD);
      }
    },
    toggleRecipes() {
      if (ui.windows.recipes) ui.windows.recipes.toggle();
      else hud.notice("Tarif defteri henüz açılmadı", "info");
    },
    async craft(recipeId) {
      const consent = await ui.smithRequests.giftConsent(materialsOf(recipeId, 1), null);
      if (consent) ui.request("craft", { recipeId, ...consent });
    },
    async fieldCraft(recipeId, count) {
      const consent = await ui.smithRequests.giftConsent(materialsOf(recipeId, count), null);
      if (consent) ui.request("fieldCraft", { recipeId, count, ...consent });
    },
    petSend(type, payload) {
      if (!ui.tradeBusy()) ui.request(type, payload);
    },
    petFeed: (petUid, { uid }) => void ui.request("useItem", { uid, petUid }),
    async petRelease(uid, name) {
      if (await confirmDialog(host, `${name} serbest bırakılsın mı?`, petReleaseLines(name), "Serbest bırak")) {
        requests.petSend("petRelease", { uid });
      }
    },
    dropOnPet(petUid, slot, ref) {
      if (ui.tradeBusy()) return;
      const item = ui.itemAt(ref);
      const kind = item && ownEntry(map.pets?.items ?? {}, item.itemId)?.kind;
      if ("invIndex" in ref && kind === slot) requests.petSend("petEquip", { uid: petUid, invIndex: ref.invIndex });
      else hud.notice("Bu eşya bu yuvaya takılamaz", "error");
    },
  };
  return requests;
}

function purchaseQuestion(product: PremiumProduct): { question: string; lines: string[] } {
  const price = `Fiyat: ${formatCount(product.price)} Ejder Parası`;
  if (product.id === PREMIUM_PASS_ID) {
    return {
      question: "Premium Sezon Yolu açılsın mı?",
      lines: [
        price,
        "Bu sezonun premium sırasını açar; ulaştığın seviyelerin premium ödüllerini hemen alabilirsin.",
        "Seviye satın alınmaz. Ödüller hediyedir: satılamaz, takas edilemez.",
      ],
    };
  }
  return {
    question: `${product.name} satın alınsın mı?`,
    lines: [price, `Süre: ${productDurationText(product)}`, "Hediye olarak gelir: satılamaz, takas edilemez."],
  };
}
