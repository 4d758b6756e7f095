/** Colours the names of party members, of the opponent in a duel and of the guild at war. */

import type { Avatar } from "#entities/avatar/avatar";
import type { EntityId } from "#shared/protocol/words";
import type { EntityContext } from "./entity-context";

export class TagMarks {
  partyIds: ReadonlySet<EntityId> = new Set();
  duelId: EntityId | null = null;
  warEnemy: string | null = null;

  constructor(private readonly ctx: EntityContext) {}

  /** A player has come into view. */
  markNew(id: EntityId, avatar: Avatar): void {
    avatar.tag.mark("party", this.partyIds.has(id));
    avatar.tag.mark("duel", id === this.duelId);
  }

  setParty(ids: ReadonlySet<EntityId>): void {
    this.partyIds = ids;
    for (const { id, avatar } of this.ctx.players.values()) avatar.tag.mark("party", ids.has(id));
  }

  /** War enemies lose their mark until the next `setWarEnemy`. */
  setDuelOpponent(id: EntityId | null): void {
    this.duelId = id;
    for (const entry of this.ctx.players.values()) entry.avatar.tag.mark("duel", entry.id === id);
  }

  /** Null or "" when no war runs. */
  setWarEnemy(guild: string | null): void {
    this.warEnemy = guild || null;
    for (const { id, avatar } of this.ctx.players.values()) {
      avatar.tag.mark("duel", id === this.duelId || (id !== this.ctx.selfId && this.isWarEnemy(id)));
    }
  }

  isWarEnemy(id: EntityId): boolean {
    return this.warEnemy !== null && this.ctx.players.get(id)?.state.guild === this.warEnemy;
  }
}
