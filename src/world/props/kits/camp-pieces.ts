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

export function bannerPole(kit: MeshKit, pose: KitPose, height: number, palette: CampPalette): void {
  const { wood, banner } = palette;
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
  for (const side of [1, -1] as const) emblem(kit, movedPose(pose, 0, 0.1), (upper + lower) / 2 + 0.05, side, palette);
}

/** A star of eight points on one side of a banner, as on the tiles of the gates. */
function emblem(kit: MeshKit, pose: KitPose, y: number, side: 1 | -1, { canvas, banner }: CampPalette): void {
  const square = (material: KitMaterial, reach: number, turn: number, lift: number): void => {
    const corner = (k: number): KitPoint => {
      const angle = turn + (k * Math.PI) / 2;
      return [side * Math.cos(angle) * reach, y + Math.sin(angle) * reach, side * lift];
    };
    kit.quad(material, pose, [corner(0), corner(1), corner(2), corner(3)], ([px, py]) => [px, -py]);
  };
  for (const turn of [0, Math.PI / 4]) {
    square(canvas, 0.27, turn, 0.016);
    square(banner, 0.17, turn, 0.022);
  }
  square(canvas, 0.08, 0, 0.028);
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

/** What makes a plain rug a kilim: eyes against the evil look, and hooks between them. */
export function kilimPattern(
  kit: MeshKit,
  pose: KitPose,
  [width, depth]: readonly [number, number],
  height: number,
  eye: KitMaterial,
  pupil: KitMaterial,
): void {
  const uv = ([x, , z]: KitPoint) => [x, z] as const;
  const step = width / 3;
  const diamond = (material: KitMaterial, x: number, half: number, lift: number): void => {
    const y = height + lift;
    const out = (half * depth) / step;
    kit.quad(
      material,
      pose,
      [
        [x - half, y, 0],
        [x, y, out],
        [x + half, y, 0],
        [x, y, -out],
      ],
      uv,
    );
  };
  for (const place of [-1, 0, 1]) {
    const half = step * (place === 0 ? 0.52 : 0.36);
    diamond(eye, place * step, half, 0.004);
    diamond(pupil, place * step, half * 0.66, 0.008);
    diamond(eye, place * step, half * 0.34, 0.012);
  }
  for (const x of [-step / 2, step / 2]) {
    for (const side of [-1, 1]) {
      const [base, tip] = [(side * depth) / 2, side * depth * 0.2];
      const y = height + 0.004;
      kit.tri(pupil, pose, [x, y, tip], [x + (side * step) / 4, y, base], [x - (side * step) / 4, y, base], uv);
    }
  }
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
