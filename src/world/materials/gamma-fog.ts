import { ShaderStore } from "@babylonjs/core/Engines/shaderStore";

/**
 * Standard materials mix fog into colours as they are seen, physically based ones into the light itself, which shows
 * twice as much of it on dark things. Low quality has both: bodies turned into grey ghosts on clear ground. Call it
 * before the first frame; it lasts until the page is loaded again, like the materials.
 * @engine Fog on low quality turns dark things grey when this no longer fits.
 */
export function mixFogInGammaSpace(): void {
  ShaderStore.IncludesShadersStore.fogFragment = `
    #ifdef FOG
      float fog = CalcFogFactor();
      #ifdef PBR
        color.rgb = toLinearSpace(mix(toGammaSpace(vFogColor), toGammaSpace(color.rgb), fog));
      #else
        color.rgb = mix(vFogColor, color.rgb, fog);
      #endif
    #endif`;
}
