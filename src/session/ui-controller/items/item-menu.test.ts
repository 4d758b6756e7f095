import { expect, test, vi } from "vitest";
import { itemMenu, type MenuSituation } from "./item-menu";

const nothing = {
  isPotion: false,
  isChest: false,
  isCosmetic: false,
  isUsable: false,
  isMaterial: false,
  isWorn: false,
  canSplit: false,
  isLocked: false,
  isQuestItem: false,
  inBulkBox: false,
  trade: false,
  storage: false,
  merchant: false,
  market: false,
  smith: false,
};
const stack = { isMaterial: true, canSplit: true };

test.each<{ item: string; about: Partial<MenuSituation>; labels: string[] }>([
  {
    item: "a stack in a trade",
    about: { ...stack, isPotion: true, trade: true, merchant: true },
    labels: ["Teklife ekle", "Böl", "Sohbete Bağla"],
  },
  {
    item: "a potion beside depot and merchant",
    about: { ...stack, isPotion: true, storage: true, merchant: true },
    labels: ["Depoya koy", "Sat", "Böl", "Kilitle", "Sohbete Bağla", "Toplu kutuya ekle", "Yok Et"],
  },
  {
    item: "a locked chest",
    about: { isMaterial: true, isChest: true, isLocked: true, smith: true },
    labels: ["Sandığı aç", "Kilidi Aç", "Sohbete Bağla"],
  },
  {
    item: "a worn sword at the smith's",
    about: { isWorn: true, smith: true },
    labels: ["Çıkar", "Demirciye koy", "Kilitle", "Sohbete Bağla"],
  },
])("the menu of $item", ({ about, labels }) => {
  const act = vi.fn();
  const actions = {
    openChest: act,
    putAway: act,
    doubleClick: act,
    rightClick: act,
    split: act,
    lock: act,
    link: act,
    bulk: act,
    destroy: act,
  };
  expect(itemMenu({ ...nothing, ...about }, actions).map(({ label }) => label)).toEqual(labels);
});
