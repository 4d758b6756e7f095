/** Sprites of all particle systems of a scene: each file is loaded once. */
import { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { Scene } from "@babylonjs/core/scene";

const PARTICLE_FOLDER = "/assets/marlok-particle-pack/";
const DOT_SIZE = 64;
const LEAF_SIZE = 32;

export class ParticleTextures {
  private readonly textures = new Map<string, Texture>();
  private warned = false;

  constructor(private readonly scene: Scene) {}

  /** The same object for the same name; a soft dot where the file fails. */
  get(name: string): Texture {
    let texture = this.textures.get(name);
    if (!texture) {
      texture = name === "leaf" ? this.leaf() : this.load(name);
      this.textures.set(name, texture);
    }
    return texture;
  }

  private load(name: string): Texture {
    const texture = new Texture(
      `${PARTICLE_FOLDER}${name}.png`,
      this.scene,
      false,
      true,
      Texture.TRILINEAR_SAMPLINGMODE,
      null,
      () => this.replaceByDot(name, texture),
    );
    texture.hasAlpha = true;
    return texture;
  }

  private replaceByDot(name: string, texture: Texture): void {
    // the engine reports one failure twice
    if (texture.url?.startsWith("data:")) return;
    if (!this.warned) console.warn(`Parçacık dokusu yüklenemedi, yumuşak nokta kullanılıyor: ${name}`);
    this.warned = true;
    const dot = softDot();
    if (dot) texture.updateURL(dot.toDataURL());
  }

  private leaf(): Texture {
    const texture = new DynamicTexture("fxLeaf", LEAF_SIZE, this.scene, true);
    texture.hasAlpha = true;
    const context = texture.getContext() as CanvasRenderingContext2D | null;
    if (!context) return texture;
    context.clearRect(0, 0, LEAF_SIZE, LEAF_SIZE);
    context.fillStyle = "#fff";
    context.beginPath();
    context.moveTo(16, 2);
    context.quadraticCurveTo(29, 14, 16, 30);
    context.quadraticCurveTo(3, 14, 16, 2);
    context.fill();
    context.strokeStyle = "rgb(190, 190, 190)";
    context.lineWidth = 1.2;
    context.beginPath();
    context.moveTo(16, 5);
    context.lineTo(16, 28);
    context.stroke();
    texture.update();
    return texture;
  }
}

/** Null when the browser refuses a canvas. */
function softDot(): HTMLCanvasElement | null {
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = DOT_SIZE;
  const context = canvas.getContext("2d");
  if (!context) return null;
  const middle = DOT_SIZE / 2;
  const light = context.createRadialGradient(middle, middle, 0, middle, middle, middle);
  light.addColorStop(0, "rgba(255, 255, 255, 1)");
  light.addColorStop(0.45, "rgba(255, 255, 255, 0.55)");
  light.addColorStop(1, "rgba(255, 255, 255, 0)");
  context.fillStyle = light;
  context.fillRect(0, 0, DOT_SIZE, DOT_SIZE);
  return canvas;
}
