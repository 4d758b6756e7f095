/** Hit points as players read them. Whoever is alive never reads 0. */
export function roundHp(hp: number): number {
  return hp <= 0 ? 0 : Math.max(1, Math.round(hp));
}

/** 0 to 100; a bar without a maximum counts as full. */
export function percentOf(value: number, max: number): number {
  return max <= 0 ? 100 : Math.min(100, Math.max(0, (value / max) * 100));
}
