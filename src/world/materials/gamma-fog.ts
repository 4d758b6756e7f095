import { ShaderStore } from "@babylonjs/core/Engines/shaderStore";

/**
 * Standard materials mix in fog in gamma space, physically based ones in linear space, which shows twice as much of it
 * on dark things. Low quality has both kinds, and bodies looked like grey ghosts on clear ground. Now all of them use
 * gamma space. Call it before the first frame; it lasts until the page is loaded again, like the materials.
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
