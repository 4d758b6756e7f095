/** The warrior's skills: steel that whirls, ground that breaks, warm light. */
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { WorldPoint } from "#fx/locate";
import { easeOutQuad, fadeWindow } from "#fx/scheduler/fx-curves";
import { clamp01 } from "#shared/clamp";
import type { Rgb } from "#world/scene/rgb";
import { EmissionCarry } from "./emission-carry";
import { MELEE_GOLD, MELEE_STEEL, MELEE_WHITE } from "./fx-palettes";
import { copyOf, MageFx, randomTurn } from "./mage-fx";
import { MELEE_PUFF_PRESETS, type PuffPreset } from "./puff-presets";

/** Where the caster's feet are now; null once it is gone. */
export type Tracker = () => WorldPoint | null;

/** Scratch: where a layer stands in this frame. */
const spot = new Vector3();

/** Goes with the caster and stays where it was last seen. */
export class TrackedPoint extends Vector3 {
  /** False while the caster has never been seen. */
  seen = false;

  constructor(private readonly tracker: Tracker) {
    super();
    this.follow();
  }

  follow(): void {
    const at = this.tracker();
    if (!at) return;
    this.set(at.x, at.y, at.z);
    this.seen = true;
  }
}

/** A place round a point, scratch. */
export function around(at: WorldPoint, turn: number, distance: number, lift: number): Vector3 {
  return spot.set(at.x + distance * Math.cos(turn), at.y + lift, at.z + distance * Math.sin(turn));
}

export class WarriorFx extends MageFx {
  protected override puffStyle(preset: string): PuffPreset | null {
    return MELEE_PUFF_PRESETS.get(preset) ?? null;
  }

  /** The whirlwind round the warrior. */
  cleave(tracker: Tracker, radius: number, ms: number, hitAtMs: number): void {
    const at = new TrackedPoint(tracker);
    const lasts = Math.max(400, ms);
    const crescents = this.layers(4, 2, (k) =>
      this.sprite("ground", "crescent", "add", k % 2 === 0 ? MELEE_WHITE : MELEE_STEEL),
    );
    const vortex = this.sprite("ground", "vortex", "add", MELEE_STEEL);
    const winds = this.layers(3, 0, () => this.sprite("billY", "wind_strip", "add", MELEE_STEEL));
    const debris = new EmissionCarry();
    let hit = false;
    this.job(lasts, [...crescents, vortex, ...winds], (p, dt) => {
      at.follow();
      const passed = p * lasts;
      const power = easeOutQuad(clamp01(passed / 180)) * (1 - clamp01((p - 0.82) / 0.18));
      for (let k = 0; k < crescents.length; k++) {
        const lift = 0.55 + (k % 2) * 0.55 + (k > 1 ? 0.2 : 0);
        const size = (0.55 * radius + 0.25 * k) * (0.85 + 0.15 * Math.sin(passed / 90 + k));
        crescents[k]!.place(at, lift, size, power * (k % 2 === 0 ? 0.95 : 0.65), -passed / (60 + 9 * k) + 1.7 * k);
      }
      vortex.place(at, 0.08, 1.5 * radius * power, 0.55 * power, -passed / 110);
      for (let k = 0; k < winds.length; k++) {
        const turn = -passed / 95 + (k / 3) * 2 * Math.PI;
        winds[k]!.placeSized(around(at, turn, 0.45 * radius, 0.1), 0, 1.1, 1.9, 0.45 * power);
      }
      const count = debris.take(dt * (this.low ? 14 : 40) * power);
      if (count > 0) {
        const turn = 2 * Math.PI * Math.random();
        const cos = Math.cos(turn);
        const sin = Math.sin(turn);
        const dust = Math.max(1, Math.round(0.35 * count));
        this.emit("dust", around(at, turn, 0.4 * radius, 0.25), dust, 0.2, 0.8 * cos, 0.4, 0.8 * sin, 0.6);
        this.emit("wind", around(at, turn, 0.4 * radius, 0.9), count, 0.2, -1.2 * sin, 0.1, 1.2 * cos, 0.4);
      }
      if (hit || passed < hitAtMs) return;
      hit = true;
      this.shockRing(at, radius, MELEE_STEEL, 520);
      this.emit("rock", around(at, 0, 0, 0.25), this.n(14), 0.35 * radius, 0, 1, 0, 1.6);
      this.emit("steel", around(at, 0, 0, 1), this.n(30), 0.4 * radius, 0, 0.6, 0, 2);
    });
  }

  /** The ground breaks into fissures. */
  quake(point: WorldPoint, radius: number, facing: number): void {
    const at = copyOf(point);
    const crack = this.sprite("ground", "ground_crack", "mix", [0.38, 0.3, 0.22]);
    const lava = this.sprite("ground", "fire_crack", "add", [0.9, 0.45, 0.15]);
    const rays = this.sprite("ground", "burst_rays", "add", MELEE_GOLD);
    const fissures = this.layers(7, 3, () => this.sprite("ground", "ground_crack", "mix", [0.34, 0.27, 0.2]));
    const embers = this.layers(7, 3, () => this.sprite("ground", "fire_crack", "add", [1, 0.5, 0.15]));
    const turns = fissures.map((_, k) => facing + (k / fissures.length) * 2 * Math.PI + (Math.random() - 0.5) * 0.5);
    this.job(1600, [crack, lava, rays, ...fissures, ...embers], (p) => {
      const passed = 1600 * p;
      const left = 1 - clamp01((p - 0.6) / 0.4);
      crack.place(at, 0.06, 1.25 * radius * easeOutQuad(clamp01(passed / 120)), 0.7 * left);
      lava.place(at, 0.065, 0.9 * radius, 0.7 * (1 - clamp01(passed / 700)));
      const shine = 0.8 * (1 - clamp01(passed / 420));
      rays.place(at, 0.09, 2.2 * radius * easeOutQuad(clamp01(passed / 260)), shine, facing);
      for (let k = 0; k < fissures.length; k++) {
        const grown = easeOutQuad(clamp01((passed - 25 * k) / 260));
        const length = radius * (0.75 + ((37 * k) % 5) * 0.08) * grown;
        const turn = turns[k]!;
        const middle = around(at, turn, length / 2, 0);
        fissures[k]!.placeSized(middle, 0.062, Math.max(0.01, length), 0.38, 0.85 * left, -turn);
        const glow = 0.9 * (1 - clamp01((passed - 250) / 900));
        embers[k]!.placeSized(middle, 0.066, Math.max(0.01, 0.95 * length), 0.22, glow, -turn);
      }
    });
    this.shockRing(at, radius, [0.85, 0.62, 0.35], 700);
    const places = this.low ? 6 : 12;
    for (let k = 0; k < places; k++) {
      const turn = (k / places) * 2 * Math.PI;
      const cos = Math.cos(turn);
      const sin = Math.sin(turn);
      const rim = around(at, turn, 0.45 * radius, 0.3);
      this.emit("dust", rim, this.n(3), 0.4, 1.2 * cos, 0.6, 1.2 * sin, 0.6);
      this.emit("rock", rim, this.n(3), 0.3, 0.5 * cos, 1.2, 0.5 * sin, 0.6);
    }
    this.emit("dust", around(at, 0, 0, 0.4), this.n(10), 0.6, 0, 1, 0, 1.5);
    this.emit("ember", around(at, 0, 0, 0.2), this.n(16), 0.3 * radius, 0, 1.5, 0, 2);
  }

  /** The heavy blow on one victim. */
  slam(point: WorldPoint): void {
    const at = copyOf(point);
    const flare = this.sprite("bill", "flare", "add", [1, 0.95, 0.8]);
    const spikes = this.sprite("bill", "spike_burst", "add", MELEE_GOLD);
    const rays = this.sprite("ground", "burst_rays", "add", MELEE_GOLD);
    const crack = this.low ? null : this.sprite("ground", "ground_crack", "mix", [0.3, 0.24, 0.18]);
    const turn = randomTurn();
    this.job(1200, [flare, spikes, rays, crack], (p) => {
      const passed = 1200 * p;
      flare.place(at, 0.9, 3.2 * (1 - 0.6 * clamp01(passed / 300)), 1 - clamp01(passed / 260), turn);
      const burst = 0.8 + 2.6 * easeOutQuad(clamp01(passed / 220));
      spikes.place(at, 0.8, burst, 1 - clamp01(passed / 320), 0.5 * turn);
      rays.place(at, 0.09, 4.2 * easeOutQuad(clamp01(passed / 240)), 0.85 * (1 - clamp01(passed / 450)));
      const left = 0.95 * (1 - clamp01((p - 0.55) / 0.45));
      crack?.place(at, 0.06, 2.8 * easeOutQuad(clamp01(passed / 90)), left, turn);
    });
    this.shockRing(at, 2.6, [1, 0.9, 0.65], 480);
    this.emit("steel", around(at, 0, 0, 0.9), this.n(40), 0.25, 0, 0.8, 0, 2.2);
    this.emit("dust", around(at, 0, 0, 0.3), this.n(10), 0.5, 0, 0.6, 0, 2.4);
    this.emit("rock", around(at, 0, 0, 0.3), this.n(10), 0.3, 0, 1.2, 0, 1.4);
  }

  warcry(tracker: Tracker): void {
    const at = new TrackedPoint(tracker);
    const rays = this.sprite("bill", "burst_rays", "add", [1, 0.55, 0.15]);
    const flare = this.sprite("bill", "flare", "add", [1, 0.85, 0.5]);
    const wave = this.sprite("ground", "ring_wave", "add", [1, 0.5, 0.12]);
    const spikedRing = this.low ? null : this.sprite("ground", "ring_spiky", "add", [1, 0.75, 0.3]);
    const halo = this.sprite("ground", "glow_ball", "add", [1, 0.35, 0.08]);
    const embers = new EmissionCarry();
    this.job(1400, [rays, flare, wave, spikedRing, halo], (p, dt, now) => {
      at.follow();
      const passed = 1400 * p;
      const burst = 1 + 4.5 * easeOutQuad(clamp01(passed / 380));
      rays.place(at, 1.25, burst, 0.95 * (1 - clamp01(passed / 600)), now / 900);
      flare.place(at, 1.3, 2.6 * (1 - 0.6 * clamp01(passed / 500)), 1 - clamp01(passed / 420));
      wave.place(at, 0.1, 9 * easeOutQuad(clamp01(passed / 650)), 1 - clamp01(passed / 700));
      const second = clamp01((passed - 120) / 600);
      spikedRing?.place(at, 0.11, 6.5 * easeOutQuad(second), second > 0 ? 0.9 * (1 - second) : 0);
      halo.place(at, 0.08, 3.2, 0.75 * fadeWindow(p, 0.08, 0.5));
      const count = embers.take(dt * (this.low ? 18 : 55) * (1 - p));
      if (count === 0) return;
      this.emit("ember", around(at, 2 * Math.PI * Math.random(), 0.7, 0.2), count, 0.25, 0, 1.4, 0, 0.6);
    });
    if (at.seen) this.emit("ember", around(at, 0, 0, 1), this.n(30), 0.4, 0, 1, 0, 4);
  }

  /** The glint of armour that a monster has struck. */
  ironShimmer(point: WorldPoint): void {
    if (this.low) return;
    const at = copyOf(point);
    const ring = this.sprite("bill", "ring_thin", "add", [0.55, 0.62, 0.75]);
    const flare = this.sprite("bill", "flare", "add", [0.7, 0.78, 0.9]);
    const turn = randomTurn();
    this.job(260, [ring, flare], (p) => {
      ring.place(at, 0, 0.5 + 0.9 * easeOutQuad(p), 0.55 * (1 - p));
      flare.place(at, 0, 0.9 * (1 - 0.5 * p), 0.6 * (1 - p), turn);
    });
    this.emit("steel", at, 4, 0.1, 0, 0.4, 0, 2.5);
  }

  shockRing(point: WorldPoint, radius: number, color: Rgb, ms: number): void {
    const at = copyOf(point);
    const wave = this.sprite("ground", "ring_wave", "add", color);
    const spikedRing = this.low ? null : this.sprite("ground", "ring_spiky", "add", color);
    this.job(ms, [wave, spikedRing], (p) => {
      wave.place(at, 0.1, 2.3 * radius * easeOutQuad(p), 1 - p);
      const second = clamp01(1.3 * p);
      spikedRing?.place(at, 0.11, 1.8 * radius * easeOutQuad(second), 0.8 * (1 - second));
    });
  }

  protected warriorHit(point: WorldPoint, size: number): void {
    const at = copyOf(point);
    const flare = this.sprite("bill", "flare", "add", [1, 0.92, 0.7]);
    const ring = this.sprite("bill", "ring_thin", "add", MELEE_GOLD);
    const turn = randomTurn();
    this.job(300, [flare, ring], (p) => {
      flare.place(at, 0, 1.5 * size * (1 - 0.5 * p), 1 - p, turn);
      ring.place(at, 0, size * (0.3 + 1.2 * easeOutQuad(p)), 0.9 * (1 - p));
    });
    this.emit("steel", at, this.n(12 * size), 0.15, 0, 0.6, 0, 2.2);
    this.emit("blood", at, this.n(5 * size), 0.15, 0, 0.6, 0, 2.5);
  }
}
