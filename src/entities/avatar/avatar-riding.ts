/**
 * A body in the saddle: it follows the horse's back, moves with the gait, leans into turns and strikes to both sides.
 * The clips write the bones first, `apply` then bends what they wrote; a bone that no clip has written since keeps its
 * bend and is not bent twice.
 */
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { Matrix, Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { wrapAngle } from "#control/movement/angles";
import type { Crowd } from "#entities/crowd/crowd";
import { HorseGait } from "#entities/horses/horse-gait";
import { BodySkin } from "#entities/models/body-skin";
import { CLIP_FALLBACKS } from "#entities/models/clip-names";
import { groundPitch, HORSE_REACH } from "#entities/models/ground-pitch";
import { chainMatrix, chainTo } from "#entities/models/local-matrix";
import type { CharacterInstance } from "#entities/models/model-cache";
import {
  ANIM_SPEED,
  ATTACK_CLIP_MS,
  ATTACK_HIT_FRACTION,
  PLAYER_ATTACK_ANIM_SPEED,
} from "#shared/character/cast-timing";
import { clamp } from "#shared/clamp";
import { smoothstep } from "#shared/random/noise";
import type { AvatarClips } from "./avatar-clips";
import type { AvatarKind } from "./avatar-options";
import { DaggerFlights, type DaggerTarget } from "./dagger-flights";
import type { HeldItems } from "./held-items";
import { RideClips, type UpperClip } from "./ride-clips";
import {
  type Gait,
  proceduralSwingPose,
  type RiderPose,
  restingPose,
  riderMotion,
  type Side,
  stillRider,
  throwPose,
  torsoFollowPose,
  turnLean,
} from "./rider-motion";
import { RiderRig } from "./rider-rig";

interface Seat {
  up: number;
  fwd: number;
}

/** Metres and radians. */
const RIDE_SEAT = {
  seatBone: "Bip003-Spine1",
  /** On the horse's back, in the frame of the seat bone. */
  seatPoint: new Vector3(0.2017, -0.297, -0.0179),
  seatBehind: new Vector3(-0.0983, -0.297, -0.0179),
  /** Where the seat point is at rest, for a horse of size 1. */
  seatRest: { x: 0.047, z: 0.155 },
  /** Without a seat bone. */
  seatY: 1.05,
  /** Of riders with a small skeleton; the others sit by the model of the horse. */
  small: { up: -0.5, fwd: 0.2 },
  adult: new Map<string, Seat>([
    ["horse", { up: -0.46, fwd: 0.27 }],
    ["horse2", { up: -0.44, fwd: 0.27 }],
    ["horse3", { up: -0.44, fwd: 0.27 }],
  ]),
  /** What name tag and effects gain by the horse. */
  labelLift: 1.15,
};

/** Turns of the legs that bring them astride; the right ones are mirrored. */
const FULL_SIZE_LEGS = [
  { bone: "thigh_", left: "l", right: "r", turn: [0.95, 0, -0.34] },
  { bone: "calf_", left: "l", right: "r", turn: [-0.8, 0, 0] },
] as const;
const SMALL_LEGS = [{ bone: "upperleg.", left: "l", right: "r", turn: [0, 0, -0.85] }] as const;

const MOUNT_SLIDE_MS = 320;
/** The rider leaps this much higher than the saddle, metres. */
const LEAP = 0.35;
const LANDING_MS = 260;
/** Share of the horse's back pitch that the hips follow. */
const BACK_FOLLOW = 0.6;
const MAGE_RIDE_POSE_SCALE = 0.55;
const ASSASSIN_RIDE_SWING_MS = 1400;
const GAITS: readonly Gait[] = ["Idle", "Idle2", "Run", "Gallop"];

interface Leg {
  node: TransformNode;
  turn: Quaternion;
  last: Quaternion;
}

interface MountedAttack {
  start: number;
  ms: number;
  side: Side;
  aim: number | null;
  clip: UpperClip | null;
}

export interface RiderBody {
  readonly root: TransformNode;
  readonly attackKind: AvatarKind;
  readonly clips: AvatarClips;
  readonly held: HeldItems;
}

const UNTURNED = Quaternion.Identity();
const spread = new Quaternion();
const seatMatrix = new Matrix();
const seat = new Vector3();
const behind = new Vector3();

export class AvatarRiding {
  readonly flights = new DaggerFlights();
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
  /** Since when he gets onto a horse that he called; others he simply sits on. */
  private leapsAt = Number.NEGATIVE_INFINITY;
  /** He has got off and is on his way down. */
  private landing: { body: TransformNode; from: Vector3; at: number } | null = null;

  private attack: MountedAttack | null = null;
  private side: Side = -1;
  private readonly pose = restingPose();

  constructor(private readonly body: RiderBody) {
    this.upper = new RideClips(body.attackKind, (candidates) => body.clips.find(candidates));
  }

  get mounted(): boolean {
    return this.horse !== null;
  }

  /** Metres added to the body's height. */
  get lift(): number {
    return this.horse ? RIDE_SEAT.labelLift : 0;
  }

  /** Only a full skeleton can strike from the saddle. */
  get ridesToFight(): boolean {
    return this.horse !== null && this.rig.bound;
  }

  /** Takes the horse over. */
  mount(horse: CharacterInstance, horseModel: string, rider: CharacterInstance, now: number): void {
    this.dismount(now);
    this.landing = null;
    this.leapsAt = Number.NEGATIVE_INFINITY;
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

  /** The horse, for whoever places it now; `dismount` alone would take it away. */
  leaveHorse(): CharacterInstance | null {
    const { horse } = this;
    this.skin?.giveBack();
    this.horse = this.skin = null;
    if (horse) horse.root.parent = null;
    return horse;
  }

  dismount(now: number): void {
    this.flights.endFlights();
    this.attack = null;
    this.horse?.dispose();
    this.horse = this.skin = this.gait = this.slide = null;
    this.shadowed = false;
    this.roll = 0;
    this.legs = [];
    this.rig.clear();
    this.upper.clear();
    if (this.model) this.landing = { body: this.model.root, from: this.model.root.position.clone(), at: now };
    this.model = null;
  }

  /** @frame Also on foot: brings him down from the saddle. */
  land(now: number): void {
    if (!this.landing) return;
    const { body, from, at } = this.landing;
    const share = clamp((now - at) / LANDING_MS, 0, 1);
    from.scaleToRef(1 - share * share, body.position);
    if (share === 1) this.landing = null;
  }

  /** To the rider's body, and anew to each one that follows it. */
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

  /** @frame After `apply`. `crowd`: null when nobody sees it. */
  bendHorse(inView: boolean, crowd: Crowd | null): void {
    this.skin?.update(crowd !== null, true, inView, crowd);
  }

  /** Where a called horse stood when the rider took it: it slides under him while he leaps into the saddle. */
  slideFrom(x: number, z: number, now: number): void {
    const { root } = this.body;
    const dx = x - root.position.x;
    const dz = z - root.position.z;
    const sin = Math.sin(root.rotation.y);
    const cos = Math.cos(root.rotation.y);
    const local = { x: dx * cos - dz * sin, z: dx * sin + dz * cos, from: now };
    this.slide = Math.hypot(dx, dz) > 0.05 ? local : null;
    this.leapsAt = now;
  }

  // Attacks.

  /** `aim`: angle to the target, right is positive. */
  mountedAttack(now: number, intervalMs: number, aim: number | null): void {
    const { held } = this.body;
    const throws = this.body.attackKind === "assassin";
    const isOut = (side: Side): boolean => this.flights.isOut(side > 0 ? held.right : held.left);
    this.side = throws ? nextThrowHand(this.side, isOut) : swingSide(aim, this.side);
    const clip = this.body.attackKind === "assassin" ? null : this.upper.upperClip(this.side);
    this.attack = { start: now, ms: rideSwingMs(intervalMs), side: this.side, aim, clip };
  }

  /** Right after a strike. */
  throwDagger(target: DaggerTarget, now: number, hitDelayMs: number, flyMs: number): void {
    const item = this.side > 0 ? this.body.held.right : this.body.held.left;
    if (!this.ridesToFight || !item) return;
    const { attack } = this;
    const releaseAt = attack ? Math.max(now, attack.start + attack.ms * ATTACK_HIT_FRACTION) : now + hitDelayMs;
    this.flights.throw(item, target, releaseAt, now + hitDelayMs + flyMs, flyMs);
  }

  /** How long the strike still lasts for the weapon's trail; null without one. */
  swingMs(now: number): number | null {
    if (!this.attack || !this.ridesToFight) return null;
    return this.body.attackKind === "assassin" ? ASSASSIN_RIDE_SWING_MS : this.attack.start + this.attack.ms - now;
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
    const astride = clamp((now - this.leapsAt) / MOUNT_SLIDE_MS, 0, 1);
    const backPitch = this.sit(horse, model, now, astride);

    const pose = this.attackPose(now);
    const { attack } = this;
    if (this.body.attackKind !== "assassin" && this.rig.bound) {
      this.upper.apply(attack?.clip ?? null, attack ? (now - attack.start) / attack.ms : 0, this.side, astride);
    }
    for (const { node, turn, last } of this.legs) {
      const rotation = node.rotationQuaternion!;
      if (rotation.equalsWithEpsilon(last, 1e-6)) continue;
      Quaternion.SlerpToRef(UNTURNED, turn, astride, spread);
      last.copyFrom(rotation.multiplyInPlace(spread));
    }
    if (this.rig.bound) {
      this.rig.apply(this.motion, backPitch * BACK_FOLLOW, this.roll, pose);
      for (const { node, last } of this.legs) last.copyFrom(node.rotationQuaternion!);
      this.upper.remember();
    }
    this.flights.tickFlights(now);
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

  /** Puts the rider onto the horse's back, as it is in this frame, and answers its pitch. */
  private sit(horse: CharacterInstance, model: CharacterInstance, now: number, astride: number): number {
    let slideX = 0;
    let slideZ = 0;
    if (this.slide) {
      const left = 1 - smoothstep(0, MOUNT_SLIDE_MS, now - this.slide.from);
      slideX = this.slide.x * left;
      slideZ = this.slide.z * left;
      if (left === 0) this.slide = null;
    }
    horse.root.position.set(slideX, 0, slideZ);
    const { position, rotation } = this.body.root;
    horse.root.rotation.x = groundPitch(position.x, position.z, rotation.y, HORSE_REACH);

    const rider = (this.fullSize && RIDE_SEAT.adult.get(this.seatKey)) || RIDE_SEAT.small;
    if (this.seatChain.length === 0) {
      model.root.position.set(slideX, RIDE_SEAT.seatY + this.motion.bob, slideZ + rider.fwd);
      return 0;
    }
    chainMatrix(this.seatChain, seatMatrix);
    Vector3.TransformCoordinatesToRef(RIDE_SEAT.seatPoint, seatMatrix, seat);
    Vector3.TransformCoordinatesToRef(RIDE_SEAT.seatBehind, seatMatrix, behind);
    const size = horse.root.scaling.y;
    model.root.position.set(
      seat.x - RIDE_SEAT.seatRest.x * size,
      seat.y + rider.up + this.motion.bob,
      seat.z - RIDE_SEAT.seatRest.z * size + rider.fwd,
    );
    if (astride < 1) {
      model.root.position.scaleInPlace(smoothstep(0, 1, astride));
      model.root.position.y += LEAP * Math.sin(Math.PI * astride);
    }
    return Math.atan2(behind.y - seat.y, Math.hypot(behind.x - seat.x, behind.z - seat.z));
  }

  private attackPose(now: number): RiderPose | null {
    if (!this.attack) return null;
    const { start, ms, side, aim, clip } = this.attack;
    const u = (now - start) / ms;
    if (u >= 1) {
      this.attack = null;
      return null;
    }
    return this.body.attackKind === "assassin" ? throwPose(u, side, this.pose) : this.swingPose(u, side, aim, clip);
  }

  private swingPose(u: number, side: Side, aim: number | null, clip: UpperClip | null): RiderPose {
    if (!clip) return proceduralSwingPose(u, side, this.pose);
    const pose = torsoFollowPose(u, side, aim, this.pose);
    if (this.body.attackKind === "mage") {
      pose.lean *= MAGE_RIDE_POSE_SCALE;
      pose.twist *= MAGE_RIDE_POSE_SCALE;
      pose.bow *= MAGE_RIDE_POSE_SCALE;
    }
    return pose;
  }
}

function opposite(side: Side): Side {
  return side > 0 ? -1 : 1;
}

/** Toward the target, else to both sides in turn. */
function swingSide(aim: number | null, current: Side): Side {
  if (aim === null || Math.abs(Math.sin(aim)) <= 0.2) return opposite(current);
  return aim > 0 ? 1 : -1;
}

/** The hands take turns, unless the other one's dagger is still out. */
function nextThrowHand(current: Side, isOut: (side: Side) => boolean): Side {
  const other = opposite(current);
  return isOut(other) && !isOut(current) ? current : other;
}

/** A strike lasts as long as its clip, or as the interval when that is shorter. */
function rideSwingMs(intervalMs: number): number {
  const clip = ATTACK_CLIP_MS / (ANIM_SPEED * PLAYER_ATTACK_ANIM_SPEED);
  return intervalMs > 0 && intervalMs < clip ? intervalMs : clip;
}
