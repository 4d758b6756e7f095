import { expect, test } from "vitest";
import { findClip } from "./clip-names";
import { modelPath } from "./model-catalogue";
import { resolvePropPath } from "./prop-paths";
import { runeGlow, runeStonePlacement } from "./rune-stones";

test.each([
  { key: "mwLvl10", low: false, path: "meshy-warrior/warrior_lvl10a.glb" },
  { key: "mwLvl10", low: true, path: "meshy-warrior/warrior_lvl10a_low.glb" },
  { key: "oGhostSkull", low: true, path: "ostravine-monsters/Ghost_Skull.glb" },
  { key: "oOrcA", low: false, path: "ostravine-monsters/Orc_A.glb" },
  { key: "mxVampire", low: true, path: "mixamo-monsters/vampire_low.glb" },
  { key: "npcGuard", low: true, path: "meshy-npc/npc_guard_low.glb" },
  { key: "cHound", low: true, path: "creatures/hound_low.glb" },
  { key: "pet_kedi", low: true, path: "pets/kedi.glb" },
  { key: "crystal", low: false, path: null },
  { key: "constructor", low: false, path: null },
])("file of $key, low detail $low", ({ key, low, path }) => {
  expect(modelPath(key, low)).toBe(path);
});

test.each([
  ["ph/table", "polyhaven/table.glb", "polyhaven/table_low.glb"],
  ["ph/table_low", "polyhaven/table_low.glb", "polyhaven/table_low.glb"],
  ["fp/chest_a", "fantasy-props/chest_a.glb", "fantasy-props/chest_a_low.glb"],
  ["env/lichen", "envpack/env_lichen.glb", "envpack/env_lichen_low.glb"],
  ["env/lichen_low", "envpack/env_lichen_low.glb", "envpack/env_lichen_low.glb"],
  ["ph/env_dead_a_bb", "envpack/env_dead_a_bb.glb", "envpack/env_dead_a_bb.glb"],
  ["hl/Hut", "highlands/Hut.glb", "highlands/Hut.glb"],
  [
    "hx/tree",
    "torvex-medieval-hexagon/decoration/nature/tree.gltf",
    "torvex-medieval-hexagon/decoration/nature/tree.gltf",
  ],
  ["coffin_a", "torvex-halloween-bits/coffin_a.gltf", "torvex-halloween-bits/coffin_a.gltf"],
  ["Rock_A", "ostravine-environment/Rock_A.glb", "ostravine-environment/Rock_A.glb"],
  ["tent", "torvex-medieval/tent.gltf", "torvex-medieval/tent.gltf"],
  ["zz/tent", "torvex-medieval/zz/tent.gltf", "torvex-medieval/zz/tent.gltf"],
])("file of the prop %s", (key, full, low) => {
  expect(resolvePropPath(key, false)).toBe(full);
  expect(resolvePropPath(key, true)).toBe(low);
});

test.each([
  { names: ["Unarmed_Idle", "Rig|Idle", "Idle"], found: "Idle" },
  { names: ["Unarmed_Idle", "Rig|Idle"], found: "Rig|Idle" },
  { names: ["Unarmed_Idle", "MyIdle"], found: "Unarmed_Idle" },
  { names: ["Running_A"], found: null },
])("idle clip among $names", ({ names, found }) => {
  expect(findClip(["Idle", "Unarmed_Idle", "Run"], names)).toBe(found);
});

test("a rune stone is the same for everybody and looks toward its point", () => {
  const face = { x: 0, z: -40 };
  // The products in the hash are larger than floating-point numbers can represent exactly.
  for (const [x, z] of [
    [1.24, 0],
    [-311.25, 487.6],
    [499.9, -499.9],
  ] as const) {
    const product = (value: number, factor: bigint): number =>
      Number(BigInt.asIntN(32, BigInt(Math.round(2 * value)) * factor));
    let hash = product(x, 73856093n) ^ product(z, 19349663n);
    hash ^= hash >>> 13;
    hash = Number(BigInt.asIntN(32, BigInt(hash) * 1540483477n));
    const stone = runeStonePlacement(x, z, face);
    expect(stone.variant).toBe(1 + (((hash ^ (hash >>> 15)) >>> 0) % 3));
    const off = stone.yaw - Math.atan2(face.x - x, face.z - z);
    expect(Math.abs(Math.atan2(Math.sin(off), Math.cos(off)))).toBeLessThanOrEqual(Math.PI / 6 + 1e-9);
  }
  expect(runeStonePlacement(1.2, 0, { x: 1, z: 0 })).toEqual(runeStonePlacement(1.24, 0, { x: 1, z: 0 }));
});

test("a dead stone is dark, a struck one flares", () => {
  expect(runeGlow(500, 1, 1, true)).toBe(0);
  expect(runeGlow(0, 0, 7, false)).toBeCloseTo(7.1);
});
