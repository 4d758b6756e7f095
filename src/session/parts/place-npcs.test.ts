import { expect, test } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { npcPosts } from "./place-npcs";

const at = (x: number, z: number, more = {}) => ({ x, z, ...more });
const map = {
  zones: [{ kind: "town", x1: 10, z1: 10, x2: 30, z2: 30 }],
  npc: at(1, 1),
  teleporter: at(2, 2),
  merchant: at(3, 3),
  crafter: at(0, 8),
  storage: at(20, 5),
  scholar: at(5, 5),
  questNpc: at(-6, 0, { name: "Muhtar" }),
  stable: at(20, 40, { name: "Seyis" }),
} as unknown as MapInfo;
const roles = (info: MapInfo) => npcPosts(info).map(({ options }) => options.id ?? "npc");
const facing = (role: string) => npcPosts(map).find(({ options }) => options.id === role)?.facing;

test("only those whose place the map names", () => {
  expect(roles(map)).toEqual(["npc", "stable", "teleporter", "merchant", "crafter", "storage", "scholar", "quest"]);
  expect(roles({ ...map, dungeon: { id: "mahzen" } } as MapInfo)).toEqual(["stable", "quest"]);
});

test("they look at the people they serve", () => {
  expect(facing("storage")).toBeCloseTo(Math.PI / 2);
  expect(facing("stable")).toBeCloseTo(-Math.PI / 2);
  expect(facing("crafter")).toBeCloseTo(-Math.PI / 2);
  expect(facing("quest")).toBeCloseTo(0);
});
