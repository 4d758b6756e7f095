import { expect, test, vi } from "vitest";
import type { ClientMessages } from "#shared/protocol/messages";
import type { PendingKey } from "#shared/protocol/results";
import { testRequests } from "./test-requests";

type Message = { [T in keyof ClientMessages]: [type: T, payload: ClientMessages[T]] }[keyof ClientMessages];

test.each<{ rule: string; first: Message; next: Message; passes: boolean; word: PendingKey }>([
  {
    rule: "one purchase at a time",
    first: ["shopBuy", { itemId: "a", qty: 1 }],
    next: ["shopBuy", { itemId: "b", qty: 1 }],
    passes: false,
    word: "shopBuy",
  },
  {
    rule: "a family waits together",
    first: ["marketBuy", { id: 1 }],
    next: ["marketList", { uid: "a", price: 5 }],
    passes: false,
    word: "market",
  },
  {
    rule: "the same gold is not put away twice",
    first: ["storageGold", { deposit: 5 }],
    next: ["storageGold", { deposit: 5 }],
    passes: false,
    word: "storage",
  },
  {
    rule: "several things may be put away",
    first: ["storagePut", { invIndex: 1 }],
    next: ["storagePut", { invIndex: 2 }],
    passes: true,
    word: "storage",
  },
  {
    rule: "what costs nothing always goes",
    first: ["social", {}],
    next: ["social", {}],
    passes: true,
    word: "social",
  },
])("$rule", ({ first, next, passes, word }) => {
  const hear = vi.fn();
  const { pending, send } = testRequests(hear);
  const say = ([type, payload]: Message) => send(type, payload);
  expect([say(first), say(next)]).toEqual([true, passes]);
  pending.resolve(word);
  expect([say(first), hear.mock.calls.length]).toEqual([true, passes ? 3 : 2]);
});
