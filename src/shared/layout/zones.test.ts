import { expect, test } from "vitest";
import type { MapZone } from "#shared/protocol/catalogue/map-info";
import { zoneAt } from "./zones";

const zones: MapZone[] = [
  { kind: "field", x1: -50, z1: -50, x2: 50, z2: 50 },
  { kind: "boss", x1: 20, z1: 40, x2: 10, z2: 30 }, // corners in any order
  { kind: "town", x1: -10, z1: -10, x2: 10, z2: 10 },
];

test.each([
  { rule: "the town wins over the field around it", x: 0, z: 0, zone: "town" },
  { rule: "an edge belongs to its zone", x: 10, z: 10, zone: "town" },
  { rule: "corners may stand in any order", x: 15, z: 35, zone: "boss" },
  { rule: "outside of all there is none", x: 51, z: 0, zone: null },
])("$rule", ({ x, z, zone }) => {
  expect(zoneAt(zones, x, z)).toBe(zone);
});
