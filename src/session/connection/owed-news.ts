/**
 * What was said while the line was broken is lost, and nobody has promised to say it again. But whoever joins is told
 * everything: a page that would go by what may no longer be so joins anew.
 */
import type { Inbox } from "#session/messages/inbox";
import type { CharId } from "#shared/protocol/words";
import type { LinePulse } from "./line-pulse";

const TOLD_WITHIN_MS = 3000;

const NEWS = ["self", "trade", "party"] as const;
type News = (typeof NEWS)[number];

export class OwedNews {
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
    // Who is in the party is told once, how they are again and again: a stranger among them has joined meanwhile.
    inbox.onMessage("partyVitals", (vitals) => {
      if (vitals.some(({ id }) => !this.mates.includes(id))) this.owed.add("party");
    });
  }

  /** The line is back. Adds to what an earlier break has left untold. */
  expect(news: { readonly [N in News]?: boolean }): void {
    this.owed.delete("party"); // whom an old word has named may have left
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
