// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { OwnPet } from "#shared/protocol/catalogue/pets";
import type { SelfView } from "#shared/protocol/self-view";
import { holdPress } from "#testing/hold-press";
import { testItem } from "#testing/test-items";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import type { ItemContext } from "#windows/item-context";
import { petRequests } from "./pet-requests";
import { PetWindow } from "./pet-window";

const level = { attackPct: 1, hpPct: 1, crit: 0 };
const MAP = {
  items: {},
  bonuses: [],
  pets: {
    maxOwned: 8,
    species: {},
    levels: [
      { ...level, xpToNext: 100 },
      { ...level, xpToNext: 0 },
    ],
    items: { food: { kind: "food", xp: 5 } },
  },
} as unknown as MapInfo;
const FOOD = { uid: "f", itemId: "food", qty: 3 };
const pet = (uid: string, change: Partial<OwnPet> = {}): OwnPet => ({
  uid,
  species: "kedi",
  name: uid,
  level: 1,
  xp: 0,
  gear: {},
  ...change,
});
const view = (list: OwnPet[], active: string | null = null, inventory: unknown[] = [FOOD]) =>
  ({ inventory, pets: { active, list } }) as unknown as SelfView;

const handlers = {
  summon: vi.fn(),
  dismiss: vi.fn(),
  feed: vi.fn(),
  rename: vi.fn(),
  release: vi.fn(),
  unequip: vi.fn(),
  drop: vi.fn(),
};
const get = <E extends HTMLElement = HTMLButtonElement>(selector: string) => document.querySelector<E>(selector)!;

let pets: PetWindow;
beforeEach(() => {
  vi.clearAllMocks();
  document.body.replaceChildren();
  const tooltip = { attach: vi.fn(), hide: vi.fn() } as unknown as ItemTooltip;
  pets = new PetWindow(document.body, MAP, tooltip, handlers);
  pets.show(true);
});

test("the chosen pet is shown until it leaves, then the summoned one", () => {
  pets.setView(view([pet("Ak"), pet("Boz"), pet("Cin")], "Boz"));
  get('[data-uid="Cin"]').click();
  expect(get(".pet-name").textContent).toBe("Cin");
  pets.setView(view([pet("Ak"), pet("Boz")], "Boz"));
  expect(get(".pet-name").textContent).toBe("Boz");
});

test("a pet that is sent away stays on the card, so that no other one gets its food", () => {
  pets.setView(view([pet("Ak"), pet("Boz")], "Boz"));
  get(".pet-dismiss").click();
  pets.setView(view([pet("Ak"), pet("Boz")]));
  get(".pet-feed").click();
  expect(handlers.feed).toHaveBeenCalledExactlyOnceWith("Boz", FOOD);
});

test("food is found also after its stack was merged into another one", () => {
  pets.setView(view([pet("Ak")]));
  const merged = { ...FOOD, uid: "g" };
  pets.setView(view([pet("Ak")], null, [merged]));
  get(".pet-feed").click();
  expect(handlers.feed).toHaveBeenCalledExactlyOnceWith("Ak", merged);
});

test("quick clicks feed as often as they come", () => {
  pets.setView(view([pet("Ak")]));
  for (const detail of [1, 2, 3]) get(".pet-feed").dispatchEvent(new MouseEvent("click", { detail }));
  expect(handlers.feed).toHaveBeenCalledTimes(3);
});

test.each([
  { rule: "a pet that can learn", change: {}, bag: [FOOD], isOut: false },
  { rule: "a pet at the top", change: { level: 2 }, bag: [FOOD], isOut: true },
  { rule: "an empty bag", change: {}, bag: [], isOut: true },
])("feeding with $rule: out of use $isOut", ({ change, bag, isOut }) => {
  pets.setView(view([pet("Ak", change)], null, bag));
  expect(get(".pet-feed").disabled).toBe(isOut);
});

test.each([
  { typed: "  Yeni Ad ", sent: [["Ak", "Yeni Ad"]] },
  { typed: "   ", sent: [] },
  { typed: "Ak", sent: [] },
])("the name $typed sends $sent", ({ typed, sent }) => {
  pets.setView(view([pet("Ak")]));
  get(".pet-rename").click();
  const field = get<HTMLInputElement>(".pet-rename-input");
  field.value = typed;
  pets.setView(view([pet("Ak", { xp: 50 })]));
  expect(get(".pet-rename-input")).toBe(field);
  field.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter" }));
  expect(handlers.rename.mock.calls).toEqual(sent);
  expect(get(".pet-xp-text").textContent).toBe("50 / 100 tecrübe");
});

test("what arrives while the button of the name is pressed leaves the field alone", () => {
  vi.useFakeTimers();
  pets.setView(view([pet("Ak")]));
  const letGo = holdPress(get(".pet-window"));
  pets.setView(view([pet("Ak", { xp: 50 })]));
  letGo();
  get(".pet-rename").click();
  vi.advanceTimersByTime(100);
  get<HTMLInputElement>(".pet-rename-input").dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }));
  expect(get(".pet-xp-text").textContent).toBe("50 / 100 tecrübe");
  vi.useRealTimers();
});

test("what was declined can be asked again, also while a name was being written", async () => {
  pets.setView(view([pet("Ak")]));
  get(".pet-rename").click();
  get(".pet-release").click();
  await vi.waitFor(() => expect(get(".pet-release").disabled).toBe(false));
  expect(handlers.release).toHaveBeenCalledOnce();
  expect(get(".pet-rename-input")).toBeNull(); // while it is open, the window isn't redrawn
  get(".pet-rename").click();
  for (const on of [false, true]) pets.show(on);
  expect(get(".pet-rename-input")).toBeNull();
});

test("gear that is taken off while a name is being written leaves its place", () => {
  pets.setView(view([pet("Ak", { gear: { weapon: testItem("claw") } })]));
  get(".pet-rename").click();
  get(".pet-slot").dispatchEvent(new MouseEvent("dblclick"));
  pets.setView(view([pet("Ak")]));
  expect(get(".pet-slot").classList).not.toContain("filled");
});

test("of two pets with the same name, the question tells which one would go", () => {
  const { release } = petRequests({ map: MAP, host: document.body } as ItemContext);
  handlers.release.mockImplementation(release);
  const [small, big] = [pet("a", { name: "Civciv" }), pet("b", { name: "Civciv", level: 2 })];
  pets.setView(view([small, big], "b"));
  get('[data-uid="a"]').click();
  pets.setView(view([big], "b")); // the small one has just been released: the card turns to the other
  get(".pet-release").click();
  expect(get(".dialog-text").textContent).toBe("Civciv (Sv. 2) serbest bırakılsın mı?");
});
