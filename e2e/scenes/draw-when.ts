/** Frames pass quickly while `isDrawing` answers false: the draw calls are made, but with no triangles. */
export function drawWhen(isDrawing: () => boolean): void {
  const gl = WebGL2RenderingContext.prototype;
  const { drawArrays, drawElements, drawElementsInstanced } = gl;
  gl.drawArrays = function (mode, first, count) {
    drawArrays.call(this, mode, first, isDrawing() ? count : 0);
  };
  gl.drawElements = function (mode, count, type, offset) {
    drawElements.call(this, mode, isDrawing() ? count : 0, type, offset);
  };
  gl.drawElementsInstanced = function (mode, count, type, offset, instances) {
    drawElementsInstanced.call(this, mode, isDrawing() ? count : 0, type, offset, instances);
  };
}
