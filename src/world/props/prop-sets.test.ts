import { expect, test } from "vitest";
import { BIOME_THEMES, themeModelKeys } from "#shared/layout/biome-themes";
import { layoutMap } from "#shared/layout/map-layout";
import type { BiomeId } from "#shared/protocol/words";
import { sampleMap } from "#testing/sample-map";
import { BuildingKit } from "./kits/building-kit";
import { MeshKit } from "./kits/mesh-kit";
import type { PropMakeContext } from "./prop-entries";
import { hasLowVariant, realPropModelKeys, realPropSet } from "./prop-sets";
import { ThemedProps } from "./themed-props";

const biomes = Object.keys(BIOME_THEMES) as BiomeId[];

test.each(biomes)("%s: every model that stands in the land has been loaded", (biome) => {
  const map = sampleMap(biome, 260);
  const set = realPropSet(biome)!;
  const loaded = new Set(realPropModelKeys(themeModelKeys(BIOME_THEMES[biome]), set, true));
  const placed = new Set<string>();
  const models = {
    lowDetail: false,
    hasProp: (key: string) => placed.add(key).has(key),
    prop: () => null,
    propBounds: () => ({ halfX: 0.5, halfZ: 0.5, height: 1 }),
    character: () => null,
  };
  const zone = (kind: string) => map.zones.find((each) => each.kind === kind) ?? null;
  const build = { pbr: true, models, tier: { wind: true }, town: zone("town"), arena: zone("arena") };
  const placer = { place: (key: string) => placed.add(key) };
  const themed = new ThemedProps(build, new BuildingKit(), new MeshKit(), placer);
  for (const p of layoutMap(map).props) {
    const entry = set.get(p.model);
    if (entry) themed.placeThemedProp(p, entry);
    else placed.add(p.model);
  }
  expect(placed.size).toBeGreaterThan(20);
  expect([...placed].filter((key) => !loaded.has(key))).toEqual([]);
});

test("trees at the border stand in threes, elsewhere alone", () => {
  const pine = realPropSet("buz")!.get("PineSnow")!;
  const planted = (kind: "border" | "tree"): string[] => {
    const keys: string[] = [];
    const p = { model: "PineSnow", x: 3, z: 9, height: 8, yaw: 1, kind };
    const at = (dx: number, dz: number) => [p.x + dx, p.z + dz] as const;
    pine.make!({ p, at, place: (key: string) => keys.push(key) } as unknown as PropMakeContext);
    return keys;
  };
  expect(planted("border")).toHaveLength(3);
  expect(planted("border").every((key) => key.endsWith("_low"))).toBe(true);
  expect(planted("tree")).toEqual([expect.not.stringMatching(/_low$/)]);
});

test("rocks have no coarse file, great rocks of the wild do", () => {
  expect(["ph/mossrock_2", "ph/stump_b", "ph/tree_oak_low", "hl/Hut"].filter(hasLowVariant)).toEqual([]);
  expect(hasLowVariant("ph/env_rock_tall")).toBe(true);
});
