/** The surface of a map gate: water that turns. Its light is its opacity too, so the corners stay black. */
import { type Ramp, ramp, ramped } from "../kit/paint/palette";
import { smoothstep } from "../kit/vector";
import { vignette, wander } from "./sprite";

const WATER: Ramp = ramp("000000 1c2a4c 3f78a0 8fd0d0 f4f6e4");

export function paintPortal(size: number): Uint8Array {
  const pixels = new Uint8Array(size * size * 3);
  const colour = [0, 0, 0];
  for (let row = 0, at = 0; row < size; row++) {
    for (let column = 0; column < size; column++, at += 3) {
      const [x, y] = [((column + 0.5) / size) * 2 - 1, 1 - ((row + 0.5) / size) * 2];
      const radius = Math.hypot(x, y);
      const turn = Math.atan2(y, x) + Math.log(radius + 0.08) * 2.6;
      const [u, v] = [Math.cos(turn) * (0.35 + radius * 0.5), Math.sin(turn) * (0.35 + radius * 0.5)];
      const arms = Math.cos(turn * 3 + wander(u, v, 4) * 1.6);
      const foam = smoothstep(0.35, 1, arms + wander(u, v, 9, 3) * 0.5);
      const heart = Math.exp(-((radius / 0.24) ** 2)) * 0.5;
      const light = 0.3 + arms * 0.1 + foam * 0.42 + heart + wander(u, v, 2, 2) * 0.12;
      ramped(WATER, light * vignette(radius, 0.62, 0.98), colour);
      for (let c = 0; c < 3; c++) pixels[at + c] = Math.round((colour[c] as number) * 255);
    }
  }
  return pixels;
}
