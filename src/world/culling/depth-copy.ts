import type { Engine } from "@babylonjs/core/Engines/engine";

/** Saves the depth of a render target after its first meshes. Later frames restore it and draw only the others. */
export class DepthCopy {
  private readonly gl: WebGL2RenderingContext;
  private readonly framebuffer: WebGLFramebuffer;

  /** `size`: pixels a side. The target has 16 bits of depth and one sample. */
  constructor(
    private readonly engine: Engine,
    private readonly size: number,
  ) {
    const gl = engine._gl as WebGL2RenderingContext;
    this.gl = gl;
    this.framebuffer = gl.createFramebuffer();
    const depth = gl.createRenderbuffer();
    gl.bindRenderbuffer(gl.RENDERBUFFER, depth);
    gl.renderbufferStorage(gl.RENDERBUFFER, gl.DEPTH_COMPONENT16, size, size);
    gl.bindRenderbuffer(gl.RENDERBUFFER, null);
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.framebuffer);
    gl.framebufferRenderbuffer(gl.FRAMEBUFFER, gl.DEPTH_ATTACHMENT, gl.RENDERBUFFER, depth);
    gl.bindFramebuffer(gl.FRAMEBUFFER, engine._currentFramebuffer);
  }

  /** Saves the depth of the current render target. */
  take(): void {
    this.copy(this.gl.DRAW_FRAMEBUFFER);
  }

  /** @frame Restores the depth into the current render target, instead of clearing it. */
  giveBack(): void {
    this.copy(this.gl.READ_FRAMEBUFFER);
  }

  /** `role`: whether the saved depth is the source or the target of the copy. */
  private copy(role: GLenum): void {
    const { gl, size, engine } = this;
    gl.bindFramebuffer(role, this.framebuffer);
    gl.blitFramebuffer(0, 0, size, size, 0, 0, size, size, gl.DEPTH_BUFFER_BIT, gl.NEAREST);
    gl.bindFramebuffer(role, engine._currentFramebuffer);
  }
}
