/** Colours the names of party members, of the opponent in a duel and of the guild at war. */

import type { EntityId } from "#shared/protocol/words";
import type { EntityContext, PlayerEntry } from "./entity-context";

export class TagMarks {
  partyIds: ReadonlySet<EntityId> = new Set();
  duelId: EntityId | null = null;
  warEnemy: string | null = null;

  constructor(private readonly ctx: EntityContext) {}

  /** A player has come into view. */
  markNew(player: PlayerEntry): void {
    player.avatar.tag.mark("party", this.partyIds.has(player.id));
    this.markFoe(player);
  }

  setParty(ids: ReadonlySet<EntityId>): void {
    this.partyIds = ids;
    for (const { id, avatar } of this.ctx.players.values()) avatar.tag.mark("party", ids.has(id));
  }

  setDuelOpponent(id: EntityId | null): void {
    this.duelId = id;
    for (const player of this.ctx.players.values()) this.markFoe(player);
  }

  /** Null or "" when no war runs. */
  setWarEnemy(guild: string | null): void {
    this.warEnemy = guild || null;
    for (const player of this.ctx.players.values()) this.markFoe(player);
  }

  isWarEnemy(id: EntityId): boolean {
    return this.warEnemy !== null && this.ctx.players.get(id)?.state.guild === this.warEnemy;
  }

  private markFoe({ id, avatar }: PlayerEntry): void {
    avatar.tag.mark("duel", id === this.duelId || (id !== this.ctx.selfId && this.isWarEnemy(id)));
  }
}
