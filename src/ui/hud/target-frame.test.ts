// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { MonsterState } from "#shared/protocol/room-state";
import { TargetFrame } from "./target-frame";

const item = (name: string, more = {}) => ({ name, slot: "weapon", ...more });
const map = {
  monsters: {
    wolf: { name: "Kurt", level: 5, kind: "normal", drops: ["fang"], dropRarity: {} },
    dragon: { name: "Ejder", level: 90, kind: "boss", drops: [], dropRarity: {} },
    rat: { name: "Sıçan", level: 1, kind: "normal" },
  },
  items: {
    fang: item("Diş", { slot: "material" }),
    crown: item("Taç", { rareTier: "mitik" }),
    ring: item("Yüzük", { rareTier: "nadir" }),
  },
  rareDrops: { boss: ["crown"], elite: ["ring"] },
} as unknown as MapInfo;

let frame: TargetFrame;
let monsters: Map<string, { state: MonsterState; avatar: { x: number; z: number } }>;
const add = (id: string, type: string, more = {}) => {
  const state = { type, hp: 50, maxHp: 200, dead: false, elite: false, enraged: false, ...more } as MonsterState;
  monsters.set(id, { state, avatar: { x: 5, z: 0 } });
  return monsters.get(id)!;
};
const el = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const drops = () => [...document.querySelectorAll(".tf-drop")].map((row) => row.textContent);

beforeEach(() => {
  document.body.replaceChildren();
  monsters = new Map();
  frame = new TargetFrame(document.body, { map, monsters, pos: () => ({ x: 0, z: 0 }), cast: vi.fn(() => null) });
});

test("a target is lost when it dies, goes, or is 60 m away", () => {
  const wolf = add("a", "wolf");
  frame.select("a");
  expect(el(".tf-hp > .text").textContent).toBe("50 / 200");
  wolf.avatar.x = 59.9;
  frame.update();
  expect(frame.targetId).toBe("a");
  wolf.avatar.x = 60;
  frame.update();
  expect([frame.targetId, el(".target-frame").hidden]).toEqual([null, true]);
  add("b", "wolf", { dead: true });
  frame.select("b");
  expect(frame.targetId).toBeNull();
});

test("what it may drop depends on what it is", () => {
  const wolf = add("a", "wolf");
  frame.select("a");
  expect([el(".tf-name").textContent, ...drops()]).toEqual(["Kurt", "Diş"]);
  wolf.state.elite = true;
  frame.update();
  expect([el(".tf-name").textContent, ...drops()]).toEqual(["Güçlü Kurt", "Yüzük (Nadir)", "Diş"]);
  add("b", "dragon");
  frame.select("b");
  expect(drops()).toEqual(["Taç (Mistik)"]);
  add("c", "rat");
  frame.select("c");
  expect(el(".tf-bang").hidden).toBe(true);
});

test("a tap on the badge opens the list of drops, the next tap closes it", () => {
  add("a", "wolf");
  frame.select("a");
  const isOpenAfter = (touched: Element) => {
    touched.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true, pointerType: "touch" }));
    return !el(".tf-drops").hidden;
  };
  expect([el(".tf-bang"), el(".tf-bang"), el(".tf-bang"), document.body].map(isOpenAfter)).toEqual([
    true,
    false,
    true,
    false,
  ]);
});
