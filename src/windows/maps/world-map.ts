/** The two maps of the land: the round one in the corner, and the big one that opens over the world. */
import "./world-map.css";
import { endPress } from "#control/input/touch-clicks";
import { isTouchUi } from "#control/input/touch-ui";
import type { TravelMark } from "#control/travel/travel-goal";
import type { Point } from "#shared/protocol/words";
import { BigMap } from "./big-map";
import { type ImageTier, MapImage } from "./map-image";
import type { DrawnSymbols, MapContent } from "./map-symbols";
import { Minimap } from "./minimap";
import type { MarkKind } from "./minimap-marks";
import { trackViewportHeight } from "./viewport-height";
import type { WorldBossList } from "./world-boss-list";

export interface WorldMapOptions extends MapContent {
  pos(): Readonly<Point> | null;
  /** A facing, not a yaw. */
  facing(): number;
  /** While the autopilot travels. */
  route(): readonly Readonly<Point>[] | null;
  onTravel(mark: TravelMark): void;
  duelRing(): Readonly<Point & { radius: number }> | null;
  bosses: WorldBossList;
  imageTier: ImageTier;
}

const REDRAW_MS = 100;

export class WorldMap {
  /** The minimap: the channel badge goes into it. */
  readonly el: HTMLElement;
  private readonly mini: Minimap;
  private readonly big: BigMap;
  private readonly mapImage: MapImage;
  private drawnAt = Number.NEGATIVE_INFINITY;

  constructor(
    host: HTMLElement,
    private readonly options: WorldMapOptions,
  ) {
    const mapImage = new MapImage(options.map.id, options.imageTier);
    this.mapImage = mapImage;
    this.mini = new Minimap(host, options, mapImage);
    this.el = this.mini.el;
    const bosses = () => options.bosses.list;
    this.big = new BigMap(host, options, mapImage, bosses, (mark) => options.onTravel(mark));
    this.listenToFingers();
    trackViewportHeight();
  }

  /** @frame It draws at most every 100 ms. */
  update(now: number): void {
    if (now - this.drawnAt < REDRAW_MS && !this.big.dirty) return;
    this.drawnAt = now;
    this.big.dirty = false;
    const { pos, facing, route, duelRing } = this.options;
    const way = route();
    this.mini.drawMini(pos(), facing(), way, duelRing());
    if (this.big.isOpen) this.big.drawBig(pos(), facing(), way);
  }

  get bigShown(): boolean {
    return this.big.isOpen;
  }

  get bigZoom(): number {
    return this.big.view.zoom;
  }

  get pictureReady(): boolean {
    return this.mapImage.ready;
  }

  get tipText(): string {
    return this.big.tooltip.shown;
  }

  /** What stood on each of the maps when it was drawn last. */
  get drawn(): Readonly<Record<"mini" | "big", DrawnSymbols>> {
    return { mini: this.mini.symbols.drawn, big: this.big.symbols.drawn };
  }

  /** Where the big map shows marks of that kind, in pixels of its canvas. */
  marksOf(kind: MarkKind): { ref: string; x: number; y: number }[] {
    const { marks } = this.big;
    const found = Array.from({ length: marks.count }, (_, index) => index).filter(
      (index) => marks.kind[index] === kind,
    );
    return found.map((index) => ({ ref: marks.ref[index]!, x: marks.px[index]!, y: marks.py[index]! }));
  }

  /** `x` and `y`: a place on the canvas of the big map. */
  zoomAt(factor: number, x: number, y: number): void {
    this.big.zoomAt(factor, x, y);
  }

  travelAt(x: number, y: number): TravelMark {
    return this.big.travelAt({ x, y });
  }

  toggleBig(): void {
    this.big.toggle();
  }

  closeBig(): boolean {
    return this.big.close();
  }

  private listenToFingers(): void {
    this.el.addEventListener("click", ({ target }) => {
      const onButton = target instanceof Element && target.closest("button") !== null;
      if (!isTouchUi() || onButton || this.big.isOpen) return;
      this.big.open();
    });
    const closeOutside = (event: PointerEvent) => {
      if (!isTouchUi() || !this.big.isOpen || this.big.el.contains(event.target as Node)) return;
      event.preventDefault();
      event.stopPropagation();
      this.big.close();
      endPress(); // the tap only closes the map
    };
    addEventListener("pointerdown", closeOutside, true);
  }
}
