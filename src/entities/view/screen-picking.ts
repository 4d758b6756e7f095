/**
 * Converts between world and screen: where a point is drawn, which body is under the pointer, where name tags are
 * placed.
 */
import type { ScreenPoint } from "#control/camera/screen-point";
import type { Avatar } from "#entities/avatar/avatar";
import { LabelLayer } from "#entities/labels/label-layer";
import type { MonsterQueries } from "#entities/monsters/monster-queries";
import type { PetViews } from "#entities/pets/pet-views";
import { clamp } from "#shared/clamp";
import { groundDistance } from "#shared/ground-distance";
import type { EntityId, Point } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import type { DropEntry, EntityContext, MonsterEntry, PlayerEntry } from "./entity-context";
import { isNpcRole, type NpcRole } from "./npc-views";
import type { TagMarks } from "./tag-marks";

/** `r`: radius of the body. */
export interface AimPoint extends Point {
  r: number;
}

interface Body {
  readonly id: NpcRole | EntityId;
  readonly avatar: Avatar;
}

/** Name tags are this much higher than the head, metres. */
const TAG_GAP = 0.45;
const MIN_BODY_PIXELS = 4;
/** Clicks this close to a name still count as clicks on it, pixels. */
const NAME_PAD = 6;

export class ScreenPicking {
  private cssSize: { width: number; height: number } | null = null;
  private cssSizeWatched = false;
  /**
   * Input (world) and output (x and y on the page, pixels per metre there) of `project`. Typed arrays, because writing
   * numbers into objects may allocate.
   */
  private readonly spot = new Float64Array(3);
  private readonly onPage = new Float64Array(3);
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

  /** @frame `height`: metres above the ground. False if the point isn't in view. */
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
    const pageHeight = page.height || renderHeight;
    this.onPage[0] = (viewport.x + ((across + 1) / 2) * viewport.width) * (page.width || renderWidth);
    this.onPage[1] = (top + ((1 - up) / 2) * viewport.height) * pageHeight;
    this.onPage[2] = (scene.getProjectionMatrix().m[5]! / w / 2) * viewport.height * pageHeight;
    return true;
  }

  /** @frame Call it after the scene is drawn. */
  placeLabels(): void {
    const drops = this.ctx.drops.list;
    this.labels.begin();
    this.placeTags(this.ctx.npcs.list); // later tags are drawn over earlier ones
    this.placeTags(this.ctx.players.list);
    this.placeTags(this.ctx.monsters.list);
    this.pets.placeLabels(this.project, this.point, this.labels);
    for (let i = 0; i < drops.length; i++) this.placeDropLabel(drops[i]!);
    this.labels.end();
  }

  /** How many common monsters have their name shown. */
  get monsterNames(): number {
    const labels = this.ctx.monsters.list.map(({ avatar }) => avatar.label);
    return labels.filter((label) => label.classList.contains("monster") && this.labels.shows(label)).length;
  }

  // `x`, `y`: page pixels.

  /** The player at this point, but never the own one. */
  playerAtScreen(x: number, y: number): EntityId | null {
    return this.playerAt(x, y)?.id ?? null;
  }

  /** The living player whose name tag is at this point, but never the own one. */
  playerByName(x: number, y: number): EntityId | null {
    return this.nameAt(x, y, 0) ?? this.nameAt(x, y, NAME_PAD);
  }

  private nameAt(x: number, y: number, pad: number): EntityId | null {
    let top: EntityId | null = null; // of names that overlap, the last one is drawn over the others
    for (const { id, avatar, state } of this.ctx.players.values())
      if (id !== this.ctx.selfId && !state.dead && this.labels.covers(avatar.label, x, y, pad)) top = id;
    return top;
  }

  /** The living monster at this point. */
  monsterAtScreen(x: number, y: number): EntityId | null {
    return this.monsterAt(x, y)?.id ?? null;
  }

  /** The player or NPC at this point, whichever is nearer. Null if a living monster stands in front of them. */
  pickAtScreen(x: number, y: number): NpcRole | EntityId | null {
    const body = this.bodyAt(x, y);
    return body && !this.ctx.monsters.has(body.id) ? body.id : null;
  }

  /** Distance along the ground from the camera to the nearest body at this point, metres; infinite if there is none. */
  bodyDistance(x: number, y: number): number {
    const body = this.bodyAt(x, y);
    if (!body) return Number.POSITIVE_INFINITY;
    const eye = this.ctx.scene.activeCamera!.globalPosition;
    return groundDistance(body.avatar.x - eye.x, body.avatar.z - eye.z);
  }

  private playerAt(x: number, y: number): PlayerEntry | null {
    const isShown = ({ id, avatar }: PlayerEntry) => id !== this.ctx.selfId && avatar.root.isEnabled(false);
    return this.nearest(this.ctx.players.list.filter(isShown), x, y);
  }

  private monsterAt(x: number, y: number): MonsterEntry | null {
    const isShown = ({ state, avatar }: MonsterEntry) => !state.dead && avatar.root.isEnabled(false);
    return this.nearest(this.ctx.monsters.list.filter(isShown), x, y);
  }

  private bodyAt(x: number, y: number): Body | null {
    const npcs = this.ctx.npcs.list.filter(({ avatar }) => avatar.root.isEnabled(false));
    const nearest = [this.playerAt(x, y), this.monsterAt(x, y), this.nearest(npcs, x, y)];
    const bodies = nearest.filter((body) => body !== null);
    return this.nearest<Body>(bodies, x, y);
  }

  /** The nearest of the bodies that are at this point; the first one if two are equally near. */
  private nearest<B extends Body>(bodies: readonly B[], x: number, y: number): B | null {
    let nearest: B | null = null;
    let nearestDepth = Number.NEGATIVE_INFINITY;
    for (const body of bodies) {
      const depth = this.hitDepth(body, x, y);
      if (depth <= nearestDepth) continue;
      nearest = body;
      nearestDepth = depth;
    }
    return nearest;
  }

  monsterScreen(id: EntityId): ScreenPoint | null {
    return this.middleOf(this.ctx.monsters.get(id)?.avatar);
  }

  /** For players and NPCs. */
  bodyScreen(id: NpcRole | EntityId): ScreenPoint | null {
    return this.middleOf((isNpcRole(id) ? this.ctx.npcs : this.ctx.players).get(id)?.avatar);
  }

  /** @frame The bodies that the own player can attack, with their radius. `inArena`: the own player is in an arena. */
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

  /**
   * How near the body is, if it is at this point: the y of its feet on the page, which is larger for nearer bodies.
   * Minus infinity if the point misses it.
   */
  private hitDepth({ id, avatar }: Body, x: number, y: number): number {
    const { feet, head, point } = this;
    const miss = Number.NEGATIVE_INFINITY;
    if (!this.project(avatar.x, 0, avatar.z, feet) || !this.project(avatar.x, avatar.height, avatar.z, head))
      return miss;
    // Many monsters are longer than they are high.
    const monster = this.ctx.monsters.get(id);
    const radius = Math.max(0.3 * avatar.height, monster ? this.monsterQueries.bodyRadius(monster.state) : 0);
    // Seen from above, much of a body is drawn below `feet` and above `head`, so a circle around its middle counts too.
    if (!this.project(avatar.x, avatar.height / 2, avatar.z, point)) return miss;
    const reach = radius * this.onPage[2]!;
    if ((x - point.x) ** 2 + (y - point.y) ** 2 <= reach ** 2) return feet.y;

    const pixels = feet.y - head.y;
    if (pixels <= MIN_BODY_PIXELS) return miss;
    // Seen from above, bodies lean outwards at the sides of the screen.
    const middle = feet.x + (head.x - feet.x) * clamp((feet.y - y) / pixels, 0, 1);
    if (Math.abs(x - middle) > Math.max(14, (radius / avatar.height) * pixels)) return miss;
    return y >= head.y - 6 && y <= feet.y + 4 ? feet.y : miss;
  }

  private middleOf(avatar: Avatar | undefined): ScreenPoint | null {
    const point = { x: 0, y: 0 };
    return avatar && this.project(avatar.x, avatar.height * 0.55, avatar.z, point) ? point : null;
  }

  /** Cached until the window is resized, because reading the size forces a layout. */
  private measureCanvas(): { width: number; height: number } {
    const canvas = this.ctx.scene.getEngine().getRenderingCanvas();
    const size = { width: canvas?.clientWidth ?? 0, height: canvas?.clientHeight ?? 0 };
    if (!this.cssSizeWatched) {
      this.cssSizeWatched = true;
      // Listens to the window, not the canvas: browser zoom doesn't change the canvas's size in device pixels.
      window.addEventListener("resize", () => {
        this.cssSize = null;
      });
    }
    if (size.width > 0 && size.height > 0) this.cssSize = size;
    return size;
  }
}
