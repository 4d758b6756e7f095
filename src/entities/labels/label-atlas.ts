/** A texture atlas with the images of all names. */

/** Wide enough for the widest label at the highest pixel ratio, pixels. */
export const ATLAS_WIDTH = 2048;
const FIRST_HEIGHT = 256;
/** Sizes of slots are multiples of this (pixels), so that other names fit into slots that become free. */
const STEP = 16;

/** The place of a label in the atlas. */
export interface AtlasSlot {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** A row of slots. None is higher than the row. */
interface Shelf {
  y: number;
  height: number;
  /** The free parts, from left to right. */
  gaps: { x: number; width: number }[];
}

export abstract class LabelAtlas {
  protected height = 0;
  /** From top to bottom. Empty shelves are removed, so that their space can be used for shelves of other heights. */
  private readonly shelves: Shelf[] = [];

  /** @frame */
  abstract begin(): void;
  /**
   * @frame Draws a label. `x`, `y`: its upper left corner on the screen. `width`, `height`: the part of the slot that
   * it fills.
   */
  abstract add(slot: AtlasSlot, x: number, y: number, width: number, height: number, opacity: number): void;
  /** @frame */
  abstract end(): void;
  protected abstract copy(image: HTMLCanvasElement, slot: AtlasSlot): void;
  /** Enlarges the atlas and keeps its content. False if it can't be that high. */
  protected abstract grow(height: number): boolean;

  /** Copies the image into the atlas and returns its slot: the old one if the image fits. Null if the atlas is full. */
  put(image: HTMLCanvasElement, old: AtlasSlot | null): AtlasSlot | null {
    const width = Math.ceil(image.width / STEP) * STEP;
    const height = Math.ceil(image.height / STEP) * STEP;
    const fits = old?.width === width && old.height === height;
    if (old && !fits) this.free(old);
    const slot = fits ? old : this.find(width, height);
    if (slot) this.copy(image, slot);
    return slot;
  }

  free({ x, y, width }: AtlasSlot): void {
    const shelf = this.shelves.findIndex((one) => one.y === y);
    const { gaps } = this.shelves[shelf]!;
    gaps.push({ x, width });
    gaps.sort((a, b) => a.x - b.x);
    for (let i = gaps.length - 1; i > 0; i--) {
      const [before, gap] = [gaps[i - 1]!, gaps[i]!];
      if (before.x + before.width < gap.x) continue;
      before.width += gap.width;
      gaps.splice(i, 1);
    }
    if (gaps[0]!.width === ATLAS_WIDTH) this.shelves.splice(shelf, 1);
  }

  private find(width: number, height: number): AtlasSlot | null {
    let shelf: Shelf | null = null;
    for (const one of this.shelves) {
      if (one.height < height || !one.gaps.some((gap) => gap.width >= width)) continue;
      if (!shelf || one.height < shelf.height) shelf = one;
    }
    shelf ??= this.addShelf(height);
    const gap = shelf?.gaps.find((one) => one.width >= width);
    if (!shelf || !gap) return null;
    const slot = { x: gap.x, y: shelf.y, width, height };
    gap.x += width;
    gap.width -= width;
    return slot;
  }

  private addShelf(height: number): Shelf | null {
    let y = 0;
    let index = 0;
    for (; index < this.shelves.length; index++) {
      const next = this.shelves[index]!;
      if (next.y - y >= height) break;
      y = next.y + next.height;
    }
    while (y + height > this.height) {
      const more = this.height * 2 || FIRST_HEIGHT;
      if (!this.grow(more)) return null;
      this.height = more;
    }
    const shelf = { y, height, gaps: [{ x: 0, width: ATLAS_WIDTH }] };
    this.shelves.splice(index, 0, shelf);
    return shelf;
  }
}
