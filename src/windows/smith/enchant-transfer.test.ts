import { expect, test } from "vitest";
import { EnchantTransfer } from "./enchant-transfer";
import type { PickedItem } from "./picked-item";

const item = (uid: string, about: Partial<PickedItem> = {}): PickedItem => ({
  uid,
  ref: { invIndex: 0 },
  slot: "weapon",
  bonusCount: 2,
  name: uid,
  levelReq: 20,
  plus: 0,
  bonusLines: [],
  ...about,
});

test.each([
  { target: item("same slot", { levelReq: 30, bonusCount: 0 }), refusal: null },
  { target: item("too high", { levelReq: 31 }), refusal: /en fazla 10 seviye/ },
  { target: item("other slot", { slot: "armor" }), refusal: /aynı türde/ },
  { target: item("source"), refusal: /aynı eşya olamaz/ },
  { target: item("a stone", { slot: "material" }), refusal: /ekipman/ },
])("enchantments go to $target.name?", ({ target, refusal }) => {
  const transfer = new EnchantTransfer();
  const source = item("source");
  transfer.begin();
  expect(transfer.pick(item("plain", { bonusCount: 0 }))).toMatch(/efsun yok/);
  expect(transfer.pick(source)).toBeNull();
  expect(transfer.confirm()).toBeNull();
  const answer = transfer.pick(target);
  if (refusal) {
    expect(answer).toMatch(refusal);
    expect(transfer.prompt).toMatch(/gideceği eşyayı seç/);
  } else {
    expect(transfer.confirm()).toEqual({ source, target });
    expect(transfer.active).toBe(false);
  }
});
