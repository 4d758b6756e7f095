/** Between the world and the page: where a point is drawn, who stands under the pointer, where the names go. */
import type { ScreenPoint } from "#control/camera/screen-point";
import type { Avatar } from "#entities/avatar/avatar";
import { LabelLayer } from "#entities/labels/label-layer";
import type { MonsterQueries } from "#entities/monsters/monster-queries";
import type { PetViews } from "#entities/pets/pet-views";
import { groundDistance } from "#shared/ground-distance";
import type { EntityId, Point } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import type { DropEntry, EntityContext } from "./entity-context";
import { isNpcRole, type NpcRole } from "./npc-views";
import type { TagMarks } from "./tag-marks";

/** `r`: of the body. */
export interface AimPoint extends Point {
  r: number;
}

/** Tags stand this much over the head, metres. */
const TAG_GAP = 0.45;
const MIN_BODY_PIXELS = 4;
/** Pixels around a name that still count as it. */
const NAME_PAD = 6;

export class ScreenPicking {
  private cssSize: { width: number; height: number } | null = null;
  private cssSizeWatched = false;
  /** What is asked for, in the world, and where that is on the page. Numbers in objects would cost memory each time. */
  private readonly spot = new Float64Array(3);
  private readonly onPage = new Float64Array(2);
  private readonly point: ScreenPoint = { x: 0, y: 0 };
  private readonly feet: ScreenPoint = { x: 0, y: 0 };
  private readonly head: ScreenPoint = { x: 0, y: 0 };
  private readonly labels: LabelLayer;
  private readonly targets: AimPoint[] = [];
  private readonly targetPool: AimPoint[] = [];

  constructor(
    private readonly ctx: EntityContext,
    private readonly marks: TagMarks,
    private readonly monsterQueries: MonsterQueries,
    private readonly pets: PetViews,
  ) {
    this.labels = new LabelLayer(ctx.labels);
  }

  dispose(): void {
    this.labels.dispose();
  }

  /** @frame The height counts from the ground. False when the point is not in view. */
  readonly project = (x: number, height: number, z: number, out: ScreenPoint): boolean => {
    this.spot[0] = x;
    this.spot[1] = groundHeight(x, z) + height;
    this.spot[2] = z;
    if (!this.projectSpot()) return false;
    out.x = this.onPage[0]!;
    out.y = this.onPage[1]!;
    return true;
  };

  private projectSpot(): boolean {
    const { scene } = this.ctx;
    const camera = scene.activeCamera;
    if (!camera) return false;
    const engine = scene.getEngine();
    const renderWidth = engine.getRenderWidth();
    const renderHeight = engine.getRenderHeight();
    if (renderWidth <= 0 || renderHeight <= 0) return false;

    const x = this.spot[0]!;
    const y = this.spot[1]!;
    const z = this.spot[2]!;
    const { m } = scene.getTransformMatrix();
    const w = m[3]! * x + m[7]! * y + m[11]! * z + m[15]!;
    const depth = m[2]! * x + m[6]! * y + m[10]! * z + m[14]!;
    if (w <= 0 || depth > w || depth < (engine.isNDCHalfZRange ? 0 : -w)) return false;
    const across = (m[0]! * x + m[4]! * y + m[8]! * z + m[12]!) / w;
    const up = (m[1]! * x + m[5]! * y + m[9]! * z + m[13]!) / w;

    const { viewport } = camera;
    const page = this.cssSize ?? this.measureCanvas();
    const top = 1 - viewport.y - viewport.height;
    this.onPage[0] = (viewport.x + ((across + 1) / 2) * viewport.width) * (page.width || renderWidth);
    this.onPage[1] = (top + ((1 - up) / 2) * viewport.height) * (page.height || renderHeight);
    return true;
  }

  /** @frame After the scene is drawn. */
  placeLabels(): void {
    const drops = this.ctx.drops.list;
    this.labels.begin();
    this.placeTags(this.ctx.npcs.list); // the later ones cover the earlier ones
    this.placeTags(this.ctx.players.list);
    this.placeTags(this.ctx.monsters.list);
    this.pets.placeLabels(this.project, this.point, this.labels);
    for (let i = 0; i < drops.length; i++) this.placeDropLabel(drops[i]!);
    this.labels.end();
  }

  /** Names of common monsters that are drawn now. */
  get monsterNames(): number {
    const labels = this.ctx.monsters.list.map(({ avatar }) => avatar.label);
    return labels.filter((label) => label.classList.contains("monster") && this.labels.shows(label)).length;
  }

  // On the page.

  /** Never the own player. */
  playerAtScreen(x: number, y: number): EntityId | null {
    let nearest: EntityId | null = null;
    let nearestDepth = Number.NEGATIVE_INFINITY;
    for (const { id, avatar } of this.ctx.players.values()) {
      if (id === this.ctx.selfId || !avatar.root.isEnabled(false)) continue;
      const depth = this.hitDepth(avatar, x, y);
      if (depth <= nearestDepth) continue;
      nearest = id;
      nearestDepth = depth;
    }
    return nearest;
  }

  /** By the name over the head. Never the own player, nor a dead one. */
  playerByName(x: number, y: number): EntityId | null {
    for (const { id, avatar, state } of this.ctx.players.values())
      if (id !== this.ctx.selfId && !state.dead && this.labels.covers(avatar.label, x, y, NAME_PAD)) return id;
    return null;
  }

  /** Living ones only. */
  monsterAtScreen(x: number, y: number): EntityId | null {
    let nearest: EntityId | null = null;
    let nearestDepth = Number.NEGATIVE_INFINITY;
    for (const { id, avatar, state } of this.ctx.monsters.values()) {
      if (state.dead || !avatar.root.isEnabled(false)) continue;
      const depth = this.hitDepth(avatar, x, y);
      if (depth <= nearestDepth) continue;
      nearest = id;
      nearestDepth = depth;
    }
    return nearest;
  }

  /** The nearer one of a player and an NPC; null when a living monster stands before them. */
  pickAtScreen(x: number, y: number): NpcRole | EntityId | null {
    const monster = this.ctx.monsters.get(this.monsterAtScreen(x, y) ?? "");
    let npc: NpcRole | null = null;
    let npcDepth = monster ? this.hitDepth(monster.avatar, x, y) : Number.NEGATIVE_INFINITY;
    for (const { id, avatar } of this.ctx.npcs.list) {
      const depth = this.hitDepth(avatar, x, y);
      if (depth <= npcDepth) continue;
      npc = id;
      npcDepth = depth;
    }
    const player = this.playerAtScreen(x, y);
    const avatar = player === null ? undefined : this.ctx.players.get(player)?.avatar;
    return avatar && this.hitDepth(avatar, x, y) >= npcDepth ? player : npc;
  }

  /** Metres along the ground from the camera to whoever is nearest there; infinite where nobody is. */
  bodyDistance(x: number, y: number): number {
    const { players, npcs, monsters, scene } = this.ctx;
    const id = this.pickAtScreen(x, y) ?? this.monsterAtScreen(x, y) ?? "";
    const body = players.get(id) ?? npcs.get(id) ?? monsters.get(id);
    if (!body) return Number.POSITIVE_INFINITY;
    const eye = scene.activeCamera!.globalPosition;
    return groundDistance(body.avatar.x - eye.x, body.avatar.z - eye.z);
  }

  monsterScreen(id: EntityId): ScreenPoint | null {
    return this.middleOf(this.ctx.monsters.get(id)?.avatar);
  }

  /** Players and NPCs. */
  bodyScreen(id: NpcRole | EntityId): ScreenPoint | null {
    return this.middleOf((isNpcRole(id) ? this.ctx.npcs : this.ctx.players).get(id)?.avatar);
  }

  /** @frame Whom the own attacks can hit, with the body's radius; `inArena`: the own player stands there. */
  aimTargets(inArena: boolean): readonly Readonly<AimPoint>[] {
    this.targets.length = 0;
    for (const { avatar, state } of this.ctx.monsters.values()) {
      if (!state.dead) this.addTarget(avatar, this.monsterQueries.bodyRadius(state));
    }
    const { duelId, warEnemy } = this.marks;
    for (const { id, avatar, state } of this.ctx.players.values()) {
      if (state.dead || id === this.ctx.selfId) continue;
      const enemy = warEnemy !== null ? state.guild === warEnemy : inArena && duelId === null && state.inArena;
      if (enemy || id === duelId) this.addTarget(avatar, 0);
    }
    return this.targets;
  }

  private addTarget(avatar: Avatar, r: number): void {
    const index = this.targets.length;
    let target = this.targetPool[index];
    if (!target) {
      target = { x: 0, z: 0, r: 0 };
      this.targetPool.push(target);
    }
    target.x = avatar.x;
    target.z = avatar.z;
    target.r = r;
    this.targets.push(target);
  }

  private placeTags(entries: readonly { readonly avatar: Avatar }[]): void {
    for (let i = 0; i < entries.length; i++) this.placeTag(entries[i]!.avatar);
  }

  private placeTag(avatar: Avatar): void {
    if (!avatar.tag.wanted) return;
    const { spot, onPage } = this;
    spot[0] = avatar.x;
    spot[1] = avatar.root.position.y + avatar.height + TAG_GAP;
    spot[2] = avatar.z;
    if (this.projectSpot()) this.labels.place(avatar.label, onPage[0]!, onPage[1]!);
  }

  private placeDropLabel(drop: DropEntry): void {
    const height = drop.state.isChest ? 1.3 : drop.state.gold > 0 ? 0.35 : 0.6;
    const { point } = this;
    if (drop.labelWanted && this.project(drop.x, height, drop.z, point))
      this.labels.place(drop.label, point.x, point.y);
  }

  /** The page's y of the feet, which is larger for those who stand nearer; minus infinity for a miss. */
  private hitDepth(avatar: Avatar, x: number, y: number): number {
    const { feet, head } = this;
    const miss = Number.NEGATIVE_INFINITY;
    if (!this.project(avatar.x, 0, avatar.z, feet) || !this.project(avatar.x, avatar.height, avatar.z, head))
      return miss;
    const pixels = feet.y - head.y;
    if (pixels <= MIN_BODY_PIXELS || Math.abs(x - feet.x) > Math.max(14, 0.3 * pixels)) return miss;
    return y >= head.y - 6 && y <= feet.y + 4 ? feet.y : miss;
  }

  private middleOf(avatar: Avatar | undefined): ScreenPoint | null {
    const point = { x: 0, y: 0 };
    return avatar && this.project(avatar.x, avatar.height * 0.55, avatar.z, point) ? point : null;
  }

  /** Reading it costs a layout, so it is read once for each size of the window. */
  private measureCanvas(): { width: number; height: number } {
    const canvas = this.ctx.scene.getEngine().getRenderingCanvas();
    const size = { width: canvas?.clientWidth ?? 0, height: canvas?.clientHeight ?? 0 };
    if (!this.cssSizeWatched) {
      this.cssSizeWatched = true;
      // The canvas itself keeps its pixels when the player zooms the page.
      window.addEventListener("resize", () => {
        this.cssSize = null;
      });
    }
    if (size.width > 0 && size.height > 0) this.cssSize = size;
    return size;
  }
}
