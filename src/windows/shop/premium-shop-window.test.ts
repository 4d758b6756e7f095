// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { PremiumProduct } from "#shared/protocol/catalogue/shop";
import type { VipStatus } from "#shared/protocol/self-view";
import { cosmeticPreview } from "./cosmetic-preview";
import { PremiumShopWindow } from "./premium-shop-window";
import { vipStatusText } from "./shop-model";

const product = (id: string, change: Partial<PremiumProduct> = {}): PremiumProduct => ({
  id,
  name: id,
  description: "Güzel.",
  price: 100,
  itemId: id,
  status: "satista",
  ...change,
});
const PRODUCTS = [
  product("ring_fire", { category: "halka", days: 30 }),
  product("late", { category: "halka", status: "yakinda" }),
  product("egg"),
];
const MAP = { items: { ring_fire: { model: "ring_fire" } }, cosmeticTitles: {} } as unknown as MapInfo;

const buy = vi.fn();
const button = (id: string) => document.querySelector<HTMLButtonElement>(`[data-product="${id}"] .ps-buy`)!;
const tab = (label: string) =>
  [...document.querySelectorAll<HTMLElement>(".ps-tab")].find(({ textContent }) => textContent === label)!;

let shop: PremiumShopWindow;
beforeEach(() => {
  vi.resetAllMocks();
  document.body.replaceChildren();
  shop = new PremiumShopWindow(document.body, MAP, PRODUCTS, buy);
  shop.setBalance(100);
  shop.show(true);
});

test("one buys what is on sale and can be paid, once", () => {
  expect([button("late").disabled, button("late").textContent, button("late").title]).toEqual([true, "Yakında", ""]);
  buy.mockReturnValue(new Promise(() => {}));
  button("ring_fire").click();
  button("ring_fire").click();
  expect(buy).toHaveBeenCalledOnce();
  shop.setBalance(99);
  expect([button("ring_fire").disabled, button("ring_fire").title]).toEqual([true, "Yetersiz Ejder Parası"]);
});

test("a page of another part knows when it is seen", () => {
  const onShow = vi.fn();
  const calls = () => onShow.mock.calls.flat().splice(0);
  shop.addExtra({ id: "cark", label: "Çark", el: document.createElement("div"), tab: true, onShow });
  tab("Çark").click();
  expect(shop.shownExtra).toBe("cark");
  shop.show(false);
  shop.show(true);
  tab("Diğer").click();
  expect(calls()).toEqual([true, false, true, false]);
  expect(button("egg")).not.toBeNull();
  shop.show(false);
  shop.openExtra("cark");
  expect([shop.isOpen, onShow.mock.lastCall]).toEqual([true, [true]]);
  shop.openExtra("gone");
  expect(shop.shownExtra).toBeNull();
});

const vip = { level: 2, points: 10, nextPoints: 1_500, xpPercent: 7.5, goldPercent: 5, dropPercent: 0 };
test.each([
  { active: true, text: "1 gün kaldı" },
  { active: false, text: "süresi bitti (avantajlar kapalı)" },
])("VIP that is active: $active", ({ active, text }) => {
  const status: VipStatus = { ...vip, active, until: 600_000 };
  expect(vipStatusText(status, 0)).toBe(`VIP 2 · ${text} · +%7,5 tecrübe, +%5 altın, +%0 düşme · 10 / 1.500 puan`);
});

test("looks are shown in their own colours, unknown ones as their picture", () => {
  const ring = cosmeticPreview("ring_fire", {})!;
  expect([ring.className, ring.style.getPropertyValue("--spin"), ring.style.getPropertyValue("--c1")]).toEqual([
    "cos-prev cos-ring",
    "9.0s",
    "rgb(255, 56, 8)",
  ]);
  expect(["ring_gone", "title_gone", "sword_l1", "sfx_"].map((model) => cosmeticPreview(model, {}))).toEqual([
    null,
    null,
    null,
    null,
  ]);
});
