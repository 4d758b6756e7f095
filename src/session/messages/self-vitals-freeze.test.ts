import { expect, test } from "vitest";
import type { SelfView } from "#shared/protocol/self-view";
import { SelfVitalsFreeze } from "./self-vitals-freeze";

const view = (level: number) => ({ level }) as SelfView;
const out = { hp: 0, maxHp: 0, mp: 0, maxMp: 0 };

test("keeps the outcome back until it is revealed", () => {
  const vitals = new SelfVitalsFreeze();
  expect(vitals.release()).toBeNull();
  vitals.freeze({ maxHp: 100, maxMp: 50 });
  expect(vitals.receive(view(2))).toBeNull();
  vitals.receive(view(3));
  expect(vitals.bars(130, 140, 20, 60, out)).toEqual({ hp: 100, maxHp: 100, mp: 20, maxMp: 50 });
  expect(vitals.release()).toEqual(view(3));
  expect(vitals.receive(view(4))).toEqual(view(4));
  expect(vitals.bars(130, 140, 20, 60, out)).toEqual({ hp: 130, maxHp: 140, mp: 20, maxMp: 60 });
});
