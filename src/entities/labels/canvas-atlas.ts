import { ATLAS_WIDTH, LabelAtlas, type Room } from "./label-atlas";

/** Pixels: some phones hold no larger canvas. */
const MOST_HEIGHT = 4096;

/** Draws the names one by one, where only the world gets a 3D canvas. */
export class CanvasAtlas extends LabelAtlas {
  private pictures: CanvasRenderingContext2D | null = null;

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

  add(room: Room, x: number, y: number, width: number, height: number, opacity: number): void {
    this.pen.globalAlpha = opacity;
    this.pen.drawImage(this.pictures!.canvas, room.x, room.y, width, height, x, y, width, height);
  }

  end(): void {}

  protected copy(picture: HTMLCanvasElement, { x, y, width, height }: Room): void {
    this.pictures!.clearRect(x, y, width, height);
    this.pictures!.drawImage(picture, x, y);
  }

  protected grow(height: number): boolean {
    const canvas = document.createElement("canvas");
    canvas.width = ATLAS_WIDTH;
    canvas.height = height;
    const larger = height <= MOST_HEIGHT ? canvas.getContext("2d") : null;
    if (!larger) return false;
    if (this.pictures) larger.drawImage(this.pictures.canvas, 0, 0);
    this.pictures = larger;
    return true;
  }
}
