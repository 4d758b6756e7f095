/** Where a place of the world stands on the two maps. North (+z) is up; pictures cover the whole map. */
import type { Point } from "../../shared/protocol/words";

/** Sides of the canvases in pixels. */
export const BIG_SIDE = 720;
export const MINI_SIDE = 170;

export interface Pixel {
  px: number;
  py: number;
}

/** The part of the big map that is shown: its middle in pixels of the whole map. */
export interface MapView {
  zoom: number;
  cx: number;
  cy: number;
}

const ZOOM = { min: 1, max: 4 };

export function wholeMap(): MapView {
  return { zoom: 1, cx: BIG_SIDE / 2, cy: BIG_SIDE / 2 };
}

/** @frame */
export function worldToMap(view: Readonly<MapView>, size: number, x: number, z: number, out: Pixel): void {
  out.px = ((x / size + 0.5) * BIG_SIDE - view.cx) * view.zoom + BIG_SIDE / 2;
  out.py = ((0.5 - z / size) * BIG_SIDE - view.cy) * view.zoom + BIG_SIDE / 2;
}

export function mapToWorld(view: Readonly<MapView>, size: number, px: number, py: number): Point {
  const x = (px - BIG_SIDE / 2) / view.zoom + view.cx;
  const y = (py - BIG_SIDE / 2) / view.zoom + view.cy;
  return { x: (x / BIG_SIDE - 0.5) * size, z: (0.5 - y / BIG_SIDE) * size };
}

/** What lies under the point stays there, unless the edge of the map forbids it. */
export function zoomAt(view: MapView, factor: number, px: number, py: number): void {
  const x = (px - BIG_SIDE / 2) / view.zoom + view.cx;
  const y = (py - BIG_SIDE / 2) / view.zoom + view.cy;
  view.zoom = Math.min(ZOOM.max, Math.max(ZOOM.min, view.zoom * factor));
  view.cx = x - (px - BIG_SIDE / 2) / view.zoom;
  view.cy = y - (py - BIG_SIDE / 2) / view.zoom;
  keepInside(view);
}

export function panBy(view: MapView, dx: number, dy: number): void {
  view.cx -= dx / view.zoom;
  view.cy -= dy / view.zoom;
  keepInside(view);
}

function keepInside(view: MapView): void {
  const half = BIG_SIDE / 2 / view.zoom;
  view.cx = Math.min(BIG_SIDE - half, Math.max(half, view.cx));
  view.cy = Math.min(BIG_SIDE - half, Math.max(half, view.cy));
}

/** @frame `radius`: metres that the minimap shows around the player. */
export function worldToMini(x: number, z: number, centre: Readonly<Point>, radius: number, out: Pixel): void {
  const scale = MINI_SIDE / 2 / radius;
  out.px = MINI_SIDE / 2 + (x - centre.x) * scale;
  out.py = MINI_SIDE / 2 - (z - centre.z) * scale;
}
