/** Scales of the old music: steps in commas, of which an octave has 53. */

const MAKAMS = {
  rast: [0, 9, 17, 22, 31, 40, 48],
  mahur: [0, 9, 18, 22, 31, 40, 49],
  ussak: [0, 7, 13, 22, 31, 35, 44],
  huseyni: [0, 8, 13, 22, 31, 39, 44],
  karcigar: [0, 8, 13, 22, 27, 39, 44],
  hicaz: [0, 5, 17, 22, 31, 35, 44],
  hicazkar: [0, 5, 17, 22, 31, 36, 48],
  nihavend: [0, 9, 13, 22, 31, 35, 44],
  kurdi: [0, 4, 13, 22, 31, 35, 44],
  saba: [0, 8, 13, 18, 31, 35, 44],
  huzzam: [0, 5, 14, 19, 31, 36, 45],
  segah: [0, 5, 14, 22, 31, 36, 48],
} as const satisfies Record<string, readonly number[]>;

export type Makam = keyof typeof MAKAMS;

/** Degree 1 is the tonic, 8 its octave. */
export function pitchOf(makam: Makam, tonic: number, degree: number): number {
  const steps = MAKAMS[makam];
  const octave = Math.floor((degree - 1) / 7);
  return tonic * 2 ** (octave + steps[degree - 1 - octave * 7]! / 53);
}
