/** Jagged lines that branch: lightning, sparks and broken ground. */
import { mulberry32, type Rng } from "#shared/random/rng";
import { between } from "../kit/random";
import { clamp } from "../kit/vector";

export interface Segment {
  from: readonly [x: number, y: number];
  to: readonly [x: number, y: number];
  /** Half width at its beginning and end. */
  width: readonly [number, number];
}

/** A line that is halved again and again: each middle moves aside by up to `wild` of the length. */
export function jagged(
  from: Segment["from"],
  to: Segment["to"],
  width: Segment["width"],
  wild: number,
  random: Rng,
  depth = 5,
): Segment[] {
  if (depth === 0) return [{ from, to, width }];
  const [dx, dy] = [to[0] - from[0], to[1] - from[1]];
  const aside = between(random, -wild, wild);
  const at = between(random, 0.4, 0.6);
  const middle = [from[0] + dx * at - dy * aside, from[1] + dy * at + dx * aside] as const;
  const half = (width[0] + width[1]) / 2;
  return [
    ...jagged(from, middle, [width[0], half], wild * 0.86, random, depth - 1),
    ...jagged(middle, to, [half, width[1]], wild * 0.86, random, depth - 1),
  ];
}

/** Thinner lines that leave the trunk to both sides. */
export function branched(trunk: readonly Segment[], count: number, length: number, seed: number): Segment[] {
  const random = mulberry32(seed);
  const twigs = Array.from({ length: count }, (_, i) => {
    const start = trunk[Math.floor(((i + random() * 0.8) / count) * trunk.length)]!;
    const way = Math.atan2(start.to[1] - start.from[1], start.to[0] - start.from[0]);
    const angle = way + (i % 2 ? 1 : -1) * between(random, 0.4, 1);
    const reach = length * between(random, 0.5, 1);
    const end = [start.from[0] + Math.cos(angle) * reach, start.from[1] + Math.sin(angle) * reach] as const;
    return jagged(start.from, end, [start.width[0] * 0.6, 0.002], 0.22, random, 4);
  });
  return [...trunk, ...twigs.flat()];
}

/** Distance to the nearest line: `away` as it is, `edge` as a share of the half width, so 1 at the line's edge. */
export function nearLine(lines: readonly Segment[], x: number, y: number): { edge: number; away: number } {
  let [edge, away] = [99, 99];
  for (const { from, to, width } of lines) {
    const [dx, dy] = [to[0] - from[0], to[1] - from[1]];
    const t = clamp(((x - from[0]) * dx + (y - from[1]) * dy) / (dx * dx + dy * dy + 1e-9));
    const distance = Math.hypot(x - from[0] - dx * t, y - from[1] - dy * t);
    edge = Math.min(edge, distance / (width[0] + (width[1] - width[0]) * t + 1e-4));
    away = Math.min(away, distance);
  }
  return { edge, away };
}
