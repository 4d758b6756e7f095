/**
 * One body in the world: a player, a monster or an NPC. The views set everything again in each frame; calls that change
 * nothing return at once. While the model is missing, a stand-in is shown, and all operations return false or null.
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
/** A falling body covers this share of the remaining way to the ground in each frame. */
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
  /** Both are set by the view. `speed`: metres per second. `distance`: metres from the camera's target. */
  speed = 0;
  distance = 0;
  /** Facing that overrides the one from the server, while a monster attacks; NaN for none. */
  aim = Number.NaN;
  disposed = false;
  private ground = Number.NaN;
  /** Height without the horse and without the larger size of elite monsters. */
  readonly baseHeight: number;
  /** Vertical scale of NPCs that are drawn taller or shorter. */
  stretch = 1;

  // Used by `GearLooks`. The keys are cleared when the body has to drop the item.
  bodyLook: BodyLook = { body: "", tint: null };
  weaponKey: string | null = null;
  shieldKey: string | null = null;
  /** Item id of the held weapon; "" for none. */
  heldId = "";
  /** The ring on the ground below this body, set by `GroundRings`. */
  aura: InstancedMesh | null = null;
  shade: GroundShade | null = null;

  /** The body or its shadow is in view. */
  seen = false;
  inView = false;
  private model: CharacterInstance | null = null;
  private skin: BodySkin | null = null;
  /** Number of the pose that the skin shows; -1 forces an update. */
  private bentPose = -1;
  /** Walks on four or more legs. */
  private isBeast = false;
  private bodies: AbstractMesh[] = [];
  private builtinWeapons: AbstractMesh[] = [];
  private readonly untinted = new Map<AbstractMesh, Material>();
  private hands: Hands = { body: "", right: null, left: null };
  private mouth: TransformNode | null | undefined;
  private standIn: AbstractMesh[] = [];
  private rune: { stone: RuneStone; yaw: number; phase: number; colors: readonly Color3[] } | null = null;

  private casters: AbstractMesh[] = [];
  /** Meshes that a hit colours: those that cast shadows, and the other detail levels of a rune stone. */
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

  /** Root of the model; null while there is only a stand-in. */
  get rig(): TransformNode | null {
    return this.model?.root ?? null;
  }

  /** Model key of the body; "" for a stand-in. */
  get bodyKey(): string {
    return this.hands.body;
  }

  /** The right hand. */
  get hand(): TransformNode | null {
    return this.hands.right;
  }

  /** Meshes of the body, without weapons that are part of its model. */
  get bodyMeshes(): readonly AbstractMesh[] {
    return this.bodies;
  }

  /** Meshes of the held weapon or, without one, of the weapons that are part of the body's model. */
  get weapons(): readonly AbstractMesh[] {
    return this.held.right ? this.held.meshes : this.builtinWeapons;
  }

  /** Whether the body is tinted. */
  get bodyTint(): boolean {
    return this.bodies.some(({ material }) => material?.name.endsWith("_tint"));
  }

  /** For tests: the left hand, and the parent node of the second dagger. */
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

  /** False if the model isn't loaded yet. */
  swapBody(modelKey: string): boolean {
    const next = this.models.character(modelKey, this.baseHeight);
    if (!next) return false;
    if (!this.model) {
      this.forgetWeapon(); // a stand-in has no hands, so the items were dropped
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

  /** Null restores the original materials. */
  tintBody(tint: Rgb | null, make: (material: Material, tint: Rgb) => Material): void {
    for (const mesh of this.bodies) {
      const plain = this.untinted.get(mesh) ?? mesh.material;
      if (!plain) continue;
      this.untinted.set(mesh, plain);
      mesh.material = tint ? make(plain, tint) : plain;
    }
  }

  /** Returns whether this is a change. */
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

  /** Takes ownership of the stone. `yaw`: in world space, independent of the monster's facing. */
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

  /** Shows a simple shape because the model is missing. */
  showStandIn(): void {
    if (this.standIn.length > 0) return;
    const { model, height, color } = this.options;
    this.standIn = buildStandIn(this.root, model === "crystal" ? "crystal" : "body", height, color);
    this.setCasters(this.standIn.slice(0, 1));
  }

  /** Takes ownership of the item. Disposes it if the body has no hand for it. */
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

  // @frame Call these in this order. `now`: page clock.

  place(x: number, z: number, facing: number): void {
    const isThere = this.x === x && this.z === z && this.facing === facing && !Number.isNaN(this.ground);
    this.x = x;
    this.z = z;
    this.facing = facing;
    if (!isThere) this.moveRoot();
    // `poseDeath` has lowered a dying body, and will do so again.
    else if (this.root.position.y !== this.ground) this.root.position.y = this.ground;
  }

  private moveRoot(): void {
    const { root, x, z } = this;
    this.ground = groundHeight(x, z);
    root.position.set(x, this.ground, z);
    root.rotation.y = facingToYaw(this.facing);
  }

  /** Tilts fallen bodies to match the slope. Standing ones stay upright. */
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
    // Changes the colour, not `emissiveIntensity`: each change of that makes the engine check every mesh of the scene.
    for (let i = 0; i < colors.length; i++) colors[i]!.scaleToRef(glow, stone.materials[i]!.emissiveColor);
  }

  setVisible(on: boolean): void {
    if (this.root.isEnabled(false) === on) return;
    this.root.setEnabled(on);
    // Ends the flights, because a hidden body gets no updates, and its daggers would stop in the air.
    if (!on) this.riding.attack.flights.endFlights();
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

  /** Call it after everything that moves the bones. */
  draw(crowd: Crowd): void {
    if (!this.skin || !this.model || !this.root.isEnabled(false)) return;
    const { mounted } = this.riding;
    const { changes } = this.model.pose;
    const bent = this.seen && (mounted || this.bentPose !== changes);
    if (bent) this.bentPose = mounted ? -1 : changes;
    this.skin.update(bent, !this.deathPosed && !mounted, this.inView, this.seen ? crowd : null);
  }

  /** @frame Poses the horse's skin. */
  bendHorse(crowd: Crowd): void {
    if (this.root.isEnabled(false)) this.riding.bendHorse(this.inView, this.seen ? crowd : null);
  }

  /** @frame Call it when something other than the clips has moved the bones. */
  bonesMoved(): void {
    this.bentPose = -1;
  }

  /** Call it after the scene's animations, while the body rides. */
  applyRide(now: number): void {
    this.riding.apply(now, this.clips.riderMoves);
  }

  // Actions. They return false if the body can't do them now.

  /** `aim`: angle to the target, positive to the right. Only used on horseback. */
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

  /** The nodes that leave a weapon trail. Call it right after a swing has started. */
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

  /** Takes ownership of the horse. Null removes the current one. */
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

  /** Length of the death clip; 0 if there is none. */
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

  /** Undoes the death pose when the body is alive again. */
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

  /** Height of the model above the ground, metres. */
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

  /** Removes flash and shadows before the meshes change, and adds them to the new meshes. */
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
  // Also disposes the textures, which were copied as well.
  for (const material of stone.materials) material.dispose(false, true);
}
