/** Keeps a material out of the stencil, which marks the outlines of gear: glows and rings would cut holes into them. */
import { Constants } from "@babylonjs/core/Engines/constants";
import type { Material } from "@babylonjs/core/Materials/material";

export function noStencilWrite<M extends Material>(material: M): M {
  const { stencil } = material;
  stencil.enabled = true;
  stencil.func = Constants.ALWAYS;
  stencil.opStencilFail = stencil.opDepthFail = stencil.opStencilDepthPass = Constants.KEEP;
  stencil.mask = 0;
  return material;
}
