/**
 * The picture behind all living plants: twelve sprays of leaves in four lights (rows, the darkest at the bottom) and
 * three shapes (columns), and beside them a strip of plain foliage for the crown's inside. A leaf card picks its row by
 * where it sits, so light and shade are painted into the tree and hold under any sun.
 */

import { mulberry32, type Rng } from "#shared/random/rng";
import { type Colour, type Ramp, ramped, toGamma, toLinear } from "../paint/palette";
import { between } from "../random";
import { clamp, smoothstep } from "../vector";
import { patches } from "./substances";

export const SHEET_ROWS = 4;
export const SHEET_SHAPES = 3;

export interface LeafLook {
  leaves: Ramp;
  /** Texels of the square sheet. */
  size: number;
  /** Leaves of one spray, their length and width as shares of the card. */
  count: number;
  length: number;
  width: number;
  /**
   * "round" sprays fill a disc, "frond" lies along a middle twig and points to the card's foot, "upright" grows from
   * it, "fan" spreads from the middle of the top edge.
   */
  form: "round" | "frond" | "upright" | "fan";
  /** Small things among the leaves: blossoms, berries. */
  dots?: { colours: Ramp; count: number; size: number };
  /** Colour factors with which the game draws the sheet; they are divided out. */
  drawnWith: Colour;
  seed: number;
}

export interface LeafSheet {
  size: number;
  /** Red, green, blue, alpha. */
  pixels: Uint8Array;
}

export function paintLeafSheet(look: LeafLook): LeafSheet {
  const cell = look.size / SHEET_ROWS;
  const sheet = new Float32Array(look.size * look.size * 4);
  for (let row = 0; row < SHEET_ROWS; row++) {
    for (let shape = 0; shape < SHEET_SHAPES; shape++) {
      spray(
        sheet,
        look,
        shape * cell,
        row * cell,
        cell,
        1 - row / (SHEET_ROWS - 1),
        mulberry32(look.seed + shape * 17),
      );
    }
  }
  fillStrip(sheet, look, cell);
  return { size: look.size, pixels: withoutDarkRims(sheet, look.size, look.drawnWith) };
}

function spray(
  sheet: Float32Array,
  look: LeafLook,
  left: number,
  top: number,
  cell: number,
  light: number,
  random: Rng,
): void {
  for (let i = 0; i < look.count; i++) {
    const order = i / look.count;
    const { x, y, turn, size } = leafPlace(look, order, random);
    const length = look.length * size * cell;
    const shade = 0.1 + light * 0.42 + order * 0.26 + (random() - 0.5) * 0.12;
    drawLeaf(
      sheet,
      look.size,
      { left, top, right: left + cell, bottom: top + cell },
      left + x * cell,
      top + y * cell,
      turn,
      length,
      length * (look.width / look.length),
      look.leaves,
      shade,
    );
  }
  const { dots } = look;
  for (let i = 0; i < (dots?.count ?? 0); i++) {
    const angle = random() * 6.28;
    const reach = Math.sqrt(random()) * 0.3;
    const size = (dots as NonNullable<typeof dots>).size * cell * between(random, 0.8, 1.2);
    drawDot(
      sheet,
      look.size,
      left + (0.5 + Math.cos(angle) * reach) * cell,
      top + (0.5 + Math.sin(angle) * reach) * cell,
      size,
      (dots as NonNullable<typeof dots>).colours,
      0.35 + light * 0.5,
    );
  }
}

/** Where the leaf's root lies in the card, 0..1, and where it points. Back leaves come first. */
function leafPlace(look: LeafLook, order: number, random: Rng): { x: number; y: number; turn: number; size: number } {
  if (look.form === "round") {
    const angle = random() * Math.PI * 2;
    const out = Math.sqrt(random());
    const reach = (0.48 - look.length * 1.1) * out;
    return {
      x: 0.5 + Math.cos(angle) * reach,
      y: 0.5 + Math.sin(angle) * reach,
      // near the middle they point in all directions: if each pointed outwards, the spray would look like a blossom
      turn: angle + (random() - 0.5) * (6.3 - 4.3 * out),
      size: between(random, 0.8, 1.15),
    };
  }
  if (look.form === "frond") {
    const along = 0.04 + (1 - order) * 0.8;
    const side = random() < 0.5 ? -1 : 1;
    const half = (1 - along) ** 0.6;
    return {
      x: 0.5 + (random() - 0.5) * 0.1,
      y: along,
      turn: Math.PI / 2 - side * between(random, 0.35, 1.15),
      size: 0.35 + half * between(random, 0.6, 0.95),
    };
  }
  if (look.form === "fan") {
    const spread = (((order * look.count * 0.618) % 1) - 0.5) * 1.25;
    return { x: 0.5, y: 0.02, turn: Math.PI / 2 - spread, size: between(random, 0.75, 1) * Math.cos(spread * 0.7) };
  }
  const lean = (random() - 0.5) * 1.5;
  const along = random() * 0.55;
  return {
    x: 0.5 + Math.sin(lean) * along,
    y: 0.97 - Math.cos(lean) * along,
    turn: -Math.PI / 2 + lean * 1.3 + (random() - 0.5) * 0.7,
    size: between(random, 0.7, 1.2),
  };
}

/** A part of the sheet, in texels. Leaves end before they reach its border. */
interface Field {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

function drawLeaf(
  sheet: Float32Array,
  size: number,
  { left, top, right, bottom }: Field,
  x: number,
  y: number,
  turn: number,
  length: number,
  width: number,
  colours: Ramp,
  shade: number,
): void {
  const cos = Math.cos(turn);
  const sin = Math.sin(turn);
  const ink = [0, 0, 0];
  const margin = 2;
  for (let py = Math.max(top + margin, Math.floor(y - length)); py < Math.min(bottom - margin, y + length); py++) {
    for (let px = Math.max(left + margin, Math.floor(x - length)); px < Math.min(right - margin, x + length); px++) {
      const along = ((px - x) * cos + (py - y) * sin) / length;
      if (along <= 0 || along >= 1) continue;
      const across = ((py - y) * cos - (px - x) * sin) / (width / 2);
      const half = Math.sin(Math.PI * along ** 0.75) ** 0.7;
      const edge = Math.abs(across) / Math.max(0.02, half);
      const cover = smoothstep(1.04, 0.86, edge);
      if (cover <= 0) continue;
      const fold = across > 0 ? 0.06 : -0.05;
      ramped(colours, shade + fold + along * 0.14 - smoothstep(0.75, 1, edge) * 0.12, ink);
      over(sheet, (py * size + px) * 4, ink, cover);
    }
  }
}

function drawDot(
  sheet: Float32Array,
  size: number,
  x: number,
  y: number,
  radius: number,
  colours: Ramp,
  light: number,
): void {
  const ink = [0, 0, 0];
  for (let py = Math.floor(y - radius); py <= y + radius; py++) {
    for (let px = Math.floor(x - radius); px <= x + radius; px++) {
      const [dx, dy] = [(px - x) / radius, (py - y) / radius];
      const cover = smoothstep(1, 0.75, Math.hypot(dx, dy));
      if (cover <= 0) continue;
      ramped(colours, light - (dx + dy) * 0.3, ink);
      over(sheet, (py * size + px) * 4, ink, cover);
    }
  }
}

function over(sheet: Float32Array, at: number, ink: readonly number[], cover: number): void {
  const under = sheet[at + 3] as number;
  const alpha = cover + under * (1 - cover);
  for (let k = 0; k < 3; k++)
    sheet[at + k] = ((ink[k] as number) * cover + (sheet[at + k] as number) * under * (1 - cover)) / alpha;
  sheet[at + 3] = alpha;
}

/**
 * The inside of crowns, seen between the cards: leaves over opaque brush marks, from light (top) to dark. Brush marks
 * alone are red or black holes on low quality, which shows all that is dark far darker.
 */
function fillStrip(sheet: Float32Array, look: LeafLook, cell: number): void {
  const left = SHEET_SHAPES * cell;
  const ink = [0, 0, 0];
  for (let y = 0; y < look.size; y++) {
    for (let x = left; x < look.size; x++) {
      const mark =
        patches((x / cell) * 9, (y / cell) * 7, look.seed) * 0.5 +
        patches((x / cell) * 21, (y / cell) * 15, look.seed + 1) * 0.5;
      ramped(look.leaves, 0.52 * (1 - y / look.size) + 0.05 + mark * 0.1, ink);
      over(sheet, (y * look.size + x) * 4, ink, 1);
    }
  }
  if (look.form !== "round") return; // only crowns have an inside
  const random = mulberry32(look.seed + 5);
  const field = { left, top: 0, right: look.size, bottom: look.size };
  const leaves = 2.5 * SHEET_ROWS * look.count;
  for (let i = 0; i < leaves; i++) {
    const [x, y] = [left + random() * cell, random() * look.size];
    const length = look.length * cell * between(random, 0.8, 1.15);
    const shade = 0.14 + 0.46 * (1 - y / look.size) + (0.2 * i) / leaves + (random() - 0.5) * 0.1;
    drawLeaf(
      sheet,
      look.size,
      field,
      x,
      y,
      random() * 6.28,
      length,
      length * (look.width / look.length),
      look.leaves,
      shade,
    );
  }
}

/** Fills what is see-through with the colours beside it, else every leaf gets a black rim when it is drawn small. */
function withoutDarkRims(sheet: Float32Array, size: number, drawnWith: Colour): Uint8Array {
  const pixels = new Uint8Array(size * size * 4);
  const known = new Uint8Array(size * size);
  for (let i = 0; i < known.length; i++) {
    const alpha = sheet[i * 4 + 3] as number;
    for (let k = 0; k < 3; k++)
      pixels[i * 4 + k] = Math.round(
        clamp(toGamma(toLinear(sheet[i * 4 + k] as number) / (drawnWith[k] as number))) * 255,
      );
    pixels[i * 4 + 3] = Math.round(alpha * 255);
    known[i] = alpha > 0.05 ? 1 : 0;
  }
  for (let step = 1; step <= size / 16; step *= 2) {
    const before = known.slice();
    for (let i = 0; i < before.length; i++) {
      if (before[i]) continue;
      for (const next of [i - step, i + step, i - step * size, i + step * size]) {
        if (!before[next]) continue;
        for (let k = 0; k < 3; k++) pixels[i * 4 + k] = pixels[next * 4 + k] as number;
        known[i] = 1;
        break;
      }
    }
  }
  return pixels;
}
