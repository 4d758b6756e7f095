/** Icons of items and skills, painted from the glyphs of a free collection. */

import { createRequire } from "node:module";
import sharp from "sharp";
import type { Files } from "../workshop/job";
import { itemIcon } from "./item-icon";
import { type Badge, type ItemLook, OWN_GLYPHS } from "./item-looks";
import type { SkillLook } from "./skill-looks";

const { icons } = createRequire(import.meta.url)("@iconify-json/game-icons/icons.json") as {
  icons: Readonly<Record<string, { body: string }>>;
};

const SIZE = 96;
const SKILL_MARGIN = 10;

function glyphOf(name: string): string {
  const glyph = OWN_GLYPHS[name] ?? icons[name]?.body;
  if (!glyph) throw new Error(`There is no glyph "${name}".`);
  return glyph;
}

const draw = (svg: string, size = SIZE): Promise<Buffer> =>
  sharp(Buffer.from(svg), { density: 144 }).resize(size, size).png().toBuffer();

/** Small signs in the corner, on a field of 32 by 32 units. */
const BADGES: Readonly<Record<Badge, string>> = {
  sealed: `<path fill="#c2382a" d="M16 3l4 2 5-1 1 5 4 4-3 3 1 6-5 1-3 5-4-2-5 2-2-5-5-1 1-5-3-4 4-3 0-5 5-1z"/><path fill="#ffb09a" d="M16 10l2 4 4 2-4 2-2 4-2-4-4-2 4-2z"/>`,
  ancient: `<path fill="#3fa8a0" d="M16 3l11 13-11 13L5 16z"/><path fill="#d8fff0" d="M16 9l5 7-5 7-2-7z"/>`,
  mythical: `<path fill="#ff9a2a" d="M17 2c1 6 9 9 9 17 0 6-4 10-10 10S6 25 6 19c0-4 2-6 4-9 1 3 2 4 3 4 2-4 1-8 4-12z"/><path fill="#fff3a8" d="M17 14c0 4 4 5 4 9 0 3-2 5-5 5s-5-2-5-5c0-2 1-4 2-5 1 1 1 2 2 2 1-2 0-4 2-6z"/>`,
  charmed: `<path fill="#8fe4ff" d="M16 1l4 11 11 4-11 4-4 11-4-11L1 16l11-4z"/><path fill="#ffffff" d="M16 9l2 5 5 2-5 2-2 5-2-5-5-2 5-2z"/>`,
};

const badgeSvg = (badge: Badge): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-2 -2 36 36" width="36" height="36">
    <g stroke="#1d0e07" stroke-width="5" stroke-linejoin="round">${BADGES[badge]}</g>${BADGES[badge]}</svg>`;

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
      const small = await draw(badgeSvg(badge), Math.round(SIZE * 0.38));
      picture.composite([{ input: small, gravity: "southwest" }]);
    }
    files[`icons/${id}.webp`] = await picture.webp({ quality: 84, alphaQuality: 90 }).toBuffer();
  }
  return files;
}

export async function skillIconFiles(looks: Readonly<Record<string, SkillLook>>): Promise<Files> {
  const files: Files = {};
  for (const [id, { glyph, paint, ground, raised = 0 }] of Object.entries(looks)) {
    const picture = await draw(itemIcon(glyphOf(glyph), paint), SIZE - 2 * SKILL_MARGIN);
    files[`assets/ui/skills/${id}.webp`] = await sharp(await draw(skillGround(ground)))
      .composite([{ input: picture, left: SKILL_MARGIN, top: SKILL_MARGIN - raised }])
      .webp({ quality: 86 })
      .toBuffer();
  }
  return files;
}

/** A glow behind the sign, and faint rays. */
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
