/** A sound that goes round: what reaches beyond its end is heard at its beginning. */
export class Loop {
  readonly samples: Float32Array;

  constructor(
    seconds: number,
    readonly rate: number,
  ) {
    this.samples = new Float32Array(Math.round(seconds * rate));
  }

  add(sound: Float32Array, at: number, gain: number): void {
    const { length } = this.samples;
    let place = (((Math.round(at * this.rate) % length) + length) % length) | 0;
    for (let i = 0; i < sound.length; i++) {
      this.samples[place]! += sound[i]! * gain;
      if (++place === length) place = 0;
    }
  }
}

export interface Stereo {
  left: Float32Array;
  right: Float32Array;
}

/** `pan`: -1 left to 1 right. */
export function mixInto({ left, right }: Stereo, sound: Float32Array, gain: number, pan: number): void {
  const angle = ((pan + 1) * Math.PI) / 4;
  const toLeft = gain * Math.cos(angle);
  const toRight = gain * Math.sin(angle);
  for (let i = 0; i < sound.length; i++) {
    left[i]! += sound[i]! * toLeft;
    right[i]! += sound[i]! * toRight;
  }
}
