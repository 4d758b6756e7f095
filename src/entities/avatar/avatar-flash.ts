/** Colours a whole body for a moment: when it is hit, and while a dead monster dissolves. */
import "@babylonjs/core/Rendering/outlineRenderer";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { clamp01 } from "#shared/clamp";
import type { Rgb } from "#world/scene/rgb";

const PLAYER_FLASH = { color: new Color3(1, 0.3, 0.2), alpha: 0.3 };
const MONSTER_FLASH = { color: new Color3(1, 0.97, 0.9), alpha: 0.26 };
const FLASH_FADE_MS = 130;

export class AvatarFlash {
  private meshes: readonly AbstractMesh[] = [];
  private readonly look: { color: Color3; alpha: number };
  private startedAt = 0;
  private readonly glow = new Color3();
  private glowing = false;

  constructor(player: boolean) {
    this.look = player ? PLAYER_FLASH : MONSTER_FLASH;
  }

  get on(): boolean {
    return this.meshes.length > 0;
  }

  /** When the current flash of a hit started; null without one. */
  get struckAt(): number | null {
    return this.on && !this.glowing ? this.startedAt : null;
  }

  start(meshes: readonly AbstractMesh[], now: number): void {
    if (this.on) return;
    this.meshes = meshes;
    this.startedAt = now;
    this.paint(this.look.color, this.look.alpha);
  }

  stop(): void {
    for (const mesh of this.meshes) mesh.renderOverlay = false;
    this.meshes = [];
    this.glowing = false;
  }

  /** @frame The flash fades to a fifth of its strength and stays there until `stop`. */
  fade(now: number): void {
    if (!this.on || this.glowing) return;
    const k = clamp01((now - this.startedAt) / FLASH_FADE_MS);
    if (k < 1 || this.meshes[0]!.overlayAlpha > this.look.alpha * 0.2) {
      const alpha = this.look.alpha * (1 - 0.8 * k * k);
      for (const mesh of this.meshes) mesh.overlayAlpha = alpha;
    }
  }

  /** @frame The glow lasts until `stop`. */
  setDeathGlow(meshes: readonly AbstractMesh[], [r, g, b]: Rgb, alpha: number): void {
    this.meshes = meshes;
    this.glowing = true;
    this.paint(this.glow.set(r, g, b), alpha);
  }

  private paint(color: Color3, alpha: number): void {
    for (const mesh of this.meshes) {
      mesh.overlayColor = color;
      mesh.overlayAlpha = alpha;
      mesh.renderOverlay = true;
    }
  }
}
