/** Each family of models has its own clip names. For each basic action, these are tried in order. */
export const CLIP_FALLBACKS = {
  idle: ["Idle", "Unarmed_Idle", "Flying_Idle", "Snake_Idle", "Spider_Idle", "Dragon_Flying"],
  move: [
    "Walking_A",
    "Running_A",
    "Walk",
    "Run",
    "Fast_Flying",
    "Gallop",
    "Snake_Walk",
    "Spider_Walk",
    "Dragon_Flying",
  ],
  dead: ["Death_A", "Death", "Spider_Death", "Dragon_Death"],
  attackA: [
    "1H_Melee_Attack_Chop",
    "Attack",
    "Punch",
    "Bite_Front",
    "Headbutt",
    "Snake_Attack",
    "Spider_Attack",
    "Dragon_Attack",
  ],
  attackB: [
    "1H_Melee_Attack_Slice_Diagonal",
    "Weapon",
    "Bite_InPlace",
    "Attack",
    "Headbutt",
    "Punch",
    "Snake_Attack",
    "Spider_Attack",
    "Dragon_Attack2",
  ],
  hitA: ["Hit_A", "HitReact", "HitRecieve", "Dragon_Hit", "Idle_HitReact_Left"],
  hitB: ["Hit_B", "HitReact", "HitRecieve", "Dragon_Hit", "Idle_HitReact_Right"],
} as const satisfies Record<string, readonly string[]>;

/** The first candidate that exists. Names with a prefix, such as "Armature|Idle", also match. */
export function findClip(candidates: readonly string[], names: Iterable<string>): string | null {
  const present = [...names];
  for (const candidate of candidates) {
    if (present.includes(candidate)) return candidate;
    const prefixed = present.find((name) => name.endsWith(`|${candidate}`));
    if (prefixed) return prefixed;
  }
  return null;
}

/** Removes the prefix that some 3D programs add: "Armature|Idle" becomes "Idle". */
export function withoutArmature(clip: string): string {
  return clip.slice(clip.lastIndexOf("|") + 1);
}
