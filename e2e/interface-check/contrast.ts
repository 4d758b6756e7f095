/**
 * Measures the contrast between letters and what is behind them in two screenshots, with visible and with transparent
 * letters. Pixels include shadows, glows and the world behind; styles alone wouldn't.
 */

import type { Page } from "playwright-core";
import sharp from "sharp";
import { findTexts } from "./findings";

/** Least contrast. The usual rule is 4.5, but the edges of small letters blend with their background. */
const ENOUGH = 4.2;
/** A pixel belongs to a letter if its three channels differ by more than this in sum. */
const INK = 24;

type Colour = [r: number, g: number, b: number];

interface Screenshot {
  data: Buffer;
  width: number;
  height: number;
}

export async function findFaintTexts(page: Page, density: number): Promise<string[]> {
  const texts = await page.evaluate(findTexts);
  const written = await takeScreenshot(page);
  const style = await page.addStyleTag({ content: "* { -webkit-text-fill-color: transparent !important; }" });
  const blank = await takeScreenshot(page);
  await style.evaluate((element) => (element as Element).remove());

  const { width, height } = written;
  const [a, b] = [written.data, blank.data];
  const change = (x: number, y: number): number => {
    const at = (y * width + x) * 3; // called for every pixel, so it creates no arrays
    return Math.abs(a[at]! - b[at]!) + Math.abs(a[at + 1]! - b[at + 1]!) + Math.abs(a[at + 2]! - b[at + 2]!);
  };
  const beside = Math.round(2 * density);
  return texts.flatMap((text) => {
    const inked: { x: number; y: number; strength: number }[] = [];
    const right = Math.min(width - beside, (text.left + text.width) * density);
    const bottom = Math.min(height - beside, (text.top + text.height) * density);
    for (let y = Math.max(beside, Math.round(text.top * density)); y < bottom; y++) {
      for (let x = Math.max(beside, Math.round(text.left * density)); x < right; x++) {
        const strength = change(x, y);
        if (strength > INK) inked.push({ x, y, strength });
      }
    }
    const core = inked.sort((a, b) => b.strength - a.strength).slice(0, Math.max(6, inked.length * 0.15));
    const ground = core
      .flatMap(({ x, y }): [number, number][] => [
        [x - beside, y],
        [x + beside, y],
        [x, y - beside],
        [x, y + beside],
      ])
      .filter(([x, y]) => change(x, y) < INK);
    if (inked.length < 12 || ground.length === 0) return [];
    const lights = [
      luminance(core.map(({ x, y }) => colour(written, x, y))),
      luminance(ground.map(([x, y]) => colour(blank, x, y))),
    ];
    const ratio = (Math.max(...lights) + 0.05) / (Math.min(...lights) + 0.05);
    return ratio < ENOUGH ? [`"${text.text}" has a contrast of ${ratio.toFixed(1)}`] : [];
  });
}

async function takeScreenshot(page: Page): Promise<Screenshot> {
  const image = sharp(await page.screenshot({ timeout: 120_000 })).removeAlpha();
  const { data, info } = await image.raw().toBuffer({ resolveWithObject: true });
  return { data, width: info.width, height: info.height };
}

function colour({ data, width }: Screenshot, x: number, y: number): Colour {
  const at = (y * width + x) * 3;
  return [data[at]!, data[at + 1]!, data[at + 2]!];
}

/** Luminance of the mean colour. */
function luminance(colours: readonly Colour[]): number {
  const channel = (index: 0 | 1 | 2): number => {
    const share = colours.reduce((sum, each) => sum + each[index], 0) / colours.length / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  };
  return 0.2126 * channel(0) + 0.7152 * channel(1) + 0.0722 * channel(2);
}
