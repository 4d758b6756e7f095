/** Small things of a dungeon, built out of simple solids. Sizes are metres. */
import { type KitPoint, type KitPose, movedPose, posePoint } from "#world/props/kits/kit-pose";
import type { Profile } from "#world/props/kits/mesh-kit";
import type { DungeonDressing } from "./dungeon-dressing";

const raised = (pose: KitPose, metres: number): KitPose => ({ ...pose, y: (pose.y ?? 0) + metres });
const scaled = (profile: Profile, size: number): Profile => profile.map(([radius, y]) => [radius * size, y * size]);

/** It lies along the pose's forward axis. */
export function bone({ kit }: DungeonDressing, pose: KitPose, length: number): void {
  const scale = length / 0.46;
  kit.lathe(
    "bone",
    { ...raised(pose, 0.035 * scale), pitch: Math.PI / 2, scale },
    [
      [0.03, 0],
      [0.045, 0.02],
      [0.03, 0.06],
      [0.02, 0.2],
      [0.022, 0.38],
      [0.04, 0.42],
      [0.03, 0.46],
    ],
    6,
    { capBottom: true },
  );
}

export function skull({ kit }: DungeonDressing, pose: KitPose, size: number): void {
  const cranium: Profile = [
    [0, -0.5],
    [0.32, -0.42],
    [0.46, -0.15],
    [0.5, 0.1],
    [0.42, 0.38],
    [0.25, 0.5],
    [0, 0.55],
  ];
  const jaw: Profile = [
    [0.3, 0],
    [0.32, 0.25],
    [0.18, 0.32],
    [0, 0.33],
  ];
  kit.lathe("bone", { ...raised(pose, 0.5 * size), pitch: -Math.PI / 2 + 0.3 }, scaled(cranium, size), 9);
  kit.lathe("bone", movedPose(raised(pose, 0.02 * size), 0, 0.16 * size), scaled(jaw, size), 7);
  const eye: Profile = [
    [0.12, 0],
    [0.1, 0.03],
    [0, 0.04],
  ];
  for (const side of [-1, 1]) {
    const socket = movedPose(raised(pose, 0.42 * size), side * 0.2 * size, 0.42 * size);
    kit.lathe("voidShade", { ...socket, pitch: Math.PI / 2 }, scaled(eye, size), 6);
  }
}

export function bonePile(dressing: DungeonDressing, pose: KitPose, count: number): void {
  const { random } = dressing;
  for (let i = 0; i < count; i++) {
    const angle = dressing.turn();
    const out = 0.35 * random();
    const place: KitPose = {
      x: pose.x + Math.cos(angle) * out,
      y: (pose.y ?? 0) + (i >= 4 ? 0.05 : 0),
      z: pose.z + Math.sin(angle) * out,
      yaw: dressing.turn(),
      roll: (random() - 0.5) * 0.2,
    };
    bone(dressing, place, 0.28 + 0.22 * random());
  }
}

export function candleCluster(dressing: DungeonDressing, pose: KitPose, count: number): void {
  const { kit, random, flames } = dressing;
  const foot = pose.y ?? 0;
  for (let i = 0; i < count; i++) {
    const angle = dressing.turn();
    const out = 0.08 + 0.3 * random();
    const [x, z] = [pose.x + Math.cos(angle) * out, pose.z + Math.sin(angle) * out];
    const height = 0.1 + 0.25 * random();
    const radius = 0.03 + 0.02 * random();
    const candle: Profile = [
      [1.8 * radius, 0],
      [1.3 * radius, 0.012],
      [radius, 0.02],
      [radius, height],
      [0.7 * radius, height + 0.012],
    ];
    kit.lathe("wax", { x, y: foot, z, yaw: 0 }, candle, 7);
    kit.rod("charred", [x, foot + height + 0.005, z], [x, foot + height + 0.03, z], 0.004);
    flames.push({ x, y: foot + height + 0.055, z, size: 0.16 + radius });
  }
}

export function sarcophagus(dressing: DungeonDressing, pose: KitPose): void {
  const { kit, random, look } = dressing;
  const material = random() < 0.35 ? "mossyStone" : look.trim;
  for (const [width, depth, y0, y1] of [
    [1.7, 0.92, 0, 0.12],
    [1.58, 0.8, 0.12, 0.62],
    [1.72, 0.94, 0.62, 0.72],
    [1.46, 0.62, 0.72, 0.82],
  ] as const) {
    kit.box(material, pose, 0, 0, width, depth, y0, y1, { bottom: y0 === 0.62 });
  }
  const figure: Profile = [
    [0.17, 0],
    [0.17, 1.36],
  ];
  const lying = { ...movedPose(raised(pose, 0.82), -0.68, 0), roll: -Math.PI / 2 };
  kit.lathe(material, lying, figure, 6, { flat: true, capBottom: true });
  if (random() < 0.5) candleCluster(dressing, movedPose(raised(pose, 0.72), 0.55, 0), 2);
}

export function brazier({ kit, flames }: DungeonDressing, x: number, z: number): void {
  for (let k = 0; k < 3; k++) {
    const angle = (2 * Math.PI * k) / 3 + 0.3;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    kit.rod("iron", [x + 0.42 * cos, 0, z + 0.42 * sin], [x + 0.22 * cos, 0.85, z + 0.22 * sin], 0.03);
  }
  const bowl: Profile = [
    [0.12, 0],
    [0.42, 0.12],
    [0.5, 0.3],
  ];
  const embers: Profile = [
    [0.46, 0],
    [0.3, 0.08],
    [0, 0.12],
  ];
  kit.lathe("iron", { x, y: 0.8, z, yaw: 0 }, bowl, 10, { capBottom: true, capTop: false });
  kit.lathe("ember", { x, y: 1.02, z, yaw: 0 }, embers, 10, { capTop: false });
  for (const [dx, dz, size] of [
    [0, 0, 1.6],
    [0.15, 0.1, 1.1],
    [-0.14, -0.08, 1.2],
  ] as const) {
    flames.push({ x: x + dx, y: 1.15, z: z + dz, size });
  }
}

/** Something large died here; it looks along the pose. */
export function ribCage(dressing: DungeonDressing, pose: KitPose, size: number): void {
  const { kit } = dressing;
  const at = (x: number, y: number, z: number): KitPoint => posePoint(pose, [x * size, y * size, z * size]);
  kit.rod("bone", at(0, 0.18, -0.9), at(0, 0.32, 0.9), 0.05 * size);
  for (let k = 0; k < 6; k++) {
    const z = -0.7 + 0.28 * k;
    for (const side of [-1, 1]) {
      let from = at(0, 0.3, z);
      for (let j = 1; j <= 4; j++) {
        const bend = (j / 4) * 0.62 * Math.PI;
        const y = 0.3 + 0.55 * Math.cos(bend) - 0.55 * (j / 4) ** 2;
        const to = at(side * 0.62 * Math.sin(bend), Math.max(0.03, y), z + 0.03 * j);
        kit.rod("bone", from, to, 0.028 * size * (1 - 0.12 * j));
        from = to;
      }
    }
  }
  skull(dressing, movedPose(pose, 0, 1.15 * size), 0.45 * size);
}

export function snowMound({ kit }: DungeonDressing, pose: KitPose, size: number): void {
  const mound: Profile = [
    [size, 0],
    [0.7 * size, 0.25 * size],
    [0, 0.35 * size],
  ];
  kit.lathe("snow", pose, mound, 9);
}

export function emberPit({ kit, look }: DungeonDressing, pose: KitPose, size: number): void {
  const embers: Profile = [
    [size, 0.02],
    [0.6 * size, 0.22 * size],
    [0, 0.3 * size],
  ];
  const rim: Profile = [
    [1.05 * size, 0],
    [0.9 * size, 0.12 * size],
    [0.75 * size, 0.1 * size],
  ];
  kit.lathe("ember", pose, embers, 9, { capTop: false });
  kit.lathe(look.trim, { ...raised(pose, -0.02), x: pose.x + 0.1 }, rim, 9, { capTop: false });
}
