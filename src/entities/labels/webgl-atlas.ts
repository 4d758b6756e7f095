/**
 * Draws all names of a frame in one draw call. On a 2D canvas, two hundred names took as long as posing their bodies.
 */
import { ATLAS_WIDTH, type AtlasSlot, LabelAtlas } from "./label-atlas";

const VERTEX = `
  attribute vec4 positions; // on the screen and in the atlas, pixels
  attribute float opacity;
  uniform vec2 screen;
  uniform vec2 atlasSize;
  varying vec2 spot;
  varying float strength;
  void main() {
    gl_Position = vec4(positions.x * 2. / screen.x - 1., 1. - positions.y * 2. / screen.y, 0., 1.);
    spot = positions.zw / atlasSize;
    strength = opacity;
  }`;
const FRAGMENT = `
  precision mediump float;
  uniform sampler2D atlas;
  varying highp vec2 spot;
  varying float strength;
  void main() {
    gl_FragColor = texture2D(atlas, spot) * strength;
  }`;

const VERTICES = 6;
const VERTEX_SIZE = 5;

export class WebglAtlas extends LabelAtlas {
  private readonly screen: WebGLUniformLocation | null;
  private readonly size: WebGLUniformLocation | null;
  private texture: WebGLTexture | null = null;
  private vertices = new Float32Array(64 * VERTICES * VERTEX_SIZE);
  private count = 0;

  /** Null if the browser refuses a second WebGL canvas beside that of the world. */
  static on(canvas: HTMLCanvasElement): WebglAtlas | null {
    const gl = canvas.getContext("webgl2", { antialias: false, depth: false });
    return gl && new WebglAtlas(gl);
  }

  private constructor(private readonly gl: WebGL2RenderingContext) {
    super();
    const program = buildProgram(gl);
    gl.useProgram(program);
    this.screen = gl.getUniformLocation(program, "screen");
    this.size = gl.getUniformLocation(program, "atlasSize");
    gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
    gl.enableVertexAttribArray(0);
    gl.enableVertexAttribArray(1);
    gl.vertexAttribPointer(0, 4, gl.FLOAT, false, VERTEX_SIZE * 4, 0);
    gl.vertexAttribPointer(1, 1, gl.FLOAT, false, VERTEX_SIZE * 4, 16);
    gl.enable(gl.BLEND);
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
  }

  begin(): void {
    this.count = 0;
  }

  add(slot: AtlasSlot, x: number, y: number, width: number, height: number, opacity: number): void {
    if ((this.count + 1) * VERTICES * VERTEX_SIZE > this.vertices.length) {
      const more = new Float32Array(this.vertices.length * 2);
      more.set(this.vertices);
      this.vertices = more;
    }
    for (let i = 0; i < VERTICES; i++) {
      const right = i === 1 || i === 2 || i === 4 ? width : 0;
      const low = i === 2 || i === 4 || i === 5 ? height : 0;
      const at = (this.count * VERTICES + i) * VERTEX_SIZE;
      this.vertices[at] = x + right;
      this.vertices[at + 1] = y + low;
      this.vertices[at + 2] = slot.x + right;
      this.vertices[at + 3] = slot.y + low;
      this.vertices[at + 4] = opacity;
    }
    this.count++;
  }

  end(): void {
    const { gl } = this;
    const { width, height } = gl.canvas;
    gl.viewport(0, 0, width, height);
    gl.uniform2f(this.screen, width, height);
    gl.clear(gl.COLOR_BUFFER_BIT);
    if (this.count === 0) return;
    gl.bufferData(gl.ARRAY_BUFFER, this.vertices, gl.STREAM_DRAW, 0, this.count * VERTICES * VERTEX_SIZE);
    gl.drawArrays(gl.TRIANGLES, 0, this.count * VERTICES);
  }

  protected copy(image: HTMLCanvasElement, { x, y }: AtlasSlot): void {
    const { gl } = this;
    gl.texSubImage2D(gl.TEXTURE_2D, 0, x, y, gl.RGBA, gl.UNSIGNED_BYTE, image);
  }

  protected grow(height: number): boolean {
    const { gl, texture } = this;
    if (height > gl.getParameter(gl.MAX_TEXTURE_SIZE)) return false;
    const old = gl.createFramebuffer();
    if (texture) {
      gl.bindFramebuffer(gl.FRAMEBUFFER, old);
      gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, 0);
    }
    this.texture = gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, this.texture);
    for (const name of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER])
      gl.texParameteri(gl.TEXTURE_2D, name, gl.NEAREST);
    for (const name of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) gl.texParameteri(gl.TEXTURE_2D, name, gl.CLAMP_TO_EDGE);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, ATLAS_WIDTH, height, 0, gl.RGBA, gl.UNSIGNED_BYTE, null);
    if (texture) gl.copyTexSubImage2D(gl.TEXTURE_2D, 0, 0, 0, 0, 0, ATLAS_WIDTH, this.height);
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    gl.deleteFramebuffer(old);
    gl.deleteTexture(texture);
    gl.uniform2f(this.size, ATLAS_WIDTH, height);
    return true;
  }
}

function buildProgram(gl: WebGL2RenderingContext): WebGLProgram {
  const program = gl.createProgram();
  for (const [type, source] of [
    [gl.VERTEX_SHADER, VERTEX],
    [gl.FRAGMENT_SHADER, FRAGMENT],
  ] as const) {
    const shader = gl.createShader(type)!;
    gl.shaderSource(shader, source);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
  }
  gl.bindAttribLocation(program, 0, "positions");
  gl.bindAttribLocation(program, 1, "opacity");
  gl.linkProgram(program);
  return program;
}
