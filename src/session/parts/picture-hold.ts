/**
 * A change of the quality needs new shaders, and frames without them would be black or glaring. So none is drawn until
 * they are there, and the browser goes on showing the last one. The game itself goes on: keys, server, sounds, windows.
 */
import type { Scene } from "@babylonjs/core/scene";
import { refreshFrozenMaterials } from "#world/materials/frozen-materials";
import { isPictureWhole, meshesInView } from "#world/scene/whole-picture";

/** Without another one: in case one of them never comes. */
const LONGEST_MS = 10_000;

export class PictureHold {
  private endsAt = 0;
  /** What has to be there; null while frames are drawn. */
  private awaited: ReturnType<typeof meshesInView> | null = null;

  constructor(private readonly scene: Scene) {
    // On a slow device they take longer still if frames are drawn between them.
    scene.getEngine().onAfterShaderCompilationObservable.add(() => this.waitOn());
  }

  get isOn(): boolean {
    return this.awaited !== null;
  }

  /** After the change. */
  begin(): void {
    refreshFrozenMaterials(this.scene);
    this.scene.incrementRenderId(); // the engine asks for a shader only once a frame
    this.scene.isReady(); // asks for all at once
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
    return isPictureWhole(this.scene, awaited) && engine.areAllEffectsReady(); // some ask only when they have their textures
  }
}
