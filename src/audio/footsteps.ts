import { ownEntry } from "#shared/own-entry";
import type { ZoneKind } from "#shared/protocol/catalogue/map-info";
import type { BiomeId } from "#shared/protocol/words";

export type StepSurface = "grass" | "dirt" | "snow" | "stone";

const THEME_SURFACES: Readonly<Record<BiomeId, StepSurface>> = {
  ova: "grass",
  sonbahar: "grass",
  col: "dirt",
  vadi: "dirt",
  buz: "snow",
  ates: "stone",
  tapinak: "stone",
};

/** Tells when a footstep sounds. Times in ms. */
export class StepTimer {
  /** When the next step sounds; -1 while the character stands. */
  private next = -1;

  constructor(
    private readonly intervalMs = 400,
    private readonly firstMs = 120,
  ) {}

  /** True when a step sounds now. */
  update(now: number, moving: boolean): boolean {
    if (!moving) {
      this.next = -1;
      return false;
    }
    if (this.next === -1) this.next = now + this.firstMs;
    if (now < this.next) return false;
    // After a long frame the rhythm catches up by half a step, instead of with a burst.
    this.next = Math.max(this.next + this.intervalMs, now + this.intervalMs / 2);
    return true;
  }
}

/** Sound key: `step.` and the surface. Towns are paved, but snow covers that too. */
export function stepSurface(biome: string, zone: ZoneKind | null): StepSurface {
  const surface = ownEntry(THEME_SURFACES, biome) ?? "grass";
  return zone === "town" && surface !== "snow" ? "stone" : surface;
}

export function hoofSoundKey(surface: StepSurface | "wood"): "hoof.hard" | "hoof.soft" {
  return surface === "stone" || surface === "wood" ? "hoof.hard" : "hoof.soft";
}
