/** Lets frames pass without the time that drawing takes in software: every call is made, but for no triangles. */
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
