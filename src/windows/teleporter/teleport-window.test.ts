// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { teleportRows } from "./teleport-rows";
import { TeleportWindow } from "./teleport-window";

const target = (id: string, minLevel: number, cost: number) => ({
  id,
  name: id,
  minLevel,
  maxLevel: minLevel + 9,
  cost,
});

test("every map says what it asks for, or why it cannot be reached", () => {
  const rows = teleportRows([target("far", 40, 15_000), target("dear", 5, 900), target("home", 1, 0)], "home", 20, 500);
  expect(rows.map(({ id, cost, disabled }) => [id, cost, disabled])).toEqual([
    ["home", "Ücretsiz", "Buradasın"],
    ["dear", "900 altın", "Altın yetersiz"],
    ["far", "15000 altın", "Sv. 40 gerekli"],
  ]);
});

test("a click goes where it can go", () => {
  const [onMap, onEvent] = [vi.fn(), vi.fn()];
  const window = new TeleportWindow(document.body, onMap, onEvent);
  const event = { kind: "vip", name: "Ejder", when: "20:00", disabled: null };
  window.open(teleportRows([target("a", 1, 0), target("b", 9, 0)], "x", 5, 0), [event]);
  for (const row of document.querySelectorAll<HTMLElement>(".tp-row")) row.click();
  expect(onMap.mock.calls).toEqual([["a"]]);
  expect(onEvent.mock.calls).toEqual([["vip"]]);
  expect([window.close(), window.close()]).toEqual([true, false]);
});
