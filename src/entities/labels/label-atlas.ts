/** The pictures of all names side by side: a frame's names are drawn from this one sheet. */

/** Pixels: room for the widest label on the sharpest phone. */
export const ATLAS_WIDTH = 2048;
const FIRST_HEIGHT = 256;
/** Rooms come in steps of so many pixels, so that the next name fits where one has gone. */
const STEP = 16;

/** Where a picture lies in the sheet. */
export interface Room {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Rooms of one height side by side. */
interface Shelf {
  y: number;
  height: number;
  end: number;
}

export abstract class LabelAtlas {
  protected height = 0;
  private readonly shelves: Shelf[] = [];
  private readonly left = new Map<number, Room[]>();

  /** @frame */
  abstract begin(): void;
  /** @frame Its upper left corner on the screen, and how much of the room its picture fills. */
  abstract add(room: Room, x: number, y: number, width: number, height: number, opacity: number): void;
  /** @frame */
  abstract end(): void;
  protected abstract copy(picture: HTMLCanvasElement, room: Room): void;
  /** Keeps what is there; false when it cannot be so high. */
  protected abstract grow(height: number): boolean;

  /** Its room, in the old one if it fits; null when the sheet is full. */
  put(picture: HTMLCanvasElement, old: Room | null): Room | null {
    const width = Math.ceil(picture.width / STEP) * STEP;
    const height = Math.ceil(picture.height / STEP) * STEP;
    const fits = old?.width === width && old.height === height;
    if (old && !fits) this.free(old);
    const room = fits ? old : this.find(width, height);
    if (room) this.copy(picture, room);
    return room;
  }

  free(room: Room): void {
    const key = roomKey(room.width, room.height);
    const others = this.left.get(key);
    if (others) others.push(room);
    else this.left.set(key, [room]);
  }

  private find(width: number, height: number): Room | null {
    const free = this.left.get(roomKey(width, height))?.pop();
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
    const room = { x: shelf.end, y: shelf.y, width, height };
    shelf.end += width;
    return room;
  }
}

function roomKey(width: number, height: number): number {
  return width * 8192 + height;
}
