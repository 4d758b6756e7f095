/**
 * Poses a rider: the body follows the horse's back, moves with the gait and leans into turns. The clips set the bones
 * first, then `apply` bends them. If no clip has set a bone since the last frame, it is already bent and stays as it
 * is.
 */
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { Matrix, Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { wrapAngle } from "#control/movement/angles";
import type { Crowd } from "#entities/crowd/crowd";
import { HorseGait } from "#entities/horses/horse-gait";
import { BodySkin } from "#entities/models/body-skin";
import { CLIP_FALLBACKS } from "#entities/models/clip-names";
import { chainMatrix, chainTo } from "#entities/models/local-matrix";
import type { CharacterInstance } from "#entities/models/model-cache";
import { clamp } from "#shared/clamp";
import { smoothstep } from "#shared/random/noise";
import type { AvatarClips } from "./avatar-clips";
import type { AvatarKind } from "./avatar-options";
import type { HeldItems } from "./held-items";
import { MountedAttack } from "./mounted-attack";
import { RideClips } from "./ride-clips";
import { type Gait, type RiderMotion, riderMotion, stillRider, turnLean } from "./rider-motion";
import { RiderRig } from "./rider-rig";

interface Seat {
  up: number;
  fwd: number;
}

/** Where riders sit. Metres. */
const RIDE_SEAT = {
  seatBone: "Bip003-Spine1",
  /** Two points on the horse's back, in the space of the seat bone. */
  seatPoint: new Vector3(0.2017, -0.297, -0.0179),
  seatBehind: new Vector3(-0.0983, -0.297, -0.0179),
  /** Position of the seat point in the horse's rest pose, at scale 1. */
  seatRest: { x: 0.047, z: 0.155 },
  /** Height of the seat on horses without a seat bone. */
  seatY: 1.05,
  /** Offset for riders with a small skeleton. For all others it depends on the horse's model. */
  small: { up: -0.5, fwd: 0.2 },
  adult: new Map<string, Seat>([
    ["horse", { up: -0.46, fwd: 0.27 }],
    ["horse2", { up: -0.44, fwd: 0.27 }],
    ["horse3", { up: -0.44, fwd: 0.27 }],
  ]),
  /** Name tag and effects are this much higher on horseback. */
  labelLift: 1.15,
};

/** Rotations that spread the legs around the horse. Those of the right leg are mirrored. */
const FULL_SIZE_LEGS = [
  { bone: "thigh_", left: "l", right: "r", turn: [0.95, 0, -0.34] },
  { bone: "calf_", left: "l", right: "r", turn: [-0.8, 0, 0] },
] as const;
const SMALL_LEGS = [{ bone: "upperleg.", left: "l", right: "r", turn: [0, 0, -0.85] }] as const;

const MOUNT_SLIDE_MS = 320;
/** The rider's hips follow this share of the pitch of the horse's back. */
const BACK_FOLLOW = 0.6;
const GAITS: readonly Gait[] = ["Idle", "Idle2", "Run", "Gallop"];

interface Leg {
  node: TransformNode;
  turn: Quaternion;
  last: Quaternion;
}

export interface RiderBody {
  readonly root: TransformNode;
  readonly lift: number;
  readonly attackKind: AvatarKind;
  readonly clips: AvatarClips;
  readonly held: HeldItems;
}

/** For tests and tools. Positions are relative to the avatar. */
export interface MountDiag {
  model: string;
  gait: string | null;
  speed: number;
  scale: number;
  meshes: number;
  bounds: { min: number[]; max: number[] };
  horse: number[];
  rider: number[];
  seat: number[];
  legs: number;
  backPitch: number;
  roll: number;
  motion: RiderMotion;
  /** Null for riders with a small skeleton. */
  rig: ReturnType<RiderRig["probe"]>;
}

const seatMatrix = new Matrix();
const seat = new Vector3();
const behind = new Vector3();

export class AvatarRiding {
  readonly attack: MountedAttack;
  private horse: CharacterInstance | null = null;
  private skin: BodySkin | null = null;
  private model: CharacterInstance | null = null;
  private seatKey = "";
  private seatChain: TransformNode[] = [];
  private gait: HorseGait | null = null;
  private shadowed = false;

  private legs: Leg[] = [];
  private fullSize = false;
  private readonly rig = new RiderRig();
  private readonly upper: RideClips;
  private readonly motion = stillRider();
  private readonly weights: Record<Gait, number> = { Idle: 1, Idle2: 0, Run: 0, Gallop: 0 };
  private readonly phases: Record<Gait, number> = { Idle: 0, Idle2: 0, Run: 0, Gallop: 0 };

  private speed = 0;
  private sampledAt = 0;
  private sampledX = 0;
  private sampledZ = 0;
  private yaw = 0;
  private roll = 0;
  private slide: { x: number; z: number; from: number } | null = null;

  constructor(private readonly body: RiderBody) {
    this.upper = new RideClips(body.attackKind, (candidates) => body.clips.find(candidates));
    this.attack = new MountedAttack(body.attackKind, body.held, this.upper);
  }

  get mounted(): boolean {
    return this.horse !== null;
  }

  /** How much the horse adds to the body's height, metres. */
  get lift(): number {
    return this.horse ? RIDE_SEAT.labelLift : 0;
  }

  /** Whether the rider can attack on horseback: only bodies with a full skeleton can. */
  get ridesToFight(): boolean {
    return this.horse !== null && this.rig.bound;
  }

  /** Takes ownership of the horse. */
  mount(horse: CharacterInstance, horseModel: string, rider: CharacterInstance, now: number): void {
    this.dismount();
    const { root } = this.body;
    this.horse = horse;
    const meshes = horse.meshes.filter((mesh) => mesh.getTotalVertices() > 0);
    this.skin = new BodySkin(horse.root, meshes, horse.anims.values());
    this.skin.hold([]);
    horse.root.parent = root;
    horse.root.position.setAll(0);
    horse.root.rotation.setAll(0);
    this.seatKey = horseModel;
    const [seatNode] = horse.root.getChildTransformNodes(false, (node) => node.name === RIDE_SEAT.seatBone);
    this.seatChain = seatNode ? chainTo(seatNode, root) : [];
    for (const gait of GAITS) this.weights[gait] = gait === "Idle" ? 1 : 0;
    this.yaw = root.rotation.y;
    this.speed = 0;
    this.sampledAt = 0;
    this.bindRide(rider);
    this.gait = new HorseGait(horse);
    this.gait.update(0, now);
  }

  dismount(): void {
    this.attack.end();
    this.horse?.dispose();
    this.horse = this.skin = this.gait = this.slide = null;
    this.shadowed = false;
    this.roll = 0;
    this.legs = [];
    this.rig.clear();
    this.upper.clear();
    this.model?.root.position.set(0, this.body.lift, 0);
    this.model = null;
  }

  /** Connects the ride with the rider's body. Call it again for each new body. */
  bindRide(rider: CharacterInstance): void {
    this.model = rider;
    const nodes = new Map(rider.root.getChildTransformNodes(false).map((node) => [node.name, node]));
    this.fullSize = nodes.has("thigh_l");
    if (this.fullSize) this.rig.bind(rider.root);
    else this.rig.clear();
    this.upper.clear();
    if (this.rig.bound && this.body.attackKind !== "assassin") {
      this.upper.bind(rider.root, this.body.clips.find(CLIP_FALLBACKS.idle));
    }
    this.legs = [];
    for (const { bone, left, right, turn } of this.fullSize ? FULL_SIZE_LEGS : SMALL_LEGS) {
      for (const mirror of [1, -1]) {
        const node = nodes.get(bone + (mirror > 0 ? left : right));
        if (!node) continue;
        node.rotationQuaternion ??= Quaternion.FromEulerVector(node.rotation);
        const extra = Quaternion.FromEulerAngles(turn[0], turn[1] * mirror, turn[2] * mirror);
        this.legs.push({ node, turn: extra, last: new Quaternion(Number.NaN, 0, 0, 0) });
      }
    }
  }

  recoat(dress: (horse: CharacterInstance) => void): void {
    if (this.horse) dress(this.horse);
  }

  setShadow(on: boolean, shadows: ShadowGenerator): void {
    if (!this.horse || this.shadowed === on) return;
    this.shadowed = on;
    for (const mesh of this.horse.meshes) {
      if (on) shadows.addShadowCaster(mesh, false);
      else shadows.removeShadowCaster(mesh, false);
    }
  }

  get horseCasts(): boolean {
    return this.shadowed;
  }

  /** @frame After `apply`. `crowd`: null if the horse is out of sight. */
  bendHorse(inView: boolean, crowd: Crowd | null): void {
    this.skin?.update(crowd !== null, true, inView, crowd);
  }

  /** Where the called horse stood when the rider mounted it. Both slide from there to the rider's position. */
  slideFrom(x: number, z: number, now: number): void {
    const { root } = this.body;
    const dx = x - root.position.x;
    const dz = z - root.position.z;
    const sin = Math.sin(root.rotation.y);
    const cos = Math.cos(root.rotation.y);
    const local = { x: dx * cos - dz * sin, z: dx * sin + dz * cos, from: now };
    this.slide = Math.hypot(dx, dz) > 0.05 ? local : null;
  }

  /** Name of the horse's clip; null on foot. */
  get mountClip(): string | null {
    return this.gait?.current ?? null;
  }

  /** Details about the rider's seat, for debugging; null on foot. */
  mountDiag(): MountDiag | null {
    const { horse, model, seatKey, speed, roll, motion } = this;
    if (!horse || !model) return null;
    const { min, max } = horse.root.getHierarchyBoundingVectors();
    const backPitch = this.findSeat();
    return {
      model: seatKey,
      gait: this.mountClip,
      speed,
      scale: horse.root.scaling.y,
      meshes: horse.meshes.length,
      bounds: { min: min.asArray(), max: max.asArray() },
      horse: horse.root.position.asArray(),
      rider: model.root.position.asArray(),
      seat: seat.asArray(),
      legs: this.legs.length,
      backPitch,
      roll,
      motion: { ...motion },
      rig: this.rig.probe(this.body.root),
    };
  }

  rebindRide(): void {
    if (this.model) this.bindRide(this.model);
  }

  // The pose.

  /** @frame After the scene's animations. */
  apply(now: number, moving: boolean): void {
    const { horse, gait, model } = this;
    if (!horse || !gait || !model) return;
    const dt = (now - this.sampledAt) / 1000;
    this.measureSpeed(now, dt);
    const speed = moving ? this.speed : 0;
    gait.update(speed, now);
    const step = clamp(dt, 0, 0.1);
    this.followGait(gait, horse, step);
    this.leanIntoTurn(speed, step);
    const backPitch = this.sit(horse, model, now);

    const pose = this.attack.apply(now);
    for (const { node, turn, last } of this.legs) {
      const rotation = node.rotationQuaternion!;
      if (rotation.equalsWithEpsilon(last, 1e-6)) continue;
      last.copyFrom(rotation.multiplyInPlace(turn));
    }
    if (this.rig.bound) {
      this.rig.apply(this.motion, backPitch * BACK_FOLLOW, this.roll, pose);
      for (const { node, last } of this.legs) last.copyFrom(node.rotationQuaternion!);
      this.upper.remember();
    }
    this.attack.flights.tickFlights(now);
  }

  private measureSpeed(now: number, dt: number): void {
    const { x, z } = this.body.root.position;
    if (this.sampledAt > 0 && dt <= 0.001) return;
    if (this.sampledAt > 0) {
      const measured = Math.min(30, Math.hypot(x - this.sampledX, z - this.sampledZ) / dt);
      this.speed = dt > 0.5 ? measured : 0.75 * this.speed + 0.25 * measured;
    }
    this.sampledAt = now;
    this.sampledX = x;
    this.sampledZ = z;
  }

  private followGait(gait: HorseGait, horse: CharacterInstance, dt: number): void {
    const shown = gait.current ?? "Idle";
    const current: Gait = shown === "Run" || shown === "Gallop" || shown === "Idle2" ? shown : "Idle";
    const clip = horse.anims.get(shown);
    if (clip) this.phases[current] = clip.progress;
    const keep = Math.exp(-5 * dt);
    let first = true;
    for (const name of GAITS) {
      const wanted = name === current ? 1 : 0;
      const weight = wanted + (this.weights[name] - wanted) * keep;
      this.weights[name] = weight;
      if (weight < 0.002) continue;
      riderMotion(name, this.phases[name], this.motion, weight, !first);
      first = false;
    }
  }

  private leanIntoTurn(speed: number, dt: number): void {
    const { y } = this.body.root.rotation;
    const turned = wrapAngle(y - this.yaw);
    this.yaw = y;
    const wanted = dt > 0 ? turnLean(turned / dt, speed) : 0;
    this.roll += (wanted - this.roll) * (1 - Math.exp(-4 * dt));
  }

  /** Places the rider on the horse's back for this frame. Returns the pitch of the back. */
  private sit(horse: CharacterInstance, model: CharacterInstance, now: number): number {
    let slideX = 0;
    let slideZ = 0;
    if (this.slide) {
      const left = 1 - smoothstep(0, MOUNT_SLIDE_MS, now - this.slide.from);
      slideX = this.slide.x * left;
      slideZ = this.slide.z * left;
      if (left === 0) this.slide = null;
    }
    horse.root.position.set(slideX, 0, slideZ);

    const rider = (this.fullSize && RIDE_SEAT.adult.get(this.seatKey)) || RIDE_SEAT.small;
    if (this.seatChain.length === 0) {
      model.root.position.set(slideX, RIDE_SEAT.seatY + this.body.lift + this.motion.bob, slideZ + rider.fwd);
      return 0;
    }
    const backPitch = this.findSeat();
    const size = horse.root.scaling.y;
    model.root.position.set(
      seat.x - RIDE_SEAT.seatRest.x * size,
      seat.y + rider.up + this.body.lift + this.motion.bob,
      seat.z - RIDE_SEAT.seatRest.z * size + rider.fwd,
    );
    return backPitch;
  }

  /** Writes the seat's position into `seat`. Returns the pitch of the back. */
  private findSeat(): number {
    chainMatrix(this.seatChain, seatMatrix);
    Vector3.TransformCoordinatesToRef(RIDE_SEAT.seatPoint, seatMatrix, seat);
    Vector3.TransformCoordinatesToRef(RIDE_SEAT.seatBehind, seatMatrix, behind);
    return Math.atan2(behind.y - seat.y, Math.hypot(behind.x - seat.x, behind.z - seat.z));
  }
}
