/** Draws what stands in the world onto a map: places, quests, monsters, players, the way. */
import type { NpcMarker } from "#entities/view/npc-views";
import { gateLabel } from "#shared/layout/map-places";
import type { MapInfo, MapZone, ZoneKind } from "#shared/protocol/catalogue/map-info";
import type { MonsterState, PlayerState } from "#shared/protocol/room-state";
import type { EntityId, Point } from "#shared/protocol/words";
import type { FarPlayer } from "#shared/protocol/world/world-map";
import {
  circle,
  disc,
  drawDiamond,
  drawDot,
  drawMarkerBadge,
  drawOutlinedText,
  drawQuestMark,
  MAP_FONT,
  MAP_GOLD,
  type Outline,
  type Pen,
  polygon,
} from "./map-shapes";
import type { Pixel } from "./map-view";
import type { MarkKind, MinimapMarks } from "./minimap-marks";

interface MapMonster {
  readonly state: MonsterState;
  readonly avatar: Readonly<Point>;
}

interface MapPlayer {
  readonly state: PlayerState;
  readonly avatar: Readonly<Point>;
}

/** The functions are asked at every drawing. */
export interface MapContent {
  map: MapInfo;
  monsters: ReadonlyMap<EntityId, MapMonster>;
  players: ReadonlyMap<EntityId, MapPlayer>;
  selfId: EntityId;
  /** Over the quest keeper and the stable keeper. */
  questMarker(): NpcMarker | null;
  stableMarker(): NpcMarker | null;
  questGoals(): readonly Readonly<Point>[];
  party(): ReadonlySet<EntityId>;
  far(): readonly FarPlayer[];
  /** "" without one. */
  guild(): string;
}

/** Writes the place on the canvas; false outside of what is shown. */
export type Place = (x: number, z: number, out: Pixel) => boolean;

export const FAR_FLAGS = { party: 1, guild: 2, dead: 4 };

const MAP_ROUTE_COLOR = "#ffe27a";

const ZONE_FILL_COLORS: Readonly<Record<ZoneKind, string>> = {
  town: "rgba(240, 212, 142, 0.07)",
  arena: "rgba(224, 70, 58, 0.08)",
  boss: "rgba(70, 8, 24, 0.2)",
  field: "transparent",
};
const ZONE_EDGE_COLORS: Readonly<Partial<Record<ZoneKind, string>>> = {
  town: "rgba(240, 212, 142, 0.9)",
  arena: "rgba(255, 128, 100, 0.85)",
  boss: "rgba(232, 96, 124, 0.9)",
};

/** Pixels around each name that stay free of others. */
const NAME_GAP = 4;

const ELITE_DOT_COLOR = "#ffb02e";
const PARTY_MARK_COLOR = "#3df2c8";
const PARTY_MARK_DIM_COLOR = "#2f7f70";
const GUILD_DOT_COLOR = "#a6e04a";
const GUILD_DOT_DIM_COLOR = "#5a7a30";

type PlayerKind = "party" | "guild" | "player";
const PLAYER_DOTS: Readonly<Record<PlayerKind, { r: number; alive: string; dead: string; outline: string }>> = {
  party: { r: 3.6, alive: PARTY_MARK_COLOR, dead: PARTY_MARK_DIM_COLOR, outline: "#eafffb" },
  guild: { r: 3.2, alive: GUILD_DOT_COLOR, dead: GUILD_DOT_DIM_COLOR, outline: "#f6ffe0" },
  player: { r: 3, alive: "#5b9bff", dead: "#4a5a7a", outline: "#eaf2ff" },
};

const SHIELD: Outline = [-1, -0.8, 1, -0.8, 0.85, 0.2, 0, 1, -0.85, 0.2];
const ANVIL: Outline = [-1, -0.55, 1, -0.55, 0.55, 0, 0.3, 0, 0.55, 0.65, -0.55, 0.65, -0.3, 0, -0.7, -0.15];

const at: Pixel = { px: 0, py: 0 };

export function zoneRect(pen: Pen, { kind, x1, x2, z1, z2 }: MapZone, place: Place, width: number): void {
  place(Math.min(x1, x2), Math.max(z1, z2), at);
  const { px, py } = at;
  place(Math.max(x1, x2), Math.min(z1, z2), at);
  const edge = ZONE_EDGE_COLORS[kind];
  pen.fillStyle = ZONE_FILL_COLORS[kind];
  pen.fillRect(px, py, at.px - px, at.py - py);
  if (!edge) return;
  pen.strokeStyle = "rgba(0, 0, 0, 0.45)";
  pen.lineWidth = width + 1.6;
  pen.strokeRect(px, py, at.px - px, at.py - py);
  pen.setLineDash([width * 5, width * 3]);
  pen.strokeStyle = edge;
  pen.lineWidth = width;
  pen.strokeRect(px, py, at.px - px, at.py - py);
  pen.setLineDash([]);
}

/** Answers how many points it has. */
export function drawRoute(pen: Pen, route: readonly Readonly<Point>[] | null, place: Place, width: number): number {
  if (!route || route.length < 2) return 0;
  pen.beginPath();
  for (const { x, z } of route) {
    place(x, z, at);
    pen.lineTo(at.px, at.py);
  }
  pen.lineJoin = pen.lineCap = "round";
  pen.strokeStyle = "rgba(0, 0, 0, 0.6)";
  pen.lineWidth = width + 2;
  pen.stroke();
  pen.setLineDash([2.5 * width, 1.8 * width]);
  pen.strokeStyle = MAP_ROUTE_COLOR;
  pen.lineWidth = width;
  pen.stroke();
  pen.setLineDash([]);
  circle(pen, at.px, at.py, 2.2 * width, MAP_ROUTE_COLOR, width);
  pen.lineCap = "butt";
  return route.length;
}

export interface DrawnSymbols {
  monsters: number;
  stones: number;
  bosses: number;
  players: number;
  /** Number of points of the route. */
  route: number;
  self: boolean;
}

/** Draws all symbols. On the big map it also fills `marks`, so that the pointer can find them. */
export class MapSymbols {
  /** Smallest letters in canvas pixels: a canvas that is shown small also shrinks its letters. */
  smallestLetters = 0;
  /** What was inside the map at the last drawing. */
  readonly drawn: DrawnSymbols = { monsters: 0, stones: 0, bosses: 0, players: 0, route: 0, self: false };
  private readonly at: Pixel = { px: 0, py: 0 };
  /** Left, top, right and bottom edges of all names of this drawing, one after the other. */
  private readonly named: number[] = [];
  /** Valid only during a drawing. */
  private ownGuild = "";
  private mates: ReadonlySet<EntityId> = new Set();

  constructor(
    private readonly pen: Pen,
    private readonly content: MapContent,
    private readonly place: Place,
    private readonly scale: number,
    private readonly marks: MinimapMarks | null,
  ) {}

  draw(): void {
    const { drawn } = this;
    drawn.monsters = drawn.stones = drawn.bosses = drawn.players = 0;
    this.named.length = 0;
    this.drawPlaces();
    this.drawGoals();
    this.content.monsters.forEach(this.drawMonster);
    this.drawPlayers();
  }

  /** False when it lies outside. */
  private mark(kind: MarkKind, ref: string, r: number, x: number, z: number, flag = false): boolean {
    if (!this.place(x, z, this.at)) return false;
    this.marks?.add(this.at.px, this.at.py, r, kind, ref, flag, x, z);
    return true;
  }

  private drawPlaces(): void {
    const { pen, at, scale, content } = this;
    const { map } = content;
    if (map.dungeon) return; // dungeons name places for townsfolk, but nobody stands there
    const u = 4.6 * scale;
    const line = (color: string, share: number) => {
      pen.strokeStyle = color;
      pen.lineWidth = Math.max(1.2, share * u);
      pen.stroke();
    };
    const person = (place: Point | undefined, name: string, draw: () => void, marker: NpcMarker | null = null) => {
      if (!place || !this.mark("npc", name, u, place.x, place.z)) return;
      if (marker) drawQuestMark(pen, at.px, at.py, 1.25 * u, marker);
      else {
        drawMarkerBadge(pen, at.px, at.py, u);
        draw();
      }
    };

    person(map.teleporter, "Işınlayıcı", () => {
      pen.beginPath();
      pen.arc(at.px, at.py, 0.5 * u, 0, 2 * Math.PI);
      line("#7cc8ff", 0.28);
    });
    for (const gate of map.gates) this.drawGate(gate, 1.15 * u);
    person(map.market, "Pazarcı", () => drawDiamond(pen, at.px, at.py, 0.55 * u, "#c7a2ff"));
    const horseshoe = () => {
      pen.beginPath();
      pen.arc(at.px, at.py + 0.08 * u, 0.45 * u, 0.85 * Math.PI, 2.15 * Math.PI);
      pen.lineCap = "round";
      line("#e0b47a", 0.26);
      pen.lineCap = "butt";
    };
    person(map.stable, map.stable?.name ?? "", horseshoe, content.stableMarker());
    const shield = () => {
      polygon(pen, at.px, at.py, SHIELD, 0.5 * u);
      pen.fillStyle = "#8fd46a";
      pen.fill();
    };
    person(map.questNpc, map.questNpc?.name ?? "", shield, content.questMarker());
    person(map.npc, "Demirci", () => {
      polygon(pen, at.px, at.py, ANVIL, 0.55 * u);
      pen.fillStyle = "#f2cf73";
      pen.fill();
    });
  }

  private drawGate(gate: MapInfo["gates"][number], r: number): void {
    const { pen, at } = this;
    const label = gateLabel(gate);
    if (!this.mark("npc", `Geçit ${label}`, r, gate.x, gate.z)) return;
    const { px, py } = at;
    drawMarkerBadge(pen, px, py, r);
    pen.beginPath();
    pen.moveTo(px - 0.45 * r, py + 0.5 * r);
    pen.lineTo(px - 0.45 * r, py - 0.1 * r);
    pen.arc(px, py - 0.1 * r, 0.45 * r, Math.PI, 0);
    pen.lineTo(px + 0.45 * r, py + 0.5 * r);
    pen.lineJoin = "round";
    pen.strokeStyle = "#b69cff";
    pen.lineWidth = Math.max(1.2, 0.24 * r);
    pen.stroke();
    if (!this.marks) return;

    pen.font = this.font(13);
    pen.textBaseline = "middle";
    const sideways = Math.abs(gate.x) >= Math.abs(gate.z);
    const inward = gate.x > 0 ? -1 : 1;
    pen.textAlign = !sideways ? "center" : inward < 0 ? "right" : "left";
    if (sideways) this.name(label, px + inward * (r + 4), py, "#d8c8ff");
    else this.name(label, px, py - r - 10, "#d8c8ff");
  }

  /** A name that would lie on another is left out: once the map is enlarged, there is room for both. */
  name(text: string, x: number, y: number, color: string): void {
    const { pen, named } = this;
    const size = pen.measureText(text);
    const left = x - size.actualBoundingBoxLeft - NAME_GAP;
    const right = x + size.actualBoundingBoxRight + NAME_GAP;
    const top = y - size.actualBoundingBoxAscent - NAME_GAP;
    const bottom = y + size.actualBoundingBoxDescent + NAME_GAP;
    for (let i = 0; i < named.length; i += 4) {
      if (left < named[i + 2]! && right > named[i]! && top < named[i + 3]! && bottom > named[i + 1]!) return;
    }
    named.push(left, top, right, bottom);
    drawOutlinedText(pen, text, x, y, color);
  }

  font(size: number): string {
    return `bold ${Math.round(Math.max(size, this.smallestLetters))}px ${MAP_FONT}`;
  }

  private drawGoals(): void {
    const { pen, at, scale } = this;
    for (const { x, z } of this.content.questGoals()) {
      if (!this.place(x, z, at)) continue;
      drawDiamond(pen, at.px, at.py, 5.2 * scale, "#ffd23f", "#3a2a06");
      pen.font = `bold ${Math.round(6.5 * scale)}px ${MAP_FONT}`;
      pen.textAlign = "center";
      pen.textBaseline = "middle";
      pen.fillStyle = "#3a2a06";
      pen.fillText("!", at.px, at.py);
    }
  }

  private readonly drawMonster = ({ state, avatar }: MapMonster, id: EntityId): void => {
    if (state.dead) return;
    const { type, elite } = state;
    const { x, z } = avatar;
    const { pen, at, scale: s } = this;
    const kind = this.content.map.monsters[type]?.kind ?? "normal";
    if (kind === "stone") {
      if (!this.mark("stone", id, 4 * s, x, z)) return;
      this.drawn.stones++;
      drawDiamond(pen, at.px, at.py, 4 * s, "#c9ccd3", "#1d1f23");
    } else if (kind === "boss") {
      if (!this.mark("boss", id, 6 * s, x, z)) return;
      this.drawn.bosses++;
      disc(pen, at.px, at.py, 6 * s + 1.5, "#000");
      disc(pen, at.px, at.py, 6 * s, "#4a0d0d");
      circle(pen, at.px, at.py, 6 * s, MAP_GOLD, 1.6);
      disc(pen, at.px, at.py, 3.4 * s, "#ff3b2f");
    } else if (this.mark("monster", id, 2.6 * s, x, z, elite)) {
      this.drawn.monsters++;
      drawDot(pen, at.px, at.py, (elite ? 3.8 : 2.6) * s, elite ? ELITE_DOT_COLOR : "#e8392c");
    }
  };

  /** Party mates come last, on top of everybody. */
  private drawPlayers(): void {
    const { players, selfId, far, guild, party } = this.content;
    for (const [id, , x, z, , flags] of far()) {
      if (players.has(id)) continue;
      const kind = flags & FAR_FLAGS.party ? "party" : flags & FAR_FLAGS.guild ? "guild" : "player";
      this.playerDot(kind, id, x, z, (flags & FAR_FLAGS.dead) !== 0, true);
    }
    this.ownGuild = guild();
    this.mates = party();
    players.forEach(this.drawStranger);
    for (const id of this.mates) {
      const mate = id === selfId ? undefined : players.get(id);
      if (mate) this.playerDot("party", id, mate.avatar.x, mate.avatar.z, mate.state.dead, false);
    }
  }

  private readonly drawStranger = ({ state, avatar }: MapPlayer, id: EntityId): void => {
    if (id === this.content.selfId || this.mates.has(id)) return;
    const kind = this.ownGuild !== "" && state.guild === this.ownGuild ? "guild" : "player";
    this.playerDot(kind, id, avatar.x, avatar.z, state.dead, false);
  };

  private playerDot(kind: PlayerKind, id: EntityId, x: number, z: number, dead: boolean, far: boolean): void {
    const look = PLAYER_DOTS[kind];
    if (!this.mark(kind, id, (kind === "party" ? 3.6 : 3) * this.scale, x, z, far)) return;
    this.drawn.players++;
    drawDot(this.pen, this.at.px, this.at.py, look.r * this.scale, dead ? look.dead : look.alive, look.outline);
  }
}
