/** The round map in the corner: the player in the middle, north up. */

import { appendEl } from "../../boot/page/elements";
import { groundDistance } from "../../shared/ground-distance";
import type { Point } from "../../shared/protocol/words";
import { mapCanvas } from "./map-canvas";
import { circle, type Pen, playerArrow } from "./map-shapes";
import { drawRoute, drawZone, type MapContent, MapSymbols, type Place } from "./map-symbols";
import { MINI_SIDE, type Pixel, worldToMini } from "./map-view";

const HALF = MINI_SIDE / 2;
/** Metres around the player. What stands a little farther off still shows, at the rim. */
const GROUND_RADIUS = 60;
const SYMBOL_RADIUS = 64;

export class Minimap {
  readonly el: HTMLElement;
  private readonly pen: Pen;
  private readonly symbols: MapSymbols;
  private readonly shade: CanvasGradient;
  private readonly at: Pixel = { px: 0, py: 0 };
  private centre: Readonly<Point> = { x: 0, z: 0 };

  constructor(
    host: HTMLElement,
    private readonly content: MapContent,
    private readonly picture: () => HTMLImageElement | null,
  ) {
    this.el = appendEl("div", "minimap", host);
    const { canvas, pen } = mapCanvas(MINI_SIDE);
    this.el.append(canvas);
    appendEl("div", "minimap-north", this.el, "K");
    appendEl("div", "minimap-title", this.el, content.map.name);
    this.pen = pen;
    this.symbols = new MapSymbols(pen, content, this.placeSymbol, 1, null);
    this.shade = pen.createRadialGradient(HALF, HALF, 0.72 * HALF, HALF, HALF, HALF);
    this.shade.addColorStop(0, "rgba(0, 0, 0, 0)");
    this.shade.addColorStop(1, "rgba(0, 0, 0, 0.45)");
  }

  draw(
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
    if (position) {
      this.centre = position;
      this.drawGround();
      for (const zone of this.content.map.zones) drawZone(pen, zone, this.placeGround, 1.2);
      if (duelRing) {
        this.placeGround(duelRing.x, duelRing.z, this.at);
        circle(pen, this.at.px, this.at.py, (duelRing.radius * HALF) / GROUND_RADIUS, "#ff8a2a", 2);
      }
      drawRoute(pen, route, this.placeSymbol, 2);
      this.symbols.draw();
      playerArrow(pen, HALF, HALF, facing, 1, false);
    }
    pen.fillStyle = this.shade;
    pen.fillRect(0, 0, MINI_SIDE, MINI_SIDE);
    pen.restore();
  }

  private readonly placeGround: Place = (x, z, out) => {
    worldToMini(x, z, this.centre, GROUND_RADIUS, out);
    return true;
  };

  private readonly placeSymbol: Place = (x, z, out) => {
    worldToMini(x, z, this.centre, SYMBOL_RADIUS, out);
    return groundDistance(x - this.centre.x, z - this.centre.z) <= SYMBOL_RADIUS;
  };

  private drawGround(): void {
    const { size } = this.content.map;
    const { pen, at } = this;
    this.placeGround(-size / 2, size / 2, at);
    const side = (size * HALF) / GROUND_RADIUS;
    const picture = this.picture();
    if (picture) {
      pen.drawImage(picture, at.px, at.py, side, side);
      return;
    }
    pen.fillStyle = "rgba(52, 66, 44, 0.92)";
    pen.fillRect(at.px, at.py, side, side);
  }
}
