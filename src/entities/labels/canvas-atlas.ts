import { ATLAS_WIDTH, type AtlasSlot, LabelAtlas } from "./label-atlas";

/** Height limit in pixels: some phones don't support larger canvases. */
const MOST_HEIGHT = 4096;

/** The fallback if the browser allows only one WebGL canvas, that of the world: draws the names one by one in 2D. */
export class CanvasAtlas extends LabelAtlas {
  private atlas: CanvasRenderingContext2D | null = null;

  static on(canvas: HTMLCanvasElement): CanvasAtlas | null {
    const pen = canvas.getContext("2d");
    return pen && new CanvasAtlas(pen);
  }

  private constructor(private readonly pen: CanvasRenderingContext2D) {
    super();
  }

  begin(): void {
    const { pen } = this;
    pen.clearRect(0, 0, pen.canvas.width, pen.canvas.height);
  }

  add(slot: AtlasSlot, x: number, y: number, width: number, height: number, opacity: number): void {
    this.pen.globalAlpha = opacity;
    this.pen.drawImage(this.atlas!.canvas, slot.x, slot.y, width, height, x, y, width, height);
  }

  end(): void {}

  protected copy(image: HTMLCanvasElement, { x, y, width, height }: AtlasSlot): void {
    this.atlas!.clearRect(x, y, width, height);
    this.atlas!.drawImage(image, x, y);
  }

  protected grow(height: number): boolean {
    const canvas = document.createElement("canvas");
    canvas.width = ATLAS_WIDTH;
    canvas.height = height;
    const larger = height <= MOST_HEIGHT ? canvas.getContext("2d") : null;
    if (!larger) return false;
    if (this.atlas) larger.drawImage(this.atlas.canvas, 0, 0);
    this.atlas = larger;
    return true;
  }
}
