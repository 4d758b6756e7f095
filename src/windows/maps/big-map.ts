/** The map of the whole land: it can be moved and enlarged, names what is on it, and leads there. */

import { onKeysChange, withKeyNames } from "#control/input/key-placeholders";
import { isTouchUi } from "#control/input/touch-ui";
import type { TravelMark } from "#control/travel/travel-goal";
import { appendEl } from "#platform/page/elements";
import type { ZoneKind } from "#shared/protocol/catalogue/map-info";
import type { Point } from "#shared/protocol/words";
import { GameWindow } from "#ui/frame/game-window";
import { createHiDpiCanvas, stretchCanvas } from "./map-canvas";
import type { MapImage } from "./map-image";
import { isDoubleTap, pickMapMark, type Tap } from "./map-picking";
import { drawCompass, drawOutlinedText, drawPlayerArrow, MAP_GOLD_LIGHT, type Pen } from "./map-shapes";
import { drawRoute, type MapContent, MapSymbols, type Place, zoneRect } from "./map-symbols";
import { MapTooltip } from "./map-tooltip";
import {
  applyMapView,
  BIG_SIDE,
  mapPixelToWorld,
  type Pixel,
  panMapView,
  resetMapView,
  screenToMapView,
  worldToMapPixel,
  zoomMapViewAt,
} from "./map-view";
import { MinimapMarks } from "./minimap-marks";
import { type ListedBoss, worldBossStatus } from "./world-boss-list";

const BIG_MAP_HINT = "Tekerlek / iki parmak: yakınlaş · Sürükle: kaydır · Çift tık: oraya yürü · {map} / Esc: kapat";
const BIG_MAP_TOUCH_HINT = "İki parmak: yakınlaş · Sürükle: kaydır · Çift dokun: oraya yürü · Dışarı dokun: kapat";

const LEGEND = {
  self: "Sen",
  player: "Oyuncu",
  party: "Grup",
  guild: "Lonca",
  monster: "Canavar",
  elite: "Güçlü",
  stone: "Taş",
  boss: "Boss",
  smith: "Demirci",
  teleporter: "Işınlayıcı",
  gate: "Geçit",
  quest: "Bekçi",
  goal: "Görev yeri",
};

const BIG_MAP_BACKGROUND = "#29321f";

const ZONE_NAMES: Readonly<Record<ZoneKind, string>> = {
  town: "Şehir",
  arena: "Arena",
  boss: "Boss Alanı",
  field: "Av Bölgesi",
};
const ZONE_LABEL_COLORS: Readonly<Record<ZoneKind, string>> = {
  town: "#f6e2a8",
  arena: "#ffc4b4",
  boss: "#ffbccb",
  field: "#efe2bf",
};

const SYMBOL_SCALE = 1.4;
/** Pixels around the canvas where symbols still show. */
const MARGIN = 12;
/** Pixels that a finger may move during a tap. */
const TAP_SLIP = 8;
const AWAITED_BOSS_RADIUS = 8.4;
const ZONE_LETTERS = 15;
/** Smallest letters in page pixels: phones show the canvas at less than half its size. */
const SMALLEST_LETTERS = 10.5;

export class BigMap extends GameWindow {
  /** Something has changed that the next frame has to draw. */
  dirty = false;
  private readonly canvas: HTMLCanvasElement;
  private readonly pen: Pen;
  readonly view = resetMapView();
  readonly marks = new MinimapMarks();
  readonly symbols: MapSymbols;
  readonly tooltip: MapTooltip;
  private readonly hint: HTMLElement;
  private readonly bossList: HTMLElement;
  private bossRows: { status: HTMLElement; text: string }[] = [];
  private bossNames: string | null = null;

  private readonly pointers = new Map<number, { x: number; y: number }>();
  private slipped = 0;
  private lastTap: Tap | null = null;
  private mouse: { x: number; y: number } | null = null;
  private readonly at: Pixel = { px: 0, py: 0 };

  constructor(
    host: HTMLElement,
    private readonly content: MapContent,
    private readonly mapImage: MapImage,
    private readonly bosses: () => readonly ListedBoss[],
    private readonly onTravel: (mark: TravelMark) => void,
  ) {
    super(host, "bigmap", `Harita: ${content.map.name}`, "map");
    this.root.querySelector(".gw-head")!.classList.add("bigmap-head");
    this.root.querySelector(".gw-title")!.classList.add("bigmap-title");
    const close = this.root.querySelector<HTMLElement>(".pp-close")!;
    close.classList.add("bigmap-close");
    onKeysChange(() => {
      close.title = withKeyNames("Kapat ({map} / Esc)");
    });
    const body = appendEl("div", "bigmap-body", this.root);
    const box = appendEl("div", "bigmap-canvas", body);
    const { canvas, pen } = createHiDpiCanvas(0);
    this.canvas = canvas;
    this.pen = pen;
    box.append(canvas);
    this.symbols = new MapSymbols(pen, content, this.placeBig, SYMBOL_SCALE, this.marks);
    this.tooltip = new MapTooltip(box, content, this.marks, bosses);

    const side = appendEl("div", "bigmap-bosses", body);
    appendEl("div", "bb-title", side, "Bosslar");
    this.bossList = appendEl("div", "bb-list", side);
    const zoom = appendEl("div", "bigmap-zoom", side);
    this.zoomButton(zoom, "bz-in", "+", "Yakınlaş", 1.5);
    this.zoomButton(zoom, "bz-out", "−", "Uzaklaş", 1 / 1.5);

    const legend = appendEl("div", "bigmap-legend", this.root);
    for (const [name, word] of Object.entries(LEGEND)) {
      const entry = appendEl("span", "bigmap-key", legend);
      appendEl("i", `lg-${name}`, entry);
      entry.append(word);
    }
    this.hint = appendEl("div", "bigmap-hint", this.root);
    this.listen();
  }

  protected override opened(): void {
    stretchCanvas(this.pen, BIG_SIDE);
    this.hint.textContent = isTouchUi() ? BIG_MAP_TOUCH_HINT : withKeyNames(BIG_MAP_HINT);
    resetMapView(this.view);
    this.dirty = true;
  }

  protected override closed(): void {
    stretchCanvas(this.pen, 0);
    this.mouse = null;
    this.pointers.clear();
    this.tooltip.show(null, 1);
  }

  drawBig(position: Readonly<Point> | null, facing: number, route: readonly Readonly<Point>[] | null): void {
    const { pen, view, at } = this;
    const { map } = this.content;
    pen.fillStyle = BIG_MAP_BACKGROUND;
    pen.fillRect(0, 0, BIG_SIDE, BIG_SIDE);
    if (this.mapImage.ready) {
      const { image } = this.mapImage;
      const scale = image.naturalWidth / BIG_SIDE;
      const side = BIG_SIDE / view.zoom;
      const [left, top] = [view.cx - side / 2, view.cy - side / 2];
      pen.drawImage(image, left * scale, top * scale, side * scale, side * scale, 0, 0, BIG_SIDE, BIG_SIDE);
    }
    for (const zone of map.zones) zoneRect(pen, zone, this.placeBig, 1.6);
    this.marks.clear();
    const shown = this.canvas.clientWidth / BIG_SIDE;
    this.symbols.smallestLetters = SMALLEST_LETTERS / shown;
    this.symbols.drawn.route = drawRoute(pen, route, this.placeBig, 2.5);
    this.symbols.draw();
    for (const boss of this.bosses()) if (boss.mapId === map.id) this.bossLabel(boss);
    this.drawZoneNames();
    this.symbols.drawn.self = position !== null;
    if (position) {
      this.placeBig(position.x, position.z, at);
      drawPlayerArrow(pen, at.px, at.py, facing, 1.5, true);
    }
    drawCompass(pen, 686, 44, 20);
    this.scaleBar();
    this.updateBossList();
    this.refreshTip();
  }

  private readonly placeBig: Place = (x, z, out) => {
    worldToMapPixel(x, z, this.content.map.size, out);
    applyMapView(this.view, out);
    const { px, py } = out;
    return px > -MARGIN && px < BIG_SIDE + MARGIN && py > -MARGIN && py < BIG_SIDE + MARGIN;
  };

  private drawZoneNames(): void {
    const { pen, at } = this;
    pen.font = this.symbols.font(ZONE_LETTERS);
    pen.textAlign = "center";
    pen.textBaseline = "top";
    for (const { kind, x1, x2, z1, z2 } of this.content.map.zones) {
      this.placeBig((x1 + x2) / 2, Math.max(z1, z2), at);
      this.symbols.name(ZONE_NAMES[kind], at.px, at.py + 6, ZONE_LABEL_COLORS[kind]);
    }
  }

  private bossLabel(boss: ListedBoss): void {
    const { pen, at } = this;
    const live = boss.alive ? this.content.monsters.get(boss.entityId) : undefined;
    const { x, z } = live && !live.state.dead ? live.avatar : boss;
    this.placeBig(x, z, at);
    const { px, py } = at;
    if (!boss.alive) {
      pen.beginPath();
      pen.arc(px, py, AWAITED_BOSS_RADIUS, 0, 2 * Math.PI);
      pen.fillStyle = "rgba(20, 14, 12, 0.85)";
      pen.fill();
      pen.setLineDash([4, 3]);
      pen.strokeStyle = "#e3c9a0";
      pen.lineWidth = 2;
      pen.stroke();
      pen.setLineDash([]);
      this.marks.add(px, py, AWAITED_BOSS_RADIUS, "boss", "", true, boss.x, boss.z);
    }
    const status = this.bossStatus(boss);
    pen.font = this.symbols.font(14);
    const left = px >= 590 || px + 14 + pen.measureText(status).width > BIG_SIDE;
    pen.textAlign = left ? "right" : "left";
    pen.textBaseline = "middle";
    this.symbols.name(status, px + (left ? -14 : 14), py, boss.alive ? "#ffb7a0" : "#ffe9a8");
  }

  private bossStatus(boss: ListedBoss): string {
    const state = boss.mapId === this.content.map.id ? this.content.monsters.get(boss.entityId)?.state : undefined;
    return worldBossStatus(boss, Date.now(), state && state.maxHp > 0 ? (state.hp / state.maxHp) * 100 : boss.hpPct);
  }

  private scaleBar(): void {
    const { pen, view } = this;
    const metresPerPixel = this.content.map.size / BIG_SIDE / view.zoom;
    const metres = scaleLength(120 * metresPerPixel);
    const length = metres / metresPerPixel;
    const [x, y] = [18, 698];
    pen.fillStyle = "rgba(0, 0, 0, 0.8)";
    pen.fillRect(x - 2, y - 3, length + 4, 6);
    pen.beginPath();
    pen.moveTo(x, y - 5);
    pen.lineTo(x, y + 4);
    pen.moveTo(x, y);
    pen.lineTo(x + length, y);
    pen.moveTo(x + length, y - 5);
    pen.lineTo(x + length, y + 4);
    pen.strokeStyle = MAP_GOLD_LIGHT;
    pen.lineWidth = 2;
    pen.stroke();
    pen.font = this.symbols.font(12);
    pen.textAlign = "left";
    pen.textBaseline = "bottom";
    drawOutlinedText(pen, `${metres} m`, x, y - 6, MAP_GOLD_LIGHT);
  }

  private updateBossList(): void {
    const bosses = this.bosses();
    const names = bosses.map(({ mapId, name }) => `${mapId} ${name}`).join();
    if (names !== this.bossNames) this.bossRows = this.buildBossRows(bosses);
    this.bossNames = names;
    bosses.forEach((boss, index) => {
      const row = this.bossRows[index]!;
      const text = this.bossStatus(boss);
      if (row.text === text) return;
      row.text = text;
      row.status.textContent = text;
      row.status.className = `bb-status ${boss.alive ? "alive" : "dead"}`;
    });
  }

  private buildBossRows(bosses: readonly ListedBoss[]): { status: HTMLElement; text: string }[] {
    this.bossList.replaceChildren();
    if (bosses.length === 0) this.bossList.textContent = "Bilgi yok";
    return bosses.map(({ name, mapId, mapName, level }) => {
      const row = appendEl("div", mapId === this.content.map.id ? "bb-row here" : "bb-row", this.bossList);
      appendEl("span", "bb-name", row, name);
      const status = appendEl("span", "bb-status", row);
      appendEl("span", "bb-map", row, `${mapName} · Sv.${level}`);
      return { status, text: "" };
    });
  }

  private refreshTip(): void {
    this.tooltip.show(this.mouse, this.canvas.clientWidth / BIG_SIDE);
  }

  private zoomButton(host: HTMLElement, className: string, text: string, title: string, factor: number): void {
    const button = appendEl("button", className, host, text);
    button.title = title;
    button.onclick = () => this.zoomAt(factor, BIG_SIDE / 2, BIG_SIDE / 2);
  }

  zoomAt(factor: number, x: number, y: number): void {
    zoomMapViewAt(this.view, factor, x, y);
    this.dirty = true;
  }

  travelAt({ x, y }: { x: number; y: number }): TravelMark {
    const mark = pickMapMark(this.marks, x, y);
    const goal: TravelMark = mark ?? {
      kind: "ground",
      ref: "",
      ...mapPixelToWorld(screenToMapView(this.view, x, y), this.content.map.size),
    };
    this.close();
    this.onTravel(goal);
    return goal;
  }

  private canvasPoint({ clientX, clientY }: MouseEvent): { x: number; y: number } | null {
    const { left, top, width } = this.canvas.getBoundingClientRect();
    if (width === 0) return null;
    return { x: ((clientX - left) / width) * BIG_SIDE, y: ((clientY - top) / width) * BIG_SIDE };
  }

  private listen(): void {
    const { canvas, pointers } = this;
    canvas.addEventListener("pointerdown", (event) => {
      const point = event.button === 0 ? this.canvasPoint(event) : null;
      if (!point) return;
      pointers.set(event.pointerId, point);
      this.slipped = 0;
      canvas.setPointerCapture(event.pointerId);
    });
    canvas.addEventListener("pointermove", (event) => {
      const point = this.canvasPoint(event);
      if (!point) return;
      this.movePointer(event.pointerId, point);
      if (event.pointerType !== "mouse") return;
      this.mouse = point;
      this.refreshTip();
    });
    canvas.addEventListener("pointerup", (event) => {
      const point = this.canvasPoint(event);
      const alone = pointers.size === 1 && pointers.delete(event.pointerId);
      pointers.delete(event.pointerId);
      if (!alone || !point || event.pointerType === "mouse" || this.slipped > TAP_SLIP) return;
      const tap = { ...point, t: event.timeStamp };
      const isDouble = isDoubleTap(this.lastTap, tap);
      this.lastTap = isDouble ? null : tap;
      if (isDouble) this.travelAt(point);
    });
    canvas.addEventListener("pointercancel", ({ pointerId }) => pointers.delete(pointerId));
    canvas.addEventListener("pointerleave", ({ pointerType }) => {
      if (pointerType !== "mouse") return;
      this.mouse = null;
      this.refreshTip();
    });
    canvas.addEventListener(
      "wheel",
      (event) => {
        event.preventDefault();
        const point = this.canvasPoint(event);
        if (point) this.zoomAt(Math.exp(-event.deltaY * 0.0015), point.x, point.y);
      },
      { passive: false },
    );
    canvas.addEventListener("dblclick", (event) => {
      event.preventDefault();
      const point = this.canvasPoint(event);
      if (point && this.slipped <= TAP_SLIP) this.travelAt(point);
    });
  }

  private movePointer(id: number, point: { x: number; y: number }): void {
    const before = this.pointers.get(id);
    if (!before) return;
    this.pointers.set(id, point);
    const other = [...this.pointers].find(([otherId]) => otherId !== id)?.[1];
    if (other && this.pointers.size === 2) {
      const spread = Math.hypot(before.x - other.x, before.y - other.y);
      const next = Math.hypot(point.x - other.x, point.y - other.y);
      if (spread > 4) this.zoomAt(next / spread, (point.x + other.x) / 2, (point.y + other.y) / 2);
      this.slipped = Number.POSITIVE_INFINITY;
      return;
    }
    const [dx, dy] = [point.x - before.x, point.y - before.y];
    this.slipped += Math.abs(dx) + Math.abs(dy);
    if (this.view.zoom <= 1) return;
    panMapView(this.view, dx, dy);
    this.dirty = true;
  }
}

/** A round number of metres for the bar. */
export function scaleLength(metres: number): number {
  if (metres >= 50) return Math.round(metres / 25) * 25;
  return metres >= 10 ? Math.round(metres / 5) * 5 : Math.max(1, Math.round(metres));
}
