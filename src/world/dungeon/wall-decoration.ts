/** Along the walls: the dead in their niches, snow and icicles, or lava. */
import { type DungeonGeometry, PASSAGE } from "#shared/layout/dungeon-layout";
import type { Rect } from "#shared/protocol/words";
import type { KitPose } from "#world/props/kits/kit-pose";
import type { Outline, Profile } from "#world/props/kits/mesh-kit";
import type { DungeonDressing } from "./dungeon-dressing";
import { bone, skull } from "./dungeon-shapes";
import { pillarPlaces } from "./dungeon-shell";

const LAVA_LIFT = 0.018;

export function decorateWalls(dressing: DungeonDressing, geometry: DungeonGeometry): void {
  if (dressing.theme === "vadi") {
    for (const room of geometry.rooms) for (const side of [-1, 1] as const) cutNiches(dressing, geometry, room, side);
  } else if (dressing.theme === "buz") {
    for (const room of geometry.rooms) freeze(dressing, room);
    for (const corridor of geometry.corridors) hangIceSheets(dressing, corridor);
  } else {
    for (const room of geometry.rooms) pourLava(dressing, room);
  }
}

function cutNiches(
  dressing: DungeonDressing,
  { torches }: DungeonGeometry,
  { x1, z1, x2, z2 }: Rect,
  side: -1 | 1,
): void {
  const { kit, look, random } = dressing;
  const x = side < 0 ? x1 : x2;
  for (let z = z1 + 1.6; z < z2 - 1.4; z += 1.55) {
    const fromPillar = Math.abs(z - z1 - 8 * Math.round((z - z1) / 8));
    if (fromPillar < 1.1) continue;
    if (torches.some((torch) => Math.abs(torch.x - x) < 1.2 && Math.abs(torch.z - z) < 1.3)) continue;
    for (const foot of [0.75, 1.65]) {
      if (random() < 0.12) continue;
      // local x runs along the wall, local z into the room
      const pose: KitPose = { x, z, yaw: (-side * Math.PI) / 2 };
      const top = foot + 0.55;
      kit.box("voidShade", pose, 0, 0.012, 1.1, 0.012, foot, top);
      kit.box(look.trim, pose, 0, 0.05, 1.36, 0.1, foot - 0.12, foot, { bottom: true });
      kit.box(look.trim, pose, 0, 0.035, 1.36, 0.07, top, top + 0.1, { bottom: true });
      if (random() >= 0.55) continue;
      const inside = x - side * 0.08;
      bone(dressing, { x: inside, y: foot + 0.02, z: z - 0.15, yaw: Math.PI + (random() - 0.5) * 0.4 }, 0.36);
      if (random() < 0.6) skull(dressing, { x: inside, y: foot, z: z + 0.25, yaw: pose.yaw }, 0.17);
    }
  }
}

function freeze(dressing: DungeonDressing, { x1, z1, x2, z2 }: Rect): void {
  const { kit, random } = dressing;
  driftSnow(dressing, [x1, z1 + 0.5], [x1, z2 - 0.5], [1, 0]);
  driftSnow(dressing, [x2, z1 + 0.5], [x2, z2 - 0.5], [-1, 0]);
  driftSnow(dressing, [x1 + 0.5, z2], [-PASSAGE - 0.4, z2], [0, -1]);
  driftSnow(dressing, [PASSAGE + 0.4, z2], [x2 - 0.5, z2], [0, -1]);
  for (const side of [-1, 1]) {
    for (let z = z1 + 0.6; z < z2 - 0.4; z += 0.45 + 0.5 * random()) {
      const length = 0.3 + 0.9 * random();
      const out = 0.05 + 0.12 * random();
      const top = 2.5 + 1.1 * random();
      const yaw = dressing.turn();
      const icicle: Profile = [
        [0, 0],
        [0.06 + 0.05 * random(), length],
      ];
      const x = side < 0 ? x1 + out : x2 - out;
      kit.lathe("ice", { x, y: top - length, z, yaw }, icicle, 5, { flat: true });
    }
  }
}

type Place = readonly [x: number, z: number];

function driftSnow({ kit, random }: DungeonDressing, a: Place, b: Place, inward: Place): void {
  const length = Math.hypot(b[0] - a[0], b[1] - a[1]);
  for (let along = 0.4 + 0.5 * random(); along < length - 0.3; along += 0.9 + 0.9 * random()) {
    const size = 0.7 + 0.7 * random();
    const x = a[0] + ((b[0] - a[0]) * along) / length + inward[0] * (0.15 + 0.2 * random());
    const z = a[1] + ((b[1] - a[1]) * along) / length + inward[1] * (0.15 + 0.2 * random());
    const heap: Profile = [
      [size, 0],
      [0.78 * size, 0.2 * size],
      [0.4 * size, 0.36 * size],
      [0, 0.42 * size],
    ];
    kit.lathe("snow", { x, y: -0.02, z, yaw: 6.28 * random() }, heap, 9);
  }
}

/** They lean against the walls of a passage. */
function hangIceSheets({ kit, random }: DungeonDressing, { z1, z2 }: Rect): void {
  for (const side of [-1, 1]) {
    for (let z = z1 + 0.3; z < z2 - 0.3; z += 1.8) {
      const sheet: Outline = [
        [-0.85, 0],
        [0.85, 0],
        [0.7, 0.9 + 0.4 * random()],
        [-0.7, 0.8 + 0.4 * random()],
      ];
      const pose: KitPose = { x: side * (PASSAGE - 0.16), z: z + 0.8, yaw: Math.PI / 2, pitch: side * 0.08 };
      kit.extrude("ice", pose, sheet, 0.08);
    }
  }
}

function pourLava(dressing: DungeonDressing, room: Rect): void {
  const { x1, z1, x2, z2 } = room;
  const { random, look } = dressing;
  const [wide, gap] = [0.75, 0.65];
  for (const side of [-1, 1]) {
    const wall = side < 0 ? x1 : x2;
    const rim = wall - side * wide;
    let from = z1 + 0.7;
    for (const stop of [...pillarPlaces(room), z2 - 0.7]) {
      const to = stop - gap;
      if (to - from > 0.3) {
        dressing.floor("lava", Math.min(wall, rim), from, Math.max(wall, rim), to, LAVA_LIFT);
        const curb = rim - side * 0.18;
        dressing.slab(look.trim, Math.min(rim, curb), from, Math.max(rim, curb), to, 0, 0.09);
        dressing.glow(rim - side * 0.5, (from + to) / 2, 2.6, 0.75, to - from + 2);
      }
      from = stop + gap;
    }
  }
  for (let i = 0; i < 5; i++) {
    const side = random() < 0.5 ? -1 : 1;
    let [x, z] = [side < 0 ? x1 + 0.7 : x2 - 0.7, z1 + 2 + random() * (z2 - z1 - 4)];
    let heading = side < 0 ? 0 : Math.PI;
    for (let k = 0; k < 4; k++) {
      heading += (random() - 0.5) * 1.1;
      const length = 0.6 + 0.7 * random();
      const [dx, dz] = [Math.cos(heading), Math.sin(heading)];
      const half = 0.07 * (1 - 0.2 * k);
      const end = 0.6 * half;
      const [nx, nz] = [x + dx * length, z + dz * length];
      dressing.flat(
        "lava",
        [
          [x + dz * half, z - dx * half],
          [x - dz * half, z + dx * half],
          [nx - dz * end, nz + dx * end],
          [nx + dz * end, nz - dx * end],
        ],
        LAVA_LIFT - 0.001,
      );
      [x, z] = [nx, nz];
    }
  }
}
