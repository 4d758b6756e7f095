/**
 * One dressed character on a small canvas of its own. Draws only while something moves or the player turns it, so that
 * an open window costs little.
 */
import { TimeSlices } from "#platform/page/time-slices";
import type { CharacterLook, ItemDef } from "#shared/protocol/items";
import { compileShaders } from "#world/scene/precompile-shaders";
import { FigureDresser } from "./figure-dresser";
import { openPreviewStage, type PreviewStage } from "./preview-stage";

export interface CharacterPreviewOptions {
  /** The player can turn it; false when absent. */
  drag?: boolean;
  /** Metres to the camera, 3.9 when absent. */
  radius?: number;
  /** Height that the camera looks at, 0.95 when absent. */
  targetY?: number;
  /** Radians a second, 0.35 when absent. */
  spin?: number;
}

export interface PreviewInfo {
  /** It has its canvas. */
  engine: boolean;
  /** It draws now. */
  running: boolean;
  /** No other one draws. */
  free: boolean;
  /** Between `show` and `stop`. */
  shown: boolean;
  /** So many have been drawn. */
  frames: number;
  /** A character stands there. */
  model: boolean;
  /** In so many hands it holds something. */
  held: number;
  /** How far the latest figure has come. */
  stage: string;
  /** Text of the look. */
  key: string;
  /** In the scene, and in the last frame. */
  meshes: number;
  active: number;
  size: [width: number, height: number] | null;
}

const LIVE_FRAME = 1 / 30;
const IDLE_FRAME = 1 / 10;
/** Displays are not quite regular. */
const FRAME_SLACK = 0.002;
const REQUEST_MS = 450;
const CHANGE_MS = 1500;
const COAST_MS = 60;

/** How long a figure that nobody looks at yet waits for its textures. */
const SHADER_TRIES = 20;
const SHADER_WAIT_MS = 250;

/** Radians a pixel. */
const DRAG_SPEED = 0.012;
/** A finger that rests for longer before it lets go leaves the figure standing. */
const RESTS_MS = 80;
/** Share of the speed that is left after a second. */
const COAST_LEFT = 0.02;
const STANDSTILL = 0.05;

/** Two at once would cost the world its frames. */
let running: CharacterPreview | null = null;

export class CharacterPreview {
  private stage: PreviewStage | null = null;
  /** Browsers give out only so many 3D canvases, phones fewer when memory is short. */
  private isRefused = false;
  private dresser: FigureDresser | null = null;
  private shownKey = "";
  private active = false;
  private frames = 0;
  /** Page time until which every frame counts. */
  private liveUntil = 0;
  private lastFrame = 0;
  /** The last frame had all its textures and shaders, which come later than the model. */
  private isWhole = false;
  /** Radians a second, left from a drag. */
  private speed = 0;
  /** The pointer that turns the figure. */
  private held: { id: number; x: number; at: number } | null = null;
  private readonly spin: number;

  constructor(
    private readonly canvas: HTMLCanvasElement,
    private readonly items: Readonly<Record<string, ItemDef>>,
    private readonly options: CharacterPreviewOptions = {},
  ) {
    this.spin = options.spin ?? 0.35;
    if (options.drag) this.listenToDrags();
  }

  /** In a quiet moment: engine, figure and shaders would stop the game while its window opens. */
  async prepare(look: CharacterLook): Promise<void> {
    const stage = this.stage ? null : this.tryToOpen();
    if (!stage) return;
    await this.dress(look);
    const slices = new TimeSlices();
    for (let tries = 0; !this.active && tries < SHADER_TRIES; tries++) {
      if (await slices.run(compileShaders(stage.scene))) return;
      await new Promise((again) => setTimeout(again, SHADER_WAIT_MS)); // its textures are still on their way
    }
  }

  /**
   * Costs nothing for the look that is shown already, unless some of it could not be loaded: that is asked for again.
   * Without a canvas the figure is left out, and nothing else.
   */
  show(look: CharacterLook | null): void {
    const isNew = !this.stage;
    const stage = this.stage ?? this.tryToOpen();
    if (!stage) return;
    if (!this.active && !isNew) stage.engine.resize();
    this.active = true;
    void this.dress(look);
    this.requestFrames();
  }

  stop(): void {
    this.active = false;
    this.speed = 0;
    this.halt();
  }

  info(): PreviewInfo {
    const { stage, dresser } = this;
    const engine = stage?.engine;
    return {
      engine: stage !== null,
      running: running === this,
      free: running === null,
      shown: this.active,
      frames: this.frames,
      model: dresser?.info.model ?? false,
      held: dresser?.info.held ?? 0,
      stage: dresser?.stage ?? "",
      key: this.shownKey,
      meshes: stage?.scene.meshes.length ?? 0,
      active: stage?.scene.getActiveMeshes().length ?? 0,
      size: engine ? [engine.getRenderWidth(), engine.getRenderHeight()] : null,
    };
  }

  private async dress(look: CharacterLook | null): Promise<void> {
    const key = JSON.stringify(look);
    if (key === this.shownKey && this.dresser?.isComplete) return;
    this.shownKey = key;
    await this.dresser?.dress(look).catch((error) => console.warn("Karakter çizilemedi:", error));
  }

  private tryToOpen(): PreviewStage | null {
    if (this.isRefused) return null;
    try {
      this.stage = this.open();
    } catch (refusal) {
      console.warn("Karakter önizlemesi açılamadı:", refusal);
      this.isRefused = true;
      this.canvas.style.visibility = "hidden"; // with the hint that it can be turned
    }
    return this.stage;
  }

  private open(): PreviewStage {
    const { radius = 3.9, targetY = 0.95 } = this.options;
    const stage = openPreviewStage(this.canvas, radius, targetY);
    this.dresser = new FigureDresser(stage.scene, this.items, () => {
      this.isWhole = false;
      this.requestFrames(CHANGE_MS);
    });
    new ResizeObserver(() => {
      stage.engine.resize();
      this.requestFrames();
    }).observe(this.canvas);
    return stage;
  }

  private requestFrames(ms = REQUEST_MS): void {
    if (!this.active || !this.stage) return;
    this.liveUntil = Math.max(this.liveUntil, performance.now() + ms);
    if (running === this) return;
    running?.stop();
    running = this;
    this.lastFrame = performance.now();
    this.stage.engine.runRenderLoop(this.frame);
  }

  private halt(): void {
    if (running !== this) return;
    running = null;
    this.stage?.engine.stopRenderLoop(this.frame);
  }

  private readonly frame = (): void => {
    if (!this.stage) return;
    const now = performance.now();
    const isLive = now < this.liveUntil || !this.isWhole;
    if (!isLive && this.spin === 0) {
      this.halt();
      return;
    }
    const seconds = (now - this.lastFrame) / 1000;
    if (seconds < (isLive ? LIVE_FRAME : IDLE_FRAME) - FRAME_SLACK) return;
    this.lastFrame = now;
    const { camera, scene } = this.stage;
    camera.alpha += seconds * this.spin;
    if (this.speed !== 0 && isLive && !this.held) this.coast(seconds, now);
    const isReady = scene.isReady();
    scene.render();
    this.frames++;
    this.isWhole = isReady;
  };

  private coast(seconds: number, now: number): void {
    if (this.stage) this.stage.camera.alpha += this.speed * seconds;
    this.speed *= COAST_LEFT ** seconds;
    if (Math.abs(this.speed) < STANDSTILL) this.speed = 0;
    else this.liveUntil = Math.max(this.liveUntil, now + COAST_MS);
  }

  private listenToDrags(): void {
    const { canvas } = this;
    canvas.style.touchAction = "none";
    canvas.addEventListener("pointerdown", (event) => {
      this.held = { id: event.pointerId, x: event.clientX, at: performance.now() };
      this.speed = 0;
      canvas.setPointerCapture(event.pointerId);
      event.stopPropagation();
    });
    canvas.addEventListener("pointermove", (event) => {
      const { held } = this;
      if (held?.id !== event.pointerId || !this.stage) return;
      const now = performance.now();
      const turn = -(event.clientX - held.x) * DRAG_SPEED;
      this.stage.camera.alpha += turn;
      this.speed = turn / Math.max(0.008, (now - held.at) / 1000);
      held.x = event.clientX;
      held.at = now;
      this.requestFrames();
    });
    const release = (event: PointerEvent): void => {
      if (this.held?.id !== event.pointerId) return;
      if (performance.now() - this.held.at > RESTS_MS) this.speed = 0;
      this.held = null;
      this.requestFrames();
    };
    canvas.addEventListener("pointerup", release);
    canvas.addEventListener("pointercancel", release);
  }
}
