// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import type { ItemInstance } from "#shared/protocol/items";
import { TEST_MAP, testItem } from "#testing/test-items";
import { closeConfirm } from "#ui/frame/dialogs";
import type { ItemContext } from "#windows/item-context";
import { smithRequests } from "./smith-requests";

const free = testItem("stone");
const gift = testItem("stone", { bound: true });

test.each<{ stones: string; inventory: ItemInstance[]; asks: boolean }>([
  { stones: "two free stones", inventory: [free, free], asks: false },
  { stones: "a free stone and a gift", inventory: [gift, free], asks: true },
  { stones: "two gifts", inventory: [gift, gift], asks: false },
])("$stones: no free stone becomes a gift without a question", async ({ inventory, asks }) => {
  const request = vi.fn();
  const revealBusy = () => false;
  const items = { map: TEST_MAP, host: document.body, latest: { inventory }, request, revealBusy };
  const combined = smithRequests(items as unknown as ItemContext, { selected: () => null, attempt() {} }).stoneCombine(
    "stone",
  );
  const asked = closeConfirm();
  await combined;
  expect([asked, request.mock.calls.length]).toEqual(asks ? [true, 0] : [false, 1]);
});

test.each([
  { socket: 0, lines: ["Ruh Taşı: Kritik +%4", "Taş çantana döner."] },
  { socket: 1, lines: ["Kırık Taş", "Yuvadaki taş yok olur."] },
])("the question names the stone in socket $socket, and what becomes of it", async ({ socket, lines }) => {
  const systems = { ...TEST_MAP.systems!, config: { ...TEST_MAP.systems!.config, socket_remove_keeps_stone: 1 } };
  const sword = testItem("sword", { sockets: ["stone", "broken"] });
  const items = {
    map: { ...TEST_MAP, systems },
    host: document.body,
    latest: { inventory: [] },
    itemAt: () => sword,
    revealBusy: () => false,
  } as unknown as ItemContext;
  const removed = smithRequests(items, { selected: () => ({ invIndex: 0 }), attempt() {} }).socketRemove(socket);
  const asked = () => [...document.querySelectorAll(".dialog-detail")].map((line) => line.textContent);
  await vi.waitFor(() => expect(asked()).toEqual(lines));
  closeConfirm();
  await removed;
});
