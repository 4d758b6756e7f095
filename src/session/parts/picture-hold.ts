/**
 * A change of the quality needs new shaders, and frames without them would be black or glaring. So no frame is drawn
 * until the shaders have compiled, and the browser keeps showing the last one. Everything else goes on: keys, messages,
 * sounds.
 */
import type { Scene } from "@babylonjs/core/scene";
import { refreshFrozenMaterials } from "#world/materials/frozen-materials";
import { isPictureWhole, meshesInView } from "#world/scene/whole-picture";

/** The hold ends if no shader has finished for this long: one may never compile. */
const LONGEST_MS = 10_000;

export class PictureHold {
  private endsAt = 0;
  /** The meshes whose shaders have to be ready; null while frames are drawn. */
  private awaited: ReturnType<typeof meshesInView> | null = null;

  constructor(private readonly scene: Scene) {
    // Each finished shader restarts the timeout: a slow device may need long for all of them.
    scene.getEngine().onAfterShaderCompilationObservable.add(() => this.waitOn());
  }

  get isOn(): boolean {
    return this.awaited !== null;
  }

  /** Call it right after the change of quality. */
  begin(): void {
    refreshFrozenMaterials(this.scene);
    this.scene.incrementRenderId(); // else the engine wouldn't check the shaders a second time in this frame
    this.scene.isReady(); // starts to compile all of them at once
    this.awaited = meshesInView(this.scene);
    this.waitOn();
  }

  /** @frame */
  isOver(now: number): boolean {
    if (this.awaited && (now >= this.endsAt || this.isReady(this.awaited))) this.awaited = null;
    return this.awaited === null;
  }

  private waitOn(): void {
    this.endsAt = performance.now() + LONGEST_MS;
  }

  private isReady(awaited: NonNullable<typeof this.awaited>): boolean {
    const engine = this.scene.getEngine();
    if (!engine.areAllEffectsReady()) return false;
    this.scene.incrementRenderId();
    // Asked again at the end: some materials start to compile only when their textures have loaded.
    return isPictureWhole(this.scene, awaited) && engine.areAllEffectsReady();
  }
}
