/** Puts the cells of a spell's picture side by side, each with a see-through border, and drops its colours for skins. */
import { pictureFile } from "../kit/file/picture-file";
import { ramped } from "../kit/paint/palette";
import { clamp } from "../kit/vector";
import type { Files } from "../workshop/job";
import type { SpellPicture } from "./spells";

/** Texels round each cell that stay empty: the game draws cells with soft edges. */
const BORDER = 2;

export async function spellFiles(picture: SpellPicture): Promise<Files> {
  const { name, width, height, grey } = picture;
  const data = paintSpell(picture);
  const files: Files = { [`mage-fx/${name}.png`]: await pictureFile(`${name}.png`, { data, width, height }) };
  if (grey) {
    const plain = picture.colours ? paintSpell({ ...picture, colours: undefined }) : data;
    files[`cosmetic-fx/grey/${name}.png`] = await pictureFile(`${name}.png`, { data: plain, width, height });
  }
  return files;
}

export function paintSpell({ width, height, columns = 1, rows = 1, paint, colours }: SpellPicture): Uint8Array {
  const [wide, tall] = [width / columns, height / rows];
  const half = Math.min(wide, tall) / 2;
  const pixels = new Uint8Array(width * height * 4);
  const ink = [1, 1, 1];
  for (let cell = 0; cell < columns * rows; cell++) {
    const draw = paint(cell);
    const [left, top] = [(cell % columns) * wide, Math.floor(cell / columns) * tall];
    for (let row = 0; row < tall; row++)
      for (let column = 0; column < wide; column++) {
        const edge = Math.min(row, column, tall - 1 - row, wide - 1 - column);
        const drawn = draw((column + 0.5 - wide / 2) / half, (tall / 2 - row - 0.5) / half);
        const [opacity, light] = typeof drawn === "number" ? [drawn, 1] : drawn;
        const at = ((top + row) * width + left + column) * 4;
        if (colours) ramped(colours, light, ink);
        else ink.fill(clamp(light));
        for (let k = 0; k < 3; k++) pixels[at + k] = Math.round(clamp(ink[k]!) * 255);
        pixels[at + 3] = edge < BORDER ? 0 : Math.round(clamp(opacity) * 255);
      }
  }
  return pixels;
}
