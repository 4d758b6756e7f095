/**
 * Everything that lives in the world: players, monsters, NPCs and what lies on the ground. The parts below do the work;
 * here stand their order and the questions that others ask.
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

/** Share of the way to the new clip in each frame. */
const CLIP_BLENDING = 0.12;
const MAX_DEATH_STEP_MS = 1000;

export interface BodyInfo {
  /** Model key. */
  body: string;
  clips: string[];
  height: number;
  hand: string | null;
  handScale: number;
  left: string | null;
  leftScale: number;
  offParent: string | null;
}

/** `self`: of the own player. */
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

/** `now` is the page clock. What a query returns holds until its next call. */
export class EntityView {
  /** For the paddock. */
  readonly stable: HorseStable;
  /** Its `enabled` follows the setting `showRings`. */
  readonly cosRings: CosmeticRings;
  /** Whether the player may have picked up what is gone: it flies to him only then. */
  mayHaveTaken: (dropId: string) => boolean = () => true;
  onHorseSound: (kind: "hoof" | "neigh", x: number, z: number) => void = () => {};

  private readonly ctx: EntityContext;
  /** Players, monsters, NPCs and the line-up. */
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
  /** What lies there at the start does not fall. */
  private dropsSynced = false;

  constructor(
    scene: Scene,
    models: ModelCache,
    shadows: ShadowGenerator,
    map: MapInfo,
    /** `labels` of the heads-up display. */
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

  /** Before the first `sync`; the town is there earlier. */
  set selfId(id: EntityId) {
    this.ctx.selfId = id;
  }

  get players(): ReadonlyMap<EntityId, EntityEntry<PlayerState>> {
    return this.ctx.players;
  }

  get monsters(): ReadonlyMap<EntityId, EntityEntry<MonsterState>> {
    return this.ctx.monsters;
  }

  /** Metres from the camera target; the view distance sets it. */
  get viewRange(): number {
    return this.culling.viewRange;
  }

  set viewRange(metres: number) {
    this.culling.viewRange = metres;
  }

  // Handed in right after construction, freed by `dispose`.

  setStoneMists(mists: StoneMists): void {
    this.monsterViews.stoneMists = mists;
  }

  setDeathFx(effects: DeathEffects): void {
    this.ctx.deathFx = effects;
  }

  // With the graphics setting.

  setLootQuality(quality: EffectQuality): void {
    this.loot.setQuality(quality);
    this.weaponTrails.setQuality(quality);
    this.cosRings.setQuality(quality);
  }

  /** 1 on low quality, else 0.8. */
  setEdgeScale(factor: number): void {
    this.glows.setEdgeScale(factor);
  }

  setHorseShadows(on: boolean): void {
    this.mounts.horseShadows = on;
  }

  /** Makes the bodies of a room that one enters, in steps: together they take long. Only `sync` shows them as they are. */
  *arrive({ players, monsters }: RoomState, now: number): Steps<void> {
    const bodies: (() => unknown)[] = [];
    players.forEach((state, id) => void bodies.push(() => this.playerViews.meet(state, id, now)));
    monsters.forEach((state, id) => void bodies.push(() => this.monsterViews.meet(state, id, now)));
    for (const make of bodies) {
      yield;
      make();
    }
  }

  /** Once all listeners of `lootDrop` exist, then at every change of the room. */
  sync(state: RoomState, now: number): void {
    this.playerViews.sync(state.players, now);
    this.monsterViews.sync(state.monsters, now);
    this.syncDrops(state.drops);
  }

  /** @frame Seconds; `self` is the predicted pose, null while the own player is not in the room. */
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

  /** @frame After the scene is drawn. */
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

  // On the screen, in pixels of the page.

  /** @frame The height counts from the ground. False when the point is not in view. */
  project(x: number, height: number, z: number, out: ScreenPoint): boolean {
    return this.picking.project(x, height, z, out);
  }

  /** Never the own player. */
  playerAtScreen(x: number, y: number): EntityId | null {
    return this.picking.playerAtScreen(x, y);
  }

  /** By the name over the head; living ones only. */
  playerByName(x: number, y: number): EntityId | null {
    return this.picking.playerByName(x, y);
  }

  /** Living ones only. */
  monsterAtScreen(x: number, y: number): EntityId | null {
    return this.picking.monsterAtScreen(x, y);
  }

  /** The nearer one of a player and an NPC; null when a living monster stands before them. */
  pickAtScreen(x: number, y: number): NpcRole | EntityId | null {
    return this.picking.pickAtScreen(x, y);
  }

  /** Metres along the ground from the camera to whoever is nearest there; infinite where nobody is. */
  bodyDistance(x: number, y: number): number {
    return this.picking.bodyDistance(x, y);
  }

  // Where to click somebody, for tests that play: the second takes players and NPCs.

  monsterScreen(id: EntityId): ScreenPoint | null {
    return this.picking.monsterScreen(id);
  }

  bodyScreen(id: NpcRole | EntityId): ScreenPoint | null {
    return this.picking.bodyScreen(id);
  }

  /** @frame Where the room has the own player, without its steps from update to update. */
  selfPlace(now: number): Readonly<Point> | null {
    return this.ctx.players.get(this.ctx.selfId)?.buf.sample(now) ?? null;
  }

  // Targets and marks.

  /** @frame Monster or player. */
  setTarget(id: EntityId | null): void {
    this.targetRing.setTarget(id);
  }

  /** @frame Whom the own attacks can hit, with the body's radius; `inArena`: the own player stands there. */
  aimTargets(inArena: boolean): readonly Readonly<AimPoint>[] {
    return this.picking.aimTargets(inArena);
  }

  /** Mates on this map and channel. */
  get partyIds(): ReadonlySet<EntityId> {
    return this.marks.partyIds;
  }

  setParty(ids: ReadonlySet<EntityId>): void {
    this.marks.setParty(ids);
  }

  setDuelOpponent(id: EntityId | null): void {
    this.marks.setDuelOpponent(id);
  }

  /** Null or "" when no war runs. */
  setWarEnemy(guild: string | null): void {
    this.marks.setWarEnemy(guild);
  }

  isWarEnemy(id: EntityId): boolean {
    return this.marks.isWarEnemy(id);
  }

  // Where somebody is: false for ids that are not in view.

  /** @frame Near the head; `y` counts from the ground, as `project` takes it. */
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

  /** Ms between two of a player's basic attacks; infinite while unknown. */
  attackMs(id: EntityId): number {
    return this.combat.attackMs(id);
  }

  // Monsters.

  /** Once the player sees the world: `bossSpawn` for those that are there, and from now on for each one that comes. */
  announceBosses(): void {
    this.monsterViews.announceBosses();
  }

  /** Metres; 0 for an unknown type. */
  bodyRadius(monster: MonsterState): number {
    return this.monsterQueries.bodyRadius(monster);
  }

  /** @frame A living one. */
  nearestBoss(x: number, z: number, range: number): NearestBossInfo | null {
    return this.monsterQueries.nearestBoss(x, z, range);
  }

  /** Ms since it began to die; null for the living. */
  deathAge(id: EntityId): number | null {
    const death = this.ctx.monsters.get(id)?.death;
    return death ? Math.round(this.ctx.deathClock - death.at) : null;
  }

  monsterView(id: EntityId): { loaded: boolean; clip: string | null } | null {
    const avatar = this.ctx.monsters.get(id)?.avatar;
    return avatar ? { loaded: avatar.hasModel, clip: avatar.clips.clipAt(performance.now()) } : null;
  }

  /** Monsters in rows at `from`, all looking towards `to`. */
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

  // NPCs. A second one of the same role replaces the first.

  addNpc(x: number, z: number, facing: number, options?: NpcOptions): void {
    this.npcViews.addNpc(x, z, facing, options);
  }

  setNpcMarker(role: NpcRole, marker: NpcMarker | null): void {
    this.npcViews.setNpcMarker(role, marker);
  }

  npcMarker(role: NpcRole): NpcMarker | null {
    return this.npcViews.npcMarker(role);
  }

  // What happens. `onDamage`, `onCast` and the two of the own player come from the combat controller.

  onDamage(message: DamageMessage, now: number): void {
    this.combat.onDamage(message, now);
  }

  onCast(message: CastMessage, now: number): void {
    this.combat.onCast(message, now);
  }

  /** Shown from the input, not from the echo; both emit `cast`. */
  selfSwing(now: number, intervalMs: number): void {
    this.combat.selfSwing(now, intervalMs);
  }

  selfSkill(skillId: string, now: number, castMs: number): void {
    this.combat.selfSkill(skillId, now, castMs);
  }

  bossCast(bossId: EntityId, now: number, ms: number): void {
    this.combat.bossCast(bossId, now, ms);
  }

  /** `clear`: a straight way without obstacles, 0.7 m to each side. */
  onMountEvent(message: MountMessage, now: number, clear: (from: Point, to: Point) => boolean): void {
    this.mounts.onMountEvent(message, now, clear);
  }

  petFetch(playerId: EntityId, x: number, z: number): void {
    this.pets.fetch(playerId, x, z);
  }

  /** The clip that plays; null when the player cannot. */
  emote(playerId: EntityId, clips: readonly string[], loop: boolean): string | null {
    return this.combat.emote(playerId, clips, loop);
  }

  /** For the effects. */
  flash(id: EntityId, on: boolean): void {
    this.combat.flash(id, on);
  }

  /** Shows the own weapon or armour at the old level until the smith's result is revealed; null lets go. */
  holdSelfPlus(kind: "weapon" | "armor", plus: number | null): void {
    this.glows.holdSelfPlus(kind, plus);
  }

  // What is shown, and poses that stand still, for tests and tools.

  playerClip(id: EntityId): string | null {
    return this.ctx.players.get(id)?.avatar.clips.clipAt(performance.now()) ?? null;
  }

  playerClips(): Record<EntityId, string | null> {
    return Object.fromEntries([...this.ctx.players.keys()].map((id) => [id, this.playerClip(id)]));
  }

  /** Stands still at `ms` of a clip; null lets go. */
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

  /** What is in both hands, with the materials that it wears now. */
  weaponInfo(id: EntityId): { item: string; meshes: { name: string; material: string }[] } | null {
    const avatar = this.ctx.players.get(id)?.avatar;
    if (!avatar) return null;
    const meshes = avatar.held.meshes.map(({ name, material }) => ({ name, material: material?.name ?? "" }));
    return { item: avatar.heldId, meshes };
  }

  /** Of the player's whistle and the horse that comes; `calls`: of everybody. */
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

  /** Freezes every rider at a moment of a strike; null lets go. */
  rideAttackDebug(hold: StrikeMoment | null): void {
    for (const { avatar } of this.ctx.players.list) avatar.riding.attack.rideAtkHold = hold;
  }

  rebindRides(): void {
    for (const { avatar } of this.ctx.players.list) avatar.riding.rebindRide();
  }

  /** Meshes that a bought glow outlines. */
  get cosEdgeCount(): number {
    return this.glows.cosEdgeCount;
  }

  get targetRingShown(): boolean {
    return this.targetRing.shown;
  }

  /** Names of common monsters that are drawn now. */
  get monsterNames(): number {
    return this.picking.monsterNames;
  }

  // Shaking a chest while it opens.

  startChestShake(dropId: string): boolean {
    return this.chest.startChestShake(dropId);
  }

  /** 0 to 1. */
  setChestShake(strength: number): void {
    this.chest.setChestShake(strength);
  }

  /** "#rrggbb"; without a colour it ends quietly. */
  endChestShake(color: string | null, big: boolean): void {
    this.chest.endChestShake(color, big);
  }

  chestScreen(out: ScreenPoint): boolean {
    return this.chest.chestScreen(out);
  }

  /** Asks for the shaders of a loaded weapon before anybody holds it. */
  prepareGear(file: string): void {
    const item = this.ctx.models.instantiateGear(file);
    for (const mesh of item?.getChildMeshes(false) ?? []) this.ctx.crowd.add(mesh, mesh.computeWorldMatrix(true), -1);
    item?.dispose();
  }

  /** After the clips have moved the bones, and once before the first frame: then their shaders can be prepared. */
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

  /** Weapons on the ground are as big as in the hands of their class. */
  private handScale(cls: ClassId): number | null {
    let any: number | null = null;
    for (const { avatar } of this.ctx.players.values()) {
      if (!avatar.hand) continue;
      avatar.hand.computeWorldMatrix(true); // the engine knows only what it has to draw
      const scale = Math.abs(avatar.hand.absoluteScaling.y);
      if (avatar.attackKind === cls) return scale;
      any ??= scale;
    }
    return any;
  }
}
