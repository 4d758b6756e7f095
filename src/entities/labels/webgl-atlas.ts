/**
 * Draws all names of a frame with one call to the graphics card. One by one into a plain canvas, two hundred of them
 * took the page as long as posing their bodies.
 */
import { ATLAS_WIDTH, LabelAtlas, type Room } from "./label-atlas";

const VERTEX = `
  attribute vec4 corner; // on the screen and in the sheet, pixels
  attribute float opacity;
  uniform vec2 screen;
  uniform vec2 sheet;
  varying vec2 spot;
  varying float strength;
  void main() {
    gl_Position = vec4(corner.x * 2. / screen.x - 1., 1. - corner.y * 2. / screen.y, 0., 1.);
    spot = corner.zw / sheet;
    strength = opacity;
  }`;
const FRAGMENT = `
  precision mediump float;
  uniform sampler2D pictures;
  varying highp vec2 spot;
  varying float strength;
  void main() {
    gl_FragColor = texture2D(pictures, spot) * strength;
  }`;

const CORNERS = 6;
const CORNER_SIZE = 5;

export class WebglAtlas extends LabelAtlas {
  private readonly screen: WebGLUniformLocation | null;
  private readonly size: WebGLUniformLocation | null;
  private pictures: WebGLTexture | null = null;
  private corners = new Float32Array(64 * CORNERS * CORNER_SIZE);
  private count = 0;

  /** Null where the browser refuses another 3D canvas beside that of the world. */
  static on(canvas: HTMLCanvasElement): WebglAtlas | null {
    const gl = canvas.getContext("webgl2", { antialias: false, depth: false });
    return gl && new WebglAtlas(gl);
  }

  private constructor(private readonly gl: WebGL2RenderingContext) {
    super();
    const program = buildProgram(gl);
    gl.useProgram(program);
    this.screen = gl.getUniformLocation(program, "screen");
    this.size = gl.getUniformLocation(program, "sheet");
    gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
    gl.enableVertexAttribArray(0);
    gl.enableVertexAttribArray(1);
    gl.vertexAttribPointer(0, 4, gl.FLOAT, false, CORNER_SIZE * 4, 0);
    gl.vertexAttribPointer(1, 1, gl.FLOAT, false, CORNER_SIZE * 4, 16);
    gl.enable(gl.BLEND);
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
  }

  begin(): void {
    this.count = 0;
  }

  add(room: Room, x: number, y: number, width: number, height: number, opacity: number): void {
    if ((this.count + 1) * CORNERS * CORNER_SIZE > this.corners.length) {
      const more = new Float32Array(this.corners.length * 2);
      more.set(this.corners);
      this.corners = more;
    }
    for (let i = 0; i < CORNERS; i++) {
      const right = i === 1 || i === 2 || i === 4 ? width : 0;
      const low = i === 2 || i === 4 || i === 5 ? height : 0;
      const at = (this.count * CORNERS + i) * CORNER_SIZE;
      this.corners[at] = x + right;
      this.corners[at + 1] = y + low;
      this.corners[at + 2] = room.x + right;
      this.corners[at + 3] = room.y + low;
      this.corners[at + 4] = opacity;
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
    gl.bufferData(gl.ARRAY_BUFFER, this.corners, gl.STREAM_DRAW, 0, this.count * CORNERS * CORNER_SIZE);
    gl.drawArrays(gl.TRIANGLES, 0, this.count * CORNERS);
  }

  protected copy(picture: HTMLCanvasElement, { x, y }: Room): void {
    const { gl } = this;
    gl.texSubImage2D(gl.TEXTURE_2D, 0, x, y, gl.RGBA, gl.UNSIGNED_BYTE, picture);
  }

  protected grow(height: number): boolean {
    const { gl, pictures } = this;
    if (height > gl.getParameter(gl.MAX_TEXTURE_SIZE)) return false;
    const old = gl.createFramebuffer();
    if (pictures) {
      gl.bindFramebuffer(gl.FRAMEBUFFER, old);
      gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, pictures, 0);
    }
    this.pictures = gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, this.pictures);
    for (const name of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER])
      gl.texParameteri(gl.TEXTURE_2D, name, gl.NEAREST);
    for (const name of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) gl.texParameteri(gl.TEXTURE_2D, name, gl.CLAMP_TO_EDGE);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, ATLAS_WIDTH, height, 0, gl.RGBA, gl.UNSIGNED_BYTE, null);
    if (pictures) gl.copyTexSubImage2D(gl.TEXTURE_2D, 0, 0, 0, 0, 0, ATLAS_WIDTH, this.height);
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    gl.deleteFramebuffer(old);
    gl.deleteTexture(pictures);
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
  gl.bindAttribLocation(program, 0, "corner");
  gl.bindAttribLocation(program, 1, "opacity");
  gl.linkProgram(program);
  return program;
}
