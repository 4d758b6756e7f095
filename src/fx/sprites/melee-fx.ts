/** All skills that strike: the assassin's violet cuts and shadows join the warrior's. */
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { WorldPoint } from "#fx/locate";
import { easeOutQuad } from "#fx/scheduler/fx-curves";
import { clamp01 } from "#shared/clamp";
import { EmissionCarry } from "./emission-carry";
import { MELEE_DUSK, MELEE_LILAC, MELEE_VIOLET } from "./fx-palettes";
import { copyOf, randomTurn } from "./mage-fx";
import { around, TrackedPoint, type Tracker, WarriorFx } from "./warrior-fx";

/** Metres that a thrust comes from at most. */
const LONGEST_STAB = 6;
/** Ms after the start of a shadow step. */
const ARRIVAL_DELAY = 60;

/** Scratch: the ends of a streak. */
const head = new Vector3();
const tail = new Vector3();

export class MeleeFx extends WarriorFx {
  /** The thrust, through the victim's chest. */
  stab(start: WorldPoint, goal: WorldPoint): void {
    const from = copyOf(start);
    const to = copyOf(goal);
    const way = to.subtract(from);
    const distance = way.length();
    if (distance < 0.01) way.set(0, 0, 1);
    else way.scaleInPlace(1 / distance);
    const entry = to.subtract(way.scale(Math.min(LONGEST_STAB, distance + 0.3)));
    const exit = to.add(way.scale(1.6));
    const strip = this.sprite("free", "wind_strip", "add", MELEE_VIOLET);
    const streak = this.sprite("free", "streak", "add", MELEE_LILAC);
    const flare = this.sprite("bill", "flare", "add", MELEE_LILAC);
    this.job(340, [strip, streak, flare], (p) => {
      const reached = easeOutQuad(clamp01(2.2 * p));
      const left = 1 - clamp01((p - 0.45) / 0.55);
      Vector3.LerpToRef(entry, exit, reached, head);
      Vector3.LerpToRef(entry, exit, Math.max(0, reached - 0.7), tail);
      this.stretch(strip.mesh, tail, head, 0.9);
      this.stretch(streak.mesh, tail, head, 0.7);
      strip.mesh.visibility = 0.85 * left;
      streak.mesh.visibility = left;
      flare.place(head, 0, 1.6, left);
    });
    this.bladeHit(to, 1.1, true);
  }

  /** A fan of thrown blades. */
  fan(point: WorldPoint, facing: number, radius: number, angleDeg: number): void {
    const at = copyOf(point);
    const half = (angleDeg * Math.PI) / 360;
    const streaks = this.layers(7, 3, () => this.sprite("free", "streak", "add", MELEE_VIOLET));
    const cores = this.layers(7, 3, () => this.sprite("free", "streak", "add", MELEE_LILAC));
    const ends = streaks.map((_, k) => {
      const turn = facing - half + (k / (streaks.length - 1)) * 2 * half;
      return around(at, turn, radius, -0.15).clone();
    });
    const crescents = this.layers(2, 1, (k) =>
      this.sprite("ground", "crescent", "add", k === 0 ? MELEE_VIOLET : MELEE_LILAC),
    );
    let landed = false;
    this.job(520, [...streaks, ...cores, ...crescents], (p) => {
      const reached = easeOutQuad(clamp01(1.7 * p));
      const left = 1 - clamp01((p - 0.55) / 0.45);
      const lands = !landed && reached > 0.98;
      for (let k = 0; k < ends.length; k++) {
        Vector3.LerpToRef(at, ends[k]!, reached, head);
        Vector3.LerpToRef(at, ends[k]!, Math.max(0, reached - 0.4), tail);
        this.stretch(streaks[k]!.mesh, tail, head, 0.95);
        this.stretch(cores[k]!.mesh, tail, head, 0.42);
        streaks[k]!.mesh.visibility = 0.9 * left;
        cores[k]!.mesh.visibility = left;
        if (lands) this.emit("violet", ends[k]!, this.n(5), 0.1, 0, 0.4, 0, 2);
      }
      landed ||= lands;
      for (let j = 0; j < crescents.length; j++) {
        const turn = -facing + Math.PI / 2 + (j === 1 ? 0.25 : -0.25) * (1 - reached);
        const size = radius * (0.6 + 0.9 * reached) * (j === 1 ? 0.8 : 1);
        const visibility = (j === 1 ? 0.55 : 0.85) * (1 - clamp01((p - 0.3) / 0.6));
        crescents[j]!.place(at, -0.1 - 0.25 * j, size, visibility, turn);
      }
    });
    this.emit("shadow", at, this.n(5), 0.3, Math.cos(facing), 0.3, Math.sin(facing), 0.8);
  }

  /** Shadows gather round the assassin until the blow. */
  finisher(tracker: Tracker, hitAtMs: number): void {
    const at = new TrackedPoint(tracker);
    const lasts = Math.max(300, hitAtMs) + 150;
    const vortex = this.sprite("ground", "vortex", "add", MELEE_VIOLET);
    const shade = this.sprite("ground", "glow_ball", "mix", MELEE_DUSK);
    const crescents = this.layers(4, 2, (k) =>
      this.sprite("ground", "crescent", "add", k % 2 === 1 ? MELEE_VIOLET : MELEE_LILAC),
    );
    const wisps = new EmissionCarry();
    this.job(lasts, [vortex, shade, ...crescents], (p, dt) => {
      at.follow();
      const passed = p * lasts;
      const power = easeOutQuad(clamp01(passed / 160)) * (1 - clamp01((passed - hitAtMs) / 150));
      vortex.place(at, 0.09, 3.6 * power, 0.85 * power, passed / 90);
      shade.place(at, 0.07, 3, 0.7 * power);
      for (let k = 0; k < crescents.length; k++) {
        const lift = 0.4 + 0.38 * k + 0.15 * Math.sin(passed / 120 + k);
        const size = (2 + (k % 2) * 0.35) * (0.8 + 0.4 * power);
        crescents[k]!.place(at, lift, size, 0.9 * power, passed / (55 + 8 * k) + 1.9 * k);
      }
      const count = wisps.take(dt * (this.low ? 10 : 30) * power);
      if (count === 0) return;
      const turn = 2 * Math.PI * Math.random();
      const cos = Math.cos(turn);
      const sin = Math.sin(turn);
      const rim = around(at, turn, 0.6, 0.3);
      this.emit("shadow", rim, Math.max(1, Math.round(0.4 * count)), 0.2, -0.6 * sin, 0.9, 0.6 * cos, 0.3);
      this.emit("violet", rim, count, 0.3, -1.5 * sin, 0.6, 1.5 * cos, 0.5);
    });
  }

  /** The cross cut that ends a finisher. */
  xSlash(point: WorldPoint): void {
    const at = copyOf(point);
    const cross = this.sprite("bill", "x_slash", "add", MELEE_VIOLET);
    const inner = this.sprite("bill", "x_slash", "add", MELEE_LILAC);
    const spikes = this.sprite("bill", "spike_burst", "add", MELEE_VIOLET);
    const flare = this.sprite("bill", "flare", "add", MELEE_LILAC);
    const turn = (Math.random() - 0.5) * 0.4;
    this.job(520, [cross, inner, spikes, flare], (p) => {
      const grown = 0.6 + 0.4 * easeOutQuad(clamp01(4 * p));
      cross.place(at, 0, 2.6 * grown, 1 - clamp01((p - 0.3) / 0.7), turn);
      inner.place(at, 0, 1.9 * grown, 1 - clamp01((p - 0.15) / 0.5), turn);
      spikes.place(at, 0, 1 + 2.4 * easeOutQuad(clamp01(2.5 * p)), 1 - clamp01(1.6 * p));
      flare.place(at, 0, 3 * (1 - 0.6 * p), 1 - clamp01(2.5 * p));
    });
    this.emit("violet", at, this.n(36), 0.2, 0, 0.5, 0, 3);
    this.emit("blood", at, this.n(14), 0.2, 0, 0.8, 0, 3);
    this.emit("shadow", at, this.n(8), 0.3, 0, 0.6, 0, 1.6);
  }

  shadowStep(start: WorldPoint, goal: WorldPoint): void {
    const from = copyOf(start);
    const to = copyOf(goal);
    this.shadowMark(from, 0);
    this.shadowMark(to, ARRIVAL_DELAY);

    const places = this.low ? 2 : 5;
    const figures = this.layers(5, 2, () => this.sprite("billY", "smoke", "mix", [0.22, 0.12, 0.32]));
    const streak = this.sprite("free", "streak", "add", MELEE_VIOLET);
    this.job(700, [...figures, streak], (p) => {
      for (let k = 0; k < places; k++) {
        const share = (k + 1) / (places + 1);
        Vector3.LerpToRef(from, to, share, head);
        figures[k]!.placeSized(head, 0, 0.9, 1.9, 0.8 * (1 - clamp01(1.4 * p + (1 - share) * 0.4)));
      }
      tail.set(from.x, from.y + 1, from.z);
      head.set(to.x, to.y + 1, to.z);
      this.stretch(streak.mesh, tail, head, 0.9);
      streak.mesh.visibility = 0.8 * (1 - clamp01(2.2 * p));
    });
    for (let k = 1; k < 5; k++) {
      Vector3.LerpToRef(from, to, k / 5, head);
      head.y += 0.7;
      this.emit("shadow", head, this.n(3), 0.3, 0, 0.5, 0, 0.6);
    }
  }

  /** The mark of each hit of a skill. */
  skillHit(at: WorldPoint, size: number, assassin: boolean): void {
    if (assassin) this.bladeHit(at, size, false);
    else this.warriorHit(at, size);
  }

  bladeHit(point: WorldPoint, size: number, strong: boolean): void {
    const at = copyOf(point);
    const spikes = this.sprite("bill", "spike_burst", "add", MELEE_VIOLET);
    const flare = this.sprite("bill", "flare", "add", MELEE_LILAC);
    const reach = strong ? 2 : 1.3;
    const turn = randomTurn();
    this.job(strong ? 420 : 300, [spikes, flare], (p) => {
      spikes.place(at, 0, size * (0.6 + reach * easeOutQuad(clamp01(2.5 * p))), 1 - clamp01(1.5 * p), turn);
      flare.place(at, 0, 1.4 * size * (1 - 0.5 * p), 1 - p);
    });
    this.emit("violet", at, this.n((strong ? 22 : 10) * size), 0.15, 0, 0.5, 0, 2.6);
    this.emit("blood", at, this.n((strong ? 10 : 5) * size), 0.15, 0, 0.6, 0, 2.5);
  }

  critFlash(point: WorldPoint): void {
    const at = copyOf(point);
    const cross = this.sprite("bill", "x_slash", "add", [1, 0.9, 0.55]);
    const flare = this.sprite("bill", "flare", "add", [1, 1, 0.9]);
    const turn = (Math.random() - 0.5) * 0.3;
    this.job(260, [cross, flare], (p) => {
      cross.place(at, 0, 1.4 * (0.7 + 0.5 * easeOutQuad(clamp01(3 * p))), 1 - clamp01((p - 0.2) / 0.8), turn);
      flare.place(at, 0, 2.2 * (1 - 0.6 * p), 1 - p);
    });
    this.emit("steel", at, this.n(10), 0.1, 0, 0.5, 0, 3);
  }

  private shadowMark(at: Vector3, delay: number): void {
    const ring = this.sprite("ground", "ring_wave", "add", MELEE_VIOLET);
    const vortex = this.sprite("ground", "vortex", "add", MELEE_VIOLET);
    const shade = this.sprite("ground", "glow_ball", "mix", MELEE_DUSK);
    const lasts = 800 + delay;
    this.job(lasts, [ring, vortex, shade], (p) => {
      const passed = p * lasts - delay;
      const on = passed < 0 ? 0 : 1;
      const q = clamp01(passed / 800);
      ring.place(at, 0.1, 3.2 * easeOutQuad(clamp01(2.5 * q)), on * (1 - clamp01(2 * q)));
      vortex.place(at, 0.09, 2.4 * easeOutQuad(clamp01(4 * q)), 0.8 * on * (1 - q), -5 * q);
      shade.place(at, 0.07, 2.6, 0.75 * on * (1 - q));
    });
    const middle = around(at, 0, 0, 0.8);
    this.emit("shadow", middle, this.n(16), 0.45, 0, 0.6, 0, 2.2);
    this.emit("violet", middle, this.n(14), 0.4, 0, 0.6, 0, 3);
  }
}
