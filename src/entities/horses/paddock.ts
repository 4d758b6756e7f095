/** The paddock beside the stable keeper: a fence, a shelter with trough and hay, and three horses. */
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import type { CharacterInstance } from "#entities/models/model-cache";
import type { EffectQuality } from "#platform/settings/settings-store";
import { HORSE_COATS } from "#shared/character/mounts";
import type { Paddock } from "#shared/layout/paddock";
import type { Steps } from "#shared/steps";
import type { RoadSegment } from "#shared/terrain/town-roads";
import { groundHeight } from "#world/ground/ground-height";
import type { KitPose } from "#world/props/kits/kit-pose";
import { MeshKit } from "#world/props/kits/mesh-kit";
import { coatLook, coatTexturePath } from "./horse-coats";
import { playHorseClip } from "./horse-gait";
import type { HorseStable } from "./horse-stable";

export interface PaddockHandle {
  /** Contains everything but the horses. */
  readonly root: TransformNode;
  /** Number of horses. */
  readonly horses: number;
  setQuality(quality: EffectQuality): void;
}

/** All lengths in this file are metres. */
const RAILS = [
  { height: 0.42, radius: 0.04 },
  { height: 0.82, radius: 0.045 },
  { height: 1.18, radius: 0.05 },
];
/** The grazing horse is frozen at this share of its clip, where the head is down. */
const GRAZE_FRAME = 0.45;
const FENCE_SECTION = 1.5;
const SHELTER = { depth: 1.95, back: 2.1, front: 2.6 };
const ROOF = { thickness: 0.2, side: 0.35, front: 0.55, back: 0.32 };

/** Without the texture of the brown coat, which is part of the model file. */
export function paddockTextures(low: boolean): string[] {
  return ["black", "white"].map((coat) => coatTexturePath(coatLook(coat), low));
}

export function* buildPaddock(
  scene: Scene,
  stable: HorseStable,
  paddock: Paddock,
  shadows: ShadowGenerator,
  pbr: boolean,
): Steps<PaddockHandle> {
  const kit = new MeshKit(Number.POSITIVE_INFINITY); // small enough to merge all meshes of a material into one
  for (const fence of paddock.fences) {
    buildFence(kit, fence);
    yield;
  }
  buildShelter(kit, paddock);
  yield;
  buildFeed(kit, paddock);
  const root = new TransformNode("paddock", scene);
  for (const mesh of kit.build(scene, pbr, pbr).meshes) {
    mesh.parent = root;
    mesh.isPickable = false;
    mesh.receiveShadows = true;
    mesh.freezeWorldMatrix();
    shadows.addShadowCaster(mesh, false);
  }

  const horses = yield* placeHorses(stable, paddock);
  let casts = false;
  return {
    root,
    horses: horses.length,
    setQuality(quality) {
      if (casts === (quality !== "low")) return;
      casts = !casts;
      for (const mesh of horses.flatMap(({ meshes }) => meshes)) {
        if (casts) shadows.addShadowCaster(mesh, false);
        else shadows.removeShadowCaster(mesh, false);
      }
    },
  };
}

function* placeHorses(stable: HorseStable, { horses }: Paddock): Steps<CharacterInstance[]> {
  const placed: CharacterInstance[] = [];
  for (const { x, z, yaw, coat, pose } of horses) {
    yield;
    const horse = stable.make(HORSE_COATS[coat]!, 0.94 + 0.04 * placed.length);
    if (!horse) break;
    yield;
    horse.root.position.set(x, groundHeight(x, z), z);
    horse.root.rotation.y = yaw;
    if (pose === "graze") playHorseClip(horse, ["Idle2", "Idle"], 1, GRAZE_FRAME);
    else playHorseClip(horse, ["Idle"], 1, 0.2 + 0.3 * placed.length);
    placed.push(horse);
  }
  return placed;
}

function post(kit: MeshKit, x: number, z: number, height = 1.3): void {
  const pose: KitPose = { x, z, yaw: 0.05 * Math.sin(3.1 * x + z) };
  kit.box("wood", pose, 0, 0, 0.15, 0.15, -0.05, height);
  const cap = [
    [0.106, height],
    [0, height + 0.07],
  ] as const;
  kit.lathe("wood", pose, cap, 4, { phase: Math.PI / 4, flat: true });
}

function buildFence(kit: MeshKit, { ax, az, bx, bz }: RoadSegment): void {
  const sections = Math.max(1, Math.round(Math.hypot(bx - ax, bz - az) / FENCE_SECTION));
  const at = (share: number, height: number) => [ax + (bx - ax) * share, height, az + (bz - az) * share] as const;
  for (let i = 0; i <= sections; i++) {
    const [x, , z] = at(i / sections, 0);
    post(kit, x, z);
    if (i === sections) break;
    for (const { height, radius } of RAILS) {
      const middle = at((i + 0.5) / sections, height - 0.02 + 0.025 * Math.sin(1.7 * i + 5 * height));
      kit.rod("wood", at(i / sections, height), middle, radius, 6);
      kit.rod("wood", middle, at((i + 1) / sections, height), radius, 6);
    }
  }
}

function buildShelter(kit: MeshKit, { x1, x2, z2 }: Paddock): void {
  const front = z2 - SHELTER.depth;
  const slope = (SHELTER.front - SHELTER.back) / SHELTER.depth;
  const roofAt = (z: number): number => SHELTER.back + (z2 - z) * slope;
  const origin = (x: number, z: number): KitPose => ({ x, z, yaw: 0 });

  for (let x = x1 + 0.05; x < x2 - 0.05; x += 0.26) {
    const middle = Math.min(x + 0.13, x2 - 0.05);
    kit.box("planks", origin(middle, z2 + 0.06), 0, 0, 0.25, 0.05, 0, roofAt(z2 + 0.06) - 0.02);
  }
  for (const x of [x1, x2]) {
    for (let y = 0.08; y < 1.4; y += 0.27) {
      kit.box("planks", origin(x, z2 - SHELTER.depth / 2), 0, 0, 0.05, SHELTER.depth, y, y + 0.24);
    }
    post(kit, x, z2, 2.02);
  }

  const width = x2 - x1;
  const sections = Math.max(2, Math.round(width / 2.6));
  for (let i = 0; i <= sections; i++) post(kit, x1 + (width * i) / sections, front, 2.52);
  const middle = (x1 + x2) / 2;
  kit.box("wood", origin(middle, front), 0, 0, width + 0.3, 0.16, 2.38, 2.56);
  for (let i = 0; i <= 2 * sections; i++) {
    const x = x1 + (width * i) / (2 * sections);
    const [near, far] = [front - 0.45, z2 + 0.25];
    kit.rod("wood", [x, roofAt(near) - 0.02, near], [x, roofAt(far) - 0.02, far], 0.045, 5);
  }

  const [near, far] = [front - ROOF.front, z2 + ROOF.back];
  const roof: KitPose = {
    x: middle,
    y: roofAt((near + far) / 2),
    z: (near + far) / 2,
    yaw: 0,
    pitch: Math.atan(slope),
  };
  const length = Math.hypot(far - near, roofAt(near) - roofAt(far));
  kit.box("thatch", roof, 0, 0, width + 2 * ROOF.side, length, 0, ROOF.thickness, { bottom: true });
}

function buildFeed(kit: MeshKit, { x1, z1, x2, z2 }: Paddock): void {
  const trough: KitPose = { x: x1 + 0.95, z: z1 + 0.6, yaw: 0 };
  kit.box("planks", trough, 0, 0, 1.3, 0.5, 0.08, 0.46);
  kit.box("thatch", trough, 0, 0, 1.16, 0.38, 0.46, 0.56);
  for (const side of [-0.55, 0.55]) kit.box("wood", trough, side, 0, 0.1, 0.56, 0, 0.5);
  kit.box("thatch", { x: x2 - 0.75, z: z2 - 0.5, yaw: 0 }, 0, 0, 0.95, 0.55, 0, 0.5);
}
