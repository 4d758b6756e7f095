/**
 * The random numbers behind everything that client and server lay out alike. Both build a map from the same
 * seeds, so the order of the draws is fixed: one draw more or less moves every later tree.
 */

/** [0, 1), in steps of 2^-32. */
export type Rng = () => number;

export function mulberry32(seed: number): Rng {
  let state = seed >>> 0;
  return () => {
    state = (state + 1831565813) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}

/** A 32-bit hash over the UTF-16 units of a text; it turns names into seeds. */
export function fnv1a(text: string): number {
  let hash = 2166136261;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 16777619);
  return hash >>> 0;
}

/** A stream of its own for `name`, independent of the other streams of the same base seed. */
export function namedRng(baseSeed: number, name: string): Rng {
  return mulberry32(baseSeed ^ fnv1a(name));
}

/** The same stream for the same text on every client. */
export function seededRandom(text: string): Rng {
  return mulberry32(fnv1a(text));
}
