/**
 * What is celebrated and mourned: a new level, an upgrade, a stone that breaks, a boss that appears. Also the small
 * accents by which a hit is felt.
 */
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { FxAttackerClass } from "#fx/hit-accent";
import type { WorldPoint } from "#fx/locate";
import { easeOutQuad, fadeWindow } from "#fx/scheduler/fx-curves";
import { clamp01 } from "#shared/clamp";
import type { Rgb } from "#world/scene/rgb";
import { EmissionCarry } from "./emission-carry";
import {
  EVENT_GOLD,
  EVENT_LILAC,
  EVENT_PALE_GOLD,
  EVENT_PURPLE,
  EVENT_SALMON,
  EVENT_VIOLET,
  MELEE_WHITE,
} from "./fx-palettes";
import type { FxSprite } from "./fx-sprite";
import { copyOf, randomTurn } from "./mage-fx";
import { MeleeFx } from "./melee-fx";
import { EVENT_PUFF_PRESETS, type PuffPreset } from "./puff-presets";
import { around, TrackedPoint, type Tracker } from "./warrior-fx";

const EVENT_ASH: Rgb = [0.55, 0.5, 0.48];
const EVENT_RED: Rgb = [0.85, 0.22, 0.12];
const CRACKED_EARTH: Rgb = [0.28, 0.24, 0.2];
const CLAWS: readonly Rgb[] = [
  [1, 0.32, 0.22],
  [1, 0.85, 0.8],
  [1, 0.32, 0.22],
];

interface Pillar {
  outer: FxSprite;
  inner: FxSprite;
}

export class EventFx extends MeleeFx {
  private running = 0;

  /** Hit accents that run now; for `shouldShowHitFx`. */
  get accents(): number {
    return this.running;
  }

  /** Follows the point; stays at the last one when there is none. */
  levelUp(point: Tracker): void {
    const at = new TrackedPoint(point);
    const pillar = this.pillar(EVENT_GOLD, EVENT_PALE_GOLD);
    const rays = this.sprite("bill", "burst_rays", "add", EVENT_GOLD);
    const flare = this.sprite("bill", "flare", "add", EVENT_PALE_GOLD);
    const wave = this.sprite("ground", "ring_wave", "add", EVENT_GOLD);
    const spikes = this.highOnly(() => this.sprite("ground", "ring_spiky", "add", EVENT_PALE_GOLD));
    const glow = this.sprite("ground", "glow_ball", "add", EVENT_GOLD);
    const motes = new EmissionCarry();
    let turn = randomTurn();
    const layers = [pillar.outer, pillar.inner, rays, flare, wave, spikes, glow];
    this.job(1700, layers, (p, dt, now) => {
      const ms = 1700 * p;
      at.follow();
      const width = 2.3 - 0.9 * clamp01(ms / 900);
      drawPillar(pillar, at, width, 7.5 * easeOutQuad(clamp01(ms / 260)), fadeWindow(p, 0.05, 0.55));
      rays.place(at, 1.15, 1.2 + 5 * easeOutQuad(clamp01(ms / 420)), 0.9 * (1 - clamp01(ms / 750)), now / 700);
      flare.place(at, 1.2, 3 * (1 - 0.55 * clamp01(ms / 600)), 1 - clamp01(ms / 520));
      wave.place(at, 0.1, 8.5 * easeOutQuad(clamp01(ms / 700)), 1 - clamp01(ms / 760));
      placeSpikes(spikes, at, 6, 0.9, clamp01((ms - 160) / 700), 0.8);
      glow.place(at, 0.08, 3.6, 0.8 * fadeWindow(p, 0.06, 0.45));
      for (let count = motes.take(dt * (this.low ? 16 : 48) * (1 - 0.8 * p)); count > 0; count--) {
        turn += 0.9;
        const from = around(at, turn, 0.75, 0.15 + 0.6 * Math.random());
        this.emit("mote:gold", from, 1, 0.12, -0.5 * Math.sin(turn), 1.6, 0.5 * Math.cos(turn), 0.3);
      }
    });
    if (at.seen) this.emit("burst:gold", lifted(at, 1.1), this.n(36), 0.3, 0, 0.9, 0, 2.6);
  }

  /** `big`: from +7 on. */
  upgradeOk(point: WorldPoint, big: boolean): void {
    const at = copyOf(point);
    const main = big ? EVENT_PURPLE : EVENT_GOLD;
    const light = big ? EVENT_LILAC : EVENT_PALE_GOLD;
    const lasts = big ? 1300 : 1000;
    const pillar = this.pillar(main, light);
    const flare = this.sprite("bill", "flare", "add", light);
    const burst = this.sprite("bill", "spike_burst", "add", main);
    const ring = this.sprite("bill", "ring_thin", "add", light);
    const wave = this.sprite("ground", "ring_wave", "add", main);
    const turn = randomTurn();
    this.job(lasts, [pillar.outer, pillar.inner, flare, burst, ring, wave], (p) => {
      const ms = lasts * p;
      const height = (big ? 5.5 : 4) * easeOutQuad(clamp01(ms / 220));
      drawPillar(pillar, at, big ? 1.7 : 1.3, height, 0.85 * fadeWindow(p, 0.06, 0.4));
      flare.place(at, 1.2, (big ? 3.4 : 2.6) * (1 - 0.5 * clamp01(ms / 400)), 1 - clamp01(ms / 380), turn);
      const spread = 0.7 + (big ? 2.8 : 2) * easeOutQuad(clamp01(ms / 260));
      burst.place(at, 1.2, spread, 1 - clamp01(ms / 420), -turn);
      ring.place(at, 1.2, 0.4 + 2.4 * easeOutQuad(clamp01(ms / 500)), 0.9 * (1 - clamp01(ms / 560)));
      wave.place(at, 0.1, (big ? 6.5 : 4.5) * easeOutQuad(clamp01(ms / 600)), 1 - clamp01(ms / 650));
    });
    const from = lifted(at, 1.2);
    this.emit(big ? "burst:purple" : "burst:gold", from, this.n(big ? 46 : 30), 0.2, 0, 0.7, 0, 2.6);
    this.emit(big ? "mote:purple" : "mote:gold", from, this.n(big ? 26 : 14), 0.6, 0, 1, 0, 1.2);
  }

  upgradeFail(point: WorldPoint): void {
    const at = copyOf(point);
    const slash = this.sprite("bill", "x_slash", "add", EVENT_RED);
    const ring = this.sprite("bill", "ring_thin", "add", EVENT_ASH);
    const turn = 0.4 * Math.random() - 0.2;
    this.job(700, [slash, ring], (p) => {
      slash.place(at, 1.2, 1.1 + 0.5 * easeOutQuad(clamp01(3 * p)), 0.9 * (1 - clamp01((p - 0.25) / 0.75)), turn);
      ring.place(at, 1.2, 2.2 - 1.6 * easeOutQuad(p), 0.7 * (1 - p));
    });
    const from = lifted(at, 1.1);
    this.emit("ash", from, this.n(12), 0.35, 0, 0.5, 0, 1.6);
    this.emit("rock", from, this.n(10), 0.2, 0, 0.8, 0, 1.6);
  }

  stoneBreak(point: WorldPoint, color: Rgb): void {
    const at = copyOf(point);
    const light = halfWhite(color);
    const flare = this.sprite("bill", "flare", "add", light);
    const burst = this.sprite("bill", "spike_burst", "add", color);
    const rays = this.sprite("ground", "burst_rays", "add", color);
    const wave = this.sprite("ground", "ring_wave", "add", light);
    const spikes = this.highOnly(() => this.sprite("ground", "ring_spiky", "add", color));
    const crack = this.highOnly(() => this.sprite("ground", "ground_crack", "mix", CRACKED_EARTH));
    const turn = randomTurn();
    this.job(1500, [flare, burst, rays, wave, spikes, crack], (p) => {
      const ms = 1500 * p;
      flare.place(at, 1.4, 5 * (1 - 0.5 * clamp01(ms / 380)), 1 - clamp01(ms / 340), turn);
      burst.place(at, 1.4, 1 + 4.2 * easeOutQuad(clamp01(ms / 260)), 1 - clamp01(ms / 400), 0.5 * turn);
      rays.place(at, 0.09, 7 * easeOutQuad(clamp01(ms / 300)), 0.85 * (1 - clamp01(ms / 560)));
      wave.place(at, 0.1, 11 * easeOutQuad(clamp01(ms / 620)), 1 - clamp01(ms / 680));
      placeSpikes(spikes, at, 8, 0.85, clamp01((ms - 120) / 620));
      const open = 4.6 * easeOutQuad(clamp01(ms / 110));
      crack?.place(at, 0.06, open, 0.9 * (1 - clamp01((p - 0.5) / 0.5)), turn);
    });
    this.emit("rock", lifted(at, 1.2), this.n(30), 0.7, 0, 1.3, 0, 1.8);
    this.emit("steel", lifted(at, 1.2), this.n(26), 0.6, 0, 0.8, 0, 2.4);
    this.emit("dust", lifted(at, 0.4), this.n(14), 1.1, 0, 0.5, 0, 2.6);
  }

  bossSpawn(point: WorldPoint): void {
    const at = copyOf(point);
    const pillar = this.pillar(EVENT_VIOLET, EVENT_SALMON);
    const wave = this.sprite("ground", "ring_wave", "add", EVENT_VIOLET);
    const spikes = this.highOnly(() => this.sprite("ground", "ring_spiky", "add", EVENT_SALMON));
    const glow = this.sprite("ground", "glow_ball", "add", EVENT_VIOLET);
    const motes = new EmissionCarry();
    this.job(1800, [pillar.outer, pillar.inner, wave, spikes, glow], (p, dt) => {
      const ms = 1800 * p;
      const width = 4.2 - 1.6 * clamp01(ms / 1000);
      drawPillar(pillar, at, width, 11 * easeOutQuad(clamp01(ms / 300)), 0.9 * fadeWindow(p, 0.05, 0.5));
      wave.place(at, 0.1, 16 * easeOutQuad(clamp01(ms / 800)), 1 - clamp01(ms / 860));
      placeSpikes(spikes, at, 12, 0.9, clamp01((ms - 220) / 800));
      glow.place(at, 0.08, 8, 0.75 * fadeWindow(p, 0.08, 0.5));
      for (let count = motes.take(dt * (this.low ? 14 : 40) * (1 - p)); count > 0; count--) {
        const from = around(at, randomTurn(), 0.6 + 2.6 * Math.random(), 0.2);
        this.emit("mote:boss", from, 1, 0.1, 0, 1.6, 0, 0.3);
      }
    });
    this.emit("shadow", lifted(at, 0.5), this.n(16), 1.6, 0, 0.6, 0, 2);
  }

  basicHit(point: WorldPoint, attacker: FxAttackerClass, crit: boolean, boss = false): void {
    this.countAccent(crit ? 300 : 210);
    const at = copyOf(point);
    const size = (crit ? 1.4 : 1) * (boss ? 1.25 : 1);
    const tilt = 1.6 * Math.random() - 0.8 + (Math.random() < 0.5 ? 0.6 : -0.6);
    if (attacker === "warrior") this.sabreCut(at, size, tilt, crit);
    else if (attacker === "assassin") this.daggerCut(at, size, tilt);
    else if (attacker === "monster") this.clawMarks(at, size, tilt);
    if (crit) this.critRing(at, size, CRIT_COLORS[attacker]);
  }

  skillImpact(point: WorldPoint, color: Rgb, scale = 1): void {
    this.countAccent(320);
    const at = copyOf(point);
    const glow = this.sprite("ground", "glow_ball", "add", color);
    const ring = this.highOnly(() => this.sprite("ground", "ring_thin", "add", halfWhite(color)));
    this.job(320, [glow, ring], (p) => {
      glow.place(at, 0.07, scale * (2.2 + 1.2 * easeOutQuad(p)), 0.85 * (1 - p) ** 2);
      ring?.place(at, 0.09, scale * (0.6 + 2.6 * easeOutQuad(p)), 0.8 * (1 - p));
    });
  }

  protected override puffStyle(preset: string): PuffPreset | null {
    return EVENT_PUFF_PRESETS.get(preset) ?? super.puffStyle(preset);
  }

  private sabreCut(at: Vector3, size: number, tilt: number, crit: boolean): void {
    const crescent = this.sprite("bill", "crescent", "add", crit ? EVENT_PALE_GOLD : [1, 0.9, 0.72]);
    const streak = this.sprite("bill", "streak", "add", MELEE_WHITE);
    this.job(crit ? 260 : 200, [crescent, streak], (p) => {
      const reach = easeOutQuad(clamp01(2.2 * p));
      crescent.place(at, 0, size * (0.8 + 0.9 * reach), 0.8 * (1 - p * p), tilt);
      streak.placeSized(at, 0, size * (0.8 + 1.8 * reach), size * 0.55 * (1 - 0.5 * p), 1 - p, tilt + 0.5);
    });
  }

  private daggerCut(at: Vector3, size: number, tilt: number): void {
    const first = this.sprite("bill", "streak", "add", EVENT_LILAC);
    const second = this.highOnly(() => this.sprite("bill", "streak", "add", EVENT_PURPLE));
    this.job(190, [first, second], (p) => {
      const reach = easeOutQuad(clamp01(2.5 * p));
      const thin = 1 - 0.5 * p;
      first.placeSized(at, 0, size * (0.7 + 1.7 * reach), size * 0.5 * thin, 1 - p, tilt);
      second?.placeSized(at, 0.12, size * (0.6 + 1.5 * reach), size * 0.4 * thin, 0.85 * (1 - p), tilt + 0.5);
    });
  }

  private clawMarks(at: Vector3, size: number, tilt: number): void {
    const claws = this.layers(3, 2, (k) => this.sprite("bill", "streak", "add", CLAWS[k]!));
    const from = at.clone();
    this.job(210, claws, (p) => {
      const reach = easeOutQuad(clamp01(2.4 * p));
      for (let k = 0; k < claws.length; k++) {
        const aside = (k - (claws.length - 1) / 2) * 0.17 * size;
        from.x = at.x - aside * Math.sin(tilt);
        const lift = aside * Math.cos(tilt);
        claws[k]!.placeSized(from, lift, size * (0.6 + 1.2 * reach), size * 0.34 * (1 - 0.4 * p), 0.9 * (1 - p), tilt);
      }
    });
  }

  private critRing(at: Vector3, size: number, color: Rgb): void {
    const ring = this.sprite("bill", "ring_thin", "add", color);
    const flare = this.sprite("bill", "flare", "add", color);
    const turn = randomTurn();
    this.job(300, [ring, flare], (p) => {
      ring.place(at, 0, size * (0.3 + 1.5 * easeOutQuad(p)), 0.9 * (1 - p));
      flare.place(at, 0, 1.5 * size * (1 - 0.5 * p), 1 - p, turn);
    });
  }

  /** Counts an accent with a job that has no sprites: one with sprites ends early if another effect takes them over. */
  private countAccent(ms: number): void {
    this.running++;
    this.job(ms, [], NOTHING, this.accentDone);
  }

  private readonly accentDone = (): void => {
    this.running--;
  };

  private pillar(outer: Rgb, inner: Rgb): Pillar {
    const beam = (color: Rgb) => this.sprite("billY", "beam_red~g", "add", color);
    return { outer: beam(outer), inner: beam(inner) };
  }

  private highOnly(build: () => FxSprite): FxSprite | null {
    return this.low ? null : build();
  }
}

const NOTHING = () => {};

const CRIT_COLORS: Readonly<Record<FxAttackerClass, Rgb>> = {
  warrior: EVENT_PALE_GOLD,
  mage: EVENT_PALE_GOLD,
  assassin: EVENT_LILAC,
  monster: [1, 0.5, 0.35],
};

const raised = new Vector3();

/** Returns a shared vector, which the next call overwrites. */
function lifted({ x, y, z }: Vector3, height: number): Vector3 {
  return raised.set(x, y + height, z);
}

function drawPillar({ outer, inner }: Pillar, at: Vector3, width: number, height: number, alpha: number): void {
  outer.placeSized(at, 0, width, height, 0.85 * alpha);
  inner.placeSized(at, 0, 0.42 * width, 1.04 * height, alpha);
}

/** The second ring, that opens a moment after the first. */
function placeSpikes(ring: FxSprite | null, at: Vector3, size: number, alpha: number, e: number, turn = 0): void {
  ring?.place(at, 0.11, size * easeOutQuad(e), e > 0 ? alpha * (1 - e) : 0, turn * e);
}

function halfWhite([r, g, b]: Rgb): Rgb {
  return [0.5 + 0.5 * r, 0.5 + 0.5 * g, 0.5 + 0.5 * b];
}
