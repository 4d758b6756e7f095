/** A map with everything that shapes a layout, for tests and measurements. */

import type { LayoutInput } from "#shared/layout/map-layout";
import type { BiomeId } from "#shared/protocol/words";

export function sampleMap(biome: BiomeId, size: number): LayoutInput {
  const terrain = { hill: 2, edge: 10, seed: 1, rough: 0.5 };
  const far = size / 2 - 40;
  return {
    size,
    props: biome,
    terrain,
    theme: { props: biome, terrain, sky: "#88aacc", fog: "#88aacc", fogDensity: 0.01, ground: "#557744" },
    zones: [
      { kind: "town", x1: -28, z1: -28, x2: 28, z2: 28 },
      { kind: "arena", x1: far - 12, z1: -12, x2: far + 12, z2: 12 },
      { kind: "boss", x1: far - 14, z1: -far - 14, x2: far + 14, z2: -far + 14 },
    ],
    spawns: [
      { monsterId: "wolf", x: -far, z: far, radius: 12 },
      { monsterId: "wolf", x: -far, z: -far, radius: 9 },
      { monsterId: "stone", x: far, z: far, radius: 5 },
    ],
    gates: [{ id: "north", x: 0, z: size / 2 - 6, yaw: 0, targetName: "Vadi", minLevel: 10 }],
    points: [{ x: -far, z: 10 }],
    npc: { x: -4, z: 4 },
    teleporter: { x: 0, z: 8 },
    merchant: { x: -8, z: 0 },
    crafter: { x: -4, z: -10 },
    stable: { x: 18, z: -8, name: "Seyis" },
    npcs: [
      { x: 0, z: 8 },
      { x: -8, z: 0 },
      { x: -4, z: -10 },
      { x: 18, z: -8 },
    ],
  } as unknown as LayoutInput; // layouts don't read the catalogues
}
