/** What a name over a head says about its bearer. */

export interface NameplateFlags {
  /** The opponent in a duel. */
  duel: boolean;
  party: boolean;
  self: boolean;
  /** VIP level. */
  vip: number;
}

export type NameplateKind = "duel" | "party" | "vip" | "self" | "player";

export function nameplateKind({ duel, party, self, vip }: NameplateFlags): NameplateKind {
  if (duel) return "duel";
  if (party && !self) return "party";
  if (vip > 0) return "vip";
  return self ? "self" : "player";
}

export function vipBadgeText(level: number): string {
  return level > 0 ? String(level) : "";
}

export function monsterTitle(name: string, elite: boolean): string {
  return elite ? `Güçlü ${name}` : name;
}
