import { Constants } from "@babylonjs/core/Engines/constants";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { RenderTargetTexture } from "@babylonjs/core/Materials/Textures/renderTargetTexture";

/**
 * Shadows of a light whose rays are parallel, read by WebGL 2 from depth alone. The engine's own map has 32 bits of
 * depth and colours that nobody reads: 25 MB in place of 8 at 2048 pixels. 16 bits tell 2 mm apart in 120 m.
 * @engine All shadows but those of ultra are missing when this no longer fits.
 */
export class DepthShadows extends ShadowGenerator {
  protected override _createTargetRenderTexture(): void {
    const options = { noColorAttachment: true, generateDepthBuffer: false };
    const map = new RenderTargetTexture(`${this._light.name}_shadowMap`, this._mapSize, this._scene, options);
    map.createDepthStencilTexture(Constants.LESS, true, false, 1, Constants.TEXTUREFORMAT_DEPTH16);
    map._texture = map.depthStencilTexture; // the engine reads the map's size from it
    map.noPrePassRenderer = true;
    this._shadowMap = map;
  }
}
