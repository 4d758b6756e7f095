/** 0 to 1 each; some tints go above. */
export type Rgb = readonly [number, number, number];

export function mapRgb([r, g, b]: Rgb, change: (value: number, channel: 0 | 1 | 2) => number): Rgb {
  return [change(r, 0), change(g, 1), change(b, 2)];
}

let warned = false;

/** Magenta for anything but "#rrggbb". */
export function parseHexColor(text: string): Rgb {
  const digits = /^#([0-9a-f]{6})$/i.exec(text.trim())?.[1];
  if (!digits) {
    if (!warned) console.warn("Geçersiz renk (beklenen #rrggbb):", text);
    warned = true;
    return [1, 0, 1];
  }
  const value = Number.parseInt(digits, 16);
  return [(value >> 16) / 255, ((value >> 8) & 255) / 255, (value & 255) / 255];
}

/** Towards the luminance. */
export function desaturate([r, g, b]: Rgb, amount: number): Rgb {
  const luminance = 0.2126 * r + 0.7152 * g + 0.0722 * b;
  return [r + (luminance - r) * amount, g + (luminance - g) * amount, b + (luminance - b) * amount];
}
