/** Effects as a contact sheet: a row for each one, a column for each moment. Time passes only with the frames. */
import { drawWhen } from "./draw-when";
import "./stage";

export interface ShownFx {
  /** When the effect is photographed, in ms after its start. */
  moments: readonly number[];
  play(): void;
}

export interface FxSheetOptions {
  /** Called before each row: puts the characters on the stage. */
  cast(name: string): Promise<void>;
  /** `dt` in seconds, `now` in ms of the page's clock. */
  frame?(dt: number, now: number): void;
  /** Called after each row: undoes what the effect has changed. */
  tidy?(): void;
}

/** The step of the stage's engine. */
const FRAME_MS = 16;
const REST_FRAMES = 160;
const CELL = { width: 480, height: 360 };

const { stage } = window;
const { scene, camera } = stage;
const canvas = document.querySelector<HTMLCanvasElement>("#game")!;
const sheet = document.querySelector<HTMLCanvasElement>("#sheet")!;

let now = 1000;
performance.now = () => now;
camera.alpha = -Math.PI / 2 + 0.5;
camera.beta = 1.05;
camera.radius = 12;

/** Only frames that come onto the sheet are drawn: the others would take too long. */
let isDrawing = true;
drawWhen(() => isDrawing);

export class FxSheet {
  readonly names: string[];

  constructor(
    private readonly effects: Readonly<Record<string, ShownFx>>,
    private readonly options: FxSheetOptions,
  ) {
    this.names = Object.keys(effects);
  }

  /** With `everyMs`, it shows a film of `frames` pictures instead of the chosen moments. */
  async show(names = this.names, everyMs = 0, frames = 8): Promise<void> {
    const paint = sheet.getContext("2d")!;
    const film = Array.from({ length: frames }, (_, index) => everyMs * (index + 1));
    sheet.width = CELL.width * (everyMs ? frames : 4);
    sheet.height = CELL.height * names.length;
    if (names[0]) await this.options.cast(names[0]);
    await this.warmUp(names);
    paint.font = "14px sans-serif";
    for (const [row, name] of names.entries()) {
      const { moments, play } = this.effects[name]!;
      stage.clear();
      await this.options.cast(name);
      await this.frames(1);
      play();
      const start = now;
      for (const [column, moment] of (everyMs ? film : moments).entries()) {
        while (now - start < moment - FRAME_MS) await this.frames(1);
        await this.frames(1, true);
        paint.drawImage(canvas, column * CELL.width, row * CELL.height, CELL.width, CELL.height);
        paint.fillStyle = "#fff";
        paint.fillText(`${name} ${moment}`, column * CELL.width + 6, row * CELL.height + 16);
      }
      this.options.tidy?.();
      await this.frames(REST_FRAMES);
    }
  }

  /** Plays the effects unseen until their textures and shaders are loaded. */
  private async warmUp(names: readonly string[]): Promise<void> {
    for (let round = 0; round < 2; round++) {
      for (const name of names) this.effects[name]!.play();
      for (let i = 0; i < 12; i++) {
        await this.frames(1);
        await new Promise((done) => setTimeout(done, 60));
      }
      this.options.tidy?.();
    }
    await this.frames(REST_FRAMES);
  }

  private async frames(count: number, drawn = false): Promise<void> {
    // A new particle system gets its shader in a later task, even if it is compiled already.
    await new Promise((done) => setTimeout(done));
    isDrawing = drawn;
    for (let i = 0; i < count; i++) {
      now += FRAME_MS;
      this.options.frame?.(FRAME_MS / 1000, now);
      stage.run(FRAME_MS);
      scene.render();
    }
    isDrawing = true;
  }
}
