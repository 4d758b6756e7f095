/** Small things of a camp. Poses stand on the ground; sizes are metres. */
import type { KitMaterial } from "#world/materials/kit-materials";
import type { KitPoint, KitPose } from "./kit-pose";
import { movedPose } from "./kit-pose";
import type { MeshKit } from "./mesh-kit";

/** What a land's camps are made of. */
export interface CampPalette {
  canvas: KitMaterial;
  shade: KitMaterial;
  wood: KitMaterial;
  banner: KitMaterial;
  /** Caps on the tents. */
  snow?: boolean;
  /** Unless false, they glow in the fire pits. */
  embers?: boolean;
}

export function emberBed(kit: MeshKit, pose: KitPose, radius: number): void {
  kit.lathe(
    "ember",
    pose,
    [
      [radius, 0.02],
      [0.6 * radius, 0.07],
      [0, 0.1],
    ],
    10,
    { capTop: false },
  );
}

export function sack(kit: MeshKit, pose: KitPose, height: number, { canvas }: CampPalette): void {
  kit.lathe(
    canvas,
    { ...pose, scale: height / 0.8 },
    [
      [0.24, 0],
      [0.31, 0.1],
      [0.32, 0.36],
      [0.25, 0.56],
      [0.1, 0.66],
      [0.08, 0.7],
      [0.13, 0.78],
      [0, 0.8],
    ],
    10,
  );
}

export function hayStack(kit: MeshKit, pose: KitPose): void {
  kit.box("thatch", pose, -0.45, 0, 0.85, 0.6, 0, 0.55);
  kit.box("thatch", pose, 0.5, 0.1, 0.85, 0.6, 0, 0.55);
  kit.box("thatch", pose, 0.02, 0.05, 0.85, 0.6, 0.55, 1.1);
}

export function bannerPole(kit: MeshKit, pose: KitPose, height: number, { wood, banner }: CampPalette): void {
  const top = height + 0.5;
  kit.box(wood, pose, 0, 0, 0.11, 0.11, 0, top);
  kit.lathe(
    wood,
    { ...pose, y: (pose.y ?? 0) + top },
    [
      [0.08, 0],
      [0, 0.22],
    ],
    4,
    { flat: true },
  );
  kit.box(wood, pose, 0, 0.06, 0.8, 0.06, top - 0.28, top - 0.22, { bottom: true });
  const [upper, lower] = [top - 0.3, top - 1.55];
  kit.extrude(
    banner,
    movedPose(pose, 0, 0.1),
    [
      [-0.36, lower + 0.18],
      [0, lower],
      [0.36, lower + 0.18],
      [0.36, upper],
      [-0.36, upper],
    ],
    0.02,
  );
}

export function weaponRack(kit: MeshKit, pose: KitPose, { wood }: CampPalette): void {
  for (const x of [-0.6, 0.6]) {
    kit.box(wood, pose, x, 0, 0.1, 0.1, 0, 1.25);
    kit.box(wood, pose, x, 0, 0.14, 0.5, 0, 0.08);
  }
  kit.box(wood, pose, 0, 0, 1.36, 0.08, 0.3, 0.38, { bottom: true });
  kit.box(wood, pose, 0, 0, 1.36, 0.08, 1.02, 1.1, { bottom: true });
}

export function strawMat(kit: MeshKit, pose: KitPose, radius: number, seed: number): void {
  const rim = (k: number): KitPoint => {
    const angle = ((k % 9) / 9) * Math.PI * 2;
    const out = radius * (0.72 + 0.28 * Math.sin(2 * angle + seed) + 0.14 * Math.sin(3 * angle + 1.7 * seed));
    return [Math.cos(angle) * out, 0.022, Math.sin(angle) * out * 0.8];
  };
  for (let k = 0; k < 9; k++) kit.tri("thatch", pose, [0, 0.026, 0], rim(k + 1), rim(k), ([x, , z]) => [x, z]);
}

/** A rope of pennants that sags between two places of the world. */
export function buntingLine(kit: MeshKit, from: KitPoint, to: KitPoint, { wood, banner, canvas }: CampPalette): void {
  const length = Math.hypot(to[0] - from[0], to[1] - from[1], to[2] - from[2]);
  const segments = Math.max(4, Math.round(length / 0.62));
  const sag = Math.min(0.55, 0.07 * length);
  const cord = (t: number): KitPoint => [
    from[0] + (to[0] - from[0]) * t,
    from[1] + (to[1] - from[1]) * t - Math.sin(Math.PI * t) * sag,
    from[2] + (to[2] - from[2]) * t,
  ];
  for (let k = 0; k < segments; k++) {
    const [a, b] = [cord(k / segments), cord((k + 1) / segments)];
    kit.rod(wood, a, b, 0.012, 3);
    if (k > 0 && k < segments - 1) pennant(kit, k % 2 ? banner : canvas, a, b);
  }
}

function pennant(kit: MeshKit, material: KitMaterial, a: KitPoint, b: KitPoint): void {
  const pose: KitPose = { x: (a[0] + b[0]) / 2, y: (a[1] + b[1]) / 2, z: (a[2] + b[2]) / 2, yaw: 0 };
  const [hx, hy, hz] = [(b[0] - a[0]) * 0.36, (b[1] - a[1]) * 0.36, (b[2] - a[2]) * 0.36];
  const p: KitPoint = [-hx, -hy - 0.012, -hz];
  const q: KitPoint = [hx, hy - 0.012, hz];
  const tip: KitPoint = [0, -0.34, 0];
  const uv = ([x, y, z]: KitPoint) => [Math.hypot(x - p[0], z - p[2]), y] as const;
  kit.tri(material, pose, p, q, tip, uv);
  kit.tri(material, pose, q, p, tip, uv);
}
