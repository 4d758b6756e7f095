/**
 * How each kind of pooled effect looks: what it is built of, and how that moves. A view stands on the ground and looks
 * along z; metres.
 */

import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { FxBlend } from "#fx/effect-material";
import { clamp01 } from "#shared/clamp";
import type { Rgb } from "#world/scene/rgb";
import { easeOutQuad, fxEnvelope, fxPhase } from "./fx-curves";
import type { FxKind } from "./fx-kinds";

export interface FxView {
  readonly root: TransformNode;
  /** In the order in which they were built. */
  readonly quads: AbstractMesh[];
  readonly nodes: TransformNode[];
}

/** Adds to a view. A quad is a metre wide until it is drawn. */
export interface ViewBuilder {
  /** `behind`: metres towards the attacker. */
  node(height: number, behind?: number, parent?: TransformNode): TransformNode;
  /** A node whose children lie flat, with their top forward. */
  flat(height: number, parent?: TransformNode): TransformNode;
  quad(parent: TransformNode, texture: string, color: Rgb, blend?: FxBlend): void;
  /** A mark on the ground. */
  mark(height: number, texture: string, color: Rgb): void;
  /** Faces the camera. */
  glow(height: number, behind: number, texture: string, color: Rgb, blend?: FxBlend): void;
  /** A tube of light that stands on the ground; the texture goes round it `repeats` times. */
  column(texture: string, color: Rgb, repeats: number): void;
}

interface FxViewPlan {
  build(view: ViewBuilder): void;
  /** `p`: progress, 0 to below 1. `size`: of the slot. */
  draw(view: FxView, p: number, size: number): void;
}

const WHITE: Rgb = [1, 1, 1];
const WARM_WHITE: Rgb = [1, 0.95, 0.85];
const ORANGE: Rgb = [1, 0.5, 0.12];
const GOLD: Rgb = [1, 0.78, 0.3];
const VIOLET: Rgb = [0.78, 0.45, 1];
const LILAC: Rgb = [0.9, 0.75, 1];
const MINT: Rgb = [0.4, 1, 0.65];
const PURPLE: Rgb = [0.62, 0.25, 1];
const BLUE: Rgb = [0.35, 0.65, 1];
const STONE: Rgb = [0.85, 0.78, 0.65];
/** By `hitVariant` of who struck. */
export const HIT_COLORS: readonly [Rgb, Rgb, Rgb] = [
  [1, 0.95, 0.88],
  [1, 0.58, 0.14],
  [0.8, 0.45, 1],
];
export const CRIT_GOLD: Rgb = [1, 0.84, 0.3];

const FAN_ANGLES = [-0.48, -0.24, 0, 0.24, 0.48];
const DANCE = [
  { height: 1.1, turn: 0 },
  { height: 0.8, turn: 2.1 },
  { height: 1.4, turn: -2.1 },
];

export const FX_VIEWS: Readonly<Record<FxKind, FxViewPlan>> = {
  spin: {
    build(view) {
      const spin = view.node(0);
      view.quad(view.flat(1, spin), "slash_02", WARM_WHITE);
      view.quad(view.flat(0.65, spin), "slash_02", ORANGE);
    },
    draw(view, p, size) {
      const side = 3.2 * size * (0.7 + 0.3 * easeOutQuad(p));
      const alpha = fxEnvelope(p, 0.1, 0.6);
      view.nodes[0]!.rotation.y = -3 * Math.PI * p;
      show(view, 0, alpha, side);
      show(view, 1, 0.9 * alpha, 0.8 * side, 0.8 * side, Math.PI);
    },
  },
  shockwave: {
    build(view) {
      view.mark(0.08, "circle_03", GOLD);
      view.mark(0.1, "circle_03", ORANGE);
      view.glow(0.6, 0, "light_01", GOLD);
    },
    draw(view, p, size) {
      const e = easeOutQuad(p);
      const second = fxPhase(p, 0.18, 0.82);
      show(view, 0, Math.min(0.98, 1.3 * (1 - p) ** 1.2), 2.2 * Math.max(0.2, size * e));
      show(view, 1, trailing(second), 2.2 * Math.max(0.2, 0.75 * size * easeOutQuad(second)));
      show(view, 2, 0.9 * clamp01(1 - 3 * p), 1.5 + 3 * e);
    },
  },
  impact: {
    build(view) {
      view.glow(1, 0.6, "muzzle_02", [1, 0.85, 0.5]);
      view.mark(0.07, "circle_03", ORANGE);
    },
    draw(view, p) {
      const e = fxPhase(p, 0, 0.3);
      show(view, 0, Math.min(0.98, 1.4 * (1 - e)), 1.6 + 2.2 * easeOutQuad(e));
      show(view, 1, Math.min(0.98, 1 - p), 0.5 + 2.2 * easeOutQuad(p));
    },
  },
  slash: {
    build(view) {
      const blades = view.node(1.05, 0.3);
      view.quad(blades, "slash_04", LILAC);
      view.quad(view.node(0, 0.02, blades), "slash_04", WHITE);
    },
    draw(view, p) {
      const roll = 1 - 2 * easeOutQuad(clamp01(1.4 * p));
      show(view, 0, fxEnvelope(p, 0.08, 0.5), 3.2, 3.2, roll);
      show(view, 1, 0.8 * fxEnvelope(p, 0.08, 0.4), 2.2, 1.7, roll);
    },
  },
  fan: {
    build(view) {
      const hand = view.flat(0.85);
      FAN_ANGLES.forEach((angle, index) => {
        const arm = view.node(0, 0, hand);
        arm.rotation.z = angle;
        view.quad(arm, "trace_02", index % 2 === 1 ? MINT : VIOLET);
      });
    },
    draw(view, p, size) {
      const away = 0.8 + (Math.max(size, 2) - 0.8) * easeOutQuad(p);
      const alpha = fxEnvelope(p, 0.1, 0.55);
      for (let blade = 0; blade < FAN_ANGLES.length; blade++) {
        show(view, blade, alpha, 0.9, 2.2 + 1.2 * p);
        view.quads[blade]!.position.y = away;
      }
    },
  },
  dance: {
    build(view) {
      DANCE.forEach(({ height, turn }, index) => {
        const pivot = view.node(height);
        pivot.rotation.y = turn;
        view.quad(view.node(0, 0.45, pivot), "slash_01", index === 1 ? MINT : LILAC);
      });
      view.mark(0.1, "twirl_02", VIOLET);
    },
    draw(view, p) {
      for (let cut = 0; cut < DANCE.length; cut++) {
        const part = fxPhase(p, 0.23 * cut, 0.42);
        const alpha = part > 0 && part < 1 ? fxEnvelope(part, 0.12, 0.5) : 0;
        show(view, cut, alpha, 2.3, 2.3, -1 + 2.2 * easeOutQuad(part));
      }
      const side = 2.2 + 0.8 * easeOutQuad(p);
      show(view, 3, 0.85 * fxEnvelope(p, 0.1, 0.6), side, side, -4 * Math.PI * p);
    },
  },
  warcry: {
    build(view) {
      view.mark(0.08, "circle_05", GOLD);
      view.mark(0.1, "circle_03", ORANGE);
      view.glow(1.3, 0.6, "flare_01", ORANGE);
    },
    draw(view, p) {
      const e = easeOutQuad(p);
      const second = fxPhase(p, 0.2, 0.8);
      show(view, 0, Math.min(0.98, 1.3 * (1 - p) ** 1.2), 1.2 + 5.2 * e);
      show(view, 1, trailing(second), 1 + 3.6 * easeOutQuad(second));
      show(view, 2, 0.9 * clamp01(1 - 2.2 * p), 1.4 + 2.4 * e);
    },
  },
  shadow: {
    build(view) {
      view.mark(0.08, "twirl_02", PURPLE);
      view.glow(1, 0.6, "light_01", VIOLET);
      view.glow(0.95, 0.3, "smoke_01", [0.09, 0.05, 0.14], "mix");
    },
    draw(view, p) {
      const e = easeOutQuad(p);
      const whirl = 3 * (1 - 0.55 * e);
      const smoke = 1.5 + 1.3 * e;
      show(view, 0, 0.9 * fxEnvelope(p, 0.1, 0.45), whirl, whirl, 2.5 * Math.PI * p);
      show(view, 1, 0.8 * clamp01(1 - 2.4 * p), 1.6 + 1.6 * e);
      show(view, 2, 0.8 * fxEnvelope(p, 0.08, 0.35), smoke, 1.25 * smoke);
    },
  },
  hit: {
    build(view) {
      for (const color of HIT_COLORS) view.glow(1, 0.6, "star_04", color);
    },
    draw(view, p) {
      const side = 0.5 + 0.9 * easeOutQuad(fxPhase(p, 0, 0.4));
      for (let star = 0; star < HIT_COLORS.length; star++) show(view, star, fxEnvelope(p, 0.05, 0.3), side);
    },
  },
  crit: {
    build(view) {
      view.glow(1.2, 0.6, "star_04", CRIT_GOLD);
      view.glow(1.1, 0.48, "light_01", CRIT_GOLD);
    },
    draw(view, p) {
      const side = 0.4 + 1.8 * easeOutQuad(fxPhase(p, 0, 0.35));
      show(view, 0, fxEnvelope(p, 0.05, 0.4), side);
      show(view, 1, 0.7 * fxEnvelope(p, 0.05, 0.3), 1.3 * side);
    },
  },
  levelUp: {
    build(view) {
      view.column("trace_04", GOLD, 3);
      view.glow(1, 0.6, "light_01", GOLD);
      view.mark(0.06, "circle_05", GOLD);
    },
    draw(view, p) {
      const alpha = fxEnvelope(p, 0.08, 0.6);
      show(view, 0, 0.9 * alpha, 1.6, Math.max(0.01, 3 * easeOutQuad(fxPhase(p, 0, 0.35))));
      view.quads[0]!.rotation.y = 2 * Math.PI * p;
      show(view, 1, 0.7 * alpha, 2 + 1.5 * easeOutQuad(p));
      show(view, 2, Math.min(0.98, 1 - p), 0.6 + 3.2 * easeOutQuad(p));
    },
  },
  upgradeOk: {
    build(view) {
      view.glow(1.2, 0.6, "flare_01", GOLD);
      view.glow(1.2, 0.6, "flare_01", PURPLE);
      view.mark(0.06, "circle_05", GOLD);
    },
    draw(view, p) {
      const e = fxPhase(p, 0, 0.5);
      const alpha = e < 1 ? fxEnvelope(e, 0.08, 0.35) : 0;
      for (let flare = 0; flare < 2; flare++) show(view, flare, alpha, 0.5 + 3 * easeOutQuad(e));
      show(view, 2, Math.min(0.98, 1 - p), 0.5 + 2.5 * easeOutQuad(p));
    },
  },
  // It consists of particles alone.
  upgradeFail: { build() {}, draw() {} },
  bossSpawn: {
    build(view) {
      view.mark(0.07, "twirl_01", PURPLE);
      view.column("magic_03", PURPLE, 2);
    },
    draw(view, p) {
      const side = Math.max(0.05, 4 * easeOutQuad(fxPhase(p, 0, 0.3)));
      const height = Math.max(0.01, 5 * easeOutQuad(fxPhase(p, 0.1, 0.4)));
      show(view, 0, fxEnvelope(p, 0.1, 0.65), side, side, 3 * Math.PI * p);
      show(view, 1, 0.8 * fxEnvelope(p, 0.15, 0.6), 2.2, height);
      view.quads[1]!.rotation.y = -2 * Math.PI * p;
    },
  },
  stoneBreak: {
    build(view) {
      view.mark(0.07, "circle_02", STONE);
    },
    draw(view, p) {
      show(view, 0, Math.min(0.98, 0.8 * (1 - p)), 0.5 + 3.8 * easeOutQuad(p));
    },
  },
  teleport: {
    build(view) {
      view.mark(0.07, "twirl_02", BLUE);
      view.glow(1, 0.6, "light_01", BLUE);
    },
    draw(view, p) {
      const side = 1.2 + 1.6 * easeOutQuad(fxPhase(p, 0, 0.3));
      const glow = 1.6 + 1.2 * Math.sin(Math.PI * p);
      show(view, 0, fxEnvelope(p, 0.1, 0.6), side, side, 5 * Math.PI * p);
      show(view, 1, 0.75 * fxEnvelope(p, 0.15, 0.5), glow, 1.4 * glow);
    },
  },
};

/** `roll`: turned in its own plane. */
function show({ quads }: FxView, index: number, alpha: number, width: number, height = width, roll = 0): void {
  const quad = quads[index]!;
  quad.visibility = alpha;
  quad.scaling.set(width, height, width);
  quad.rotation.z = roll;
}

/** The ring that follows the first one. */
function trailing(part: number): number {
  return part > 0 ? 0.9 * (1 - part) : 0;
}
