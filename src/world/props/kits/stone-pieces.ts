/** Graves, columns, crystals and the altar. Poses stand on the ground; sizes are metres. */
import type { KitMaterial } from "#world/materials/kit-materials";
import { spotHash } from "#world/props/prop-entries";
import { type KitPose, localOffset, movedPose } from "./kit-pose";
import type { MeshKit, Profile } from "./mesh-kit";

const upright = ({ x, y, z, yaw }: KitPose): KitPose => ({ x, y, z, yaw });

export function gravestone(kit: MeshKit, pose: KitPose, height: number, width: number, material: KitMaterial): void {
  const thickness = Math.max(0.1, 0.22 * width);
  const half = width / 2;
  kit.box(material, upright(pose), 0, 0, 1.25 * width, 2.2 * thickness, 0, 0.12);
  const arc = Array.from({ length: 7 }, (_, k): [number, number] => {
    const angle = (k / 6) * Math.PI;
    return [Math.cos(angle) * half, height - half + Math.sin(angle) * half];
  });
  kit.extrude(material, pose, [[-half, 0.05], [half, 0.05], ...arc], thickness);
}

/** A cross on two steps. */
export function graveMarker(kit: MeshKit, pose: KitPose, height: number, material: KitMaterial): void {
  const full = Math.max(1.15, 1.25 * height);
  const beam = Math.max(0.15, 0.14 * full);
  kit.box(material, upright(pose), 0, 0, 3.4 * beam, 2.6 * beam, 0, 0.8 * beam);
  kit.box(material, upright(pose), 0, 0, 2.3 * beam, 1.8 * beam, 0.8 * beam, 1.45 * beam);
  kit.box(material, pose, 0, 0, beam, 1.15 * beam, 1.2 * beam, full);
  // a little thicker than the upright, to avoid z-fighting
  kit.box(material, pose, 0, 0, 0.58 * full, 1.17 * beam, 0.62 * full, 0.62 * full + 0.95 * beam, { bottom: true });
}

/** With a closed slab or an open kerb. */
export function gravePlot(kit: MeshKit, pose: KitPose, length: number, material: KitMaterial, slab: boolean): void {
  const width = 0.5 * length;
  const ground = upright(pose);
  if (slab) {
    kit.box(material, ground, 0, 0, width, length, 0, 0.2);
  } else {
    for (const side of [-1, 1]) kit.box(material, ground, side * (width / 2 - 0.05), 0, 0.1, length, 0, 0.14);
    kit.box(material, ground, 0, length / 2 - 0.05, width - 0.2, 0.1, 0, 0.14);
  }
  gravestone(kit, movedPose(pose, 0, -(length / 2 + 0.05)), Math.max(0.6, 0.75 * length), 0.9 * width, material);
}

export function iceCrystalCluster(kit: MeshKit, pose: KitPose, height: number, radius: number): void {
  const hash = spotHash(pose.x, pose.z, 11);
  const crystal = (material: KitMaterial, at: KitPose, tall: number, thick: number, pitch: number): void => {
    const profile: Profile = [
      [thick, 0],
      [0.92 * thick, 0.78 * tall],
      [0, tall],
    ];
    kit.lathe(material, { ...at, y: (pose.y ?? 0) - 0.05, pitch }, profile, 6, { flat: true });
  };
  crystal("ice", pose, height, 0.32 * radius, 0.05);
  crystal("iceCore", { ...pose, yaw: pose.yaw + 0.5 }, 0.62 * height, 0.12 * radius, 0.02);
  const count = 4 + (hash % 3);
  for (let k = 0; k < count; k++) {
    const angle = pose.yaw + (2 * Math.PI * k) / count + (hash % 7) * 0.3;
    const out = radius * (0.35 + ((hash >> k) % 5) * 0.08);
    crystal(
      "ice",
      { x: pose.x + Math.sin(angle) * out, z: pose.z + Math.cos(angle) * out, yaw: angle },
      height * (0.38 + ((hash >> (k + 1)) % 4) * 0.1),
      radius * (0.14 + (k % 3) * 0.04),
      0.35 + ((hash >> (k + 2)) % 4) * 0.1,
    );
  }
}

/** `broken`: height of the stump, as a share of the shaft; 0 for a whole column. */
export function stoneColumn(
  kit: MeshKit,
  pose: KitPose,
  height: number,
  radius: number,
  material: KitMaterial = "paleStone",
  broken = 0,
): void {
  const r = radius;
  const plinth = 0.55 * r;
  const lifted = (y: number): KitPose => ({ ...pose, y: (pose.y ?? 0) + y });
  kit.box(material, upright(pose), 0, 0, 2.9 * r, 2.9 * r, 0, plinth);
  kit.lathe(material, lifted(plinth), [
    [1.3 * r, 0],
    [1.3 * r, 0.18 * r],
    [1.12 * r, 0.3 * r],
    [1.18 * r, 0.4 * r],
    [r, 0.55 * r],
  ]);
  const foot = plinth + 0.55 * r;
  const end = broken > 0 ? foot + (height - foot) * broken : height - 1.05 * r;
  const shaft: Profile = Array.from({ length: 5 }, (_, k) => {
    const t = k / 4;
    return [r * (1 - 0.12 * t + 0.05 * Math.sin(Math.PI * t)), foot + (end - foot) * t];
  });
  kit.lathe(material, pose, shaft, 14, { capTop: broken > 0 });
  if (broken > 0) return;
  kit.lathe(
    material,
    lifted(end),
    [
      [0.88 * r, 0],
      [0.95 * r, 0.12 * r],
      [1.25 * r, 0.55 * r],
      [1.25 * r, 0.6 * r],
    ],
    14,
    { capTop: false },
  );
  kit.box(material, pose, 0, 0, 2.7 * r, 2.7 * r, end + 0.6 * r, end + 1.05 * r, { bottom: true });
}

export function templeAltar(kit: MeshKit, x: number, z: number): void {
  const pose: KitPose = { x, z, yaw: Math.PI };
  for (let k = 0; k < 3; k++) {
    const step = k === 0 ? "darkStone" : "paleStone";
    kit.box(step, pose, 0, -0.5 * k, 9 - 1.6 * k, 6 - k, 0.35 * k, 0.35 * (k + 1));
  }
  kit.box("paleStone", pose, 0, -0.6, 3.2, 1.6, 1.05, 2.1);
  kit.box("rune", pose, 0, -0.6, 2.4, 0.9, 2.1, 2.16);
  for (const side of [-0.9, 0.9]) kit.box("rune", pose, side, 0.21, 0.14, 0.04, 1.2, 2);
  for (const [dx, dz] of [
    [-6.2, 0],
    [6.2, 0],
    [-6.2, -4],
    [6.2, -4],
  ] as const) {
    stoneColumn(kit, { ...localOffset(pose, dx, dz), yaw: pose.yaw }, 8.5, 0.55);
  }
}
