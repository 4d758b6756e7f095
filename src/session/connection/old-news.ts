/**
 * What was said while the line was broken is lost, and nobody has promised to say it again. But whoever joins is told
 * everything: a page that would go by what may no longer be so joins anew.
 */

import type { Inbox } from "#session/messages/inbox";
import type { ServerMessages } from "#shared/protocol/messages";
import type { ConnectionWatch } from "./connection-watch";

const TOLD_WITHIN_MS = 3000;

type News = "self" | "trade";

export class OldNews {
  private readonly awaited = new Set<keyof ServerMessages>();
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    inbox: Inbox,
    private readonly connection: ConnectionWatch,
    private readonly joinAnew: () => void,
  ) {
    for (const type of ["self", "trade"] satisfies News[]) inbox.onMessage(type, () => void this.awaited.delete(type));
  }

  /** The line is back, and these have to be told. */
  await(...news: News[]): void {
    for (const type of news) this.awaited.add(type);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      if (this.awaited.size === 0) return;
      this.connection.ping(() => {
        if (this.awaited.size > 0) this.joinAnew();
      });
    }, TOLD_WITHIN_MS);
  }
}
