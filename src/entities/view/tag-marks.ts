/** Colours the names of party members, of the opponent in a duel and of the guild at war. */

import type { EntityId } from "#shared/protocol/words";
import type { EntityContext, PlayerEntry } from "./entity-context";

export class TagMarks {
  partyIds: ReadonlySet<EntityId> = new Set();
  duelId: EntityId | null = null;
  warEnemy: string | null = null;

  constructor(private readonly ctx: EntityContext) {}

  /** Also whoever comes into view. */
  mark({ id, avatar }: PlayerEntry): void {
    avatar.tag.mark("party", this.partyIds.has(id));
    avatar.tag.mark("duel", this.isFoe(id));
  }

  /** Whoever fights against the player, in a duel or in a war. */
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

  /** Null or "" when no war runs. */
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
