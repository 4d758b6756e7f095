/** The round map in the corner: the player in the middle, north up. */

import { appendEl } from "#platform/page/elements";
import type { Point } from "#shared/protocol/words";
import { hudPart } from "#ui/hud/lanes";
import { createHiDpiCanvas } from "./map-canvas";
import type { MapImage } from "./map-image";
import { circle, drawPlayerArrow, type Pen } from "./map-shapes";
import { drawRoute, type MapContent, MapSymbols, type Place, zoneRect } from "./map-symbols";
import {
  type ImageCrop,
  type MapBounds,
  MINI_SIDE,
  mapBounds,
  minimapImageCrop,
  type Pixel,
  worldToMinimap,
} from "./map-view";
import "./minimap.css";

const HALF = MINI_SIDE / 2;
/** Metres around the player. What stands a little farther off still shows, at the rim. */
const GROUND_RADIUS = 60;
const SYMBOL_RADIUS = 64;
const MINIMAP_GROUND_COLOR = "rgba(52, 66, 44, 0.92)";

export class Minimap {
  readonly el: HTMLElement;
  private readonly pen: Pen;
  readonly symbols: MapSymbols;
  private readonly shade: CanvasGradient;
  private readonly at: Pixel = { px: 0, py: 0 };
  private readonly bounds: MapBounds;
  private readonly crop: ImageCrop = { from: [0, 0, 0, 0], to: [0, 0, 0, 0] };
  private centre: Readonly<Point> = { x: 0, z: 0 };

  constructor(
    host: HTMLElement,
    private readonly content: MapContent,
    private readonly mapImage: MapImage,
  ) {
    this.el = hudPart("minimap", host);
    const { canvas, pen } = createHiDpiCanvas(MINI_SIDE);
    this.el.append(canvas);
    appendEl("div", "minimap-north", this.el, "K");
    appendEl("div", "minimap-title", this.el, content.map.name);
    this.pen = pen;
    this.bounds = mapBounds(content.map.size);
    this.symbols = new MapSymbols(pen, content, this.placeMini, 1, null);
    this.shade = pen.createRadialGradient(HALF, HALF, 0.72 * HALF, HALF, HALF, HALF);
    this.shade.addColorStop(0, "rgba(0, 0, 0, 0)");
    this.shade.addColorStop(1, "rgba(0, 0, 0, 0.45)");
  }

  drawMini(
    position: Readonly<Point> | null,
    facing: number,
    route: readonly Readonly<Point>[] | null,
    duelRing: Readonly<Point & { radius: number }> | null,
  ): void {
    const { pen } = this;
    pen.clearRect(0, 0, MINI_SIDE, MINI_SIDE);
    pen.save();
    pen.beginPath();
    pen.arc(HALF, HALF, HALF, 0, 2 * Math.PI);
    pen.clip();
    pen.fillStyle = "rgba(14, 18, 24, 0.86)";
    pen.fillRect(0, 0, MINI_SIDE, MINI_SIDE);
    this.symbols.drawn.self = position !== null;
    if (position) {
      this.centre = position;
      this.drawGround();
      for (const zone of this.content.map.zones) zoneRect(pen, zone, this.placeGround, 1.2);
      if (duelRing) {
        this.placeGround(duelRing.x, duelRing.z, this.at);
        circle(pen, this.at.px, this.at.py, (duelRing.radius * HALF) / GROUND_RADIUS, "#ff8a2a", 2);
      }
      this.symbols.drawn.route = drawRoute(pen, route, this.placeMini, 2);
      this.symbols.draw();
      drawPlayerArrow(pen, HALF, HALF, facing, 1, false);
    }
    pen.fillStyle = this.shade;
    pen.fillRect(0, 0, MINI_SIDE, MINI_SIDE);
    pen.restore();
  }

  private readonly placeGround: Place = (x, z, out) => {
    worldToMinimap(x, z, this.centre, GROUND_RADIUS, out);
    return true;
  };

  private readonly placeMini: Place = (x, z, out) => worldToMinimap(x, z, this.centre, SYMBOL_RADIUS, out);

  private drawGround(): void {
    const { pen, at, mapImage, crop, bounds } = this;
    if (mapImage.ready) {
      const { image } = mapImage;
      if (!minimapImageCrop(this.centre, GROUND_RADIUS, bounds, image.naturalWidth, crop)) return;
      const { from, to } = crop;
      pen.drawImage(image, from[0], from[1], from[2], from[3], to[0], to[1], to[2], to[3]);
      return;
    }
    this.placeGround(bounds.minX, bounds.maxZ, at);
    const side = (this.content.map.size * HALF) / GROUND_RADIUS;
    pen.fillStyle = MINIMAP_GROUND_COLOR;
    pen.fillRect(at.px, at.py, side, side);
  }
}
