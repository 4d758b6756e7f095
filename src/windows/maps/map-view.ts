/** Where a place of the world stands on the two maps. North (+z) is up; map images cover the whole map. */
import { groundDistance } from "#shared/ground-distance";
import type { Point } from "#shared/protocol/words";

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

export interface MapBounds {
  minX: number;
  maxX: number;
  minZ: number;
  maxZ: number;
}

const ZOOM = { min: 1, max: 4 };

export function mapBounds(size: number): MapBounds {
  return { minX: -size / 2, maxX: size / 2, minZ: -size / 2, maxZ: size / 2 };
}

/** @frame */
export function worldToMapPixel(x: number, z: number, size: number, out: Pixel): void {
  out.px = ((x + size / 2) / size) * BIG_SIDE;
  out.py = ((size / 2 - z) / size) * BIG_SIDE;
}

export function mapPixelToWorld({ px, py }: Readonly<Pixel>, size: number): Point {
  return { x: (px / BIG_SIDE) * size - size / 2, z: size / 2 - (py / BIG_SIDE) * size };
}

/** The whole map. */
export function resetMapView(view: MapView = { zoom: 1, cx: 0, cy: 0 }): MapView {
  view.zoom = 1;
  view.cx = view.cy = BIG_SIDE / 2;
  return view;
}

/** @frame From the whole map to the canvas. */
export function applyMapView(view: Readonly<MapView>, pixel: Pixel): void {
  pixel.px = (pixel.px - view.cx) * view.zoom + BIG_SIDE / 2;
  pixel.py = (pixel.py - view.cy) * view.zoom + BIG_SIDE / 2;
}

/** The place on the whole map that is shown at this place of the canvas. */
export function screenToMapView(view: Readonly<MapView>, x: number, y: number): Pixel {
  return { px: (x - BIG_SIDE / 2) / view.zoom + view.cx, py: (y - BIG_SIDE / 2) / view.zoom + view.cy };
}

/** What lies under the point stays there, unless the edge of the map forbids it. */
export function zoomMapViewAt(view: MapView, factor: number, x: number, y: number): void {
  const { px, py } = screenToMapView(view, x, y);
  view.zoom = Math.min(ZOOM.max, Math.max(ZOOM.min, view.zoom * factor));
  view.cx = px - (x - BIG_SIDE / 2) / view.zoom;
  view.cy = py - (y - BIG_SIDE / 2) / view.zoom;
  keepInside(view);
}

export function panMapView(view: MapView, dx: number, dy: number): void {
  view.cx -= dx / view.zoom;
  view.cy -= dy / view.zoom;
  keepInside(view);
}

function keepInside(view: MapView): void {
  const half = BIG_SIDE / 2 / view.zoom;
  view.cx = Math.min(BIG_SIDE - half, Math.max(half, view.cx));
  view.cy = Math.min(BIG_SIDE - half, Math.max(half, view.cy));
}

/** @frame `radius`: metres that the minimap shows around the centre; false beyond them. */
export function worldToMinimap(x: number, z: number, centre: Readonly<Point>, radius: number, out: Pixel): boolean {
  const scale = MINI_SIDE / 2 / radius;
  out.px = MINI_SIDE / 2 + (x - centre.x) * scale;
  out.py = MINI_SIDE / 2 - (z - centre.z) * scale;
  return groundDistance(x - centre.x, z - centre.z) <= radius;
}

/** The piece of a map image `from` that fills a rectangle of the minimap `to`: left, top, width, height. */
export interface ImageCrop {
  from: [number, number, number, number];
  to: [number, number, number, number];
}

const corner: Pixel = { px: 0, py: 0 };

/** @frame False where the player sees nothing of the map. */
export function minimapImageCrop(
  centre: Readonly<Point>,
  radius: number,
  { minX, maxX, minZ, maxZ }: Readonly<MapBounds>,
  pictureWidth: number,
  { from, to }: ImageCrop,
): boolean {
  const left = Math.max(minX, centre.x - radius);
  const right = Math.min(maxX, centre.x + radius);
  const low = Math.max(minZ, centre.z - radius);
  const high = Math.min(maxZ, centre.z + radius);
  if (left >= right || low >= high) return false;
  const scale = pictureWidth / (maxX - minX);
  from[0] = (left - minX) * scale;
  from[1] = (maxZ - high) * scale;
  from[2] = (right - left) * scale;
  from[3] = (high - low) * scale;
  worldToMinimap(left, high, centre, radius, corner);
  to[0] = corner.px;
  to[1] = corner.py;
  worldToMinimap(right, low, centre, radius, corner);
  to[2] = corner.px - to[0];
  to[3] = corner.py - to[1];
  return true;
}
