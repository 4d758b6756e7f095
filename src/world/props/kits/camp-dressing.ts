/** Camps: what the layout puts there, and the life around the fire of a camp town. */
import { normRect, rectCentre } from "#shared/layout/zones";
import type { Rect } from "#shared/protocol/words";
import { madeEntry, type PropEntry, type PropMakeContext, propPose } from "#world/props/prop-entries";
import {
  bannerPole,
  buntingLine,
  type CampPalette,
  emberBed,
  hayStack,
  sack,
  strawMat,
  weaponRack,
} from "./camp-pieces";
import { type KitPoint, type KitPose, localOffset, movedPose, posePoint } from "./kit-pose";
import type { Profile } from "./mesh-kit";
import { tent, tentSize } from "./tents";

const AXE = "ph/axe";
const SHIELD = "ph/shield";
const FIRE_PIT = "ph/fire_pit";
const LOG = "ph/log";

/** For every land whose towns are camps. */
export function campEntries(palette: CampPalette): ReadonlyMap<string, PropEntry> {
  const bonfire = (lit: boolean): PropEntry =>
    madeEntry(
      ({ kit, p, place }) => {
        place(FIRE_PIT, p.x, p.z, 0.3, 0, { fitR: 0.4 });
        place(LOG, p.x, p.z, 0.1, p.yaw);
        if (lit && palette.embers !== false) emberBed(kit, propPose(p), 0.24);
      },
      [FIRE_PIT, LOG],
    );
  return new Map<string, PropEntry>([
    ["tent", madeEntry(({ kit, p }) => tent(kit, propPose(p), p.height, palette))],
    ["flag_red", madeEntry(({ kit, p }) => bannerPole(kit, propPose(p), p.height, palette))],
    [
      "weaponrack",
      madeEntry(
        (context) => {
          weaponRack(context.kit, propPose(context.p), palette);
          hangWeapons(context, propPose(context.p), 1, [-0.32, 0, 0.36]);
        },
        [AXE, SHIELD],
      ),
    ],
    ["barrel", { models: ["ph/barrel"], fit: true }],
    ["ov/Barrel", { models: ["ph/barrel"], fit: true }],
    ["crate_A_big", { models: ["ph/crate_a", "ph/crate_b"], fit: true }],
    ["ov/Crate", { models: ["ph/crate_b", "ph/crate_a"], fit: true }],
    ["ov/Bench_1", { models: [LOG], fit: true, scale: 0.5 }],
    ["ov/Bench_2", { models: [LOG], fit: true, scale: 0.5 }],
    ["ov/Hay", madeEntry(({ kit, p }) => hayStack(kit, propPose(p)))],
    [
      "ov/Bags",
      madeEntry(({ kit, p }) => {
        const pose = propPose(p);
        sack(kit, movedPose(pose, -0.25, 0.05), 0.78, palette);
        sack(kit, { ...movedPose(pose, 0.28, -0.1), roll: 0.12 }, 0.7, palette);
        sack(kit, { ...movedPose(pose, 0.02, 0.34, 1), roll: -0.1 }, 0.62, palette);
      }),
    ],
    ["ov/Cart", LOADED_CART],
    [
      "campfire",
      madeEntry(
        (context) => {
          const { kit, p, at, place, fine, town } = context;
          place(FIRE_PIT, p.x, p.z, 0.42, 0, { fitR: 0.86 });
          place(LOG, ...at(0.05, 0.1), 0.17, 0.4);
          place(LOG, ...at(-0.05, -0.08), 0.17, 2.1);
          if (palette.embers !== false) emberBed(kit, propPose(p), 0.5);
          if (fine && town && p.kind === "fire") buildCampDressing(context, town, palette);
        },
        [FIRE_PIT, LOG, AXE, SHIELD],
      ),
    ],
    ["ov/Bonfire_Lit", bonfire(true)],
    ["ov/Bonfire", bonfire(false)],
  ]);
}

/** A crate with a bucket, a basket and another crate leaning on it. */
export const LOADED_CART: PropEntry = {
  models: ["ph/crate_b"],
  scale: 0.45,
  extras: [
    ["ph/bucket", 0.55, 0.35, 0.38, 0.4],
    ["ph/basket", -0.5, 0.3, 0.3, 1.1],
    ["ph/crate_a", 0.1, -0.45, 0.42, 0.2],
  ],
};

/** Mats, beds, weapons and firewood around the four tents, and seats around a cauldron. */
function buildCampDressing(context: PropMakeContext, town: Rect, palette: CampPalette): void {
  const { kit, p } = context;
  campTentLayout(town).forEach((camp, i) => {
    layBeds(context, camp, i, palette);
    const { pose, halfWidth, halfDepth, bell, side } = camp;
    bannerPole(kit, movedPose(pose, -(halfWidth + 0.1), bell ? 0.3 : 0.55 * halfDepth), 4.1, palette);
    if (camp.rack) {
      const rack = movedPose(pose, -side * (halfWidth + 0.34), -0.1, Math.PI / 2);
      weaponRack(kit, rack, palette);
      hangWeapons(context, rack, side < 0 ? 1 : -1, [-0.32, 0.02, 0.38]);
    }
    stackFirewood(context, camp, palette);
    const top: KitPoint = bell ? [pose.x, camp.top, pose.z] : posePoint(pose, [0, camp.top, halfDepth + 0.06]);
    buntingLine(kit, [camp.anchor.x, 3.5, camp.anchor.z], top, palette);
  });
  hangCauldron(context);
  for (let k = 0; k < 4; k++) {
    const angle = 0.9 + 1.45 * k;
    const out = 2.5 + 0.25 * (k % 2);
    const seat: KitPose = {
      x: p.x + out * Math.cos(angle),
      z: p.z + out * Math.sin(angle),
      yaw: -angle + Math.PI / 2 + (k - 1.5) * 0.12,
    };
    if (k % 2 === 0) strawMat(kit, seat, 1.25, 5 * k + 2);
    kit.box(k % 2 ? palette.banner : palette.canvas, seat, 0, 0, 1.25, 0.8, 0.028, 0.05);
    kit.box(k % 2 ? palette.canvas : palette.wood, seat, 0, 0, 0.95, 0.5, 0.05, 0.056);
  }
}

interface CampTent {
  pose: KitPose;
  bell: boolean;
  halfWidth: number;
  halfDepth: number;
  /** Height at which the bunting ends. */
  top: number;
  /** -1 or 1: west or east of the middle. */
  side: number;
  rack: boolean;
  /** The flag in the town's corner. */
  anchor: { x: number; z: number };
}

/** The tents that the layout of a camp town places: they look at its middle. */
function campTentLayout(town: Rect): CampTent[] {
  const { x1, z1, x2, z2 } = normRect(town);
  const { x: cx, z: cz } = rectCentre(town);
  const out = Math.max(4, Math.min(x2 - x1, z2 - z1) / 2 - 6);
  const tents: [side: number, row: number, height: number][] = [
    [-1, 1, 3.2],
    [1, 1, 3.2],
    [-1, -1, 3.2],
    [1, -1, 3.6],
  ];
  return tents.map(([side, row, propHeight]) => {
    const { bell, width, length, height } = tentSize(propHeight);
    const [x, z] = [cx + side * out, cz + row * out];
    return {
      pose: { x, z, yaw: Math.atan2(cx - x, cz - z) },
      bell,
      halfWidth: width / 2,
      halfDepth: length / 2,
      top: height + (bell ? 0.5 : 0.26),
      side,
      rack: row > 0,
      anchor: { x: side < 0 ? x1 + 1.5 : x2 - 1.5, z: row < 0 ? z1 + 1.5 : z2 - 1.5 },
    };
  });
}

function layBeds({ kit }: PropMakeContext, { pose, halfDepth }: CampTent, i: number, palette: CampPalette): void {
  const { canvas, shade, wood, banner } = palette;
  strawMat(kit, movedPose(pose, 0.3, halfDepth + 1.6, 7 * i + 1), 2.1, 7 * i + 1);
  strawMat(kit, movedPose(pose, -0.2, -halfDepth - 0.9, 7 * i + 4), 1.9, 7 * i + 4);

  const rug = movedPose(pose, 0.15, halfDepth + 1.25, 0.12);
  const plain = shade === "canvasShade" ? "canvasDark" : canvas;
  kit.box(i % 2 === 0 ? banner : plain, rug, 0, 0, 1.7, 1.15, 0.012, 0.04);
  kit.box(canvas, rug, 0, 0, 1.36, 0.8, 0.04, 0.047);

  const roll: KitPose = { ...movedPose(pose, -0.55, halfDepth + 1.2, 0.3), y: 0.15, pitch: Math.PI / 2 };
  const blanket: Profile = [
    [0, -0.01],
    [0.13, 0],
    [0.14, 0.38],
    [0.13, 0.76],
    [0, 0.77],
  ];
  kit.lathe(canvas, roll, blanket, 9);
  for (const strap of [0.16, 0.56]) {
    kit.lathe(
      wood,
      roll,
      [
        [0.145, strap],
        [0.145, strap + 0.04],
      ],
      9,
      { capTop: false },
    );
  }
}

/** Two axes and a shield on a rack; `face` -1 hangs them on its back. */
function hangWeapons(
  { place }: PropMakeContext,
  rack: KitPose,
  face: 1 | -1,
  [first, second, shield]: readonly [number, number, number],
): void {
  const hang = (model: string, dx: number, dz: number, height: number, turn: number): void => {
    const { x, z } = localOffset(rack, dx, dz * face);
    place(model, x, z, height, rack.yaw + turn);
  };
  hang(AXE, first, 0.07, 1, Math.PI / 2);
  hang(AXE, second, 0.07, 0.95, Math.PI / 2 + 0.2);
  hang(SHIELD, shield, 0.14, 1.05, face < 0 ? Math.PI : 0);
}

function stackFirewood({ kit }: PropMakeContext, { pose, halfDepth }: CampTent, palette: CampPalette): void {
  const behind = -halfDepth - 0.55;
  for (let e = 0; e < 9; e++) {
    const upper = e >= 5;
    const along = (upper ? -0.63 : -0.75) + 0.24 * (upper ? e - 5 : e);
    const skew = e % 2 ? 0.05 : -0.04;
    const y = upper ? 0.3 : 0.11;
    kit.rod(
      palette.wood,
      posePoint(pose, [along - skew, y, behind + 0.42 - 0.03 * (e % 2)]),
      posePoint(pose, [along + skew, y, behind - 0.5 - 0.04 * (e % 3)]),
      0.115,
      6,
    );
  }
  sack(kit, movedPose(pose, 0.75, behind + 0.12, 0.4), 0.72, palette);
  sack(kit, { ...movedPose(pose, 1.2, behind - 0.05, 1.3), roll: 0.5 }, 0.62, palette);
}

function hangCauldron({ kit, p }: PropMakeContext): void {
  for (let k = 0; k < 3; k++) {
    const angle = (2 * Math.PI * k) / 3 + 0.5;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const foot: KitPoint = [p.x + 0.74 * cos, 0, p.z + 0.74 * sin];
    kit.rod("iron", foot, [p.x - 0.05 * cos, 2.05, p.z - 0.05 * sin], 0.024, 5);
  }
  kit.rod("iron", [p.x, 1.95, p.z], [p.x, 1.12, p.z], 0.01, 4);
  const pot: Profile = [
    [0, 0],
    [0.17, 0.03],
    [0.25, 0.14],
    [0.26, 0.26],
    [0.22, 0.34],
    [0.24, 0.36],
  ];
  kit.lathe("iron", { x: p.x, y: 0.78, z: p.z, yaw: 0 }, pot, 10, { capTop: false });
  kit.lathe(
    "iron",
    { x: p.x, y: 1.1, z: p.z, yaw: 0.3, roll: Math.PI / 2 },
    [
      [0.2, -0.008],
      [0.2, 0.008],
    ],
    10,
    { capTop: false },
  );
}
