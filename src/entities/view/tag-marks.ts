/** Colours the names of party members, of the opponent in a duel, and of enemies in a guild war. */

import type { EntityId } from "#shared/protocol/words";
import type { EntityContext, PlayerEntry } from "./entity-context";

export class TagMarks {
  partyIds: ReadonlySet<EntityId> = new Set();
  duelId: EntityId | null = null;
  warEnemy: string | null = null;

  constructor(private readonly ctx: EntityContext) {}

  /** Updates a player's marks. Also call it when a player comes into view. */
  mark({ id, avatar }: PlayerEntry): void {
    avatar.tag.mark("party", this.partyIds.has(id));
    avatar.tag.mark("duel", this.isFoe(id));
  }

  /** Whether this is an opponent of the own player, in a duel or a guild war. */
  isFoe(id: EntityId): boolean {
    return id === this.duelId || (id !== this.ctx.selfId && this.isWarEnemy(id));
  }

  setParty(ids: ReadonlySet<EntityId>): void {
    this.partyIds = ids;
    this.markAll();
  }

  setDuelOpponent(id: EntityId | null): void {
    this.duelId = id;
    this.markAll();
  }

  /** Name of the enemy guild; null or "" without a war. */
  setWarEnemy(guild: string | null): void {
    this.warEnemy = guild || null;
    this.markAll();
  }

  isWarEnemy(id: EntityId): boolean {
    return this.warEnemy !== null && this.ctx.players.get(id)?.state.guild === this.warEnemy;
  }

  private markAll(): void {
    for (const player of this.ctx.players.values()) this.mark(player);
  }
}
