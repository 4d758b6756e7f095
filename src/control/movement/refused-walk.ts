/**
 * Detects that the server doesn't move the character although a key is held: it sends no message about that. On a slow
 * line it looks the same as steps whose updates haven't arrived yet. So the server is pinged: if the character still
 * stands in the same place when the answer arrives, the server refuses the walk.
 */
import type { Point } from "#shared/protocol/words";

/**
 * The ping is sent if the position hasn't changed for this long: the server moves characters in steps, not smoothly.
 */
const PATIENCE_MS = 200;

export class RefusedWalk {
  /**
   * The server doesn't move the character, and would take back each further step. Stays true until the server moves it
   * or the player stops.
   */
  isRefused = false;
  private readonly shown = { x: 0, z: 0 };
  private shownSince = 0;
  private askedSince = 0;

  /** `ask`: pings the server and calls `answered`. If the line breaks before the answer, `answered` is never called. */
  constructor(private readonly ask: (answered: () => void) => void) {}

  /** @frame `walks`: the character moves on this client. `server`: its position in the last state update. */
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
