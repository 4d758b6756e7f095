/** Painters of the sprites in the cover atlas: leaves, moss, twigs, cracks, bones, bushes, tufts with flowers. */
import { mulberry32, type Rng } from "#shared/random/rng";
import type { Rgb } from "#world/scene/rgb";
import type { Paint, SpritePaint } from "./ground-cover-sets";

export type Canvas = CanvasRenderingContext2D;
export type Images = ReadonlyMap<string, ImageBitmap | null>;

/** Two rows and columns of tufts: the same atlas as the grass. */
export const GRASS_CARD_ATLAS = "/assets/polyhaven/grass_cards.webp";

type PaintOf<K extends SpritePaint["kind"]> = Extract<SpritePaint, { kind: K }>;

type Painter<K extends SpritePaint["kind"]> = (
  canvas: Canvas,
  paint: PaintOf<K>,
  random: Rng,
  images: Images,
  seed: number,
) => void;

const PAINTERS: { readonly [K in SpritePaint["kind"]]: Painter<K> } = {
  photo: paintPhoto,
  clump: paintClump,
  leaves: paintLeaves,
  patch: paintPatch,
  cracks: (canvas, paint, _random, _images, seed) => paintCracks(canvas, paint, seed),
  twigs: paintTwigs,
  bones: paintBones,
  shrub: paintShrub,
  fern: paintFern,
};

/** Fills the canvas, which is empty at first. */
export function drawSprite<K extends SpritePaint["kind"]>(
  canvas: Canvas,
  paint: PaintOf<K>,
  images: Images,
  seed: number,
): void {
  const painter: Painter<K> = PAINTERS[paint.kind as K];
  painter(canvas, paint, mulberry32(seed), images, seed);
}

function css([r, g, b]: Paint, alpha = 1): string {
  return `rgb(${Math.round(r)} ${Math.round(g)} ${Math.round(b)} / ${alpha})`;
}

function scaled([r, g, b]: Paint, factor: number): Paint {
  return [r * factor, g * factor, b * factor];
}

function colorJitter(color: Paint, random: Rng, amount = 0.14): Paint {
  return scaled(color, 1 + (random() - 0.5) * 2 * amount);
}

function pickOne(colors: readonly Paint[], random: Rng): Paint {
  return colors[Math.floor(random() * colors.length) % colors.length]!;
}

function ellipse(canvas: Canvas, x: number, y: number, rx: number, ry: number, turn = 0): void {
  canvas.beginPath();
  canvas.ellipse(x, y, rx, ry, turn, 0, Math.PI * 2);
  canvas.fill();
}

function paintPhoto(canvas: Canvas, { url, tint }: PaintOf<"photo">, random: Rng, images: Images): void {
  const photo = images.get(url);
  const { width, height } = canvas.canvas;
  if (photo) canvas.drawImage(photo, 0, 0, width, height);
  else {
    const grey: Paint = [128, 124, 118];
    canvas.fillStyle = css(grey);
    canvas.fillRect(0, 0, width, height);
    for (let i = 0; i < 900; i++) {
      canvas.fillStyle = css(colorJitter(grey, random, 0.3), 0.5);
      canvas.fillRect(width * random(), height * random(), 2 + 5 * random(), 2 + 5 * random());
    }
  }
  canvas.globalCompositeOperation = "multiply";
  canvas.fillStyle = css(scaled(tint, 255));
  canvas.fillRect(0, 0, width, height);
  canvas.globalCompositeOperation = "source-over";
}

function paintClump(canvas: Canvas, paint: PaintOf<"clump">, random: Rng, images: Images): void {
  const atlas = images.get(GRASS_CARD_ATLAS);
  const { width, height } = canvas.canvas;
  if (atlas) {
    const [w, h] = [atlas.width / 2, atlas.height / 2];
    canvas.drawImage(atlas, (paint.cell % 2) * w, Math.floor(paint.cell / 2) * h, w, h, 0, 0, width, height);
  } else paintBlades(canvas, random);
  tintPainted(canvas, paint.tint);
  if (paint.wash) {
    const [r, g, b, alpha] = paint.wash;
    canvas.globalCompositeOperation = "source-atop";
    canvas.fillStyle = css([r, g, b], alpha);
    canvas.fillRect(0, 0, width, height);
    canvas.globalCompositeOperation = "source-over";
  }
  if (paint.flowers) paintFlowers(canvas, paint.flowers, random);
}

function paintBlades(canvas: Canvas, random: Rng): void {
  const { width, height } = canvas.canvas;
  canvas.strokeStyle = css([70, 96, 40]);
  canvas.lineWidth = 3;
  for (let i = 0; i < 40; i++) {
    const x = width * (0.15 + 0.7 * random());
    const bend = x + (random() - 0.5) * 30;
    const tip = x + (random() - 0.5) * 70;
    canvas.beginPath();
    canvas.moveTo(x, height);
    canvas.quadraticCurveTo(bend, height / 2, tip, height * (0.1 + 0.5 * random()));
    canvas.stroke();
  }
}

/** Multiplies only what is painted: a plain multiplication would fill the gaps, too. */
function tintPainted(canvas: Canvas, tint: Rgb): void {
  const { width, height } = canvas.canvas;
  const pixels = canvas.getImageData(0, 0, width, height);
  for (let i = 0; i < pixels.data.length; i++) if (i % 4 < 3) pixels.data[i]! *= Math.min(1, tint[i % 4]!);
  canvas.putImageData(pixels, 0, 0);
}

function paintFlowers(canvas: Canvas, flowers: NonNullable<PaintOf<"clump">["flowers"]>, random: Rng): void {
  const { colors, count, size, heart = [214, 170, 40] } = flowers;
  const { width, height } = canvas.canvas;
  const { data } = canvas.getImageData(0, 0, width, height);
  for (let tries = 600, left = count; tries > 0 && left > 0; tries--) {
    const x = Math.floor(width * (0.08 + 0.84 * random()));
    const y = Math.floor(height * (0.1 + 0.5 * random()));
    if (data[(y * width + x) * 4 + 3]! < 140) continue;
    left--;
    const petal = css(colorJitter(pickOne(colors, random), random, 0.08));
    const s = size * (0.75 + 0.5 * random());
    const turn = Math.PI * random();
    canvas.fillStyle = petal;
    for (let k = 0; k < 5; k++) {
      const angle = turn + (2 * Math.PI * k) / 5;
      ellipse(canvas, x + Math.cos(angle) * 0.55 * s, y + Math.sin(angle) * 0.55 * s, 0.55 * s, 0.36 * s, angle);
    }
    canvas.fillStyle = css(heart);
    ellipse(canvas, x, y, 0.3 * s, 0.3 * s);
  }
}

function paintLeaves(canvas: Canvas, { colors, count, size = 1 }: PaintOf<"leaves">, random: Rng): void {
  const { width, height } = canvas.canvas;
  for (let i = 0; i < count; i++) {
    const angle = 2 * Math.PI * random();
    const distance = random() ** 0.75 * 0.4;
    const length = (11 + 9 * random()) * size;
    const half = length * (0.5 + 0.3 * random());
    const color = colorJitter(pickOne(colors, random), random, 0.16);
    canvas.save();
    canvas.translate(width * (0.5 + distance * Math.cos(angle)), height * (0.5 + distance * Math.sin(angle)));
    canvas.rotate(2 * Math.PI * random());
    canvas.fillStyle = css(color);
    canvas.beginPath();
    canvas.moveTo(0, -length);
    canvas.quadraticCurveTo(half, -0.1 * length, 0, length);
    canvas.quadraticCurveTo(-half, -0.1 * length, 0, -length);
    canvas.fill();
    canvas.strokeStyle = css([color[0] * 0.62, color[1] * 0.6, color[2] * 0.58]);
    canvas.lineWidth = 1.6;
    canvas.beginPath();
    canvas.moveTo(0, -0.85 * length);
    canvas.lineTo(0, 1.15 * length);
    canvas.stroke();
    canvas.restore();
  }
}

function paintPatch(canvas: Canvas, paint: PaintOf<"patch">, random: Rng): void {
  const { colors, fill = 1, bands, dots } = paint;
  const { width, height } = canvas.canvas;
  const waves = [2, 3, 4, 5].map((frequency) => {
    const amplitude = 0.1 + 0.12 * random();
    return { frequency, amplitude, phase: 2 * Math.PI * random() };
  });
  const outline = (angle: number): number =>
    waves.reduce((sum, wave) => sum + wave.amplitude * Math.sin(angle * wave.frequency + wave.phase), 0.72);
  for (let i = Math.round(900 * fill); i > 0; i--) {
    const angle = 2 * Math.PI * random();
    const spread = random() ** 0.6;
    const distance = spread * outline(angle) * 0.46;
    const r = (2.5 + 7 * random()) * (1.15 - 0.75 * spread);
    canvas.fillStyle = css(colorJitter(pickOne(colors, random), random, 0.12));
    const [x, y] = [width * (0.5 + distance * Math.cos(angle)), height * (0.5 + distance * Math.sin(angle))];
    ellipse(canvas, x, y, r, r * (0.6 + 0.4 * random()), Math.PI * random());
  }
  if (bands) paintBands(canvas, bands, random);
  for (let i = dots?.count ?? 0; dots && i > 0; i--) {
    const angle = 2 * Math.PI * random();
    const distance = random() ** 0.7 * outline(angle) * 0.4;
    canvas.fillStyle = css(colorJitter(pickOne(dots.colors, random), random, 0.1));
    const r = (2 + 3.5 * random()) * (dots.size ?? 1);
    ellipse(canvas, width * (0.5 + distance * Math.cos(angle)), height * (0.5 + distance * Math.sin(angle)), r, r);
  }
}

function paintBands(canvas: Canvas, color: Paint, random: Rng): void {
  const { width, height } = canvas.canvas;
  canvas.globalCompositeOperation = "source-atop";
  canvas.strokeStyle = css(color, 0.75);
  canvas.lineWidth = 5;
  const slope = (random() - 0.5) * 0.5;
  for (let row = -20; row < height + 20; row += 17 + 6 * random()) {
    canvas.beginPath();
    for (let x = 0; x <= width; x += 12) canvas.lineTo(x, row + 6 * Math.sin(0.045 * x + row) + slope * x);
    canvas.stroke();
  }
  canvas.globalCompositeOperation = "source-over";
}

interface Branch {
  x: number;
  y: number;
  angle: number;
  length: number;
  width: number;
  /** Generations of side branches. */
  depth: number;
  wobble: number;
  fork: number;
}

function strokeBranch(canvas: Canvas, branch: Branch, random: Rng): void {
  const { length, width, depth, wobble, fork } = branch;
  let { x, y, angle } = branch;
  canvas.lineCap = "round";
  const steps = Math.max(2, Math.round(length / 12));
  for (let k = 0; k < steps; k++) {
    canvas.lineWidth = Math.max(1.6, width * (1 - (0.55 * k) / steps));
    canvas.beginPath();
    canvas.moveTo(x, y);
    x += (Math.cos(angle) * length) / steps;
    y += (Math.sin(angle) * length) / steps;
    canvas.lineTo(x, y);
    canvas.stroke();
    angle += (random() - 0.5) * wobble;
    if (depth === 0 || random() >= fork) continue;
    const side = random() < 0.5 ? -1 : 1;
    const turned = angle + side * (0.45 + 0.5 * random());
    const shorter = length * (0.35 + 0.3 * random());
    const child = { x, y, angle: turned, length: shorter, width: width * 0.6, depth: depth - 1, wobble, fork };
    strokeBranch(canvas, child, random);
  }
}

/** The glow runs inside the same cracks: both start from the same seed. */
function paintCracks(canvas: Canvas, { color, glow, width = 7 }: PaintOf<"cracks">, seed: number): void {
  const { width: w, height: h } = canvas.canvas;
  const pass = (stroke: Paint, share: number): void => {
    const random = mulberry32(seed);
    canvas.strokeStyle = css(stroke);
    const count = 3 + Math.floor(2 * random());
    const start = 2 * Math.PI * random();
    for (let k = 0; k < count; k++) {
      const angle = start + (2 * Math.PI * k) / count + (random() - 0.5) * 0.6;
      const length = w * (0.3 + 0.12 * random());
      const arm = { x: w / 2, y: h / 2, angle, length, width: width * share, depth: 2, wobble: 0.7, fork: 0.3 };
      strokeBranch(canvas, arm, random);
    }
  };
  pass(color, 1);
  if (glow) pass(glow, 0.28);
}

function paintTwigs(canvas: Canvas, { colors, count, width }: PaintOf<"twigs">, random: Rng): void {
  const { width: w, height: h } = canvas.canvas;
  for (let i = 0; i < count; i++) {
    const angle = 2 * Math.PI * random();
    const length = w * (0.45 + 0.3 * random());
    const x = w * (0.4 + 0.2 * random()) - (Math.cos(angle) * length) / 2;
    const y = h * (0.4 + 0.2 * random()) - (Math.sin(angle) * length) / 2;
    canvas.strokeStyle = css(colorJitter(pickOne(colors, random), random, 0.15));
    const thick = width * (0.7 + 0.5 * random());
    const wobble = width > 9 ? 0.55 : 0.22; // roots wind, twigs are straight
    strokeBranch(canvas, { x, y, angle, length, width: thick, depth: 2, wobble, fork: 0.22 }, random);
  }
}

function paintBones(canvas: Canvas, { color }: PaintOf<"bones">, random: Rng): void {
  const { width: w, height: h } = canvas.canvas;
  canvas.save();
  canvas.translate(w * (0.3 + 0.1 * random()), h * (0.32 + 0.08 * random()));
  canvas.rotate(Math.PI * random());
  canvas.strokeStyle = css(scaled(color, 0.92));
  canvas.lineWidth = 5;
  for (let k = 0; k < 5; k++) {
    canvas.beginPath();
    canvas.arc(13 * k - 26, 0, 30 - 3 * Math.abs(k - 2), 1.1 * Math.PI, 1.9 * Math.PI);
    canvas.stroke();
  }
  canvas.restore();

  for (let i = 0; i < 4; i++) {
    canvas.save();
    canvas.translate(w * (0.2 + 0.6 * random()), h * (0.25 + 0.55 * random()));
    canvas.rotate(Math.PI * random());
    const half = 26 + 26 * random();
    canvas.strokeStyle = canvas.fillStyle = css(scaled(color, 0.85 + 0.2 * random()));
    canvas.lineWidth = 6;
    canvas.beginPath();
    canvas.moveTo(-half, 0);
    canvas.lineTo(half, 0);
    canvas.stroke();
    for (const end of [-half, half]) for (const side of [-4, 4]) ellipse(canvas, end, side, 4.6, 4.6);
    canvas.restore();
  }

  canvas.save();
  canvas.translate(w * (0.62 + 0.12 * random()), h * (0.6 + 0.12 * random()));
  canvas.rotate(2 * Math.PI * random());
  canvas.fillStyle = css(scaled(color, 1.04));
  ellipse(canvas, 0, 0, 19, 23);
  canvas.fillRect(-10, 16, 20, 12);
  canvas.fillStyle = css(scaled(color, 0.28));
  for (const side of [-8, 8]) ellipse(canvas, side, 8, 5.5, 6.5);
  canvas.restore();
}

function paintShrub(canvas: Canvas, { color, leaves }: PaintOf<"shrub">, random: Rng): void {
  const { width, height } = canvas.canvas;
  canvas.strokeStyle = css(color);
  const count = 6 + Math.floor(3 * random());
  for (let k = 0; k < count; k++) {
    const angle = -Math.PI / 2 + ((k + 0.5) / count - 0.5) * 2.1 + (random() - 0.5) * 0.25;
    const x = width / 2 + (random() - 0.5) * 14;
    const length = height * (0.5 + 0.35 * random());
    strokeBranch(canvas, { x, y: height - 2, angle, length, width: 6.5, depth: 3, wobble: 0.5, fork: 0.42 }, random);
  }
  if (!leaves) return;
  const { data } = canvas.getImageData(0, 0, width, height);
  for (let tries = 4000, left = 260; tries > 0 && left > 0; tries--) {
    const x = Math.floor(width * random());
    const y = Math.floor(0.8 * height * random());
    if (data[(y * width + x) * 4 + 3]! < 100) continue;
    left--;
    canvas.fillStyle = css(colorJitter(pickOne(leaves, random), random, 0.15));
    ellipse(canvas, x + (random() - 0.5) * 8, y + (random() - 0.5) * 8, 4.5, 2.6, Math.PI * random());
  }
}

function paintFern(canvas: Canvas, { colors }: PaintOf<"fern">, random: Rng): void {
  const { width: w, height: h } = canvas.canvas;
  const steps = 15;
  for (let k = 0; k < 7; k++) {
    const lean = (k + 0.5) / 7 - 0.5;
    const color = colorJitter(pickOne(colors, random), random, 0.14);
    const [x1, y1] = [w / 2 + 0.35 * lean * w, 0.05 * h];
    const [x2, y2] = [w / 2 + 0.95 * lean * w, h * (0.12 + 0.75 * Math.abs(lean) + 0.08 * random())];
    let [x, y] = [w / 2, h - 2];
    for (let step = 1; step <= steps; step++) {
      const t = step / steps;
      const [a, b, c] = [(1 - t) ** 2, 2 * t * (1 - t), t * t];
      const [nextX, nextY] = [(a * w) / 2 + b * x1 + c * x2, a * (h - 2) + b * y1 + c * y2];
      const angle = Math.atan2(nextY - y, nextX - x);
      canvas.strokeStyle = css(scaled(color, 0.7));
      canvas.lineWidth = 2.6;
      canvas.beginPath();
      canvas.moveTo(x, y);
      canvas.lineTo(nextX, nextY);
      canvas.stroke();
      [x, y] = [nextX, nextY];
      if (t <= 0.14) continue;
      const length = 20 * Math.sin(Math.min(1, 1.15 * t) * Math.PI) + 4;
      canvas.fillStyle = css(color);
      for (const side of [-1.15, 1.15]) {
        const out = angle + side;
        const [cx, cy] = [x + (Math.cos(out) * length) / 2, y + (Math.sin(out) * length) / 2];
        ellipse(canvas, cx, cy, length / 2, 3.6, out);
      }
    }
  }
}
