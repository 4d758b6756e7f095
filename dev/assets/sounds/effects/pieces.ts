/** What many sounds are put together from. */

import { GLASS, STEEL, type Take } from "../dsp/take";

/** Something heavy meets something soft. */
export function thud(take: Take, at: number, hz: number, length: number, gain = 1): void {
  take
    .tone({ at, from: hz * 2.8, to: hz, drop: 7, length, fall: 5, gain: gain * 0.48, drive: 2 })
    .noise({ at, from: hz * 9, to: hz * 3.5, q: 0.7, pass: "low", length: length * 0.55, fall: 5, gain: gain * 0.9 });
}

/** The first milliseconds, from which an ear knows what hit what. */
export function snap(take: Take, at: number, hz: number, length = 0.02, gain = 0.8): void {
  take.noise({ at, from: hz, q: 0.9, length, attack: 0.0006, fall: 5, gain: gain * 1.5 });
}

export function steel(take: Take, at: number, frequency: number, length: number, gain = 0.3): void {
  take.struck({ at, frequency, partials: STEEL, length, gain, attack: 0.0008 });
}

/** Stones that roll and knock against each other. */
export function gravel(take: Take, at: number, length: number, count: number, gain = 0.5): void {
  take.scatter(at, length, count, (then, strength) => {
    const hz = take.between(350, 1900);
    take.noise({ at: then, from: hz, q: 2.2, length: take.between(0.02, 0.07), fall: 6, gain: gain * strength * 1.6 });
    if (hz < 800) take.tone({ at: then, from: hz * 0.6, to: hz * 0.4, length: 0.05, gain: gain * strength * 0.5 });
  });
}

/** Burning wood: sharp cracks of every size. */
export function crackle(take: Take, at: number, length: number, count: number, gain = 0.4): void {
  take.scatter(at, length, count, (then, strength) =>
    take.noise({
      at: then,
      from: take.between(900, 5200),
      q: 1.6,
      length: take.between(0.004, 0.02),
      attack: 0.0005,
      fall: 7,
      gain: gain * strength ** 2 * 2,
    }),
  );
}

export function shards(take: Take, at: number, length: number, count: number, gain = 0.25, lowest = 1800): void {
  take.scatter(at, length, count, (then, strength) =>
    take.struck({
      at: then,
      frequency: take.between(lowest, lowest * 3),
      partials: GLASS,
      length: take.between(0.06, 0.22),
      attack: 0.0006,
      gain: gain * strength,
    }),
  );
}

export function coin(take: Take, at: number, gain = 0.35): void {
  const frequency = take.between(3100, 4700);
  take.struck({
    at,
    frequency,
    partials: [1, 1.41, 2.1, 2.73],
    length: take.between(0.12, 0.28),
    attack: 0.0006,
    gain,
  });
  snap(take, at, 6000, 0.006, gain * 0.6);
}

/** Air that something cuts: loudest when it passes. */
export function sweep(take: Take, at: number, length: number, from: number, to: number, gain = 1): void {
  take
    .noise({
      at,
      from: from * 0.6,
      to: from,
      q: 1.3,
      length: length * 0.55,
      attack: length * 0.45,
      fall: 2,
      gain: gain * 0.8,
    })
    .noise({ at: at + length * 0.2, from, to, q: 1.1, length: length * 0.8, attack: length * 0.2, fall: 2.5, gain });
}

export function cloth(take: Take, at: number, length: number, gain = 0.6): void {
  take.scatter(at, length * 0.7, 4, (then, strength) =>
    take.noise({
      at: then,
      from: take.between(900, 2400),
      to: take.between(600, 1400),
      q: 0.6,
      length: length * 0.45,
      attack: length * 0.12,
      fall: 2.5,
      gain: gain * strength,
    }),
  );
}
