import type { CampPalette } from "./camp-pieces";
import { type KitPoint, type KitPose, movedPose, posePoint } from "./kit-pose";
import type { MeshKit, Outline, Profile } from "./mesh-kit";

const SIDES = [-1, 1] as const;
const RIDGE_EAVE = 0.42;
const RIDGE_OVERHANG = 0.12;
const BELL_WALL = 1.15;

/** Sizes of the tent that stands for a laid-out prop of this height. */
export function tentSize(height: number): { bell: boolean; width: number; length: number; height: number } {
  const spread = 0.42 * height;
  return height > 3.4
    ? { bell: true, width: 2.1 * spread, length: 2.1 * spread, height: 0.95 * height }
    : { bell: false, width: 1.55 * spread, length: 1.95 * spread, height: 0.68 * height };
}

export function tent(kit: MeshKit, pose: KitPose, propHeight: number, palette: CampPalette): void {
  const { bell, width, length, height } = tentSize(propHeight);
  if (bell) bellTent(kit, pose, width / 2, height, palette);
  else ridgeTent(kit, pose, width, length, height, palette);
}

function ridgeTent(
  kit: MeshKit,
  pose: KitPose,
  width: number,
  length: number,
  height: number,
  { canvas, shade, wood, snow }: CampPalette,
): void {
  const front = length / 2;
  const reach = front + RIDGE_OVERHANG;
  for (const side of SIDES) {
    const eaveX = side * (width / 2 + 0.05);
    for (const end of SIDES) {
      // the ridge sags a little in the middle
      cloth(kit, canvas, pose, [
        [eaveX, RIDGE_EAVE, 0],
        [eaveX, RIDGE_EAVE, end * reach],
        [0, height, end * reach],
        [0, height - 0.05, 0],
      ]);
    }
    const wallX = (side * width) / 2;
    cloth(kit, canvas, pose, [
      [wallX, 0, -front],
      [wallX, 0, front],
      [wallX, RIDGE_EAVE, front],
      [wallX, RIDGE_EAVE, -front],
    ]);
    if (snow) {
      const low = RIDGE_EAVE + (height - RIDGE_EAVE) * 0.25 + 0.04;
      cloth(kit, "snow", pose, [
        [0.75 * eaveX, low, -reach + 0.05],
        [0.75 * eaveX, low, reach - 0.05],
        [0, height + 0.05, reach - 0.05],
        [0, height + 0.05, -reach + 0.05],
      ]);
    }
  }

  const half = width / 2;
  const back: Outline = [
    [-half, 0],
    [half, 0],
    [half, RIDGE_EAVE],
    [0, height],
    [-half, RIDGE_EAVE],
  ];
  kit.extrude(canvas, movedPose(pose, 0, -front), back, 0.03);
  const gate = movedPose(pose, 0, front);
  kit.extrude(
    canvas,
    gate,
    [
      [-half, 0],
      [-0.2 * width, 0],
      [0, 0.86 * height],
      [0, height],
      [-half, RIDGE_EAVE],
    ],
    0.03,
  );
  kit.extrude(
    canvas,
    gate,
    [
      [0.2 * width, 0],
      [half, 0],
      [half, RIDGE_EAVE],
      [0, height],
      [0, 0.86 * height],
    ],
    0.03,
  );
  const dark: Outline = [
    [-0.22 * width, 0],
    [0.22 * width, 0],
    [0, 0.9 * height],
  ];
  kit.extrude(shade, movedPose(pose, 0, front - 0.5), dark, 0.02);
  for (const side of SIDES) {
    const flap: Outline =
      side < 0
        ? [
            [-0.3, 0.05],
            [0.12, 0.05],
            [0.12, 0.72 * height],
          ]
        : [
            [-0.12, 0.05],
            [0.3, 0.05],
            [-0.12, 0.72 * height],
          ];
    kit.extrude(canvas, movedPose(pose, side * 0.24 * width, front + 0.08, side * 0.5), flap, 0.025);
  }

  const rope = (from: KitPoint, to: KitPoint, radius: number, segments: number): void =>
    kit.rod(wood, posePoint(pose, from), posePoint(pose, to), radius, segments);
  rope([0, height + 0.02, -reach - 0.05], [0, height + 0.02, reach + 0.05], 0.04, 4);
  for (const end of SIDES) {
    const pole = end * (front + 0.06);
    kit.box(wood, pose, 0, pole, 0.09, 0.09, 0, height + 0.28);
    for (const side of SIDES) {
      rope([0, height + 0.18, pole], [side * 0.7, 0.02, pole + end * 1.1], 0.012, 3);
      const peg = (end * length) / 3;
      rope([side * (half + 0.02), 0.4, peg], [side * (half + 0.75), 0.02, peg], 0.012, 3);
    }
  }
}

function bellTent(
  kit: MeshKit,
  pose: KitPose,
  radius: number,
  height: number,
  { canvas, shade, wood, banner, snow }: CampPalette,
): void {
  const eave = 0.95 * height;
  const roof: Profile = [
    [radius, 0],
    [radius, BELL_WALL],
    [0.98 * radius, BELL_WALL + 0.08],
    [0.1, eave],
    [0.02, height],
  ];
  kit.lathe(canvas, pose, roof, 18, { capTop: false });
  if (snow) {
    kit.lathe(
      "snow",
      { ...pose, y: (pose.y ?? 0) + 0.04 },
      [
        [0.72 * radius, BELL_WALL + (eave - BELL_WALL) * 0.28],
        [0.06, 0.96 * height],
      ],
      18,
      { capTop: false },
    );
  }
  kit.extrude(
    shade,
    movedPose(pose, 0, radius - 0.02),
    [
      [-0.45, 0],
      [0.45, 0],
      [0.38, 1.55],
      [0, 1.85],
      [-0.38, 1.55],
    ],
    0.06,
  );
  kit.extrude(
    canvas,
    movedPose(pose, 0.62, radius + 0.02, 0.6),
    [
      [-0.2, 0.05],
      [0.25, 0.05],
      [0.05, 1.7],
    ],
    0.025,
  );
  kit.box(wood, pose, 0, 0, 0.1, 0.1, height - 0.1, height + 0.55);
  kit.extrude(
    banner,
    movedPose(pose, 0.05, 0),
    [
      [0, height + 0.18],
      [0.75, height + 0.34],
      [0, height + 0.5],
    ],
    0.015,
  );
}

/** Stretched cloth, seen from both sides. */
function cloth(
  kit: MeshKit,
  material: Parameters<MeshKit["quad"]>[0],
  pose: KitPose,
  corners: readonly [KitPoint, KitPoint, KitPoint, KitPoint],
): void {
  const [a, b, c, d] = corners;
  const uv = ([x, y, z]: KitPoint) => [z, Math.hypot(x - c[0], y - c[1])] as const;
  kit.quad(material, pose, corners, uv);
  kit.quad(material, pose, [d, c, b, a], uv);
}
