/** What mages throw, burn, freeze and bleed. */
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { WorldPoint } from "#fx/locate";
import { easeOutQuad, fadeWindow } from "#fx/scheduler/fx-curves";
import { clamp01 } from "#shared/clamp";
import { groundHeight } from "#world/ground/ground-height";
import { EmissionCarry } from "./emission-carry";
import { SCHOOL_COLORS, type School } from "./fx-palettes";
import type { FollowPoint, SpellFxLibrary } from "./spell-fx-library";
import { SpriteFx } from "./sprite-fx";

export { SCHOOL_COLORS };

const SCHOOL_CIRCLES: Readonly<Record<School, string>> = {
  arcane: "circle_arcane",
  fire: "circle_fire",
  ice: "circle_ice",
  blood: "circle_blood",
  lightning: "circle_arcane",
};

/** Metres above the ground, below which a point is taken for the feet of its target. */
const FEET_BELOW = 0.6;

/** Scratch: where a layer stands in this frame. */
const spot = new Vector3();

export const copyOf = ({ x, y, z }: WorldPoint): Vector3 => new Vector3(x, y, z);

/** The copy stands at the height of a body, also for targets that are given by their feet. */
function lifted(at: WorldPoint, by: number): Vector3 {
  const copy = copyOf(at);
  if (copy.y - groundHeight(copy.x, copy.z) < FEET_BELOW) copy.y += by;
  return copy;
}

const onGround = ({ x, z }: WorldPoint): Vector3 => new Vector3(x, groundHeight(x, z), z);

/** Radians, enough to make two effects differ. */
export const randomTurn = (): number => 6 * Math.random();

const randomCell = (): number => Math.floor(4 * Math.random());

/** Unit vector to the side of a flight; none for one that goes straight up. */
function acrossFlight(from: Vector3, to: Vector3): Vector3 {
  return new Vector3(from.z - to.z, 0, to.x - from.x).normalize();
}

/** Follows a target along the ground, because `follow` gives the middle of its body. */
function boundTo(at: Vector3, follow: FollowPoint | null): (() => boolean) | null {
  return (
    follow &&
    (() => {
      if (!follow(at)) return false;
      at.y = groundHeight(at.x, at.z);
      return true;
    })
  );
}

export class MageFx extends SpriteFx implements SpellFxLibrary {
  /** The small orb of a basic attack. */
  bolt(start: WorldPoint, goal: WorldPoint, flyMs: number, school: School = "arcane"): void {
    const { glow, core } = SCHOOL_COLORS[school];
    const from = copyOf(start);
    const to = copyOf(goal);
    const fly = (q: number) => {
      Vector3.LerpToRef(from, to, q, spot);
      spot.y += 0.25 * Math.sin(Math.PI * q);
    };
    const head = this.sprite("bill", "glow_ball", "add", glow);
    const heart = this.sprite("bill", "glow_ball", "add", core);
    const flare = this.low ? null : this.sprite("bill", "flare", "add", glow);
    const trail = this.layers(5, 2, () => this.sprite("bill", "glow_ball", "add", glow));
    const turn = randomTurn();
    const sparks = `spark:${school}`;
    this.job(
      Math.max(80, flyMs),
      [head, heart, flare, ...trail],
      (p, _dt, now) => {
        for (let k = 0; k < trail.length; k++) {
          fly(Math.max(0, p - (k + 1) * 0.045));
          const size = 0.55 * (1 - (k + 1) / (trail.length + 1.5));
          trail[k]!.place(spot, 0, size, p > 0 ? 0.75 * (1 - k / trail.length) : 0);
        }
        fly(p);
        head.place(spot, 0, 0.75 + 0.08 * Math.sin(now / 40), 1);
        heart.place(spot, 0, 0.32, 1);
        flare?.place(spot, 0, 0.9, 0.6, turn + now / 160);
        this.emit(sparks, spot, this.n(1.2), 0.08, 0, 0.3, 0, 0.6);
      },
      () => this.impact(to, school),
    );
  }

  impact(point: WorldPoint, school: School = "arcane"): void {
    const { glow, core } = SCHOOL_COLORS[school];
    const at = lifted(point, 1);
    const flare = this.sprite("bill", "flare", "add", core);
    const ring = this.sprite("bill", "ring_thin", "add", glow);
    const rune = school === "arcane" && !this.low ? this.sprite("bill", "rune_glyph", "add", glow) : null;
    const turn = randomTurn();
    this.job(380, [flare, ring, rune], (p) => {
      flare.place(at, 0, 1.4 * (1 - 0.5 * p), 1 - p, turn);
      ring.place(at, 0, 0.3 + 1.3 * easeOutQuad(p), 1 - p);
      rune?.place(at, 0.2 * p, 0.55 + 0.25 * p, fadeWindow(p, 0.15, 0.5));
    });
    this.emit(`spark:${school}`, at, this.n(14), 0.1, 0, 0.5, 0, 3);
  }

  fireball(start: WorldPoint, goal: WorldPoint, flyMs: number): void {
    const { glow, core } = SCHOOL_COLORS.fire;
    const from = copyOf(start);
    const to = copyOf(goal);
    const halo = this.sprite("bill", "glow_ball", "add", glow);
    const heart = this.sprite("bill", "glow_ball", "add", core);
    const flare = this.sprite("bill", "flare", "add", glow);
    this.job(
      Math.max(100, flyMs),
      [halo, heart, flare],
      (p, dt, now) => {
        Vector3.LerpToRef(from, to, p, spot);
        spot.y += 0.35 * Math.sin(Math.PI * p);
        halo.place(spot, 0, 1.8 + 0.15 * Math.sin(now / 35), 1);
        heart.place(spot, 0, 0.8, 1);
        flare.place(spot, 0, 2.3, 0.55, now / 90);
        this.emit("fire", spot, this.n(360 * dt), 0.15, 0, 0.6, 0, 0.5);
        this.emit("spark:fire", spot, this.n(180 * dt), 0.12, 0, 0.4, 0, 1);
      },
      () => this.fireBurst(to, 1.6),
    );
  }

  fireBurst(point: WorldPoint, radius = 2): void {
    const { glow, core } = SCHOOL_COLORS.fire;
    const at = onGround(point);
    const spikedRing = this.sprite("ground", "ring_spiky", "add", glow);
    const halo = this.sprite("ground", "glow_ball", "add", glow);
    const flare = this.sprite("bill", "flare", "add", core);
    const wave = this.sprite("ground", "ring_wave", "add", core);
    const crack = this.low ? null : this.sprite("ground", "fire_crack", "add", [1, 0.55, 0.2]);
    const spikes = this.low ? null : this.sprite("bill", "spike_burst", "add", glow);
    const turn = randomTurn();
    this.job(1100, [spikedRing, halo, flare, wave, crack, spikes], (p) => {
      spikedRing.place(at, 0.08, 2.2 * radius * easeOutQuad(clamp01(2.2 * p)), 1 - clamp01(2 * p));
      halo.place(at, 0.07, 2.6 * radius, 0.8 * (1 - p));
      flare.place(at, 1, 2.4 * radius * (1 - 0.6 * p), 1 - clamp01(3 * p));
      wave.place(at, 0.09, 3 * radius * easeOutQuad(clamp01(2.6 * p)), 0.9 * (1 - clamp01(2.4 * p)));
      spikes?.place(at, 1, radius * (0.8 + 1.9 * easeOutQuad(clamp01(4 * p))), 1 - clamp01(3.2 * p), turn);
      crack?.place(at, 0.06, 2 * radius, fadeWindow(p, 0.08, 0.5));
    });
    const middle = copyOf(at);
    middle.y += 0.6;
    this.emit("explosion", middle, this.n(6 * radius), 0.45 * radius, 0, 0.6, 0, 1.2);
    this.emit("fire", middle, this.n(14 * radius), 0.6 * radius, 0, 1, 0, 1.5);
    this.emit("spark:fire", middle, this.n(18 * radius), 0.3 * radius, 0, 1, 0, 4);
  }

  burn(point: WorldPoint, ms: number, follow: FollowPoint | null = null): void {
    const at = onGround(point);
    const halo = this.sprite("ground", "glow_ball", "add", SCHOOL_COLORS.fire.glow);
    const flames = new EmissionCarry();
    this.job(
      Math.max(200, ms),
      [halo],
      (p, dt) => {
        halo.place(at, 0.06, 1.6, 0.6 * fadeWindow(p, 0.1, 0.85));
        const count = flames.take(dt * (this.low ? 10 : 28));
        if (count === 0) return;
        spot.set(at.x, at.y + 0.3, at.z);
        this.emit("fire", spot, count, 0.35, 0, 1, 0, 0.9);
        if (Math.random() < 0.4) this.emit("spark:fire", spot, 1, 0.3, 0, 1, 0, 1.6);
      },
      null,
      boundTo(at, follow),
    );
  }

  /** The nova round the caster. */
  iceRing(point: WorldPoint, radius = 3): void {
    const { glow, core } = SCHOOL_COLORS.ice;
    const at = copyOf(point);
    const wave = this.sprite("ground", "ring_wave", "add", glow);
    const spikedRing = this.sprite("ground", "ring_spiky", "add", core);
    const frost = this.sprite("ground", "frost", "add", [0.55, 0.8, 1]);
    const circle = this.sprite("ground", "circle_ice", "add", glow);
    const crack = this.low ? null : this.sprite("ground", "ground_crack", "mix", [0.75, 0.9, 1]);
    this.job(1500, [wave, spikedRing, frost, circle, crack], (p) => {
      wave.place(at, 0.1, 2.2 * radius * easeOutQuad(clamp01(2 * p)), 1 - clamp01(1.8 * p));
      spikedRing.place(at, 0.11, 1.9 * radius * easeOutQuad(clamp01(2.6 * p)), 0.9 * (1 - clamp01(2.4 * p)));
      frost.place(at, 0.07, 1.6 * radius * easeOutQuad(clamp01(3 * p)), 0.3 * fadeWindow(p, 0.1, 0.6));
      circle.place(at, 0.09, 1.2 * radius, fadeWindow(p, 0.08, 0.35), 1.2 * p);
      crack?.place(at, 0.065, 2.2 * radius, 0.9 * fadeWindow(p, 0.05, 0.7));
    });
    const shards = this.low ? 6 : 14;
    for (let k = 0; k < shards; k++) {
      const cos = Math.cos((k / shards) * 2 * Math.PI);
      const sin = Math.sin((k / shards) * 2 * Math.PI);
      spot.set(at.x + 0.5 * radius * cos, at.y + 0.3, at.z + 0.5 * radius * sin);
      this.emit("shard", spot, 1, 0.2, 0.8 * cos, 0.9, 0.8 * sin, 0.4);
    }
    spot.set(at.x, at.y + 0.4, at.z);
    this.emit("spark:ice", spot, this.n(10 * radius), 0.7 * radius, 0, 1, 0, 1.5);
  }

  freeze(point: WorldPoint, ms: number, follow: FollowPoint | null = null): void {
    const { glow, core } = SCHOOL_COLORS.ice;
    const at = onGround(point);
    const lasts = Math.max(400, ms);
    const shards = this.layers(7, 4, (k) =>
      this.sprite("billY", "ice_shards_2x2", "add", k % 2 === 1 ? core : glow, k % 4),
    );
    const turns = shards.map((_, k) => (k / shards.length) * 2 * Math.PI + 0.4 * Math.random());
    const frost = this.sprite("ground", "frost", "add", [0.55, 0.8, 1]);
    const halo = this.sprite("ground", "glow_ball", "add", glow);
    this.job(
      lasts,
      [...shards, frost, halo],
      (p) => {
        const passed = p * lasts;
        const grown = easeOutQuad(clamp01(passed / 220));
        const left = 1 - clamp01((passed - lasts + 180) / 180);
        for (let k = 0; k < shards.length; k++) {
          const distance = 0.38 + (k % 3) * 0.06;
          const size = (1.1 + ((37 * k) % 5) * 0.15) * grown * left;
          spot.set(at.x + distance * Math.cos(turns[k]!), at.y, at.z + distance * Math.sin(turns[k]!));
          shards[k]!.placeSized(spot, 0.02, 0.7 * size, 1.3 * size, 0.95);
        }
        frost.place(at, 0.07, 2.2 * grown, 0.75 * left);
        halo.place(at, 0.08, 2, 0.5 * grown * left);
      },
      () => {
        spot.set(at.x, at.y + 0.6, at.z);
        this.emit("shard", spot, this.n(10), 0.35, 0, 0.7, 0, 3.5);
        this.emit("spark:ice", spot, this.n(10), 0.35, 0, 0.6, 0, 2);
      },
      boundTo(at, follow),
    );
  }

  /** Three splinters in flight. */
  iceShards(start: WorldPoint, goal: WorldPoint, flyMs: number): void {
    const { glow, core } = SCHOOL_COLORS.ice;
    const from = copyOf(start);
    const to = copyOf(goal);
    const across = acrossFlight(from, to);
    const splinters = this.layers(3, 2, (k) => this.sprite("bill", "ice_shards_2x2", "add", k === 0 ? core : glow, k));
    const halo = this.sprite("bill", "glow_ball", "add", glow);
    this.job(
      Math.max(80, flyMs),
      [...splinters, halo],
      (p, _dt, now) => {
        for (let k = splinters.length - 1; k >= 0; k--) {
          const q = clamp01(p * (1 + 0.08 * k));
          const bow = Math.sin(Math.PI * q);
          Vector3.LerpToRef(from, to, q, spot);
          across.scaleAndAddToRef((k - (splinters.length - 1) / 2) * 0.35 * bow, spot);
          spot.y += 0.2 * bow;
          splinters[k]!.place(spot, 0, 0.5, 1, now / 70 + k);
        }
        halo.place(spot, 0, 0.9, 0.7);
        Vector3.LerpToRef(from, to, p, spot);
        this.emit("spark:ice", spot, this.n(1), 0.1, 0, 0.2, 0, 0.4);
      },
      () => {
        this.impact(to, "ice");
        this.emit("shard", lifted(to, 1), this.n(6), 0.2, 0, 0.6, 0, 3);
      },
    );
  }

  bloodPillar(point: WorldPoint, radius = 2): void {
    const { glow, core } = SCHOOL_COLORS.blood;
    const at = copyOf(point);
    const circle = this.sprite("ground", "circle_blood", "add", glow);
    const halo = this.sprite("ground", "glow_ball", "add", glow);
    const wave = this.sprite("ground", "ring_wave", "add", glow);
    const beams = this.layers(3, 1, (k) => this.sprite("billY", "beam_red", "add", k === 0 ? core : glow));
    const drops = new EmissionCarry();
    this.job(1500, [circle, halo, wave, ...beams], (p, dt) => {
      const risen = easeOutQuad(clamp01((p - 0.1) * 3));
      const left = 1 - clamp01((p - 0.7) / 0.3);
      const spread = clamp01((p - 0.1) * 2);
      const narrowed = 1 - 0.3 * clamp01((p - 0.6) * 2);
      circle.place(at, 0.09, 2 * radius * easeOutQuad(clamp01(5 * p)), left, -1.5 * p);
      halo.place(at, 0.08, 2.6 * radius, 0.7 * left);
      wave.place(at, 0.1, 2.4 * radius * easeOutQuad(spread), p < 0.1 ? 0 : 1 - spread);
      for (let k = 0; k < beams.length; k++) {
        const width = radius * (k === 0 ? 0.55 : 1.1 + 0.35 * k) * narrowed;
        beams[k]!.placeSized(at, 0, width, 5.5 * risen, k === 0 ? left : 0.55 * left);
      }
      const count = drops.take(dt * (this.low ? 25 : 70) * left, p <= 0.1);
      if (count === 0) return;
      spot.set(at.x, at.y + 0.2, at.z);
      this.emit("spark:blood", spot, count, 0.6 * radius, 0, 1, 0, 3);
    });
    spot.set(at.x, at.y + 0.8, at.z);
    this.emit("blood", spot, this.n(10), 0.4 * radius, 0, 1, 0, 3);
  }

  bloodSplat(point: WorldPoint): void {
    const at = lifted(point, 1);
    this.emit("blood", at, this.n(22), 0.2, 0, 0.9, 0, 3.5);
    if (!this.low) {
      const stain = this.sprite("ground", "blood_2x2", "mix", [0.45, 0.02, 0.03], randomCell());
      const turn = randomTurn();
      this.job(1600, [stain], (p) => {
        stain.place(at, 0.06 - 1, 1.1 * easeOutQuad(clamp01(6 * p)), 0.85 * (1 - clamp01((p - 0.6) / 0.4)), turn);
      });
    }
    this.impact(at, "blood");
  }

  /** Orbs that cross from the victim to the caster, one after the other. */
  bloodDrain(victim: WorldPoint, caster: WorldPoint, ms: number): void {
    const { glow, core } = SCHOOL_COLORS.blood;
    const from = lifted(victim, 1.1);
    const to = lifted(caster, 1.2);
    const across = acrossFlight(from, to);
    const lasts = Math.max(300, ms);
    const orbs = this.layers(9, 4, (k) => this.sprite("bill", "glow_ball", "add", k % 3 === 0 ? core : glow));
    this.job(lasts, orbs, (p, _dt, now) => {
      for (let k = 0; k < orbs.length; k++) {
        const way = ((lasts / 450) * p + k / orbs.length) % 1;
        const bow = Math.sin(Math.PI * way);
        Vector3.LerpToRef(from, to, way, spot);
        across.scaleAndAddToRef(Math.sin(now / 120 + 1.7 * k) * 0.35 * bow, spot);
        const size = (k % 3 === 0 ? 0.22 : 0.35) * (0.6 + 0.6 * bow);
        orbs[k]!.place(spot, 0.5 * bow, size, fadeWindow(p, 0.05, 0.85) * (0.3 + 0.7 * bow));
      }
    });
  }

  lightningStrike(point: WorldPoint): void {
    const { glow, core } = SCHOOL_COLORS.lightning;
    const at = onGround(point);
    const beside = new Vector3(at.x + 0.15, at.y, at.z - 0.1);
    const bolt = this.sprite("billY", "lightning_4x1", "add", core, randomCell());
    let cell = randomCell();
    const second = this.low ? null : this.sprite("billY", "lightning_4x1", "add", glow, cell);
    const splat = this.sprite("ground", "electric_splat_2x2", "add", glow, randomCell());
    const halo = this.sprite("ground", "glow_ball", "add", glow);
    const flare = this.sprite("bill", "flare", "add", core);
    const crack = this.low ? null : this.sprite("ground", "ground_crack", "mix", [0.5, 0.55, 0.65]);
    this.job(650, [bolt, second, splat, halo, flare, crack], (p) => {
      const on = p < 0.45 ? 1 : 0;
      const bright = p < 0.08 || (p > 0.18 && p < 0.24);
      bolt.placeSized(at, 0, 2.4, 8, on * (bright ? 1 : 0.75));
      if (second) {
        const next = Math.floor(14 * p) % 4;
        if (next !== cell) second.setCell(next);
        cell = next;
        second.placeSized(beside, 0, 3.4, 8.5, 0.6 * on);
      }
      splat.place(at, 0.1, 3 * easeOutQuad(clamp01(4 * p)), 1 - clamp01(1.6 * p));
      halo.place(at, 0.08, 4, 0.9 * (1 - p));
      flare.place(at, 0.8, 3.2 * (1 - 0.5 * p), 1 - clamp01(2.5 * p));
      crack?.place(at, 0.065, 2.6, 0.8 * (1 - clamp01((p - 0.4) / 0.6)));
    });
    spot.set(at.x, at.y + 0.3, at.z);
    this.emit("spark:lightning", spot, this.n(26), 0.3, 0, 0.9, 0, 5);
  }

  /** Arcs from each point to the next. */
  chainLightning(route: readonly WorldPoint[]): void {
    if (route.length < 2) return;
    const { glow, core } = SCHOOL_COLORS.lightning;
    const points = route.map((point) => lifted(point, 1.1));
    const links = points.slice(1);
    const arcs = links.map((_, link) => this.sprite("free", "electro_1x4", "add", core, link % 4));
    const outer = this.low
      ? []
      : links.map((_, link) => this.sprite("free", "electro_1x4", "add", glow, (link + 2) % 4));
    let shown = 0;
    this.job(450, [...arcs, ...outer], (p) => {
      const left = 1 - clamp01((p - 0.6) / 0.4);
      const tick = Math.floor(18 * p);
      for (let link = 0; link < links.length; link++) {
        const from = points[link]!;
        const to = links[link]!;
        const arc = arcs[link]!;
        this.stretch(arc.mesh, from, to, 0.7);
        arc.mesh.visibility = left;
        const second = outer[link];
        if (second) {
          this.stretch(second.mesh, from, to, 1.1);
          second.mesh.visibility = 0.7 * left;
        }
        if (tick === shown) continue;
        arc.setCell((tick + link) % 4);
        second?.setCell((tick + link + 2) % 4);
      }
      shown = tick;
    });
    for (const at of links) {
      this.impact(at, "lightning");
      this.emit("spark:lightning", at, this.n(10), 0.2, 0, 0.5, 0, 3.5);
    }
  }

  stormField(point: WorldPoint, radius: number, ms: number): void {
    const at = copyOf(point);
    const lasts = Math.max(400, ms);
    let next = 0;
    this.castCircle(at, "lightning", ms, radius);
    this.job(lasts, [], (p) => {
      const passed = p * lasts;
      if (passed < next || p > 0.95) return;
      const turn = 2 * Math.PI * Math.random();
      const distance = 0.9 * radius * Math.sqrt(Math.random());
      spot.set(at.x + distance * Math.cos(turn), at.y, at.z + distance * Math.sin(turn));
      next = passed + (this.low ? 420 : 240) * (0.6 + 0.8 * Math.random());
      this.lightningStrike(spot);
    });
  }

  /** The glyph under a caster or on the place that a spell aims at. */
  castCircle(point: WorldPoint, school: School, ms: number, radius = 1.4, follow: FollowPoint | null = null): void {
    const { glow, core } = SCHOOL_COLORS[school];
    const at = copyOf(point);
    const lasts = Math.max(300, ms);
    const fade = Math.min(300, 0.3 * lasts);
    const circle = this.sprite("ground", SCHOOL_CIRCLES[school], "add", glow);
    const inner = this.low ? null : this.sprite("ground", SCHOOL_CIRCLES[school], "add", core);
    const halo = this.sprite("ground", "glow_ball", "add", glow);
    const sparks = new EmissionCarry();
    this.job(
      lasts,
      [circle, inner, halo],
      (p, dt) => {
        const passed = p * lasts;
        const size = radius * easeOutQuad(clamp01(passed / 220));
        const left = 1 - clamp01((passed - (lasts - fade)) / fade);
        circle.place(at, 0.1, 2 * size, left, passed / 1600);
        inner?.place(at, 0.11, 1.25 * size, 0.55 * left, -passed / 900);
        halo.place(at, 0.09, 2.4 * size, 0.45 * left);
        const count = sparks.take(dt * (this.low ? 6 : 16) * left);
        if (count === 0) return;
        const turn = 2 * Math.PI * Math.random();
        spot.set(at.x + 0.85 * radius * Math.cos(turn), at.y + 0.1, at.z + 0.85 * radius * Math.sin(turn));
        this.emit(`spark:${school}`, spot, count, 0.05, 0, 1, 0, 1.2);
      },
      null,
      boundTo(at, follow),
    );
  }
}
