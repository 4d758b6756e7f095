/**
 * The server may leave the character where it is though a key is held, and says nothing of it. On a slow line that looks
 * just like steps of which the news are still on their way; so the server is asked, and answers after it has had the
 * time to take them.
 */
import type { Point } from "#shared/protocol/words";

/** Ms: the server walks and tells of it in steps. */
const PATIENCE_MS = 200;

export class RefusedWalk {
  /**
   * The server does not move the character, and would take each further step back. True until it does, or until the
   * character stops.
   */
  isRefused = false;
  private readonly shown = { x: 0, z: 0 };
  private shownSince = 0;
  private askedSince = 0;

  /** `ask`: calls back when the server answers, and never on a line that breaks meanwhile. */
  constructor(private readonly ask: (answered: () => void) => void) {}

  /** @frame `walks`: gets on here. `server`: where the last news show the character. */
  watch(now: number, walks: boolean, server: Readonly<Point>): void {
    const { shown } = this;
    if (!walks || server.x !== shown.x || server.z !== shown.z) {
      shown.x = server.x;
      shown.z = server.z;
      this.shownSince = now;
      this.isRefused = false;
    } else if (now - this.shownSince > PATIENCE_MS && this.askedSince !== this.shownSince) {
      const since = this.shownSince;
      this.askedSince = since;
      this.ask(() => {
        this.isRefused = this.shownSince === since;
      });
    }
  }
}
