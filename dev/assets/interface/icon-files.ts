/** Icons of items and skills, painted from the glyphs of a free collection. */

import { createRequire } from "node:module";
import sharp from "sharp";
import type { Files } from "../workshop/job";
import { type ItemPaint, itemIcon } from "./item-icon";
import { type Badge, type ItemLook, OWN_GLYPHS } from "./item-looks";
import type { SkillLook } from "./skill-looks";

const { icons } = createRequire(import.meta.url)("@iconify-json/game-icons/icons.json") as {
  icons: Readonly<Record<string, { body: string }>>;
};

const SIZE = 96;

function glyphOf(name: string): string {
  const glyph = OWN_GLYPHS[name] ?? icons[name]?.body;
  if (!glyph) throw new Error(`There is no glyph "${name}".`);
  return glyph;
}

const draw = (svg: string, size = SIZE): Promise<Buffer> =>
  sharp(Buffer.from(svg), { density: 144 }).resize(size, size).png().toBuffer();

const BADGES: Readonly<Record<Badge, readonly [glyph: string, paint: ItemPaint]>> = {
  sealed: ["wax-seal", { colours: ["#ffc8b0", "#c8382a", "#6a1414"], sweep: 70, inside: "#3c0c0c" }],
  ancient: ["rune-stone", { colours: ["#d8f4e4", "#3fa39c", "#14484e"], sweep: 70, inside: "#0c2c30" }],
  mythical: ["flame", { colours: ["#fff8c0", "#ffb030", "#d8401c"], sweep: 90 }],
  charmed: ["beveled-star", { colours: ["#ffffff", "#8fe0f0", "#3a70c8"], sweep: 70, inside: "#1a3060" }],
};

export async function itemIconFiles(looks: Readonly<Record<string, ItemLook>>): Promise<Files> {
  const files: Files = {};
  for (const [id, { glyph, paint, badge, size = 1 }] of Object.entries(looks)) {
    const side = Math.round((SIZE * size) / 2) * 2;
    const margin = (SIZE - side) / 2;
    const picture = sharp(await draw(itemIcon(glyphOf(glyph), paint), side)).extend({
      top: margin,
      bottom: margin,
      left: margin,
      right: margin,
      background: "#0000",
    });
    if (badge) {
      const [mark, colours] = BADGES[badge];
      const small = await draw(itemIcon(glyphOf(mark), colours), Math.round(SIZE * 0.36));
      picture.composite([{ input: small, gravity: "southwest" }]);
    }
    files[`icons/${id}.webp`] = await picture.webp({ quality: 84, alphaQuality: 90 }).toBuffer();
  }
  return files;
}

export async function skillIconFiles(looks: Readonly<Record<string, SkillLook>>): Promise<Files> {
  const files: Files = {};
  for (const [id, { glyph, paint, ground }] of Object.entries(looks)) {
    const picture = await draw(itemIcon(glyphOf(glyph), paint), SIZE - 20);
    files[`assets/ui/skills/${id}.webp`] = await sharp(await draw(skillGround(ground)))
      .composite([{ input: picture, gravity: "centre" }])
      .webp({ quality: 86 })
      .toBuffer();
  }
  return files;
}

/** A glow behind the sign, and rays that nobody would miss and everybody sees. */
function skillGround([glow, dark]: SkillLook["ground"]): string {
  const rays = Array.from({ length: 12 }, (_, i) => {
    const [from, to] = [i * 30 - 7 + (i % 3) * 3, i * 30 + 6 - (i % 2) * 4].map((degrees) => (degrees * Math.PI) / 180);
    const corner = (angle: number) => `${50 + 80 * Math.cos(angle)} ${46 + 80 * Math.sin(angle)}`;
    return `M50 46L${corner(from!)}L${corner(to!)}Z`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100" width="96" height="96">
    <defs><radialGradient id="glow" cx=".5" cy=".44" r=".74">
      <stop stop-color="${glow}"/><stop offset="1" stop-color="${dark}"/>
    </radialGradient></defs>
    <rect width="100" height="100" fill="url(#glow)"/>
    <path d="${rays.join("")}" fill="${glow}" opacity=".28"/>
  </svg>`;
}
