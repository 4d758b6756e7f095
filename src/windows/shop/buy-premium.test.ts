// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { PREMIUM_PASS_ID } from "#shared/economy/season-pass";
import type { PremiumProduct } from "#shared/protocol/catalogue/shop";
import { TEST_MAP, testItem } from "#testing/test-items";
import { closeConfirm } from "#ui/frame/dialogs";
import type { ItemContext } from "#windows/item-context";
import { buyPremium } from "./buy-premium";

const NOW = 1_000;
const RING = { name: "Halka", slot: "material", materialKind: "foot_ring" };
const PRODUCT: PremiumProduct = {
  id: "ring",
  name: "Halka",
  description: "",
  price: 900,
  days: 30,
  itemId: "ring",
  status: "satista",
};
const ring = (days?: number) => testItem("ring", days ? { expiresAt: NOW + days * 86_400_000 } : {});

test.each([
  { rule: "a new look", bag: [testItem("sword")], warns: undefined },
  { rule: "a look for good", bag: [ring(2), ring()], warns: "Bu görünüm zaten sende var." },
  { rule: "a look on loan", bag: [ring(2), ring(29)], warns: "Bu görünüm zaten sende var. Kalan süre: 29 gün." },
])("before $rule is paid for, one reads whether it is there", ({ bag, warns }) => {
  const map = { ...TEST_MAP, items: { ring: RING } };
  const latest = { inventory: bag, costumes: {} };
  void buyPremium({ map, host: document.body, latest, serverNow: () => NOW } as unknown as ItemContext, PRODUCT);
  expect(document.querySelector(".danger")?.textContent).toBe(warns);
  closeConfirm();
});

test("before a season's premium track is paid for, one reads how soon the season ends", () => {
  const seasonEndsAt = performance.now() + 5 * 3_600_000;
  const items = { host: document.body, map: TEST_MAP, latest: null, seasonEndsAt } as unknown as ItemContext;
  void buyPremium(items, { ...PRODUCT, id: PREMIUM_PASS_ID, itemId: undefined });
  expect(document.querySelector(".dialog")!.textContent).toContain("Sezonun bitimine 5 sa 0 dk kaldı.");
  closeConfirm();
});
