import type { MonsterDef } from "#shared/protocol/catalogue/monsters";

export interface Strength {
  hp: number;
  attack: number;
  xp: number;
  gold: number;
}

/** How many times an ordinary monster of its level. */
const KINDS = {
  normal: { hp: 1, attack: 1, xp: 1, gold: 1 },
  stone: { hp: 9, attack: 0, xp: 8, gold: 10 },
  boss: { hp: 45, attack: 1.7, xp: 40, gold: 40 },
};

const ELITE = { hp: 2.5, attack: 1.3, xp: 3, gold: 3 };

/** Below this level everybody wears their first armour: blows grow more slowly. */
const FIRST_ARMOUR_ENDS = 10;

/** A character of the same level with fitting gear needs five blows at first, ten near the end. */
export function monsterStrength({ level, kind }: Pick<MonsterDef, "level" | "kind">, elite: boolean): Strength {
  const beyond = level - 1;
  const blow = 27.5 + 5.2 * beyond;
  const blows = 4.55 + 0.06 * beyond;
  const { hp, attack, xp, gold } = KINDS[kind];
  const growth = level < FIRST_ARMOUR_ENDS ? 2.2 : 3.6;
  const share = elite ? ELITE : KINDS.normal;
  return {
    hp: Math.round(blow * blows * hp * share.hp),
    attack: (12 + growth * beyond + 0.012 * beyond ** 2) * attack * share.attack,
    xp: Math.round((10 + 6.5 * beyond ** 1.22) * xp * share.xp),
    gold: Math.round((4 + 2.2 * beyond) * gold * share.gold),
  };
}
