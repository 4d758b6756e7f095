import type { CharId } from "#shared/protocol/words";

export const PARTY_SIZE = 8;

export interface Party {
  /** In the order in which they joined. */
  members: CharId[];
  leader: CharId;
}

export class Parties {
  private readonly byMember = new Map<CharId, Party>();

  of(id: CharId): Party | undefined {
    return this.byMember.get(id);
  }

  /**
   * Takes somebody into the inviter's party, which begins with that if there is none. False when it is full, or the
   * inviter has joined somebody else's meanwhile.
   */
  add(inviter: CharId, id: CharId): boolean {
    const party = this.of(inviter) ?? { members: [inviter], leader: inviter };
    if (party.leader !== inviter || party.members.length >= PARTY_SIZE || this.of(id)) return false;
    party.members.push(id);
    this.byMember.set(inviter, party);
    this.byMember.set(id, party);
    return true;
  }

  /** The next member leads when the leader goes. One alone is no party. */
  remove(id: CharId): void {
    const party = this.of(id);
    if (!party) return;
    this.byMember.delete(id);
    party.members = party.members.filter((member) => member !== id);
    if (party.leader === id) party.leader = party.members[0]!;
    if (party.members.length === 1) this.byMember.delete(party.members[0]!);
  }
}
