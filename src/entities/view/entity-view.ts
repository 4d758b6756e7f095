/**
 * Shows all players, monsters, NPCs and drops in the world. The parts in this folder do the work. This class calls them
 * in the right order, and is the only one that other code uses.
 */
import { AnimationPropertiesOverride } from "@babylonjs/core/Animations/animationPropertiesOverride";
import type { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { Scene } from "@babylonjs/core/scene";
import type { ScreenPoint } from "#control/camera/screen-point";
import type { NearestBossInfo } from "#control/combat/combat-controller";
import { gameEvents, type LootDropEvent } from "#control/game-events";
import type { Avatar } from "#entities/avatar/avatar";
import type { MountDiag } from "#entities/avatar/avatar-riding";
import type { StrikeMoment } from "#entities/avatar/mounted-attack";
import { Crowd } from "#entities/crowd/crowd";
import { CosmeticRings } from "#entities/gear/cosmetic-rings";
import { GearGlows } from "#entities/gear/gear-glows";
import { GearLooks } from "#entities/gear/gear-looks";
import { TintedMaterials } from "#entities/gear/tinted-materials";
import { type CalledHorse, HorseCalls } from "#entities/horses/horse-calls";
import { HorseStable } from "#entities/horses/horse-stable";
import { LootView } from "#entities/loot/loot-view";
import type { ModelCache } from "#entities/models/model-cache";
import { GroundRings } from "#entities/monsters/ground-rings";
import { MonsterDeaths } from "#entities/monsters/monster-deaths";
import { MonsterDress } from "#entities/monsters/monster-dress";
import { MonsterQueries } from "#entities/monsters/monster-queries";
import { PetViews } from "#entities/pets/pet-views";
import type { Pose, WorldPoint } from "#fx/locate";
import { WeaponTrails } from "#fx/weapon-trails";
import { deviceBudget } from "#platform/settings/device-profile";
import type { EffectQuality } from "#platform/settings/settings-store";
import { rareTierOf } from "#shared/items/item-colors";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { CastMessage, DamageMessage, MountMessage } from "#shared/protocol/combat-messages";
import type { DropState, MonsterState, PlayerState, RoomState, StateMap } from "#shared/protocol/room-state";
import type { ClassId, EntityId, Point } from "#shared/protocol/words";
import type { Steps } from "#shared/steps";
import type { DeathEffects } from "#world/particles/death-effects";
import type { StoneMists } from "#world/particles/stone-mists";
import { ChestShake } from "./chest-shake";
import { CombatHooks } from "./combat-hooks";
import { Culling, ENTITY_RANGES } from "./culling";
import { DropViews } from "./drop-views";
import type { EntityContext } from "./entity-context";
import type { EntityEntry, SelfPose } from "./entity-entry";
import { EntityMap } from "./entity-map";
import { LineUp } from "./line-up";
import { MonsterViews } from "./monster-views";
import { MountSync } from "./mount-sync";
import { type NpcMarker, type NpcOptions, type NpcRole, NpcViews } from "./npc-views";
import { PlayerViews } from "./player-views";
import { type AimPoint, ScreenPicking } from "./screen-picking";
import { TagMarks } from "./tag-marks";
import { TargetRing } from "./target-ring";

/** A new clip fades in by this share per frame. */
const CLIP_BLENDING = 0.12;
const MAX_DEATH_STEP_MS = 1000;

export interface BodyInfo {
  /** Model key of the body. */
  body: string;
  clips: string[];
  height: number;
  hand: string | null;
  handScale: number;
  left: string | null;
  leftScale: number;
  offParent: string | null;
}

/** For tests. `self`: the own player's horse. */
export interface MountInfo {
  diag: MountDiag | null;
  riders: number;
  coatMaterials: number;
  selfMounted: boolean;
  selfHorseClip: string | null;
  selfHeight: number;
  horseShadows: boolean;
}

const lootDrop: LootDropEvent = { id: "", x: 0, z: 0, rarity: "", fresh: false, tier: null };

/** `now`: always the page clock. Queries reuse their results, which are valid until the next call. */
export class EntityView {
  /** Public for the paddock, which uses the same horses. */
  readonly stable: HorseStable;
  /** The session sets its `enabled` from the option `showRings`. */
  readonly cosRings: CosmeticRings;
  /** Whether the own player can have picked up a drop that has disappeared. Only then it flies to him. */
  mayHaveTaken: (dropId: string) => boolean = () => true;
  onHorseSound: (kind: "hoof" | "neigh", x: number, z: number) => void = () => {};

  private readonly ctx: EntityContext;
  /** The lists of players, monsters, NPCs and the line-up. */
  private readonly everybody: readonly (readonly { readonly avatar: Avatar }[])[];
  private readonly culling: Culling;
  private readonly weaponTrails: WeaponTrails;
  private readonly glows: GearGlows;
  private readonly groundRings: GroundRings;
  private readonly monsterQueries: MonsterQueries;
  private readonly horseCalls: HorseCalls;
  private readonly pets: PetViews;
  private readonly loot: LootView;
  private readonly marks: TagMarks;
  private readonly targetRing: TargetRing;
  private readonly picking: ScreenPicking;
  private readonly dropViews: DropViews;
  private readonly chest: ChestShake;
  private readonly npcViews: NpcViews;
  private readonly combat: CombatHooks;
  private readonly mounts: MountSync;
  private readonly playerViews: PlayerViews;
  private readonly monsterViews: MonsterViews;
  private readonly lineUp: LineUp;

  private readonly lazyModels = new Set<string>();
  private lastUpdateAt = 0;
  /** False until the first `sync`: drops that are there from the start don't fall. */
  private dropsSynced = false;

  constructor(
    scene: Scene,
    models: ModelCache,
    shadows: ShadowGenerator,
    map: MapInfo,
    /** The element for name tags in the heads-up display. */
    labels: HTMLElement,
  ) {
    const ctx: EntityContext = {
      scene,
      models,
      shadows,
      map,
      labels,
      selfId: "",
      crowd: new Crowd(scene, shadows),
      players: new EntityMap(),
      monsters: new EntityMap(),
      drops: new EntityMap(),
      npcs: new EntityMap(),
      focus: { x: 0, z: 0 },
      glowTime: 0,
      deathClock: 0,
      deathFx: null,
      disposed: false,
      lazyLoad: (model) => this.lazyLoad(model),
    };
    this.ctx = ctx;
    const tints = new TintedMaterials();
    this.culling = new Culling(ctx);
    this.stable = new HorseStable(models, scene, () => models.lowDetail);
    this.pets = new PetViews(models, map, shadows, labels);
    this.weaponTrails = new WeaponTrails(scene);
    this.cosRings = new CosmeticRings(scene, "high", deviceBudget().fewerEffects);
    this.horseCalls = new HorseCalls(this.stable, (kind, x, z) => this.onHorseSound(kind, x, z));
    this.loot = new LootView(scene, models, shadows);
    this.loot.handScale = (cls) => this.handScale(cls);

    this.glows = new GearGlows(ctx, tints, this.cosRings);
    const gear = new GearLooks(ctx, tints, this.glows);
    this.groundRings = new GroundRings(scene);
    const dress = new MonsterDress(ctx, tints, gear);
    this.lineUp = new LineUp(ctx, dress, tints);
    this.everybody = [ctx.players.list, ctx.monsters.list, ctx.npcs.list, this.lineUp.list];
    this.monsterQueries = new MonsterQueries(ctx);
    const deaths = new MonsterDeaths(ctx, this.monsterQueries);
    this.marks = new TagMarks(ctx);
    this.targetRing = new TargetRing(ctx);
    this.picking = new ScreenPicking(ctx, this.marks, this.monsterQueries, this.pets);
    this.dropViews = new DropViews(ctx, this.loot, (id) => this.mayHaveTaken(id));
    this.chest = new ChestShake(ctx, this.loot, this.picking, this.glows.particles.dot);
    this.npcViews = new NpcViews(ctx, tints, this.groundRings);
    this.combat = new CombatHooks(ctx, this.monsterQueries, this.weaponTrails);
    this.mounts = new MountSync(ctx, this.stable, this.horseCalls);

    const { culling, groundRings, marks, glows, cosRings, mounts, pets } = this;
    this.playerViews = new PlayerViews(ctx, { marks, gear, glows, cosRings, groundRings, mounts, pets, culling });
    this.monsterViews = new MonsterViews(ctx, { dress, deaths, rings: groundRings, culling });

    scene.onAfterAnimationsObservable.add(this.poseBodies);
    scene.animationPropertiesOverride = new AnimationPropertiesOverride();
    scene.animationPropertiesOverride.enableBlending = true;
    scene.animationPropertiesOverride.blendingSpeed = CLIP_BLENDING;
  }

  /** Set it before the first `sync`. NPCs can be added earlier. */
  set selfId(id: EntityId) {
    this.ctx.selfId = id;
  }

  get players(): ReadonlyMap<EntityId, EntityEntry<PlayerState>> {
    return this.ctx.players;
  }

  get monsters(): ReadonlyMap<EntityId, EntityEntry<MonsterState>> {
    return this.ctx.monsters;
  }

  /** Distance from the camera's target up to which bodies are drawn, metres. */
  get viewRange(): number {
    return this.culling.viewRange;
  }

  set viewRange(metres: number) {
    this.culling.viewRange = metres;
  }

  // Effects. Set them right after the construction; `dispose` frees them.

  setStoneMists(mists: StoneMists): void {
    this.monsterViews.stoneMists = mists;
  }

  setDeathFx(effects: DeathEffects): void {
    this.ctx.deathFx = effects;
  }

  // Graphics quality.

  setLootQuality(quality: EffectQuality): void {
    this.loot.setQuality(quality);
    this.weaponTrails.setQuality(quality);
    this.cosRings.setQuality(quality);
  }

  /** `factor`: brightness of glowing outlines, 1 on low quality and 0.8 otherwise. */
  setEdgeScale(factor: number): void {
    this.glows.setEdgeScale(factor);
  }

  setHorseShadows(on: boolean): void {
    this.mounts.horseShadows = on;
  }

  /**
   * Creates the bodies when the player enters a room, in steps, because it takes long. Call `sync` afterwards: it sets
   * their current state.
   */
  *arrive({ players, monsters }: RoomState, now: number): Steps<void> {
    const bodies: (() => unknown)[] = [];
    players.forEach((state, id) => void bodies.push(() => this.playerViews.meet(state, id, now)));
    monsters.forEach((state, id) => void bodies.push(() => this.monsterViews.meet(state, id, now)));
    for (const make of bodies) {
      yield;
      make();
    }
  }

  /**
   * Call it at every change of the room's state. All listeners of `lootDrop` have to be registered before the first
   * call.
   */
  sync(state: RoomState, now: number): void {
    this.playerViews.sync(state.players, now);
    this.monsterViews.sync(state.monsters, now);
    this.syncDrops(state.drops);
  }

  /** @frame `dt`: seconds. `self`: the predicted pose; null while the own player isn't in the room. */
  update(now: number, dt: number, camera: ArcRotateCamera, self: SelfPose | null): void {
    const { ctx } = this;
    const passed = this.lastUpdateAt === 0 ? 0 : Math.max(0, now - this.lastUpdateAt);
    const petStep = this.lastUpdateAt === 0 ? dt : passed / 1000;
    this.lastUpdateAt = now;
    ctx.deathClock += Math.min(passed, MAX_DEATH_STEP_MS);
    ctx.glowTime = now / 1000;
    ctx.focus.x = camera.target.x;
    ctx.focus.z = camera.target.z;

    this.groundRings.pulse(ctx.glowTime);
    this.glows.updateEdges();
    this.targetRing.update(now);

    this.cosRings.begin();
    this.playerViews.update(now, dt, self, petStep);
    this.cosRings.end(ctx.selfId, dt);
    this.monsterViews.update(now, dt);

    const npcs = ctx.npcs.list;
    for (let i = 0; i < npcs.length; i++) {
      const { avatar, model } = npcs[i]!;
      if (!avatar.hasModel) this.lazyLoad(model);
      this.culling.measure(avatar);
      this.culling.thinOut(avatar, this.culling.cull(avatar, true));
    }
    this.npcViews.npcIdle(now, dt, self);
    this.layShades();
    this.showDrops();
    this.loot.update(now, dt);
    this.chest.animateChestShake(dt);
    this.horseCalls.update(now);
  }

  /** @frame Call it after the scene is drawn. */
  placeLabels(): void {
    this.picking.placeLabels();
  }

  dispose(): void {
    const { ctx } = this;
    ctx.disposed = true;
    this.clearPreview();
    ctx.scene.onAfterAnimationsObservable.removeCallback(this.poseBodies);
    for (const { avatar } of ctx.players.values()) avatar.dispose();
    for (const { avatar } of ctx.monsters.values()) avatar.dispose();
    for (const [id, drop] of ctx.drops) this.dropViews.removeDrop(id, drop);
    for (const { avatar } of ctx.npcs.values()) avatar.dispose();
    for (const id of ctx.players.keys()) this.pets.remove(id);
    ctx.players.clear();
    ctx.monsters.clear();
    ctx.npcs.clear();
    this.chest.dispose();
    this.horseCalls.dispose();
    this.loot.dispose();
    this.cosRings.dispose();
    this.monsterViews.stoneMists?.dispose();
    ctx.deathFx?.dispose();
    this.glows.dispose();
    this.groundRings.dispose();
    this.targetRing.dispose();
    this.weaponTrails.dispose();
    this.picking.dispose();
    ctx.crowd.dispose();
  }

  // Screen positions, in page pixels.

  /** @frame `height`: metres above the ground. False if the point isn't in view. */
  project(x: number, height: number, z: number, out: ScreenPoint): boolean {
    return this.picking.project(x, height, z, out);
  }

  /** The player at this point, but never the own one. */
  playerAtScreen(x: number, y: number): EntityId | null {
    return this.picking.playerAtScreen(x, y);
  }

  /** The living player whose name tag is at this point. */
  playerByName(x: number, y: number): EntityId | null {
    return this.picking.playerByName(x, y);
  }

  /** The living monster at this point. */
  monsterAtScreen(x: number, y: number): EntityId | null {
    return this.picking.monsterAtScreen(x, y);
  }

  /** The player or NPC at this point, whichever is nearer. Null if a living monster stands in front of them. */
  pickAtScreen(x: number, y: number): NpcRole | EntityId | null {
    return this.picking.pickAtScreen(x, y);
  }

  /** Distance along the ground from the camera to the nearest body at this point, metres; infinite if there is none. */
  bodyDistance(x: number, y: number): number {
    return this.picking.bodyDistance(x, y);
  }

  // Where the middle of a body is on the page. `bodyScreen`: players and NPCs.

  monsterScreen(id: EntityId): ScreenPoint | null {
    return this.picking.monsterScreen(id);
  }

  bodyScreen(id: NpcRole | EntityId): ScreenPoint | null {
    return this.picking.bodyScreen(id);
  }

  /** @frame The own player's position according to the server, interpolated between updates. */
  selfPlace(now: number): Readonly<Point> | null {
    return this.ctx.players.get(this.ctx.selfId)?.buf.sample(now) ?? null;
  }

  // Targets and marks.

  /** @frame Sets the monster or player with the target ring. */
  setTarget(id: EntityId | null): void {
    this.targetRing.setTarget(id);
  }

  /** @frame The bodies that the own player can attack, with their radius. `inArena`: the own player is in an arena. */
  aimTargets(inArena: boolean): readonly Readonly<AimPoint>[] {
    return this.picking.aimTargets(inArena);
  }

  /** Ids of the party members on this map and channel. */
  get partyIds(): ReadonlySet<EntityId> {
    return this.marks.partyIds;
  }

  setParty(ids: ReadonlySet<EntityId>): void {
    this.marks.setParty(ids);
  }

  setDuelOpponent(id: EntityId | null): void {
    this.marks.setDuelOpponent(id);
  }

  /** Name of the enemy guild; null or "" without a war. */
  setWarEnemy(guild: string | null): void {
    this.marks.setWarEnemy(guild);
  }

  isWarEnemy(id: EntityId): boolean {
    return this.marks.isWarEnemy(id);
  }

  // Positions of players and monsters. False if the id isn't in view.

  /** @frame Writes a point near the head. `y`: metres above the ground, as `project` needs it. */
  anchor(id: EntityId, out: WorldPoint): boolean {
    return this.combat.anchor(id, out);
  }

  /** @frame */
  pose(id: EntityId, out: Pose): boolean {
    return this.combat.pose(id, out);
  }

  alive(id: EntityId): boolean {
    return this.combat.alive(id);
  }

  /** Ms between two basic attacks of a player; infinite if unknown. */
  attackMs(id: EntityId): number {
    return this.combat.attackMs(id);
  }

  // Monsters.

  /** Call it once the player sees the world: emits `bossSpawn` for all bosses, and from now on for each new one. */
  announceBosses(): void {
    this.monsterViews.announceBosses();
  }

  /** Radius in metres; 0 for an unknown type. */
  bodyRadius(monster: MonsterState): number {
    return this.monsterQueries.bodyRadius(monster);
  }

  /** @frame The nearest living boss in range. */
  nearestBoss(x: number, z: number, range: number): NearestBossInfo | null {
    return this.monsterQueries.nearestBoss(x, z, range);
  }

  /** Ms since the monster died; null if it is alive. */
  deathAge(id: EntityId): number | null {
    const death = this.ctx.monsters.get(id)?.death;
    return death ? Math.round(this.ctx.deathClock - death.at) : null;
  }

  monsterView(id: EntityId): { loaded: boolean; clip: string | null } | null {
    const avatar = this.ctx.monsters.get(id)?.avatar;
    return avatar ? { loaded: avatar.hasModel, clip: avatar.clips.clipAt(performance.now()) } : null;
  }

  /** For tools: shows monsters in rows at `from`, all facing `to`. */
  preview(...order: Parameters<LineUp["preview"]>): ReturnType<LineUp["preview"]> {
    return this.lineUp.preview(...order);
  }

  clearPreview(): void {
    this.lineUp.clearPreview();
  }

  // Drops.

  /** @frame */
  dropPoints(): Iterable<Readonly<Point> & { readonly id: string }> {
    return this.dropViews.dropPoints();
  }

  drop(id: string): DropState | undefined {
    return this.dropViews.drop(id);
  }

  dropName(drop: DropState): string {
    return this.dropViews.dropName(drop);
  }

  // NPCs. A new one replaces an earlier one with the same role.

  addNpc(x: number, z: number, facing: number, options?: NpcOptions): void {
    this.npcViews.addNpc(x, z, facing, options);
  }

  setNpcMarker(role: NpcRole, marker: NpcMarker | null): void {
    this.npcViews.setNpcMarker(role, marker);
  }

  npcMarker(role: NpcRole): NpcMarker | null {
    return this.npcViews.npcMarker(role);
  }

  // Events. `onDamage`, `onCast`, `selfSwing` and `selfSkill` are called by the combat controller.

  onDamage(message: DamageMessage, now: number): void {
    this.combat.onDamage(message, now);
  }

  onCast(message: CastMessage, now: number): void {
    this.combat.onCast(message, now);
  }

  /** This and `selfSkill` start at the key press, not when the server's message arrives. Both emit `cast`. */
  selfSwing(now: number, intervalMs: number): void {
    this.combat.selfSwing(now, intervalMs);
  }

  selfSkill(skillId: string, now: number, castMs: number): void {
    this.combat.selfSkill(skillId, now, castMs);
  }

  /** Call it when the server has refused the skill. */
  endSelfSkill(skillId: string, now: number): void {
    this.combat.endSelfSkill(skillId, now);
  }

  bossCast(bossId: EntityId, now: number, ms: number): void {
    this.combat.bossCast(bossId, now, ms);
  }

  /** `clear`: whether a straight path has no obstacles, including 0.7 m to each side. */
  onMountEvent(message: MountMessage, now: number, clear: (from: Point, to: Point) => boolean): void {
    this.mounts.onMountEvent(message, now, clear);
  }

  petFetch(playerId: EntityId, x: number, z: number): void {
    this.pets.fetch(playerId, x, z);
  }

  /** Returns the name of the clip that plays; null if the player can't play it now. */
  emote(playerId: EntityId, clips: readonly string[], loop: boolean): string | null {
    return this.combat.emote(playerId, clips, loop);
  }

  /** Colours the body as after a hit. Called by the effects. */
  flash(id: EntityId, on: boolean): void {
    this.combat.flash(id, on);
  }

  /**
   * Keeps showing the own weapon or armour at its old level until the smith's result is revealed; null shows the real
   * one.
   */
  holdSelfPlus(kind: "weapon" | "armor", plus: number | null): void {
    this.glows.holdSelfPlus(kind, plus);
  }

  // For tests and tools: what is shown now, and frozen poses.

  playerClip(id: EntityId): string | null {
    return this.ctx.players.get(id)?.avatar.clips.clipAt(performance.now()) ?? null;
  }

  playerClips(): Record<EntityId, string | null> {
    return Object.fromEntries([...this.ctx.players.keys()].map((id) => [id, this.playerClip(id)]));
  }

  /** Freezes the player at `ms` of a clip; null ends it. */
  holdClip(id: EntityId, clip: string | null, ms = 0): boolean {
    const clips = this.ctx.players.get(id)?.avatar.clips;
    const length = (clip && clips?.find([clip])?.ms) || 1;
    return clips?.hold(clip, Math.min(1, ms / length)) ?? false;
  }

  bodyInfo(id: EntityId): BodyInfo | null {
    const avatar = this.ctx.players.get(id)?.avatar;
    if (!avatar) return null;
    const { bodyKey, clips, height, hand, offHandInfo } = avatar;
    hand?.computeWorldMatrix(true);
    const handScale = hand?.absoluteScaling.y ?? 0;
    return { body: bodyKey, clips: clips.clipNames, height, hand: hand?.name ?? null, handScale, ...offHandInfo };
  }

  /** The held weapon's meshes, with their current materials. */
  weaponInfo(id: EntityId): { item: string; meshes: { name: string; material: string }[] } | null {
    const avatar = this.ctx.players.get(id)?.avatar;
    if (!avatar) return null;
    const meshes = avatar.held.meshes.map(({ name, material }) => ({ name, material: material?.name ?? "" }));
    return { item: avatar.heldId, meshes };
  }

  /** The player's whistle and called horse. `calls`: the number of called horses of all players. */
  callInfo(id: EntityId): { posing: boolean; weight: number; horse: CalledHorse | null; calls: number } {
    const weight = this.mounts.whistleWeight(id, performance.now());
    return {
      posing: weight !== null,
      weight: weight ?? 0,
      horse: this.horseCalls.where(id),
      calls: this.horseCalls.count,
    };
  }

  mountInfo(): MountInfo {
    const self = this.ctx.players.get(this.ctx.selfId)?.avatar;
    return {
      diag: self?.riding.mountDiag() ?? null,
      riders: this.ctx.players.list.filter(({ avatar }) => avatar.mounted).length,
      coatMaterials: this.stable.count,
      selfMounted: self?.mounted ?? false,
      selfHorseClip: self?.riding.mountClip ?? null,
      selfHeight: self?.height ?? 0,
      horseShadows: this.mounts.horseShadows,
    };
  }

  /** Freezes all riders at a moment of a strike; null ends it. */
  rideAttackDebug(hold: StrikeMoment | null): void {
    for (const { avatar } of this.ctx.players.list) avatar.riding.attack.rideAtkHold = hold;
  }

  rebindRides(): void {
    for (const { avatar } of this.ctx.players.list) avatar.riding.rebindRide();
  }

  /** Number of meshes with the outline of a bought glow. */
  get cosEdgeCount(): number {
    return this.glows.cosEdgeCount;
  }

  get targetRingShown(): boolean {
    return this.targetRing.shown;
  }

  /** How many common monsters have their name shown. */
  get monsterNames(): number {
    return this.picking.monsterNames;
  }

  // The shaking of a chest that is being opened.

  startChestShake(dropId: string): boolean {
    return this.chest.startChestShake(dropId);
  }

  /** `strength`: 0 to 1. */
  setChestShake(strength: number): void {
    this.chest.setChestShake(strength);
  }

  /** `color`: of the burst, "#rrggbb"; null ends the shaking without an effect. */
  endChestShake(color: string | null, big: boolean): void {
    this.chest.endChestShake(color, big);
  }

  chestScreen(out: ScreenPoint): boolean {
    return this.chest.chestScreen(out);
  }

  /** Compiles the shaders of a weapon before a player holds it. */
  prepareGear(file: string): void {
    const item = this.ctx.models.instantiateGear(file);
    for (const mesh of item?.getChildMeshes(false) ?? []) this.ctx.crowd.add(mesh, mesh.computeWorldMatrix(true), -1);
    item?.dispose();
  }

  /**
   * Runs after the clips have moved the bones. The session also calls it before the first frame, so that the bodies'
   * shaders can be compiled.
   */
  readonly poseBodies = (): void => {
    const now = performance.now();
    const players = this.ctx.players.list;
    for (let i = 0; i < players.length; i++) {
      const { avatar } = players[i]!;
      if (avatar.mounted && avatar.root.isEnabled(false)) avatar.applyRide(now);
    }
    this.mounts.applyWhistles(now);
    const { crowd } = this.ctx;
    crowd.begin();
    this.bendSkins(true);
    crowd.endCasters();
    this.bendSkins(false);
    crowd.end();
    this.weaponTrails.update(now);
  };

  private bendSkins(casting: boolean): void {
    for (let k = 0; k < this.everybody.length; k++) {
      const bodies = this.everybody[k]!;
      for (let i = 0; i < bodies.length; i++) {
        const { avatar } = bodies[i]!;
        if (avatar.casts === casting) avatar.draw(this.ctx.crowd);
        if (avatar.mounted && avatar.riding.horseCasts === casting) avatar.bendHorse(this.ctx.crowd);
      }
    }
  }

  private lazyLoad(model: string): void {
    if (!this.lazyModels.has(model)) void this.loadLate(model);
  }

  private async loadLate(model: string): Promise<void> {
    const { ctx } = this;
    this.lazyModels.add(model);
    const hasCome = await ctx.models.untilLoaded(
      () => ctx.models.ensureCharacter(model),
      () => !ctx.disposed,
    );
    if (hasCome) for (const views of [this.monsterViews, this.npcViews]) views.remake(model);
  }

  private syncDrops(drops: StateMap<DropState>): void {
    const { ctx } = this;
    drops.forEach((state, id) => {
      const known = ctx.drops.get(id);
      if (known) {
        known.state = state;
        return;
      }
      const entry = this.dropViews.createDrop(id, state, this.dropsSynced);
      ctx.drops.set(id, entry);
      const plain = state.isChest || state.gold > 0;
      lootDrop.id = id;
      lootDrop.x = state.x;
      lootDrop.z = state.z;
      lootDrop.rarity = state.rarity;
      lootDrop.fresh = this.dropsSynced;
      lootDrop.tier = plain ? null : rareTierOf(ownEntry(ctx.map.items, state.itemId));
      gameEvents.emit("lootDrop", lootDrop);
      entry.held = this.chest.holds(state.x, state.z);
    });
    for (const [id, entry] of ctx.drops) {
      if (drops.has(id)) continue;
      if (this.chest.keepGhost(entry)) ctx.drops.delete(id);
      else this.dropViews.removeDrop(id, entry);
    }
    this.dropsSynced = true;
  }

  private layShades(): void {
    this.groundRings.beginShades();
    for (let k = 0; k < this.everybody.length; k++) {
      const bodies = this.everybody[k]!;
      for (let i = 0; i < bodies.length; i++) this.groundRings.layShade(bodies[i]!.avatar);
    }
    this.groundRings.endShades();
  }

  private showDrops(): void {
    const { list } = this.ctx.drops;
    for (let i = 0; i < list.length; i++) {
      const drop = list[i]!;
      const distance = this.culling.distance(drop.x, drop.z);
      const shown = !drop.held && distance < this.culling.viewRange;
      if (drop.root.isEnabled(false) !== shown) drop.root.setEnabled(shown);
      drop.labelWanted = !drop.held && distance <= ENTITY_RANGES.dropLabel;
    }
  }

  /** Scale of a class's hands, so that weapons on the ground are as large as in the hand. */
  private handScale(cls: ClassId): number | null {
    let any: number | null = null;
    for (const { avatar } of this.ctx.players.values()) {
      if (!avatar.hand) continue;
      avatar.hand.computeWorldMatrix(true); // the engine updates only matrices that it needs for drawing
      const scale = Math.abs(avatar.hand.absoluteScaling.y);
      if (avatar.attackKind === cls) return scale;
      any ??= scale;
    }
    return any;
  }
}
