/**
 * Trees and houses stand still, and so do their shadows. The engine would draw them anew in every frame; here the depth
 * that they leave in the shadow map is kept, and a frame only adds those who move.
 * @engine Shadows of trees and houses are wrong or missing when this no longer fits.
 */
import type { Engine } from "@babylonjs/core/Engines/engine";
import { CascadedShadowGenerator } from "@babylonjs/core/Lights/Shadows/cascadedShadowGenerator";
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { DepthCopy } from "./depth-copy";

const FARTHEST = new Color4(1, 1, 1, 1);

export class KeptShadows {
  /** True while the shadows of what stands still are drawn, and no others. */
  drawing = false;
  private readonly sunAt = new Vector3(Number.NaN, 0, 0);
  private isStale = true;

  private constructor(
    private readonly shadows: ShadowGenerator,
    depth: DepthCopy,
  ) {
    const map = shadows.getShadowMap()!;
    const isReady = shadows.isReady.bind(shadows);
    shadows.isReady = (part, instanced, isTransparent) => {
      const ready = isReady(part, instanced, isTransparent);
      if (!ready && this.drawing) this.isStale = true;
      return ready;
    };
    map.onBeforeBindObservable.add(() => {
      if (!this.drawing && this.isDue()) this.drawStill();
    });
    map.onClearObservable.clear();
    map.onClearObservable.add((engine) => {
      if (this.drawing) engine.clear(FARTHEST, false, true);
      else depth.giveBack();
    });
    map.onAfterRenderObservable.add(() => {
      if (this.drawing) depth.take();
    });
  }

  /** Null where the map has several layers, or its depth cannot be copied. */
  static of(shadows: ShadowGenerator): KeptShadows | null {
    const engine = shadows.getLight().getEngine() as Engine;
    if (shadows instanceof CascadedShadowGenerator || engine.version < 2 || !shadows.usePercentageCloserFiltering)
      return null;
    return new KeptShadows(shadows, new DepthCopy(engine, shadows.getShadowMap()!.getRenderWidth()));
  }

  /** Call it when something that stands still has appeared or disappeared. */
  forget(): void {
    this.isStale = true;
  }

  private isDue(): boolean {
    return this.isStale || !this.sunAt.equals(this.shadows.getLight().position);
  }

  private drawStill(): void {
    this.isStale = false;
    this.sunAt.copyFrom(this.shadows.getLight().position);
    this.drawing = true;
    this.shadows.getShadowMap()!.render();
    this.drawing = false;
  }
}
