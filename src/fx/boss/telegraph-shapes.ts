/**
 * The ground that a boss is about to hit, as outlines and flat meshes. In the frame of a shape `a` runs forward along
 * its facing and `b` across.
 */
import { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import type { CastShape } from "#shared/protocol/combat-messages";
import type { Point } from "#shared/protocol/words";

export type Outline = readonly (readonly [a: number, b: number])[];

const CIRCLE_POINTS = 40;
const RINGS = 4;

export function telegraphOutline(shape: CastShape): Outline {
  const { kind, radius, width = 0, angleDeg = 360 } = shape;
  if (kind === "line") {
    const side = width / 2;
    return [
      [0, -side],
      [radius, -side],
      [radius, side],
      [0, side],
    ];
  }
  const on = (angle: number) => [radius * Math.cos(angle), radius * Math.sin(angle)] as const;
  if (kind === "circle" || angleDeg >= 360) {
    return Array.from({ length: CIRCLE_POINTS }, (_, k) => on((2 * Math.PI * k) / CIRCLE_POINTS));
  }
  const half = (angleDeg * Math.PI) / 360;
  const parts = Math.max(4, Math.ceil((angleDeg / 360) * CIRCLE_POINTS));
  return [[0, 0], ...Array.from({ length: parts + 1 }, (_, k) => on(-half + (2 * half * k) / parts))];
}

/** The whole area; `innerAlpha` at its origin, solid at the edge. */
export function telegraphFill(outline: Outline, innerAlpha = 1): VertexData {
  const count = outline.length;
  const mesh = new FlatMesh(innerAlpha < 1);
  mesh.point(0, 0, innerAlpha);
  for (let ring = 1; ring <= RINGS; ring++) {
    const out = ring / RINGS;
    for (const [a, b] of outline) mesh.point(a * out, b * out, innerAlpha + (1 - innerAlpha) * out ** 1.5);
  }
  for (let j = 0; j < count; j++) {
    const next = (j + 1) % count;
    mesh.indices.push(0, 1 + j, 1 + next);
    for (let ring = 0; ring < RINGS - 1; ring++) {
      const inner = 1 + ring * count;
      const outer = inner + count;
      mesh.indices.push(inner + j, outer + j, outer + next, inner + j, outer + next, inner + next);
    }
  }
  return mesh.data();
}

/** A strip along the inside of the outline, 1.6 times `width` wide where there is space. */
export function telegraphRim(outline: Outline, width: number, innerAlpha = 1): VertexData {
  const count = outline.length;
  const mesh = new FlatMesh(innerAlpha < 1);
  let [middleA, middleB] = [0, 0];
  for (const [a, b] of outline) {
    middleA += a / count;
    middleB += b / count;
  }
  outline.forEach(([a, b], j) => {
    const way = Math.hypot(middleA - a, middleB - b);
    const inset = Math.min(1.6 * width, way / 2) / (way || 1);
    mesh.point(a, b, 1);
    mesh.point(a + (middleA - a) * inset, b + (middleB - b) * inset, innerAlpha);
    const [outer, next] = [2 * j, 2 * ((j + 1) % count)];
    mesh.indices.push(outer, next, outer + 1, next, next + 1, outer + 1);
  });
  return mesh.data();
}

/** Anywhere inside, evenly spread. */
export function telegraphPoint<P extends Point>(shape: CastShape, random: () => number, out: P): P {
  const { kind, radius, width = 0, angleDeg = 360 } = shape;
  if (kind === "line") {
    const a = random() * radius;
    return toGround(shape, a, (random() - 0.5) * width, out);
  }
  const half = kind === "circle" ? Math.PI : (angleDeg * Math.PI) / 360;
  const angle = (2 * random() - 1) * half;
  const away = radius * Math.sqrt(random());
  return toGround(shape, away * Math.cos(angle), away * Math.sin(angle), out);
}

const CENTER_SHARE = { circle: 0, line: 0.5, cone: 0.6 };

/** The place from which the shape's sound comes. */
export function telegraphCenter<P extends Point>(shape: CastShape, out: P): P {
  return toGround(shape, CENTER_SHARE[shape.kind] * shape.radius, 0, out);
}

export function flatSquare(half: number): VertexData {
  const data = new VertexData();
  data.positions = [-half, 0, -half, half, 0, -half, half, 0, half, -half, 0, half];
  data.normals = [0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0];
  data.uvs = [0, 0, 1, 0, 1, 1, 0, 1];
  data.indices = [0, 1, 2, 0, 2, 3];
  return data;
}

function toGround<P extends Point>({ x, z, facing }: CastShape, a: number, b: number, out: P): P {
  const [forward, across] = [Math.cos(facing), Math.sin(facing)];
  out.x = x + a * forward - b * across;
  out.z = z + a * across + b * forward;
  return out;
}

class FlatMesh {
  readonly indices: number[] = [];
  private readonly positions: number[] = [];
  private readonly normals: number[] = [];
  private readonly colors: number[] = [];

  constructor(private readonly fading: boolean) {}

  point(a: number, b: number, alpha: number): void {
    this.positions.push(a, 0, b);
    this.normals.push(0, 1, 0);
    if (this.fading) this.colors.push(1, 1, 1, alpha);
  }

  data(): VertexData {
    const data = new VertexData();
    data.positions = this.positions;
    data.normals = this.normals;
    data.indices = this.indices;
    if (this.fading) data.colors = this.colors;
    return data;
  }
}
