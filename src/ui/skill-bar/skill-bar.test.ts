// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { CooldownTracker } from "#control/combat/cooldown-tracker";
import type { SlotSkill } from "#control/combat/skill-slots";
import { keyBindings } from "#control/input/key-bindings";
import { installTouchItems } from "#ui/items/touch/touch-items";
import { QuickSlotStore } from "./quick-slot-store";
import { SkillBar } from "./skill-bar";
import { cooldownPercent } from "./slot-face";

const slash = {
  id: "slash",
  name: "Kesik",
  cls: "warrior",
  kind: "damage",
  keySlot: 1,
  minLevel: 5,
  maxLevel: 10,
  mpCost: 10,
  cooldownMs: 1500,
  baseMultiplier: 1,
  multiplierPerLevel: 0,
  effects: [],
} as SlotSkill;

let bar: SkillBar;
let cooldowns: CooldownTracker;
const onSkill = vi.fn();
const slots = () => [...document.querySelectorAll<HTMLElement>(".skill")];
const press = (el: HTMLElement, button = 0) => el.dispatchEvent(new MouseEvent("mousedown", { button, bubbles: true }));

beforeEach(() => {
  onSkill.mockClear();
  document.body.replaceChildren();
  cooldowns = new CooldownTracker();
  bar = new SkillBar(document.body, [slash, null, null, null], cooldowns, onSkill);
});

test("an empty slot does nothing", () => {
  press(slots()[1]!);
  expect(onSkill).not.toHaveBeenCalled();
  press(slots()[0]!);
  expect(onSkill).toHaveBeenCalledWith(0);
  expect(slots()[0]!.title).toBe("Kesik — 10 MP, 1.5 sn bekleme");
});

test("a skill says why it cannot be used, and an idle bar touches nothing", async () => {
  bar.setSelf({ skills: { slash: 1 }, level: 5 } as never);
  bar.update(0, 5, false);
  expect(slots()[0]!.dataset.blocked).toBe("mana");
  const changes = vi.fn();
  const watch = new MutationObserver(changes);
  watch.observe(bar.root, { subtree: true, childList: true, attributes: true, characterData: true });
  bar.update(16, 5, false);
  bar.setCast(null, 0);
  expect(watch.takeRecords()).toEqual([]);
  cooldowns.start("slash", 0, 1500);
  bar.update(500, 50, false);
  expect([slots()[0]!.dataset.blocked, slots()[0]!.querySelector(".skill-secs")?.textContent]).toEqual(["", "1"]);
});

test("a cast outside the bar marks no slot", () => {
  bar.setCast(0, 0.5);
  expect(slots()[0]!.classList.contains("casting")).toBe(true);
  bar.setCast(-1, 0.25);
  expect(document.querySelectorAll(".skill.casting")).toHaveLength(0);
  expect(document.querySelector<HTMLElement>(".skill-castbar-fill")?.style.width).toBe("25%");
});

test("a bound item that has run out stays on its slot", () => {
  bar.setExtra(1, { itemId: "scroll", count: 0, glyph: "📜", name: "Parşömen", cooldown: null });
  const slot = document.querySelector<HTMLElement>('[data-extra="1"]')!;
  expect([slot.className, slot.querySelector(".quick-count")?.textContent]).toEqual([
    "skill quick quick-x empty bound",
    "0",
  ]);
  expect(slot.title).toBe("6: Parşömen (0). Sağ tık: yuvayı boşalt.");
});

test("every press on a quick slot uses something, however quickly they come", () => {
  bar.onExtraUse = vi.fn();
  bar.onQuickUse = vi.fn();
  for (const slot of ["[data-extra='2']", "[data-kind=hp]"]) {
    for (const type of ["mousedown", "click", "mousedown", "click"]) {
      document.querySelector(slot)!.dispatchEvent(new MouseEvent(type));
    }
  }
  expect(bar.onExtraUse).toHaveBeenCalledTimes(2);
  expect(bar.onQuickUse).toHaveBeenCalledTimes(2);
});

test("whoever tries to drag a scroll out of its slot uses none", () => {
  bar.onExtraUse = vi.fn();
  document.querySelector("[data-extra='2']")!.dispatchEvent(new MouseEvent("mousedown"));
  document.body.dispatchEvent(new MouseEvent("mouseup"));
  expect(bar.onExtraUse).not.toHaveBeenCalled();
});

test("a new key shows at once", () => {
  keyBindings().set("skill1", 0, "KeyX");
  keyBindings().set("potionHp", 0, "KeyV");
  expect(slots()[0]!.querySelector(".skill-key")?.textContent).toBe("X");
  expect(document.querySelector(".autopot-note")?.textContent).toMatch(/^V \/ F yuvasındaki/);
  expect(document.querySelector<HTMLElement>(".quick-auto")?.title).toContain("V / F yuvasındaki");
  keyBindings().reset();
});

test("automatic potions offer what the server allows", () => {
  const changed = vi.fn();
  bar.onAutoPotion = changed;
  bar.setAutoPotion({ hpPct: 30, mpPct: 0 }, 50);
  const select = document.querySelector<HTMLSelectElement>(".autopot-hp select")!;
  expect([...select.options].map(({ text }) => text)).toEqual([
    "Kapalı",
    "%10",
    "%15",
    "%20",
    "%25",
    "%30",
    "%35",
    "%40",
    "%45",
    "%50",
  ]);
  expect(document.querySelector<HTMLElement>(".quick-auto")?.title).toBe(
    "Otomatik iksir açık (Can %30). Ayar için tıkla.",
  );
  select.value = "45";
  select.dispatchEvent(new Event("change"));
  expect(changed).toHaveBeenCalledExactlyOnceWith({ hpPct: 45, mpPct: 0 });
});

test("cooldown figures", () => {
  bar.quickCooldowns = new CooldownTracker();
  const secondsAt = (now: number) => {
    bar.update(now, 50, false);
    return [slots()[0]!, slots()[4]!].map((slot) => slot.querySelector(".skill-secs")?.textContent);
  };
  cooldowns.start("slash", 0, 12_340);
  bar.quickCooldowns.start("potion:hp", 0, 12_340);
  expect([0, 11_339, 11_340, 11_341, 12_340].map(secondsAt)).toEqual([
    ["13", "12.3"],
    ["2", "1.0"],
    ["1", "1.0"],
    ["1.0", "1.0"],
    ["", ""],
  ]);
  expect([cooldownPercent(0.01, 5), cooldownPercent(0.01, 1), cooldownPercent(0.2, 5), cooldownPercent(0, 5)]).toEqual([
    5, 1, 20, 0,
  ]);
});

test("quick slots are kept for each character, and broken entries are left out", () => {
  localStorage.setItem("mmo.quick.Ayşe", '{"hp":5,"x2":"scroll","x9":"?"}');
  const store = new QuickSlotStore("Ayşe");
  expect([store.get("hp"), store.getSlot(2), new QuickSlotStore("Ali").getSlot(2)]).toEqual([null, "scroll", null]);
  store.setSlot(4, "scroll");
  store.set("mp", "blue");
  expect(JSON.parse(localStorage.getItem("mmo.quick.Ayşe")!)).toEqual({ mp: "blue", x2: "scroll" });
  store.set("mp", null);
  store.setSlot(2, null);
  expect(localStorage.getItem("mmo.quick.Ayşe")).toBeNull();
});

test("a thumb that rests on a potion lifts it for a menu only if there is a choice to take back", () => {
  vi.useFakeTimers();
  const remove = installTouchItems(document, () => true);
  const rest = (bound: boolean) => {
    bar.setQuick("hp", { itemId: "hp_s", count: 3, glyph: "", name: "İksir", bound });
    const slot = document.querySelector(".quick-hp")!;
    const finger = (type: string) =>
      slot.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, pointerType: "touch" }));
    finger("pointerdown");
    vi.advanceTimersByTime(500);
    finger("pointerup");
    return { entries: document.querySelectorAll(".touch-menu button").length, lifted: slot.matches(".touch-lifted") };
  };
  expect(rest(false)).toEqual({ entries: 0, lifted: false });
  expect(rest(true)).toEqual({ entries: 1, lifted: true });
  remove();
  vi.useRealTimers();
});
