/** Floors, walls, pillars and the arches between the rooms. */
import { type DungeonGeometry, PASSAGE } from "#shared/layout/dungeon-layout";
import type { Rect } from "#shared/protocol/words";
import type { Profile } from "#world/props/kits/mesh-kit";
import type { DungeonDressing } from "./dungeon-dressing";
import { DUNGEON_LOW_WALL_HEIGHT, DUNGEON_WALL_HEIGHT } from "./dungeon-themes";

const BOULDERS = {
  buz: ["ph/mossrock_b1", "ph/mossrock_b2", "ph/mossrock_b3", "ph/mossrock_b4"],
  ates: ["ph/moonrock_01", "ph/moonrock_03", "ph/moonrock_05"],
} as const;

/** `nx`, `nz` look into the room. */
interface Wall extends Rect {
  nx: -1 | 0 | 1;
  nz: -1 | 0 | 1;
  height: number;
}

export function buildShell(dressing: DungeonDressing, geometry: DungeonGeometry): void {
  layFloors(dressing, geometry);
  const build = dressing.look.cave ? buildCaveWall : buildDressedWall;
  const lastEnd = geometry.rooms.at(-1)!.z2;
  for (const wall of planWalls(geometry)) build(dressing, wall, lastEnd);
  for (const room of geometry.rooms) raisePillars(dressing, room);
  for (const { z1 } of geometry.corridors) buildArch(dressing, z1 + 0.5);
}

/** Where the pillars stand along the side walls; the niches and the channels lie between them. */
export function pillarPlaces({ z1, z2 }: Rect): number[] {
  const places: number[] = [];
  for (let z = z1 + 8; z < z2 - 1; z += 8) places.push(z);
  return places;
}

function layFloors(dressing: DungeonDressing, { rooms, corridors }: DungeonGeometry): void {
  for (const { x1, z1, x2, z2 } of [...rooms, ...corridors]) {
    dressing.floor(dressing.look.floor, x1, z1, x2, z2, 0.01);
  }
  if (dressing.theme !== "vadi") return;
  const [border, y, wide] = ["cryptBorder", 0.016, 0.9] as const;
  for (const { x1, z1, x2, z2 } of rooms) {
    dressing.floor(border, x1, z1, x2, z1 + wide, y);
    dressing.floor(border, x1, z2 - wide, x2, z2, y);
    dressing.floor(border, x1, z1 + wide, x1 + wide, z2 - wide, y);
    dressing.floor(border, x2 - wide, z1 + wide, x2, z2 - wide, y);
  }
  for (const { z1, z2 } of corridors) dressing.floor(border, -1.1, z1, 1.1, z2, y);
}

function planWalls({ rooms, corridors }: DungeonGeometry): Wall[] {
  const across = (x1: number, x2: number, open: boolean): [number, number][] =>
    open
      ? [
          [x1 - 1, -PASSAGE],
          [PASSAGE, x2 + 1],
        ]
      : [[x1 - 1, x2 + 1]];
  return [
    ...rooms.flatMap(({ x1, z1, x2, z2 }, i): Wall[] => [
      ...across(x1, x2, i > 0).map(
        ([a, b]): Wall => ({ x1: a, z1: z1 - 1, x2: b, z2: z1, nx: 0, nz: 1, height: DUNGEON_LOW_WALL_HEIGHT }),
      ),
      ...across(x1, x2, i < rooms.length - 1).map(
        ([a, b]): Wall => ({ x1: a, z1: z2, x2: b, z2: z2 + 1, nx: 0, nz: -1, height: DUNGEON_WALL_HEIGHT }),
      ),
      { x1: x1 - 1, z1, x2: x1, z2, nx: 1, nz: 0, height: DUNGEON_WALL_HEIGHT },
      { x1: x2, z1, x2: x2 + 1, z2, nx: -1, nz: 0, height: DUNGEON_WALL_HEIGHT },
    ]),
    ...corridors.flatMap(({ x1, z1, x2, z2 }): Wall[] => [
      { x1: x1 - 1, z1, x2: x1, z2, nx: 1, nz: 0, height: DUNGEON_LOW_WALL_HEIGHT },
      { x1: x2, z1, x2: x2 + 1, z2, nx: -1, nz: 0, height: DUNGEON_LOW_WALL_HEIGHT },
    ]),
  ];
}

function buildDressedWall(dressing: DungeonDressing, wall: Wall): void {
  const { x1, z1, x2, z2, nx, nz, height } = wall;
  const { wall: stone, trim } = dressing.look;
  /**
   * A ledge that stands out of the wall. Its faces never share a plane with the wall's, which would cause z-fighting.
   */
  const ledge = (y0: number, y1: number, out: number): void =>
    dressing.slab(
      trim,
      nx > 0 ? x2 : nx < 0 ? x1 - out : x1,
      nz > 0 ? z2 : nz < 0 ? z1 - out : z1,
      nx > 0 ? x2 + out : nx < 0 ? x1 : x2,
      nz > 0 ? z2 + out : nz < 0 ? z1 : z2,
      y0,
      y1,
      { bottom: y0 > 0 },
    );
  ledge(0, 0.42, 0.09);
  if (height <= 2) {
    dressing.slab(stone, x1, z1, x2, z2, 0, height);
    return;
  }
  const cornice = height - 0.26;
  const open = { x: -nx, z: -nz }; // a camera behind the wall looks through it, at the player
  dressing.slab(stone, x1, z1, x2, z2, 0, cornice, { top: false, open });
  dressing.slab(trim, x1, z1, x2, z2, cornice, height, { open });
  if (nz < 0) {
    dressing.outerSide(stone, x1, x2, z2, 0, cornice);
    dressing.outerSide(trim, x1, x2, z2, cornice, height);
  }
  ledge(cornice, height, 0.12);
  ledge(2.45, 2.6, 0.05);
}

/** Blocks of uneven height, with boulders at their foot. `lastEnd`: where the great door stands. */
function buildCaveWall(dressing: DungeonDressing, wall: Wall, lastEnd: number): void {
  const { x1, z1, x2, z2, nx, nz, height } = wall;
  const { random, look } = dressing;
  const full = height > 2;
  const alongX = x2 - x1 > z2 - z1;
  const length = alongX ? x2 - x1 : z2 - z1;
  const start = alongX ? x1 : z1;
  const count = Math.max(1, Math.round(length / 2));
  for (let i = 0; i < count; i++) {
    const top = full ? height + (random() - 0.35) * 1.1 : height + (random() - 0.5) * 0.35;
    const bulge = (random() - 0.3) * 0.22;
    const from = start + (length * i) / count - 0.06;
    const to = start + (length * (i + 1)) / count + 0.06;
    const back = 0.01 * (i % 2); // neighbours overlap: in one plane they would cause z-fighting
    const block: Rect = {
      x1: alongX ? from : nx < 0 ? x1 - bulge : x1 + back,
      z1: alongX ? (nz < 0 ? z1 - bulge : z1 + back) : from,
      x2: alongX ? to : nx > 0 ? x2 + bulge : x2 - back,
      z2: alongX ? (nz > 0 ? z2 + bulge : z2 - back) : to,
    };
    dressing.slab(look.wall, block.x1, block.z1, block.x2, block.z2, 0, top, full ? { open: { x: -nx, z: -nz } } : {});
    if (full && nz < 0) dressing.outerSide(look.wall, block.x1, block.x2, block.z2, 0, top);
    if (random() >= 0.45) continue;
    const shrink = (0.25 + 0.2 * random()) / 2;
    const [dx, dz] = [(block.x2 - block.x1) * shrink, (block.z2 - block.z1) * shrink];
    const rise = 0.3 + 0.5 * random();
    dressing.slab(look.wall, block.x1 + dx, block.z1 + dz, block.x2 - dx, block.z2 - dz, top, top + rise);
  }

  const boulders = BOULDERS[dressing.theme === "buz" ? "buz" : "ates"];
  for (let along = 1.2 + random(); along < length - 0.8; along += 2.6 + 2 * random()) {
    const key = dressing.pick(boulders);
    const tall = full ? 1 + 1.1 * random() : 0.6 + 0.5 * random();
    const yaw = dressing.turn();
    const x = alongX ? x1 + along : nx > 0 ? x2 - 0.25 : x1 + 0.25;
    const z = alongX ? (nz > 0 ? z2 - 0.25 : z1 + 0.25) : z1 + along;
    if (Math.abs(x) < 2.6 && Math.abs(z - lastEnd) < 1.5) continue;
    if (dressing.isTaken(x, z, tall + 0.5)) continue; // the widest boulders reach as far to each side as up
    dressing.model(key, x, z, tall, yaw, -0.15);
  }
}

function raisePillars(dressing: DungeonDressing, room: Rect): void {
  const { x1, z1, x2, z2 } = room;
  for (const x of [x1, x2]) raisePillar(dressing, x, z2, 1.1, 4.5);
  for (const x of [x1, x2]) raisePillar(dressing, x, z1, 1.1, 1.5);
  for (const z of pillarPlaces(room)) {
    raisePillar(dressing, x1 + 0.1, z, 0.85, 4.3);
    raisePillar(dressing, x2 - 0.1, z, 0.85, 4.3);
  }
}

function raisePillar(dressing: DungeonDressing, x: number, z: number, size: number, height: number): void {
  const { kit, theme, look } = dressing;
  if (theme === "vadi") {
    const pose = { x, z, yaw: 0 };
    kit.box(look.trim, pose, 0, 0, size + 0.24, size + 0.24, 0, 0.5);
    kit.box(look.wall, pose, 0, 0, size, size, 0.5, height - 0.35, { top: false });
    kit.box(look.trim, pose, 0, 0, size + 0.2, size + 0.2, height - 0.35, height, { bottom: true });
    return;
  }
  const pose = { x, z, yaw: dressing.turn() };
  const ice: Profile = [
    [0.75 * size, 0],
    [0.62 * size, 0.4 * height],
    [0.5 * size, 0.8 * height],
    [0.56 * size, height + 0.2],
    [0, height + 0.5],
  ];
  const basalt: Profile = [
    [0.62 * size, 0],
    [0.6 * size, 0.9 * height],
    [0.5 * size, 0.92 * height],
    [0.5 * size, height + 0.3],
  ];
  if (theme === "buz") kit.lathe(look.wall, pose, ice, 7, { flat: true });
  else kit.lathe(look.trim, pose, basalt, 6, { flat: true });
}

/** Nine stones on a circle, over two piers. */
function buildArch(dressing: DungeonDressing, z: number): void {
  const { kit, look, random } = dressing;
  const { cave, trim } = look;
  for (const side of [-1, 1]) {
    if (cave) {
      const pier: Profile = [
        [0.75, 0],
        [0.6, 1.8],
        [0.55, 3.4],
        [0.3, 3.9],
      ];
      kit.lathe(trim, { x: side * 3.7, z, yaw: dressing.turn() }, pier, 7, { flat: true });
    } else {
      kit.box(trim, { x: side * 3.75, z, yaw: 0 }, 0, 0, 0.8, 1.3, 0, 3);
    }
  }
  const [radius, half, stones] = [4.2, 3.35, 9];
  const middle = 3 - Math.sqrt(radius ** 2 - half ** 2);
  const first = Math.acos(half / radius);
  const share = (Math.PI - 2 * first) / stones;
  const thick = cave ? 0.75 : 0.55;
  for (let k = 0; k < stones; k++) {
    const angle = first + (k + 0.5) * share;
    const out = radius + thick / 2 + (cave ? (random() - 0.5) * 0.3 : 0);
    const keystone = !cave && k === 4;
    const pose = {
      x: Math.cos(angle) * out,
      y: middle + Math.sin(angle) * out,
      z,
      yaw: 0,
      roll: angle - Math.PI / 2,
    };
    const length = share * radius * (cave ? 1.08 : 0.95);
    const top = thick / 2 + (keystone ? 0.18 : 0);
    kit.box(trim, pose, 0, 0, length, keystone ? 1.45 : 1.25, -thick / 2, top, { bottom: true });
  }
}
