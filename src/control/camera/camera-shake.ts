/** Short camera shakes. A weak one never replaces a stronger one that is still running. */

export type ShakeReason = "crit" | "critTaken" | "boss" | "bossSkill";

export interface ShakePreset {
  /** Amplitude in metres. */
  amp: number;
  ms: number;
}

export const SHAKE_PRESETS: Readonly<Record<ShakeReason, ShakePreset>> = {
  crit: { amp: 0.06, ms: 120 },
  critTaken: { amp: 0.06, ms: 120 },
  boss: { amp: 0.3, ms: 600 },
  bossSkill: { amp: 0.16, ms: 320 },
};

const HERTZ = { x: 23, y: 29, z: 19 };
const VERTICAL_SHARE = 0.6;

export class CameraShake {
  /** How many shakes have started so far. */
  count = 0;
  enabled = true;
  private amp = 0;
  private startMs = 0;
  private durMs = 0;
  private readonly phase = { x: 0, y: 0, z: 0 };
  private readonly offset = { x: 0, y: 0, z: 0 };

  constructor(private readonly random: () => number = Math.random) {}

  get active(): boolean {
    return this.amp > 0;
  }

  setEnabled(on: boolean): void {
    this.enabled = on;
    if (!on) this.stop();
  }

  /** False if a stronger shake is still running. */
  start(preset: ShakePreset, now: number): boolean {
    if (!this.enabled || preset.amp <= 0 || preset.ms <= 0 || this.strength(now) > preset.amp) return false;
    this.count++;
    this.amp = preset.amp;
    this.durMs = preset.ms;
    this.startMs = now;
    this.phase.x = this.random() * Math.PI * 2;
    this.phase.y = this.random() * Math.PI * 2;
    this.phase.z = this.random() * Math.PI * 2;
    return true;
  }

  stop(): void {
    this.amp = 0;
    this.offset.x = this.offset.y = this.offset.z = 0;
  }

  /** The offset to add to the camera's target. Reuses its result. */
  update(now: number): Readonly<{ x: number; y: number; z: number }> {
    const strength = this.strength(now);
    if (strength === 0) {
      this.stop();
      return this.offset;
    }
    const turns = ((now - this.startMs) / 1000) * Math.PI * 2;
    this.offset.x = strength * Math.sin(HERTZ.x * turns + this.phase.x);
    this.offset.y = strength * VERTICAL_SHARE * Math.sin(HERTZ.y * turns + this.phase.y);
    this.offset.z = strength * Math.sin(HERTZ.z * turns + this.phase.z);
    return this.offset;
  }

  /** The current amplitude in metres. */
  strength(now: number): number {
    const t = (now - this.startMs) / this.durMs;
    return this.amp > 0 && t >= 0 && t < 1 ? this.amp * (1 - t) ** 2 : 0;
  }
}
