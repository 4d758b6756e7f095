/** The glowing circle on the ground where a boss appears. */

import { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import { groundHeight } from "#world/ground/ground-height";
import { groundGlow, groundGlowMaterial } from "#world/materials/ground-glow";

/** `radius` in metres. */
const BOSS_SEAL_STYLE = { radius: 6.5, color: [0.5, 0.24, 0.95], alpha: 0.32 } as const;
const PIXELS = 512;
/** Pixels of the whole radius. */
const UNIT = 250;
/** Radii are shares of the whole. */
const bossSealDesign = {
  rings: [0.97, 0.9, 0.56, 0.2],
  spokes: { count: 24, from: 0.9, to: 0.97 },
  star: 0.88,
  glyphs: { count: 12, radius: 0.73 },
};

export function createBossSeal(scene: Scene, x: number, z: number, brightness = 1): Mesh {
  const { radius, alpha } = BOSS_SEAL_STYLE;
  const [r, g, b] = BOSS_SEAL_STYLE.color;
  const color = [r * brightness, g * brightness, b * brightness] as const;
  const material = groundGlowMaterial(scene, "bossSealMat", color, drawBossSeal(scene), alpha);
  const seal = groundGlow(scene, "bossSeal", 2 * radius, material);
  seal.position.set(x, groundHeight(x, z) + 0.05, z);
  return seal;
}

export function drawBossSeal(scene: Scene): DynamicTexture {
  const { rings, spokes, star, glyphs } = bossSealDesign;
  const texture = new DynamicTexture("bossSealTex", PIXELS, scene, true);
  const context = texture.getContext() as CanvasRenderingContext2D;
  context.clearRect(0, 0, PIXELS, PIXELS);
  context.save();
  context.translate(PIXELS / 2, PIXELS / 2);
  context.strokeStyle = "#fff";
  context.lineCap = "round";

  const glow = context.createRadialGradient(0, 0, UNIT / 10, 0, 0, UNIT);
  glow.addColorStop(0, "rgba(255, 255, 255, 0.16)");
  glow.addColorStop(0.7, "rgba(255, 255, 255, 0.07)");
  glow.addColorStop(1, "rgba(255, 255, 255, 0)");
  context.fillStyle = glow;
  context.fillRect(-PIXELS / 2, -PIXELS / 2, PIXELS, PIXELS);

  const line = (width: number, draw: () => void): void => {
    context.lineWidth = width;
    context.beginPath();
    draw();
    context.stroke();
  };
  for (const [i, ring] of rings.entries())
    line(i === 0 ? 5 : 2.5, () => context.arc(0, 0, ring * UNIT, 0, 2 * Math.PI));
  line(2, () => {
    for (let k = 0; k < spokes.count; k++) {
      const [cos, sin] = direction((k / spokes.count) * 2 * Math.PI);
      context.moveTo(cos * spokes.from * UNIT, sin * spokes.from * UNIT);
      context.lineTo(cos * spokes.to * UNIT, sin * spokes.to * UNIT);
    }
  });
  line(3, () => {
    for (let k = 0; k < 8; k++) {
      const [cos, sin] = direction((k * 3 * 2 * Math.PI) / 8 + Math.PI / 8);
      context.lineTo(cos * star * UNIT, sin * star * UNIT);
    }
    context.closePath();
  });
  for (let k = 0; k < glyphs.count; k++) {
    const angle = (k / glyphs.count) * 2 * Math.PI;
    const [cos, sin] = direction(angle);
    context.save();
    context.translate(cos * glyphs.radius * UNIT, sin * glyphs.radius * UNIT);
    context.rotate(angle + Math.PI / 2);
    line(3, () => drawGlyph(context, k % 3));
    context.restore();
  }
  context.restore();
  texture.update();
  texture.hasAlpha = true;
  return texture;
}

/** A chevron, a cross, or an open circle with a bar. */
function drawGlyph(context: CanvasRenderingContext2D, kind: number): void {
  if (kind === 0) {
    context.moveTo(-9, 8);
    context.lineTo(0, -9);
    context.lineTo(9, 8);
  } else if (kind === 1) {
    context.moveTo(-8, -8);
    context.lineTo(8, 8);
    context.moveTo(8, -8);
    context.lineTo(-8, 8);
  } else {
    context.arc(0, 0, 8, 0.3, 2 * Math.PI - 0.3);
    context.moveTo(0, -11);
    context.lineTo(0, 11);
  }
}

function direction(angle: number): readonly [cos: number, sin: number] {
  return [Math.cos(angle), Math.sin(angle)];
}
