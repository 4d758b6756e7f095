/** What there is to hear when nobody plays and nobody fights. */

import type { Stereo } from "../dsp/loop";
import { BELL, GLASS, STEEL, type Take } from "../dsp/take";
import { crackle, gravel, snap, thud } from "../effects/pieces";
import type { Place } from "./place";

const MEADOW = { seconds: 1.2, size: 1.2, dull: 5000 };
const WOOD = { seconds: 1.8, size: 1.4, dull: 3500 };
const STREET = { seconds: 0.9, size: 0.9, dull: 3000 };
const ROCKS = { seconds: 3, size: 1.6, dull: 2200 };
const CAVE = { seconds: 4.5, size: 1.6, dull: 3500 };

export const PLACES: Readonly<Record<string, (place: Place) => Stereo>> = {
  meadow: (place) =>
    place
      .bed({ low: 320, high: 900, gain: 0.06, gusts: 0.7 })
      .bed({ low: 2600, high: 4600, gain: 0.03, gusts: 0.8, waves: 4 })
      .often(9, (at, pan) => place.happens(at, 1.6, { pan, far: 0.6, gain: 0.12 }, lark))
      .often(6, (at, pan) => place.happens(at, 1, { pan, far: 0.7, gain: 0.22 }, sparrow))
      .often(7, (at, pan) => place.happens(at, 1.5, { pan, far: 0.3, gain: 0.03 }, cricket))
      .heardIn(MEADOW),
  forest: (place) =>
    place
      .bed({ low: 240, high: 700, gain: 0.078, gusts: 0.7 })
      .bed({ low: 2100, high: 5200, gain: 0.051, gusts: 0.9, waves: 5 })
      .often(2, (at, pan) => place.happens(at, 1.6, { pan, far: 0.9, gain: 0.1 }, cuckoo))
      .often(7, (at, pan) => place.happens(at, 1, { pan, far: 0.8, gain: 0.2 }, sparrow))
      .often(3, (at, pan) => place.happens(at, 1, { pan, far: 0.9, gain: 0.34 }, woodpecker))
      .often(10, (at, pan) =>
        place.happens(at, 0.3, { pan, far: 0.4, gain: 0.14 }, (take) => crackle(take, 0, 0.2, 4, 0.5)),
      )
      .heardIn(WOOD),
  valley: (place) =>
    place
      .bed({ low: 130, high: 480, q: 2.6, gain: 0.1, gusts: 0.85, waves: 2 })
      .bed({ low: 420, high: 940, q: 7, gain: 0.06, gusts: 0.95 })
      .bed({ low: 70, high: 140, pass: "low", gain: 0.1, gusts: 0.4 })
      .often(2, (at, pan) => place.happens(at, 1.6, { pan, far: 1, gain: 0.2 }, raven))
      .often(4, (at, pan) => place.happens(at, 1.2, { pan, far: 0.9, gain: 0.16 }, (take) => gravel(take, 0, 0.9, 9)))
      .heardIn(ROCKS),
  desert: (place) =>
    place
      .bed({ low: 380, high: 1500, gain: 0.078, gusts: 0.9, waves: 2 })
      .bed({ low: 3400, high: 6400, gain: 0.039, gusts: 0.95, waves: 4 })
      .bed({ low: 700, high: 1250, q: 8, gain: 0.021, gusts: 1 })
      .often(4, (at, pan) => place.happens(at, 1.5, { pan, far: 0.4, gain: 0.03 }, cricket))
      .often(1, (at, pan) => place.happens(at, 1.6, { pan, far: 1, gain: 0.22 }, hawk))
      .heardIn(MEADOW),
  fire: (place) =>
    place
      .bed({ low: 60, high: 150, pass: "low", gain: 0.08, gusts: 0.5, waves: 4 })
      .bed({ low: 260, high: 640, gain: 0.072, gusts: 0.6, waves: 6 })
      .often(60, (at, pan) =>
        place.happens(at, 0.5, { pan, far: 0.3, gain: 0.6 }, (take) => crackle(take, 0, 0.4, 5, 0.6)),
      )
      .often(9, (at, pan) => place.happens(at, 0.7, { pan, far: 0.6, gain: 0.4 }, lavaBubble))
      .often(2, (at, pan) => place.happens(at, 2.6, { pan, far: 0.9, gain: 0.5 }, (take) => thud(take, 0, 36, 2, 1)))
      .heardIn(ROCKS),
  snow: (place) =>
    place
      .bed({ low: 300, high: 1100, gain: 0.09, gusts: 0.85, waves: 2 })
      .bed({ low: 780, high: 1650, q: 9, gain: 0.051, gusts: 1 })
      .bed({ low: 4200, high: 7000, gain: 0.027, gusts: 0.9, waves: 5 })
      .often(5, (at, pan) => place.happens(at, 0.6, { pan, far: 0.7, gain: 0.1 }, iceTick))
      .heardIn(ROCKS),
  town: (place) =>
    place
      .bed({ low: 260, high: 560, gain: 0.027, gusts: 0.4 })
      .often(64, (at, pan) => place.happens(at, 1, { pan, far: 0.75, gain: 0.16 }, speech))
      .often(3, (at, pan) => {
        const blows = 3 + Math.floor(place.random() * 3);
        for (let i = 0; i < blows; i++) place.happens(at + i * 0.52, 0.8, { pan, far: 0.8, gain: 0.15 }, anvil);
      })
      .often(5, (at, pan) => place.happens(at, 1, { pan, far: 0.6, gain: 0.16 }, sparrow))
      .often(4, (at, pan) => place.happens(at, 1.4, { pan, far: 0.6, gain: 0.07 }, dove))
      .often(5, (at, pan) =>
        place.happens(at, 0.5, { pan, far: 0.7, gain: 0.12 }, (take) => thud(take, 0, 120, 0.14, 0.8)),
      )
      .heardIn(STREET),
  camp: (place) =>
    place
      .bed({ low: 180, high: 420, gain: 0.048, gusts: 0.6 })
      .bed({ low: 90, high: 190, pass: "low", gain: 0.06, gusts: 0.5, waves: 6 })
      .often(54, (at) =>
        place.happens(at, 0.5, { pan: -0.2, far: 0.1, gain: 0.6 }, (take) => crackle(take, 0, 0.4, 5, 0.6)),
      )
      .often(12, (at, pan) => place.happens(at, 1.5, { pan, far: 0.5, gain: 0.03 }, cricket))
      .often(2, (at, pan) => place.happens(at, 1.4, { pan, far: 1, gain: 0.1 }, owl))
      .heardIn(WOOD),
  amb_1: (place) =>
    place
      .bed({ low: 60, high: 120, pass: "low", gain: 0.16, gusts: 0.4, waves: 2 })
      .bed({ low: 180, high: 330, q: 6, gain: 0.06, gusts: 0.8 })
      .often(15, (at, pan) => place.happens(at, 0.5, { pan, far: 0.85, gain: 0.36 }, drip))
      .often(3, (at, pan) => place.happens(at, 1.4, { pan, far: 1, gain: 0.2 }, (take) => gravel(take, 0, 1, 8)))
      .heardIn(CAVE),
  amb_2: (place) =>
    place
      .bed({ low: 380, high: 900, q: 4, gain: 0.078, gusts: 0.9, waves: 2 })
      .bed({ low: 1200, high: 2300, q: 9, gain: 0.024, gusts: 1 })
      .bed({ low: 80, high: 160, pass: "low", gain: 0.08, gusts: 0.4 })
      .often(13, (at, pan) => place.happens(at, 0.8, { pan, far: 0.8, gain: 0.2 }, iceTick))
      .often(5, (at, pan) => place.happens(at, 0.5, { pan, far: 0.9, gain: 0.28 }, drip))
      .heardIn(CAVE),
  amb_3: (place) =>
    place
      .bed({ low: 55, high: 120, pass: "low", gain: 0.13, gusts: 0.6, waves: 3 })
      .bed({ low: 210, high: 520, gain: 0.066, gusts: 0.7, waves: 5 })
      .often(34, (at, pan) =>
        place.happens(at, 0.5, { pan, far: 0.6, gain: 0.52 }, (take) => crackle(take, 0, 0.4, 5, 0.6)),
      )
      .often(3, (at, pan) => place.happens(at, 3.2, { pan, far: 0.9, gain: 0.22 }, sleeper))
      .heardIn(CAVE),
  amb_4: (place) =>
    place
      .bed({ low: 116, high: 128, q: 14, gain: 0.1, gusts: 0.6, waves: 2 })
      .bed({ low: 176, high: 188, q: 16, gain: 0.09, gusts: 0.8 })
      .bed({ low: 260, high: 620, gain: 0.042, gusts: 0.7 })
      .often(2, (at, pan) =>
        place.happens(at, 4, { pan, far: 1, gain: 0.2 }, (take) =>
          take.struck({ frequency: 247, partials: BELL, length: 3.9, damping: 0.6, attack: 0.006, gain: 0.7 }),
        ),
      )
      .often(4, (at, pan) => place.happens(at, 0.5, { pan, far: 1, gain: 0.16 }, drip))
      .heardIn(CAVE),
};

function lark(take: Take): void {
  const base = take.between(2900, 3600);
  let at = 0;
  while (at < 1.35) {
    const length = take.between(0.04, 0.13);
    const from = base * take.between(0.8, 1.35);
    take.tone({
      at,
      from,
      to: from * take.between(0.75, 1.35),
      length,
      attack: length * 0.3,
      fall: 1.5,
      gain: take.between(0.4, 1),
    });
    at += length + take.between(0.01, 0.07);
  }
}

function sparrow(take: Take): void {
  const base = take.between(3300, 4500);
  const calls = Math.floor(take.between(2, 5));
  for (let i = 0; i < calls; i++)
    take.tone({
      at: i * 0.17,
      from: base * 1.25,
      to: base * 0.82,
      drop: 3,
      length: 0.08,
      attack: 0.012,
      fall: 2,
      gain: 0.8,
      vibrato: { hz: 55, depth: 0.03 },
    });
}

function cricket(take: Take): void {
  const pitch = take.between(4300, 5200);
  for (let at = 0; at < 1.3; at += 0.058)
    take.tone({ at, from: pitch, length: 0.034, attack: 0.01, fall: 1, gain: 0.8 });
}

function cuckoo(take: Take): void {
  for (const at of [0, 0.75])
    take.tone({ at, from: 690, to: 670, length: 0.2, attack: 0.03, fall: 1.2, harmonics: [1, 0.12], gain: 0.9 }).tone({
      at: at + 0.29,
      from: 545,
      to: 530,
      length: 0.28,
      attack: 0.03,
      fall: 1.2,
      harmonics: [1, 0.12],
      gain: 0.9,
    });
}

function woodpecker(take: Take): void {
  for (let i = 0; i < 13; i++)
    take.struck({
      at: i * 0.052,
      frequency: 760,
      partials: [1, 1.8, 2.9],
      length: 0.04,
      attack: 0.0006,
      gain: 0.9 - i * 0.045,
    });
}

function raven(take: Take): void {
  for (const at of [0, 0.5])
    take.cry({
      at,
      length: 0.34,
      attack: 0.04,
      fall: 2,
      pitch: [330, 360, 270],
      mouth: [900, 1500, 2600],
      rough: 0.8,
      breath: 0.35,
      drive: 1.5,
    });
}

function hawk(take: Take): void {
  take.tone({
    from: 2900,
    to: 1900,
    length: 1.1,
    attack: 0.06,
    fall: 1.4,
    gain: 0.7,
    harmonics: [1, 0.4, 0.2],
    vibrato: { hz: 31, depth: 0.012 },
  });
}

function dove(take: Take): void {
  for (const [at, length, pitch] of [
    [0, 0.2, 430],
    [0.26, 0.42, 505],
    [0.74, 0.3, 420],
  ] as const)
    take.tone({
      at,
      from: pitch,
      to: pitch * 0.95,
      length,
      attack: 0.05,
      fall: 1,
      gain: 0.8,
      harmonics: [1, 0.15],
      vibrato: { hz: 22, depth: 0.012 },
    });
}

function owl(take: Take): void {
  for (const [at, length] of [
    [0, 0.3],
    [0.5, 0.16],
    [0.72, 0.5],
  ] as const)
    take.tone({ at, from: 365, to: 340, length, attack: 0.05, fall: 1, gain: 0.9, harmonics: [1, 0.1, 0.05] });
}

function lavaBubble(take: Take): void {
  const pitch = take.between(60, 110);
  take.tone({ from: pitch, to: pitch * 2.3, length: 0.24, attack: 0.06, fall: 2, gain: 1 });
  take.noise({ at: 0.18, from: 700, to: 300, q: 0.8, length: 0.3, attack: 0.01, gain: 0.5 });
}

function iceTick(take: Take): void {
  const frequency = take.between(1900, 4600);
  snap(take, 0, frequency * 1.4, 0.006, 0.5);
  take.struck({ frequency, partials: GLASS, length: take.between(0.1, 0.5), attack: 0.0006, gain: 0.7 });
}

function drip(take: Take): void {
  const pitch = take.between(800, 1500);
  take.tone({ from: pitch, to: pitch * 1.7, length: 0.05, attack: 0.002, fall: 3, gain: 0.9 });
  take.tone({ at: 0.045, from: pitch * 1.5, to: pitch * 2, length: 0.06, attack: 0.004, fall: 3, gain: 0.4 });
}

/** Words without a meaning, as one hears them from across the square. */
function speech(take: Take): void {
  const pitch = take.between(95, 210);
  const syllables = Math.floor(take.between(2, 5));
  let at = 0;
  for (let i = 0; i < syllables; i++) {
    const length = take.between(0.1, 0.22);
    const lift = pitch * take.between(0.9, 1.2);
    const open = take.between(340, 760);
    take.cry({
      at,
      length,
      attack: 0.03,
      fall: 1.4,
      pitch: [lift, lift * 1.06, lift * 0.92],
      mouth: [open, take.between(900, 1900), 2500],
      rough: 0.12,
      breath: 0.15,
      drive: 0.2,
      gain: 0.6,
    });
    at += length * 0.95;
  }
}

function anvil(take: Take): void {
  snap(take, 0, 3600, 0.01, 0.6);
  take.struck({ frequency: 1180, partials: STEEL, length: 0.6, attack: 0.0006, gain: 0.8 });
}

/** The dragon breathes in its sleep. */
function sleeper(take: Take): void {
  take.noise({ from: 180, to: 420, q: 1, length: 1.3, attack: 0.8, fall: 1.5, gain: 0.9 });
  take.cry({
    at: 1.4,
    length: 1.7,
    attack: 0.5,
    fall: 1.5,
    pitch: [46, 52, 40],
    mouth: [260, 560, 1400],
    rough: 0.8,
    breath: 0.5,
    drive: 1,
  });
}
