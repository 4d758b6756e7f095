import type { CharId } from "#shared/protocol/words";

/** The most damage that each character has done to a world boss in one fight. */
export class BossRecords {
  private readonly records = new Map<CharId, number>();

  of(id: CharId): number {
    return this.records.get(id) ?? 0;
  }

  note(id: CharId, damage: number): void {
    if (damage > this.of(id)) this.records.set(id, damage);
  }
}
