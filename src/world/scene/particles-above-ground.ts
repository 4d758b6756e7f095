import "@babylonjs/core/Shaders/particles.vertex";
import { ShaderStore } from "@babylonjs/core/Engines/shaderStore";

/**
 * Smoke particles are billboards: their lower half sinks into the ground and was cut off in a straight line. Each keeps
 * its place on the screen, but below its middle the depth is brought nearer, so that the ground does not hide it.
 * Call it before the first particle; it lasts until the page is loaded again.
 */
export function keepParticlesAboveGround(): void {
  const { ShadersStore } = ShaderStore;
  ShadersStore.particlesVertexShader = ShadersStore.particlesVertexShader!.replace(
    "#define CUSTOM_VERTEX_MAIN_END",
    `#if defined(BILLBOARD) && !defined(BILLBOARDY) && !defined(BILLBOARDSTRETCHED)
      float sunk = max(0., position.y - vPositionW.y) / max(.01, eyePosition.y - vPositionW.y);
      vec4 raised = projection * vec4(viewPos * (1. - min(sunk, .25)), 1.);
      gl_Position.z = raised.z / raised.w * gl_Position.w;
    #endif`,
  );
}
