/** Torches, the things that stand about, and what waits at the end of the last room. */
import type { DungeonGeometry, DungeonProp } from "#shared/layout/dungeon-layout";
import type { GuardPost } from "#shared/layout/map-layout";
import type { Rect } from "#shared/protocol/words";
import type { KitPoint, KitPose } from "#world/props/kits/kit-pose";
import type { Outline, Profile } from "#world/props/kits/mesh-kit";
import { iceCrystalCluster } from "#world/props/kits/stone-pieces";
import type { DungeonDressing } from "./dungeon-dressing";
import { bonePile, brazier, candleCluster, emberPit, ribCage, sarcophagus, skull, snowMound } from "./dungeon-shapes";
import { CANDLE_PROPS, type DungeonTheme, GREAT_DOOR_SIZE, TORCH_REACH } from "./dungeon-themes";

const CANDLE_GROUPS = ["candle_group_a", "candle_group_b", "candle_group_c"] as const;
const MOON_ROCKS = ["ph/moonrock_01", "ph/moonrock_03", "ph/moonrock_05"];
/** Shares of the models' own heights. */
const CHEST_HEIGHT_FACTOR = 0.7;
const GREAT_DOOR_FACTOR = 0.85;
/** Metres. */
const ENTRY_STATUE_HEIGHT = 1.35;
/** Metres that props keep from the middle of a brazier or chest. */
const PROP_GAP = 1.5;
const SIDES = [-1, 1] as const;

export function furnishRooms(dressing: DungeonDressing, { torches, props, rooms }: DungeonGeometry): void {
  for (const torch of torches) hangTorch(dressing, torch);
  for (const prop of props) {
    const pose = { x: prop.x, z: prop.z, yaw: prop.yaw + (dressing.random() - 0.5) * 0.5 };
    PROPS[dressing.theme](dressing.isTaken(prop.x, prop.z, PROP_GAP) ? dressing.unseen() : dressing, prop, pose);
  }
  guardEntrance(dressing, rooms[0]!);
  furnishLastRoom(dressing);
}

function hangTorch({ kit }: DungeonDressing, { x, z, yaw }: GuardPost): void {
  const [dx, dz] = [Math.sin(yaw), Math.cos(yaw)];
  const at = (out: number, y: number): KitPoint => [x + dx * out, y, z + dz * out];
  const [wall, tip] = [-0.3, TORCH_REACH];
  kit.box("iron", { x: x + dx * wall, z: z + dz * wall, yaw }, 0, 0, 0.16, 0.04, 1.3, 1.7, { bottom: true });
  kit.rod("iron", at(wall, 1.45), at(tip, 1.63), 0.018);
  kit.rod("iron", at(wall, 1.63), at(tip, 1.63), 0.015);
  kit.rod("wood", at(tip - 0.05, 1.33), at(tip, 1.85), 0.028);
  const [hx, hy, hz] = at(tip, 1.77);
  const head: Profile = [
    [0.045, 0],
    [0.06, 0.08],
    [0.055, 0.2],
    [0.03, 0.24],
  ];
  kit.lathe("charred", { x: hx, y: hy, z: hz, yaw }, head);
}

const PROPS: Readonly<Record<DungeonTheme, (dressing: DungeonDressing, prop: DungeonProp, pose: KitPose) => void>> = {
  vadi(dressing, { x, z, big }, pose) {
    const { random } = dressing;
    const choice = random();
    if (big) {
      if (choice < 0.12) sarcophagus(dressing, pose);
      else if (choice < 0.3) dressing.fitted("coffin_a", x, z, pose.yaw, { height: 0.42 });
      else if (choice < 0.5) dressing.fitted("coffin_b", x, z, pose.yaw, { height: 0.36 });
      else if (choice < 0.72) {
        dressing.model("ph/candelabra", x, z, 1.7, pose.yaw);
        dressing.glow(x, z, 2.6, 0.55);
        bonePile(dressing, { ...pose, x: x + 0.4, z: z - 0.3 }, 3);
      } else {
        dressing.model("ph/barrel", x - 0.28, z, 0.95, dressing.turn());
        dressing.model("ph/crate_b", x + 0.38, z + 0.2, 0.62, pose.yaw + 0.3);
        dressing.model("ph/barrel_half", x + 0.1, z - 0.55, 0.36, dressing.turn());
      }
    } else if (choice < 0.35) {
      bonePile(dressing, pose, 5 + Math.floor(4 * random()));
      skull(dressing, { ...pose, x: x + 0.2 }, 0.2);
    } else if (choice < 0.42) {
      candleCluster(dressing, pose, 3 + Math.floor(4 * random()));
      dressing.glow(x, z, 1.7, 0.5);
    } else if (choice < 0.65) {
      dressing.fitted(dressing.pick(CANDLE_GROUPS), x, z, pose.yaw, { share: 0.9 });
      dressing.glow(x, z, 1.9, 0.55);
    } else if (choice < 0.8) {
      dressing.model("ph/candles", x, z, 0.3, pose.yaw);
      dressing.flames.push({ x, y: 0.33, z, size: 0.22 });
      dressing.glow(x, z, 1.6, 0.45);
      bonePile(dressing, { ...pose, x: x + 0.35 }, 2);
    } else {
      dressing.model("ph/mossrock_b2", x, z, 0.32, dressing.turn());
    }
  },

  buz(dressing, { x, z, big }, pose) {
    const { kit, random } = dressing;
    if (big) {
      dressing.glow(x, z, 3.4, 0.8);
      if (random() < 0.6) {
        iceCrystalCluster(kit, pose, 2.1 + 0.9 * random(), 0.75);
        return;
      }
      const rock = random() < 0.5 ? "ph/mossrock_b2" : "ph/mossrock_b3";
      dressing.model(rock, x, z, 1.1 + 0.4 * random(), dressing.turn());
      iceCrystalCluster(kit, { ...pose, x: x + 0.5, z: z + 0.3 }, 0.9, 0.3);
      return;
    }
    const choice = random();
    if (choice < 0.4) {
      iceCrystalCluster(kit, pose, 0.5 + 0.5 * random(), 0.25);
      dressing.glow(x, z, 1.9, 0.6);
    } else if (choice < 0.7) {
      snowMound(dressing, pose, 0.5 + 0.4 * random());
      bonePile(dressing, { ...pose, y: 0.05 }, 2);
    } else {
      dressing.model("ph/mossrock_b1", x, z, 0.35, dressing.turn());
    }
  },

  ates(dressing, { x, z, big }, pose) {
    const { random } = dressing;
    const choice = random();
    if (big) {
      if (choice < 0.45) dressing.model(dressing.pick(MOON_ROCKS), x, z, 1.2 + 0.5 * random(), dressing.turn());
      else if (choice < 0.75) ribCage(dressing, pose, 1.15);
      else {
        emberPit(dressing, pose, 0.75);
        dressing.glow(x, z, 2.6, 0.8);
        dressing.model("ph/moonrock_03", x + 0.45, z - 0.2, 0.5, dressing.turn());
      }
    } else if (choice < 0.35) {
      emberPit(dressing, pose, 0.35);
      dressing.glow(x, z, 1.7, 0.65);
    } else if (choice < 0.7) {
      bonePile(dressing, pose, 4);
      if (random() < 0.5) skull(dressing, { ...pose, x: x - 0.2 }, 0.2);
    } else {
      dressing.model("ph/moonrock_05", x, z, 0.3, dressing.turn());
    }
  },
};

function guardEntrance(dressing: DungeonDressing, { z2 }: Rect): void {
  for (const side of SIDES) {
    const [x, z] = [side * 6.1, z2 - 0.75];
    const pose = { x, z, yaw: 0 };
    dressing.kit.box(dressing.look.trim, pose, 0, 0, 1, 0.9, 0, 0.55);
    dressing.kit.box(dressing.look.trim, pose, 0, 0, 1.12, 1.02, 0.55, 0.65, { bottom: true });
    dressing.fitted("statue", x, z, (3 * Math.PI) / 2 + side * 0.25, { height: ENTRY_STATUE_HEIGHT }, 0.65);
  }
}

function furnishLastRoom(dressing: DungeonDressing): void {
  const end = dressing.lastRoom.z2;
  for (const { x, z } of dressing.braziers) {
    brazier(dressing, x, z);
    dressing.glows.push({ x, z: z - 0.5, radius: 5.2, color: [1, 0.55, 0.22] });
  }
  dressing.lights.push([0, 2.6, end - 1.6]);
  if (dressing.theme !== "ates") {
    const [thickness] = CANDLE_PROPS.door_double.size;
    const z = end - (thickness * GREAT_DOOR_FACTOR) / 2 + 0.12;
    dressing.fitted("door_double", 0, z, Math.PI / 2, { share: GREAT_DOOR_FACTOR });
  }
  LAST_ROOMS[dressing.theme](dressing, end);
}

type Chest = "chest_a" | "chest_b";
function placeChests(dressing: DungeonDressing, left: Chest, right: Chest, turn: number): void {
  dressing.chests.forEach(({ x, z }, i) => {
    const yaw = 1.5 * Math.PI + SIDES[i]! * turn;
    dressing.fitted(i === 0 ? left : right, x, z, yaw, { share: CHEST_HEIGHT_FACTOR });
  });
}

const LAST_ROOMS: Readonly<Record<DungeonTheme, (dressing: DungeonDressing, end: number) => void>> = {
  vadi(dressing, end) {
    const { kit } = dressing;
    for (const side of SIDES) dressing.fitted("column_b", side * 2.45, end - 0.62, 0, { height: 4.4 });
    dressing.fitted("chandelier_d", 0, end - 5.5, 0.4, { height: 2.1 }, 3.7);
    dressing.lights.push([0, 3.9, end - 5.5]);
    dressing.glow(0, end - 5.5, 5, 0.6);
    const cloth: Outline = [
      [-0.65, 1.3],
      [0, 1],
      [0.65, 1.3],
      [0.65, 3.72],
      [-0.65, 3.72],
    ];
    for (const side of SIDES) {
      const banner = { x: 5 * side, z: end - 0.2, yaw: 0 };
      kit.box("iron", banner, 0, 0, 1.5, 0.05, 3.7, 3.76, { bottom: true });
      kit.extrude("canvasRed", banner, cloth, 0.02);
      candleCluster(dressing, { x: 2.6 * side, z: end - 0.45, yaw: 0 }, 6);
    }
    placeChests(dressing, "chest_b", "chest_a", 0.3);
    for (const side of SIDES) dressing.model("ph/candelabra", side * 4, end - 0.6, 1.8, 0);
  },

  buz(dressing, end) {
    for (const side of SIDES) dressing.glow(side * 4.5, end - 1.2, 4.6, 0.9);
    iceCrystalCluster(dressing.kit, { x: -4.5, z: end - 0.6, yaw: 0.4 }, 3.4, 0.9);
    iceCrystalCluster(dressing.kit, { x: 4.5, z: end - 0.6, yaw: 2.1 }, 3, 0.85);
    placeChests(dressing, "chest_a", "chest_a", 0.3);
  },

  ates(dressing, end) {
    const { kit } = dressing;
    for (const side of SIDES) {
      kit.box("basalt", { x: side * 1.92, z: end - 0.16, yaw: 0 }, 0, 0, 0.44, 0.32, 0, 3.6);
    }
    kit.box("basalt", { x: 0, z: end - 0.2, yaw: 0 }, 0, 0, 4.3, 0.4, GREAT_DOOR_SIZE.height, 4, { bottom: true });
    kit.box("basalt", { x: 0, z: end - 0.3, yaw: 0 }, 0, 0, 3.9, 0.6, 0, 0.12);
    dressing.greatDoor = { x: 0, z: end - 0.03 };
    for (const [x, size] of [
      [-4.2, 1],
      [-2.8, 0.7],
      [3.6, 0.9],
      [5, 0.6],
    ] as const) {
      const pile: Profile = [
        [size, 0],
        [0.7 * size, 0.22 * size],
        [0.3 * size, 0.38 * size],
        [0, 0.42 * size],
      ];
      kit.lathe("gold", { x, z: end - 0.55, yaw: dressing.turn() }, pile, 9);
    }
    placeChests(dressing, "chest_b", "chest_b", 0.2);
    skull(dressing, { x: 0, z: end - 0.7, yaw: Math.PI }, 0.9);
    dressing.glows.push({ x: 0, z: end - 2.2, radius: 3.2, length: 13, color: [0.7, 0.5, 0.16] });
  },
};
