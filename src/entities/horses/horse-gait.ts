/** Chooses a horse's clip and its playback speed by how fast the horse moves, so that the hooves don't slide. */
import type { CharacterInstance } from "#entities/models/model-cache";

export interface GaitChoice {
  clip: "Run" | "Gallop";
  rate: number;
}

/** The horse's speed at which each clip fits without being sped up, m/s. */
const GAIT_CLIPS = { Run: 6.25, Gallop: 12.42 };
const GAIT_MIN_SPEED = 0.35;
const GALLOP_SPEED = 8.6;
/** Hysteresis: a horse that already gallops keeps galloping down to this speed. */
const GALLOP_KEEP_SPEED = 7.8;
const GAIT_RATE_MIN = 0.3;
const GAIT_RATE_MAX = 1.6;
const HORSE_IDLE_CLIPS = ["Idle"];
/** A standing horse looks around every 9 to 18 s. */
const IDLE_VARIANT_GAP_S = { min: 9, span: 9 };

/** Null if the horse stands. */
export function gaitFor(speed: number, previous: GaitChoice["clip"] | null): GaitChoice | null {
  if (speed < GAIT_MIN_SPEED) return null;
  const gallops = speed >= GALLOP_SPEED || (previous === "Gallop" && speed >= GALLOP_KEEP_SPEED);
  const clip = gallops ? "Gallop" : "Run";
  return { clip, rate: Math.min(GAIT_RATE_MAX, Math.max(GAIT_RATE_MIN, speed / GAIT_CLIPS[clip])) };
}

/** Plays the first of the clips that the horse has: in a loop, or frozen at a share of its length. */
export function playHorseClip(
  horse: CharacterInstance,
  candidates: readonly string[],
  rate = 1,
  freezeAt: number | null = null,
): string | null {
  const name = candidates.find((candidate) => horse.anims.has(candidate)) ?? null;
  const clip = name === null ? undefined : horse.anims.get(name);
  for (const other of horse.anims.values()) if (other !== clip) other.stop();
  if (!clip) return null;
  if (freezeAt === null) clip.play(true, rate);
  else clip.hold(freezeAt);
  return name;
}

export class HorseGait {
  private clip: string | null = null;
  private gait: GaitChoice["clip"] | null = null;
  /** When the horse looks around next; 0 if that isn't planned. */
  private variantAt = 0;
  private variantUntil = 0;

  constructor(
    private readonly horse: CharacterInstance,
    private readonly random: () => number = Math.random,
  ) {}

  /** Name of the clip that is playing. */
  get current(): string | null {
    return this.clip;
  }

  /** @frame `speed`: metres per second. */
  update(speed: number, now: number): void {
    const choice = gaitFor(speed, this.gait);
    this.gait = choice?.clip ?? null;
    if (choice) this.move(choice);
    else this.stand(now);
  }

  private move({ clip, rate }: GaitChoice): void {
    this.variantAt = this.variantUntil = 0;
    const shown = this.clip === clip ? this.horse.anims.get(clip) : undefined;
    if (shown) shown.pace = rate;
    else this.clip = playHorseClip(this.horse, [clip, "Run", "Gallop"], rate);
  }

  private stand(now: number): void {
    if (this.variantUntil > 0 && now >= this.variantUntil) {
      this.variantUntil = 0;
      this.clip = null;
    }
    if (this.variantAt === 0) {
      this.variantAt = now + 1000 * (IDLE_VARIANT_GAP_S.min + this.random() * IDLE_VARIANT_GAP_S.span);
    }
    const variant = this.horse.anims.get("Idle2");
    if (this.variantUntil === 0 && now >= this.variantAt && variant) {
      for (const other of this.horse.anims.values()) other.stop();
      variant.play(false);
      this.clip = "Idle2";
      this.variantUntil = now + variant.ms;
      this.variantAt = 0;
    } else if (this.variantUntil === 0 && this.clip !== "Idle") {
      this.clip = playHorseClip(this.horse, HORSE_IDLE_CLIPS);
    }
  }
}
