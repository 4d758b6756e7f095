/**
 * A change of the quality needs new shaders, and frames without them would be black or glaring. So none is drawn until
 * they are there, and the browser goes on showing the last one.
 */
import type { Scene } from "@babylonjs/core/scene";
import { askFrozenAnew } from "#world/materials/frozen-materials";
import { isPictureWhole } from "#world/scene/whole-picture";

/** Whoever fights has to see something again. */
const LONGEST_MS = 4000;

export class PictureHold {
  private endsAt = 0;

  constructor(private readonly scene: Scene) {}

  /** After the change. */
  begin(): void {
    askFrozenAnew(this.scene);
    this.scene.incrementRenderId(); // the engine asks for a shader only once a frame
    this.scene.isReady(); // asks for all at once
    this.endsAt = performance.now() + LONGEST_MS;
  }

  /** @frame */
  isOver(now: number): boolean {
    if (now < this.endsAt && !this.isReady()) return false;
    this.endsAt = 0;
    return true;
  }

  private isReady(): boolean {
    const engine = this.scene.getEngine();
    if (!engine.areAllEffectsReady()) return false;
    this.scene.incrementRenderId();
    return isPictureWhole(this.scene) && engine.areAllEffectsReady(); // some ask only when they have their textures
  }
}
