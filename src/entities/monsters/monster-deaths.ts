/** The death of a monster: it falls, lies there for a moment, glows and dissolves. */

import type { DeathPlan } from "#entities/avatar/death-pose";
import type { EntityContext, MonsterEntry } from "#entities/view/entity-context";
import type { MonsterDef } from "#shared/protocol/catalogue/monsters";
import { groundHeight } from "#world/ground/ground-height";
import { DEATH_FX_STYLES, type DeathStyle } from "#world/particles/death-styles";
import { deathFxStyle, deathPlan } from "./death-style";
import type { MonsterQueries } from "./monster-queries";

/** Monsters that died longer ago than this were already dead when the player came, and aren't shown. */
const FORGOTTEN_MS = 1_000_000;
/** Death effects farther away than this are skipped, metres. */
const EFFECT_RANGE = 60;

export interface DeathSchedule {
  plan: DeathPlan;
  style: DeathStyle;
  boss: boolean;
  /** The death effect has already been played. */
  fx: boolean;
  /** Value of `deathClock` when the death began. */
  at: number;
}

export class MonsterDeaths {
  constructor(
    private readonly ctx: EntityContext,
    private readonly monsters: MonsterQueries,
  ) {}

  /** @frame Call it for each dead monster except stones. Returns true once the body has dissolved. */
  dying(entry: MonsterEntry, def: MonsterDef | undefined, now: number): boolean {
    if (now - entry.diedAt > FORGOTTEN_MS) return true;
    const { avatar } = entry;
    entry.death ??= {
      plan: deathPlan(avatar.deathClipMs(), def?.kind === "boss"),
      style: deathFxStyle(def?.deathFx, def?.model ?? ""),
      boss: def?.kind === "boss",
      fx: false,
      at: this.ctx.deathClock,
    };
    const { plan, style, boss, at } = entry.death;
    const age = this.ctx.deathClock - at;
    if (age >= plan.goneAt) return true;
    avatar.poseDeath(age, plan, DEATH_FX_STYLES[style].glow, boss);
    if (!entry.death.fx && age >= plan.dissolveAt) {
      entry.death.fx = true;
      if (avatar.distance < EFFECT_RANGE && avatar.root.isEnabled(false)) this.playEffect(entry, entry.death, def, now);
    }
    return false;
  }

  private playEffect(entry: MonsterEntry, death: DeathSchedule, def: MonsterDef | undefined, now: number): void {
    const { avatar, state } = entry;
    const { x, z, height } = avatar;
    this.ctx.deathFx?.play(
      {
        x,
        y: groundHeight(x, z),
        z,
        height,
        radius: def ? this.monsters.bodyRadius(state) : 0.5,
        style: death.style,
        boss: death.boss,
        dissolveMs: death.plan.goneAt - death.plan.dissolveAt,
      },
      now,
    );
  }
}
