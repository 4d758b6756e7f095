/**
 * Messages that the server sent while the line was broken are lost, and the server may not repeat them. If such a
 * message is still missing after a while, the page joins again, since a join brings the whole state.
 */
import type { Inbox } from "#session/messages/inbox";
import type { CharId } from "#shared/protocol/words";
import type { LinePulse } from "./line-pulse";

const TOLD_WITHIN_MS = 3000;

const NEWS = ["self", "trade", "party"] as const;
type News = (typeof NEWS)[number];

export class MissedMessages {
  private readonly owed = new Set<News>();
  private mates: readonly CharId[] = [];
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    inbox: Inbox,
    private readonly connection: LinePulse,
    private readonly joinAnew: () => void,
  ) {
    for (const type of NEWS) inbox.onMessage(type, () => void this.owed.delete(type));
    inbox.onMessage("party", ({ members }) => {
      this.mates = members.map(({ id }) => id);
    });
    // `party` is sent only when members change, `partyVitals` all the time: an unknown member means a lost `party`.
    inbox.onMessage("partyVitals", (vitals) => {
      if (vitals.some(({ id }) => !this.mates.includes(id))) this.owed.add("party");
    });
  }

  /**
   * Call it when the line is back, with the messages that have to follow. Those missing since an earlier break stay.
   */
  expect(news: { readonly [N in News]?: boolean }): void {
    this.owed.delete("party"); // a `partyVitals` from before the break may name a player who has left since
    for (const type of NEWS) if (news[type]) this.owed.add(type);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      if (this.owed.size === 0) return;
      this.connection.ping(() => {
        if (this.owed.size > 0) this.joinAnew();
      });
    }, TOLD_WITHIN_MS);
  }
}
