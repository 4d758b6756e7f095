/** The images of all names in one texture atlas, from which a frame draws them. */

/** Pixels: space for the widest label on the sharpest phone. */
export const ATLAS_WIDTH = 2048;
const FIRST_HEIGHT = 256;
/** Slots come in steps of so many pixels, so that the next name fits where one has gone. */
const STEP = 16;

/** Where a label lies in the atlas. */
export interface AtlasSlot {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Slots of one height side by side. */
interface Shelf {
  y: number;
  height: number;
  end: number;
}

export abstract class LabelAtlas {
  protected height = 0;
  private readonly shelves: Shelf[] = [];
  private readonly left = new Map<number, AtlasSlot[]>();

  /** @frame */
  abstract begin(): void;
  /** @frame Its upper left corner on the screen, and how much of the slot its label fills. */
  abstract add(slot: AtlasSlot, x: number, y: number, width: number, height: number, opacity: number): void;
  /** @frame */
  abstract end(): void;
  protected abstract copy(image: HTMLCanvasElement, slot: AtlasSlot): void;
  /** Keeps what is there; false when it cannot be so high. */
  protected abstract grow(height: number): boolean;

  /** Its slot, the old one if it fits; null when the atlas is full. */
  put(image: HTMLCanvasElement, old: AtlasSlot | null): AtlasSlot | null {
    const width = Math.ceil(image.width / STEP) * STEP;
    const height = Math.ceil(image.height / STEP) * STEP;
    const fits = old?.width === width && old.height === height;
    if (old && !fits) this.free(old);
    const slot = fits ? old : this.find(width, height);
    if (slot) this.copy(image, slot);
    return slot;
  }

  free(slot: AtlasSlot): void {
    const key = slotKey(slot.width, slot.height);
    const others = this.left.get(key);
    if (others) others.push(slot);
    else this.left.set(key, [slot]);
  }

  private find(width: number, height: number): AtlasSlot | null {
    const free = this.left.get(slotKey(width, height))?.pop();
    if (free) return free;
    let shelf = this.shelves.find((one) => one.height === height && one.end + width <= ATLAS_WIDTH);
    if (!shelf) {
      const last = this.shelves.at(-1);
      const y = last ? last.y + last.height : 0;
      while (y + height > this.height) {
        const more = this.height * 2 || FIRST_HEIGHT;
        if (!this.grow(more)) return null;
        this.height = more;
      }
      shelf = { y, height, end: 0 };
      this.shelves.push(shelf);
    }
    const slot = { x: shelf.end, y: shelf.y, width, height };
    shelf.end += width;
    return slot;
  }
}

function slotKey(width: number, height: number): number {
  return width * 8192 + height;
}
