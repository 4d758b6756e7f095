/**
 * One body in the world: a player, a monster, an NPC. Whoever shows it tells it everything anew in each frame; calls
 * that change nothing cost nothing. Without a model there is a stand-in, and every operation answers false or null.
 */
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { Material } from "@babylonjs/core/Materials/material";
import type { Color3 } from "@babylonjs/core/Maths/math.color";
import type { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { InstancedMesh } from "@babylonjs/core/Meshes/instancedMesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { facingToYaw } from "#control/movement/angles";
import type { Crowd } from "#entities/crowd/crowd";
import type { BodyLook } from "#entities/gear/looks/body-looks";
import type { ShieldLook } from "#entities/gear/looks/shield-looks";
import type { WeaponLook } from "#entities/gear/looks/weapon-looks";
import { BodySkin } from "#entities/models/body-skin";
import { groundPitch } from "#entities/models/ground-pitch";
import type { CharacterInstance, ModelCache, RuneStone } from "#entities/models/model-cache";
import { runeGlow } from "#entities/models/rune-stones";
import type { GroundShade } from "#entities/monsters/ground-shades";
import { ELITE_SCALE } from "#shared/character/cast-timing";
import { groundHeight } from "#world/ground/ground-height";
import type { Rgb } from "#world/scene/rgb";
import { AvatarClips, type BaseState } from "./avatar-clips";
import { AvatarFlash } from "./avatar-flash";
import type { AvatarKind, AvatarOptions } from "./avatar-options";
import { AvatarRiding } from "./avatar-riding";
import {
  type DeathPlan,
  type DissolvePose,
  deathClipWarp,
  deathDissolvePose,
  deathFallPose,
  type FallPose,
} from "./death-pose";
import { BUILTIN_WEAPON_PATTERN, type Hands, HeldItems, handsOf } from "./held-items";
import { NameTag, type TagClass } from "./name-tag";
import type { ShownAvatar } from "./shown-avatar";
import { buildStandIn } from "./stand-in";

const PULSE_MS = 180;
const RUNE_FLARE_MS = 380;
const FALL_MS = 900;
const BOSS_GLOW = 1.25;
/** Of the way onto the ground, in each frame. */
const FALLING_SHARE = 0.08;

const fallPose: FallPose = { sink: 0, tilt: 0, squash: 1 };
const dissolvePose: DissolvePose = { sink: 0, squash: 1, spread: 1, glow: 0 };

export class Avatar implements ShownAvatar {
  readonly root: TransformNode;
  readonly tag: NameTag;
  readonly clips: AvatarClips;
  readonly held: HeldItems;
  readonly riding: AvatarRiding;
  x = 0;
  z = 0;
  facing = 0;
  /** Written by the view: metres a second, and metres from the camera's target. */
  speed = 0;
  distance = 0;
  /** Looks there instead of ahead; NaN for nowhere. */
  aim = Number.NaN;
  disposed = false;
  private ground = Number.NaN;
  /** Without horse and elite size. */
  readonly baseHeight: number;
  /** Of NPCs that are drawn stretched. */
  stretch = 1;

  // Kept here for the gear: the keys are cleared when an item has to be dropped.
  bodyLook: BodyLook = { body: "", tint: null };
  weaponKey: string | null = null;
  shieldKey: string | null = null;
  /** Item id of the weapon in the hand; "" for none. */
  heldId = "";
  /** Under the root, set by the ground rings. */
  aura: InstancedMesh | null = null;
  shade: GroundShade | null = null;

  /** Somebody can see it, or its shadow. */
  seen = false;
  inView = false;
  private model: CharacterInstance | null = null;
  private skin: BodySkin | null = null;
  /** The pose that its skin shows; -1 to bend it anew. */
  private bentPose = -1;
  /** Goes on all its legs. */
  private isBeast = false;
  private bodies: AbstractMesh[] = [];
  private builtinWeapons: AbstractMesh[] = [];
  private readonly untinted = new Map<AbstractMesh, Material>();
  private hands: Hands = { body: "", right: null, left: null };
  private mouth: TransformNode | null | undefined;
  private standIn: AbstractMesh[] = [];
  private rune: { stone: RuneStone; yaw: number; phase: number; colors: readonly Color3[] } | null = null;

  private casters: AbstractMesh[] = [];
  /** Those that cast shadows, and the farther levels of a rune stone. */
  private flashed: AbstractMesh[] = [];
  private casting = false;
  private readonly flash: AvatarFlash;
  private elite = false;
  private pulseUntil = 0;
  private hitAt = Number.NEGATIVE_INFINITY;
  private broken = false;
  private deathPosed = false;

  constructor(
    scene: Scene,
    private readonly models: ModelCache,
    private readonly shadows: ShadowGenerator,
    labels: HTMLElement,
    private readonly options: AvatarOptions,
    tagClass: TagClass,
    readonly attackKind: AvatarKind = "monster",
    moveClips?: readonly string[],
  ) {
    this.root = new TransformNode("avatar", scene);
    this.baseHeight = options.height;
    this.clips = new AvatarClips(attackKind, moveClips);
    this.held = new HeldItems(attackKind);
    this.riding = new AvatarRiding(this);
    this.flash = new AvatarFlash(attackKind !== "monster");
    this.tag = new NameTag(labels, tagClass);

    const model = models.character(options.model, options.height, options.style);
    if (model) this.setModel(options.model, model);
    else if (!options.rune) this.showStandIn();
  }

  get label(): HTMLElement {
    return this.tag.element;
  }

  get height(): number {
    return this.baseHeight * this.stretch * (this.elite ? ELITE_SCALE : 1) + this.riding.lift;
  }

  // The body.

  get hasModel(): boolean {
    return this.model !== null;
  }

  /** Null while there is only a stand-in. */
  get rig(): TransformNode | null {
    return this.model?.root ?? null;
  }

  /** Model key of the body that it shows; "" for a stand-in. */
  get bodyKey(): string {
    return this.hands.body;
  }

  /** The right one. */
  get hand(): TransformNode | null {
    return this.hands.right;
  }

  /** Without the weapons that are part of it. */
  get bodyMeshes(): readonly AbstractMesh[] {
    return this.bodies;
  }

  /** Of the held weapon, else those that are part of the body. */
  get weapons(): readonly AbstractMesh[] {
    return this.held.right ? this.held.meshes : this.builtinWeapons;
  }

  /** It wears a tint. */
  get bodyTint(): boolean {
    return this.bodies.some(({ material }) => material?.name.endsWith("_tint"));
  }

  /** The left hand, and whose child the second dagger is. */
  get offHandInfo(): { left: string | null; leftScale: number; offParent: string | null } {
    const { left } = this.hands;
    left?.computeWorldMatrix(true);
    const offParent = this.held.left?.node.parent?.name ?? null;
    return { left: left?.name ?? null, leftScale: left?.absoluteScaling.y ?? 0, offParent };
  }

  mouthPoint(): Vector3 | null {
    if (this.mouth === undefined) {
      const { mouth } = this.options;
      this.mouth = this.model && mouth ? (findNode(this.model.root, mouth) ?? null) : null;
    }
    return this.mouth?.getAbsolutePosition() ?? null;
  }

  /** False while the model is not loaded. */
  swapBody(modelKey: string): boolean {
    const next = this.models.character(modelKey, this.baseHeight);
    if (!next) return false;
    if (!this.model) {
      this.forgetWeapon(); // a stand-in had no hands for them
      this.shieldKey = null;
    }
    this.withoutMarks(() => {
      this.riding.attack.flights.endFlights();
      this.skin?.letGo();
      this.held.release();
      this.model?.dispose();
      this.dropStandIn();
      this.setModel(modelKey, next);
      const { weaponLost, shieldLost } = this.held.takeUp(this.hands);
      if (weaponLost) this.forgetWeapon();
      if (shieldLost) this.shieldKey = null;
      this.showWeapons();
      if (this.riding.mounted) this.riding.bindRide(next);
    });
    return true;
  }

  /** Null gives the first materials back. */
  tintBody(tint: Rgb | null, make: (material: Material, tint: Rgb) => Material): void {
    for (const mesh of this.bodies) {
      const plain = this.untinted.get(mesh) ?? mesh.material;
      if (!plain) continue;
      this.untinted.set(mesh, plain);
      mesh.material = tint ? make(plain, tint) : plain;
    }
  }

  /** True when that is new. */
  setElite(on: boolean): boolean {
    if (this.elite === on) return false;
    this.elite = on;
    this.root.scaling.setAll(on ? ELITE_SCALE : 1);
    this.tag.mark("elite", on);
    return true;
  }

  setGhost(visibility: number): void {
    for (const mesh of this.bodies) mesh.visibility = visibility;
  }

  /** Takes the stone over. `yaw`: in the world, whatever way the monster looks. */
  setRuneStone(stone: RuneStone, yaw: number, phase: number): void {
    if (this.disposed) {
      disposeRune(stone);
      return;
    }
    this.withoutMarks(() => {
      this.dropStandIn();
      stone.root.parent = this.root;
      stone.root.rotation.y = yaw - this.root.rotation.y;
      this.rune = { stone, yaw, phase, colors: stone.materials.map(({ emissiveColor }) => emissiveColor.clone()) };
      this.setCasters([stone.base], stone.levels);
    });
  }

  /** For a model that is missing. */
  showStandIn(): void {
    if (this.standIn.length > 0) return;
    const { model, height, color } = this.options;
    this.standIn = buildStandIn(this.root, model === "crystal" ? "crystal" : "body", height, color);
    this.setCasters(this.standIn.slice(0, 1));
  }

  /** Takes the item over; it goes when there is no hand for it. */
  setHeld(item: TransformNode | null, look: WeaponLook | null): void {
    this.withoutMarks(() => {
      this.riding.attack.flights.endFlights();
      this.held.setWeapon(item, look, this.hands);
      this.showWeapons();
    });
  }

  setShield(item: TransformNode | null, look: ShieldLook | null): void {
    this.held.setShield(item, look, this.hands);
    this.skin?.hold(this.held.all);
  }

  // @frame In this order; page ms.

  place(x: number, z: number, facing: number): void {
    const isThere = this.x === x && this.z === z && this.facing === facing && !Number.isNaN(this.ground);
    this.x = x;
    this.z = z;
    this.facing = facing;
    if (!isThere) this.moveRoot();
    else if (this.root.position.y !== this.ground) this.root.position.y = this.ground; // a dying body sinks
  }

  private moveRoot(): void {
    const { root, x, z } = this;
    this.ground = groundHeight(x, z);
    root.position.set(x, this.ground, z);
    root.rotation.y = facingToYaw(this.facing);
  }

  /** Whoever stands on a slope stands upright, but the fallen lie along it. */
  private layFallen({ root: { rotation } }: CharacterInstance): void {
    if (!this.broken && rotation.x === 0) return;
    const pitch = this.broken ? groundPitch(this.x, this.z, this.root.rotation.y, this.baseHeight / 2) : 0;
    const left = pitch - rotation.x;
    rotation.x = Math.abs(left) < 0.002 ? pitch : rotation.x + left * FALLING_SHARE;
  }

  setAnim(state: BaseState, now: number): void {
    this.broken = state === "dead";
    this.clips.request(state, now);
  }

  tick(now: number): void {
    this.flash.fade(now);
    if (this.model) {
      this.layFallen(this.model);
      return;
    }
    const pulse = now < this.pulseUntil ? 1 + 0.07 * Math.sin(((this.pulseUntil - now) / PULSE_MS) * Math.PI) : 1;
    for (const mesh of this.standIn) if (mesh.scaling.x !== pulse) mesh.scaling.setAll(pulse);
    if (!this.rune) return;
    const { stone, yaw, phase, colors } = this.rune;
    const turn = yaw - this.root.rotation.y;
    if (stone.root.rotation.y !== turn) stone.root.rotation.y = turn;
    const glow = runeGlow(now, phase, 1 - (now - this.hitAt) / RUNE_FLARE_MS, this.broken);
    // Not by the material's intensity: each change of it makes the engine check every mesh of the scene.
    for (let i = 0; i < colors.length; i++) colors[i]!.scaleToRef(glow, stone.materials[i]!.emissiveColor);
  }

  setVisible(on: boolean): void {
    if (this.root.isEnabled(false) === on) return;
    this.root.setEnabled(on);
    if (!on) this.riding.attack.flights.endFlights(); // a dagger in the air would stay there
  }

  get casts(): boolean {
    return this.casting;
  }

  setShadow(on: boolean): void {
    if (this.casting === on) return;
    this.casting = on;
    for (const mesh of this.casters) {
      if (on) this.shadows.addShadowCaster(mesh, false);
      else this.shadows.removeShadowCaster(mesh, false);
    }
  }

  /** After all who move its bones. */
  draw(crowd: Crowd): void {
    if (!this.skin || !this.model || !this.root.isEnabled(false)) return;
    const { mounted } = this.riding;
    const { changes } = this.model.pose;
    const bent = this.seen && (mounted || this.bentPose !== changes);
    if (bent) this.bentPose = mounted ? -1 : changes;
    this.skin.update(bent, !this.deathPosed && !mounted, this.inView, this.seen ? crowd : null);
  }

  /** @frame The horse can do without a shadow where its rider has one. */
  bendHorse(crowd: Crowd): void {
    if (this.root.isEnabled(false)) this.riding.bendHorse(this.inView, this.seen ? crowd : null);
  }

  /** @frame Somebody besides its clips has moved them. */
  bonesMoved(): void {
    this.bentPose = -1;
  }

  /** After the scene's animations, while it rides. */
  applyRide(now: number): void {
    this.riding.apply(now, this.clips.riderMoves);
  }

  // Actions; false when refused.

  /** `aim`: angle to the target, right is positive; only from horseback. */
  attack(now: number, intervalMs = 0, aim: number | null = null): boolean {
    if (!this.riding.ridesToFight) return this.clips.attack(now, intervalMs);
    if (this.clips.blocksAttack(now)) return false;
    this.riding.attack.start(now, intervalMs, aim);
    return true;
  }

  skill(skillId: string | null, now: number, castMs = 0): boolean {
    return this.clips.skill(skillId, now, castMs);
  }

  hit(now: number): boolean {
    if (this.riding.mounted || this.broken) return false;
    this.pulseUntil = now + PULSE_MS;
    this.hitAt = now;
    return this.clips.hit(now);
  }

  get lastHitAt(): number {
    return this.hitAt;
  }

  setFlash(on: boolean, now: number): void {
    if (on) this.flash.start(this.flashed, now);
    else this.flash.stop();
  }

  /** For the weapon trails, right after a swing has started. */
  trailBlades(): readonly TransformNode[] {
    const blades: TransformNode[] = [];
    for (const item of [this.held.right, this.held.left]) if (item) blades.push(item.node);
    return blades;
  }

  swingMs(now: number): number {
    return (this.riding.ridesToFight && this.riding.attack.swingMs(now)) || this.clips.actionMs(now);
  }

  // The horse.

  get mounted(): boolean {
    return this.riding.mounted;
  }

  /** Takes the horse over; null takes it away. */
  setMount(horse: CharacterInstance | null, modelKey = "horse", now = performance.now()): void {
    if (horse && this.model) this.riding.mount(horse, modelKey, this.model, now);
    else {
      horse?.dispose();
      this.riding.dismount();
    }
    this.clips.ride(this.riding.mounted, now);
  }

  setMountShadow(on: boolean): void {
    this.riding.setShadow(on, this.shadows);
  }

  // Death.

  /** 0 without a clip. */
  deathClipMs(): number {
    return this.clips.deathClipMs();
  }

  /** @frame */
  poseDeath(ageMs: number, plan: DeathPlan, glow: Rgb, boss: boolean): void {
    this.deathPosed = true;
    let { sink, tilt, squash } = deathFallPose(0, fallPose);
    let spread = 1;
    const clip = this.clips.deathClipMs();
    if (clip > 0) {
      const share = Math.min(1, ageMs / clip);
      this.clips.poseDeath(this.isBeast ? deathClipWarp(share) : share);
    } else if (this.model) ({ sink, tilt, squash } = deathFallPose(ageMs / FALL_MS, fallPose));

    if (ageMs >= plan.dissolveAt) {
      const gone = deathDissolvePose(
        (ageMs - plan.dissolveAt) / Math.max(1, plan.goneAt - plan.dissolveAt),
        dissolvePose,
      );
      sink += gone.sink;
      squash *= gone.squash;
      spread = gone.spread;
      this.flash.setDeathGlow(this.flashed, glow, Math.min(1, gone.glow * (boss ? BOSS_GLOW : 1)));
    }
    const size = this.elite ? ELITE_SCALE : 1;
    this.root.position.y = this.ground - sink * this.baseHeight;
    this.root.rotation.z = tilt;
    this.root.scaling.set(size * spread, size * squash, size * spread);
  }

  /** Back to life. */
  clearDeath(): void {
    if (!this.deathPosed) return;
    this.deathPosed = false;
    this.root.position.y = this.ground;
    this.root.rotation.z = 0;
    this.root.scaling.setAll(this.elite ? ELITE_SCALE : 1);
    this.flash.stop();
  }

  dispose(): void {
    this.disposed = true;
    this.setShadow(false);
    this.riding.dismount();
    this.model?.dispose();
    if (this.rune) disposeRune(this.rune.stone);
    this.dropStandIn();
    this.root.dispose();
    this.tag.dispose();
  }

  /** Of the model above the ground, metres. */
  get lift(): number {
    return (this.options.lift ?? 0) * this.baseHeight;
  }

  private setModel(key: string, model: CharacterInstance): void {
    this.model = model;
    this.isBeast = /^c[A-Z]/.test(key);
    this.mouth = undefined;
    this.untinted.clear();
    model.root.parent = this.root;
    model.root.rotation.y += this.options.yaw ?? 0;
    model.root.position.y = this.lift;
    this.hands = handsOf(model.root, key);
    const meshes = model.meshes.filter((mesh) => mesh.getTotalVertices() > 0);
    this.skin = new BodySkin(model.root, meshes, model.anims.values());
    this.bentPose = -1;
    this.builtinWeapons = meshes.filter((mesh) => BUILTIN_WEAPON_PATTERN.test(mesh.name));
    this.bodies = meshes.filter((mesh) => !BUILTIN_WEAPON_PATTERN.test(mesh.name));
    this.clips.setModel(model);
    this.showWeapons();
  }

  private dropStandIn(): void {
    for (const mesh of this.standIn) mesh.dispose(false, true);
    this.standIn = [];
  }

  private showWeapons(): void {
    for (const mesh of this.builtinWeapons) mesh.setEnabled(!this.held.right);
    this.skin?.hold(this.held.all);
    this.setCasters([...this.bodies, ...this.builtinWeapons, ...this.held.meshes]);
  }

  private setCasters(casters: AbstractMesh[], alsoFlashed: readonly AbstractMesh[] = []): void {
    this.casters = casters;
    this.flashed = [...casters, ...alsoFlashed];
  }

  /** Flash and shadows know the meshes: they let go of the old ones and take the new ones. */
  private withoutMarks(change: () => void): void {
    const { casting } = this;
    const { struckAt } = this.flash;
    this.setShadow(false);
    this.flash.stop();
    change();
    this.setShadow(casting);
    if (struckAt !== null) this.flash.start(this.flashed, struckAt);
  }

  private forgetWeapon(): void {
    this.weaponKey = null;
    this.heldId = "";
  }
}

function findNode(root: TransformNode, name: string): TransformNode | undefined {
  return root.getChildTransformNodes(false, (node) => node.name === name)[0];
}

function disposeRune(stone: RuneStone): void {
  stone.root.dispose();
  for (const material of stone.materials) material.dispose(false, true); // its textures are copies too
}
