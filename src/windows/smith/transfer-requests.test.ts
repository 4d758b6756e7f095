// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { TEST_MAP } from "#testing/test-items";
import type { ItemContext } from "#windows/item-context";
import { transferRequests } from "./transfer-requests";

test("clicks in a fight take no transfer back, a single click does", () => {
  const map = { ...TEST_MAP, rules: { ...TEST_MAP.rules, transferUndoSeconds: 60 } };
  const request = vi.fn(() => true);
  const items = { map, host: document.body, request, latest: null } as unknown as ItemContext;
  transferRequests(items, { prompt() {}, filled() {} }).done({}, null);
  const bar = document.querySelector<HTMLElement>(".undo-bar")!;
  const clickAt = (el: HTMLElement, timeStamp: number) => {
    el.dispatchEvent(
      Object.defineProperty(new PointerEvent("pointerdown", { bubbles: true }), "timeStamp", { value: timeStamp }),
    );
    el.click();
  };
  clickAt(document.body, 20_000);
  clickAt(bar, 20_300);
  expect([request.mock.calls.length, bar.hidden]).toEqual([0, false]);
  clickAt(bar, 21_000);
  expect(request).toHaveBeenCalledExactlyOnceWith("transferUndo", {});
  expect(bar.hidden).toBe(true);
});
