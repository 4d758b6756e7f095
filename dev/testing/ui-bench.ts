/** An interface controller whose server, display and town are played by the test. */
import { vi } from "vitest";
import { testRequests } from "#platform/server/test-requests";
import { onResult } from "#session/messages/result-routing";
import type { WorldSession } from "#session/session-state";
import type { UiControllerDeps } from "#session/ui-controller/ui-context";
import { UiController } from "#session/ui-controller/ui-controller";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { BagSlot, ItemInstance } from "#shared/protocol/items";
import type { ActionName, ActionResult } from "#shared/protocol/results";
import type { SelfView } from "#shared/protocol/self-view";
import type { Point } from "#shared/protocol/words";
import { TEST_ITEMS, TEST_MAP } from "#testing/test-items";

const material = (materialKind: string, about = {}) => ({ ...TEST_ITEMS.ore!, materialKind, ...about }) as const;

export const BENCH_MAP = {
  ...TEST_MAP,
  id: "ova",
  items: {
    ...TEST_ITEMS,
    potion: { ...TEST_ITEMS.potion, healMp: undefined, levelReq: 1, stackable: true },
    ore: { ...TEST_ITEMS.ore, stackable: true },
    add: material("enchant_add", { name: "Efsun Mührü" }),
    change: material("enchant_change"),
    carry: material("transfer"),
    iron: material("upgrade"),
    bless: material("blessing"),
    plate: { ...TEST_ITEMS.axe, name: "Levha Zırh", price: 9000 },
    charm: material("protection"),
    relic: { ...TEST_ITEMS.ore, name: "Yadigâr" },
    apple: { ...TEST_ITEMS.ore, name: "Kadim Elma" },
  },
  systems: { ...TEST_MAP.systems, usables: { apple: { item: "apple", use: "apple_vip", group: "" } } },
  upgrade: TEST_MAP.upgrade.map((step) => ({ ...step, chance: 50, materialItem: "iron", materialQty: 1, gold: 10 })),
  enchantAdd: [80, 60, 40, 20, 10],
  rules: { ...TEST_MAP.rules, npcRange: 4, transferUndoSeconds: 10, downgradeFrom: 2, blessingBonusPercent: 5 },
  quests: [{ id: "q", map: "col", steps: [{ objective: "collect", target: "relic" }] }],
  maps: [],
  shop: [],
  research: [],
  recipes: [],
  npc: { x: 0, z: 0 },
  merchant: { x: 0, z: 0 },
  questNpc: { x: 100, z: 0, name: "Bekçi" },
  teleporter: { x: 50, z: 0 },
  crafter: { x: 60, z: 0 },
  scholar: { x: 0, z: 1 },
} as unknown as MapInfo;

export interface Bench {
  ui: UiController;
  /** All messages that the controller has sent, oldest first. */
  sent: [type: string, payload: unknown][];
  notices: string[];
  place: Point;
  deps: UiControllerDeps;
  /** Sends the controller an own view with this bag and this equipment. */
  self(bag: readonly BagSlot[], worn?: SelfView["equipped"], about?: Partial<SelfView>): void;
  answer(action: ActionName, about?: Partial<ActionResult>): void;
  /** Lets frames and timers run. */
  wait(ms: number): Promise<void>;
  slot(item: ItemInstance): HTMLElement;
  /** Answers the open question. */
  say(answer: "yes" | "no"): Promise<void>;
  question(): string | undefined;
}

export function setUpBench(): Bench {
  document.body.replaceChildren();
  localStorage.clear();
  const sent: Bench["sent"] = [];
  const notices: string[] = [];
  const place = { x: 0, z: 0 };
  const requests = testRequests((type, payload) => void sent.push([type, payload]));
  const deps = {
    map: BENCH_MAP,
    host: document.body,
    hud: { notice: (text: string, kind = "info") => void notices.push(`${kind}: ${text}`), leftStack: document.body },
    entities: { pickAtScreen: () => null, players: new Map(), setNpcMarker: vi.fn(), holdSelfPlus: vi.fn() },
    selfId: "me",
    ...requests,
    pos: () => place,
    me: () => null,
    serverNow: vi.fn(() => Date.now()),
    freezeSelf: vi.fn(),
    releaseSelf: vi.fn(),
  } as unknown as UiControllerDeps;
  const ui = new UiController(deps);

  const session = {
    pending: requests.pending,
    parts: { ui, hud: deps.hud },
    payloads: { item: {} },
  } as unknown as WorldSession;

  return {
    ui,
    sent,
    notices,
    place,
    deps,
    self(bag, equipped = {}, about = {}) {
      const inventory = Array.from({ length: 40 }, (_, index) => bag[index] ?? null);
      const character = { name: "Ayla", cls: "warrior", level: 30, gold: 500, costumes: {}, quests: {}, skills: {} };
      ui.setSelf({ ...character, inventory, equipped, ...about } as SelfView);
    },
    answer(action, about = {}) {
      onResult(session, { action, ok: true, ...about });
    },
    async wait(ms) {
      const end = performance.now() + ms;
      do {
        await vi.advanceTimersByTimeAsync(Math.min(50, end - performance.now()));
        ui.frame(performance.now());
      } while (performance.now() < end);
    },
    slot: ({ uid }) => document.querySelector<HTMLElement>(`.inventory [data-uid="${uid}"]`)!,
    async say(answer) {
      document.querySelector<HTMLElement>(`.dialog-${answer}`)!.click();
      await vi.advanceTimersByTimeAsync(0);
    },
    question: () => document.querySelector(".dialog-text")?.textContent ?? undefined,
  };
}
