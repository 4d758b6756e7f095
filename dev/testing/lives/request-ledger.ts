/**
 * Checks every request that the server handles. Trading and moving things may neither create nor destroy any. And
 * nobody may pay twice for the same request before the page knows of the first payment: by an own view, or by the
 * answer if the second one isn't dearer.
 */
import { vi } from "vitest";
import type { ItemInstance } from "#shared/protocol/items";
import type { Character } from "../../server/store/character";
import { handling } from "../server-habits";
import { wealthOf } from "../wealth";

/** Requests that only move items and gold. Those in `FEES` also cost something. */
const NEUTRAL =
  /^(trade|mail|market|storage|guild(Deposit|Withdraw|Leave|Create)|moveItem|splitStack|bagSort|equip|unequip|lockItem)/;
const FEES = /^(marketList|marketBuy|mailSend|storageBuyPage|guildCreate)$/;

/**
 * What the page adds to a request for these checks: how many handled requests its newest own view includes, the uid of
 * the item that the player means, and the time.
 */
interface About {
  knew?: number;
  meant?: string;
  sentAt?: number;
}

interface Payment {
  /** Position among the character's requests. */
  number: number;
  request: string;
  /** Gold and premium currency. */
  price: number;
  at: number;
}

export const ledger = {
  /** Whose payments are followed. */
  owner: null as Character | null,
  handled: 0,
  payments: [] as Payment[],
  /** When the page last heard the answer to such a request. */
  heard: new Map<string, number>(),
  faults: [] as string[],
};

export const requestText = (type: string, payload: unknown): string => `${type} ${JSON.stringify(payload)}`;

vi.mock("../../server/room/messages", async (original) => {
  const real = await original<typeof import("../../server/room/messages")>();
  const dispatch: typeof real.dispatch = (player, type, payload) => {
    const { world, character } = player;
    const { knew = 0, meant, sentAt = 0, ...rest } = (payload ?? {}) as About;
    const request = requestText(type, rest);
    const before = NEUTRAL.test(type) && wealthOf(world);
    const had = purse(character);
    const money = moneyOf(character);
    if (character === ledger.owner) ledger.handled += 1;
    const pointedAt = thingAt(character, type, rest);
    if (meant && pointedAt && pointedAt.uid !== meant)
      ledger.faults.push(`meant another thing than ${pointedAt.itemId}: ${request}`);
    Object.assign(handling, { type, of: player });
    real.dispatch(player, type, rest);
    Object.assign(handling, { type: "", of: null });
    if (before) {
      const after = wealthOf(world);
      const isPaid = after.gold === before.gold || (after.gold < before.gold && FEES.test(type));
      if (!isPaid) ledger.faults.push(`gold from ${before.gold} to ${after.gold}: ${request}`);
      if (JSON.stringify(sorted(after.items)) !== JSON.stringify(sorted(before.items)) || after.doubled > 0)
        ledger.faults.push(`items appear or vanish: ${request}`);
    }
    if (character !== ledger.owner || purse(character) === had) return;
    if (type === "usePotion") return; // after a break in a fight, a second potion is no mistake
    const price = money - moneyOf(character);
    const heardAt = ledger.heard.get(request) ?? 0;
    const isTold = (paid: Payment) => paid.at <= heardAt && heardAt <= sentAt && paid.price >= price;
    const isRepeated = (paid: Payment) => paid.request === request && paid.number > knew && !isTold(paid);
    if (ledger.payments.some(isRepeated)) ledger.faults.push(`twice: ${request}`);
    ledger.payments.push({ number: ledger.handled, request, price, at: performance.now() });
  };
  return { ...real, dispatch };
});

// Each own view tells how many requests the server had handled by then.
vi.mock("../../server/room/self-view", async (original) => {
  const real = await original<typeof import("../../server/room/self-view")>();
  const selfView: typeof real.selfView = (player) => Object.assign(real.selfView(player), { handled: ledger.handled });
  return { ...real, selfView };
});

/** The item in the bag's slot that the request names. */
function thingAt({ bag }: Character, type: string, request: object): ItemInstance | null | undefined {
  if (type === "storageTake") return undefined; // its slot is where the item goes, not where it lies
  const { from, source, target } = request as Record<string, unknown>;
  const { invIndex } = Object(from ?? source ?? target ?? request) as { invIndex?: number };
  return invIndex === undefined ? undefined : bag[invIndex];
}

const sorted = (items: Record<string, number>) => Object.entries(items).sort();

const moneyOf = ({ gold, account }: Character): number => gold + account.premium;

/** What the character owns, in whatever order: sorting the bag twice costs nothing. */
function purse({ gold, account, statPoints, skillPoints, bag }: Character): string {
  const things = bag.flatMap((item) => (item ? JSON.stringify([item.uid, item.qty, item.plus, item.bonuses]) : []));
  return JSON.stringify([gold, account.premium, statPoints, skillPoints, things.sort()]);
}
