import type { RequestId } from "#shared/protocol/words";
import { when } from "./events";
import type { Player } from "./player";

export const REQUEST_MS = 30_000;

export interface Asked {
  id: RequestId;
  from: Player;
  to: Player;
  until: number;
}

let lastId = 0;

/** Questions from one player to another that wait for an answer: to join a party, to trade, to fight. */
export class Requests {
  private readonly open = new Map<RequestId, Asked>();

  constructor(
    /** Removes the question from the screen of the player who was asked. */
    private readonly close: (request: Asked) => void,
    /** Tells who asked that nobody answered in time, or that one of them has left. */
    private readonly tellUnanswered: (request: Asked) => void,
  ) {
    when("left", (player) => {
      for (const request of this.open.values())
        if (request.from === player || request.to === player) this.withdraw(request);
    });
  }

  /** Null while an earlier question to the same player is open. */
  ask(from: Player, to: Player): Asked | null {
    for (const request of this.open.values()) if (request.from === from && request.to === to) return null;
    lastId += 1;
    const request = { id: lastId, from, to, until: Date.now() + REQUEST_MS };
    this.open.set(request.id, request);
    setTimeout(() => this.withdraw(request), REQUEST_MS).unref();
    return request;
  }

  /** The questions that wait for the player's answer. */
  openTo(player: Player): Asked[] {
    return [...this.open.values()].filter(({ to }) => to === player);
  }

  /** Takes the question out of the list, if `to` is the player who was asked. */
  take(id: RequestId, to: Player): Asked | undefined {
    const request = this.open.get(id);
    if (request?.to !== to) return undefined;
    this.open.delete(id);
    return request;
  }

  /**
   * Both are taken now: the others who have asked them hear that, and can ask again later. Where both wanted the same
   * at once, the other question is answered, too.
   */
  settle({ from, to }: Asked): void {
    for (const request of this.open.values()) {
      if (request.to !== from && request.to !== to) continue;
      if (request.from !== to) this.withdraw(request);
      else if (this.open.delete(request.id)) this.close(request);
    }
  }

  private withdraw(request: Asked): void {
    if (!this.open.delete(request.id)) return;
    this.close(request);
    this.tellUnanswered(request);
  }
}
