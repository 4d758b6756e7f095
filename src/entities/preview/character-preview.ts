/**
 * Shows a dressed character on a small canvas. It draws only while something moves or the player rotates it, so that an
 * open window doesn't slow the game down.
 */
import { TimeSlices } from "#platform/page/time-slices";
import type { CharacterLook, ItemDef } from "#shared/protocol/items";
import { compileShaders } from "#world/scene/precompile-shaders";
import { FigureDresser } from "./figure-dresser";
import { openPreviewStage, type PreviewStage } from "./preview-stage";

export interface CharacterPreviewOptions {
  /** Whether the player can rotate the character; default false. */
  drag?: boolean;
  /** Distance of the camera in metres; default 3.9. */
  radius?: number;
  /** Height at which the camera looks; default 0.95. */
  targetY?: number;
  /** Rotation in radians per second; default 0.35. */
  spin?: number;
}

export interface PreviewInfo {
  /** The engine was created. */
  engine: boolean;
  /** This preview is drawing now. */
  running: boolean;
  /** No preview is drawing now. */
  free: boolean;
  /** Between `show` and `stop`. */
  shown: boolean;
  /** Number of frames drawn so far. */
  frames: number;
  /** A character is visible. */
  model: boolean;
  /** Number of held items. */
  held: number;
  /** The step that building the latest character has reached. */
  stage: string;
  /** The shown look as JSON. */
  key: string;
  /** Number of meshes in the scene (`meshes`), and in the last frame (`active`). */
  meshes: number;
  active: number;
  size: [width: number, height: number] | null;
}

const LIVE_FRAME = 1 / 30;
const IDLE_FRAME = 1 / 10;
/** Tolerance for the frame rate limit, seconds: displays aren't perfectly regular. */
const FRAME_SLACK = 0.002;
const REQUEST_MS = 450;
const CHANGE_MS = 1500;
const COAST_MS = 60;

/** How often, and how long each time, `prepare` waits for textures before it gives up. */
const SHADER_TRIES = 20;
const SHADER_WAIT_MS = 250;

/** Radians per pixel. */
const DRAG_SPEED = 0.012;
/** If the pointer rests for longer than this before it is released, the character doesn't keep spinning. */
const RESTS_MS = 80;
/** After releasing the pointer, this share of the speed is left after one second. */
const COAST_LEFT = 0.02;
const STANDSTILL = 0.05;

/** Only one preview draws at a time: two would slow down the game. */
let running: CharacterPreview | null = null;

export class CharacterPreview {
  private stage: PreviewStage | null = null;
  /** The browser has refused a WebGL context: it allows only a few, and phones fewer if memory is short. */
  private isRefused = false;
  private dresser: FigureDresser | null = null;
  private shownKey = "";
  private active = false;
  private frames = 0;
  /** Until this time (page clock), the preview draws at the full frame rate. */
  private liveUntil = 0;
  private lastFrame = 0;
  /** The last frame was complete: textures and shaders are ready later than the model. */
  private isWhole = false;
  /** Remaining speed after a drag, radians per second. */
  private speed = 0;
  /** The pointer that rotates the character. */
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

  /** Call it in a quiet moment, before the window opens: creating engine, character and shaders blocks the game. */
  async prepare(look: CharacterLook): Promise<void> {
    const stage = this.stage ? null : this.tryToOpen();
    if (!stage) return;
    await this.dress(look);
    const slices = new TimeSlices();
    for (let tries = 0; !this.active && tries < SHADER_TRIES; tries++) {
      if (await slices.run(compileShaders(stage.scene))) return;
      await new Promise((again) => setTimeout(again, SHADER_WAIT_MS)); // some textures are still loading
    }
  }

  /**
   * Does nothing if this look is already shown, unless some of it has failed to load: that is requested again. If the
   * browser has refused a WebGL context, only the character is missing from the window.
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
      // Hides the canvas together with the hint that the character can be rotated.
      this.canvas.style.visibility = "hidden";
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
