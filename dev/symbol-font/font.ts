/** Builds a font of the interface's symbols, so that they look the same on every system. */
import { createRequire } from "node:module";
import svg2ttf from "svg2ttf";
import SvgPath from "svgpath";
import { GLYPHS } from "./glyphs";

const { icons } = createRequire(import.meta.url)("@iconify-json/game-icons/icons.json") as {
  icons: Readonly<Record<string, { body: string }>>;
};

const SIZE = 512;
/** Height of the baseline above a symbol's lower edge. */
const BELOW_LINE = 80;

export function symbolFont(): Uint8Array {
  const glyphs = Object.entries(GLYPHS).map(
    ([symbol, drawing]) => `<glyph unicode="${symbol}" horiz-adv-x="${SIZE}" d="${outline(drawing)}"/>`,
  );
  const font = `<svg xmlns="http://www.w3.org/2000/svg"><defs><font id="Symbols" horiz-adv-x="${SIZE}">
    <font-face font-family="Symbols" units-per-em="${SIZE}" ascent="${SIZE - BELOW_LINE}" descent="-${BELOW_LINE}"/>
    <missing-glyph/>${glyphs.join("")}</font></defs></svg>`;
  return svg2ttf(font, { ts: 0 }).buffer;
}

/** Flips the drawing: in fonts y points up from the baseline, in SVG it points down from the upper edge. */
function outline(drawing: string): string {
  const paths = icons[drawing]?.body.matchAll(/ d="([^"]+)"/g);
  const drawn = paths ? Array.from(paths, ([, path]) => path!) : [drawing];
  return drawn
    .map((path) =>
      new SvgPath(path)
        .abs()
        .scale(1, -1)
        .translate(0, SIZE - BELOW_LINE)
        .round(0)
        .toString(),
    )
    .join("");
}
