import type { CharId, RequestId } from "#shared/protocol/words";

export interface FriendRequest {
  id: RequestId;
  from: CharId;
  to: CharId;
}

/** Friends are so for both; a request waits until it is answered, however long that takes. */
export class Friendships {
  private readonly friends = new Map<CharId, Set<CharId>>();
  private readonly blocks = new Map<CharId, Set<CharId>>();
  private requests: FriendRequest[] = [];
  private lastId = 0;

  friendsOf(id: CharId): ReadonlySet<CharId> {
    return this.friends.get(id) ?? new Set();
  }

  blockedBy(id: CharId): ReadonlySet<CharId> {
    return this.blocks.get(id) ?? new Set();
  }

  requestsTo(id: CharId): FriendRequest[] {
    return this.requests.filter(({ to }) => to === id);
  }

  ask(from: CharId, to: CharId): FriendRequest | null {
    if (this.requests.some((request) => request.from === from && request.to === to)) return null;
    this.lastId += 1;
    const request = { id: this.lastId, from, to };
    this.requests.push(request);
    return request;
  }

  dropRequests(a: CharId, b: CharId): void {
    this.requests = this.requests.filter(({ from, to }) => !(from === a && to === b) && !(from === b && to === a));
  }

  befriend(a: CharId, b: CharId): void {
    this.dropRequests(a, b);
    this.friends.set(a, new Set([...this.friendsOf(a), b]));
    this.friends.set(b, new Set([...this.friendsOf(b), a]));
  }

  part(a: CharId, b: CharId): void {
    this.friends.get(a)?.delete(b);
    this.friends.get(b)?.delete(a);
  }

  block(id: CharId, other: CharId): void {
    this.part(id, other);
    this.dropRequests(id, other);
    this.blocks.set(id, new Set([...this.blockedBy(id), other]));
  }

  unblock(id: CharId, other: CharId): boolean {
    return this.blocks.get(id)?.delete(other) ?? false;
  }
}
