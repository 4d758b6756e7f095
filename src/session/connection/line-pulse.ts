/**
 * The one place that knows whether the line to the server lives. A socket cannot tell: in a lift or a tunnel it stays
 * open for minutes while nothing arrives. Silence alone proves nothing either, since where nothing moves there is
 * nothing to say; so the server is asked, and a line on which even that stays unanswered is given up.
 */
import type { WorldRoom } from "#platform/server/room-link";

const LISTEN_EVERY_MS = 1000;
/**
 * Checks in a row without any message until the line counts as dead. Checks are counted, not seconds: after a page has
 * slept or was busy, messages wait to be read. A phone that changes its cell is silent for up to 8 seconds.
 */
const MOST_SILENT_LOOKS = 8;
/** At the first attempt to open a new line; each may take longer than the one before, for some lines are only slow. */
const MOST_OPENING_LOOKS = 4;
/** The world may go on here while nothing arrives there, so the server is asked now and then, and may take longer. */
const ASK_AFTER_LOOKS = 5;
const MOST_UNANSWERED_LOOKS = 12;
/** A line that stalls delivers all at once what was told meanwhile, and more than this would be a flood. */
const MOST_UNHEARD = 20;
/** After so many the server is asked whether they have arrived: on a slow line the answer still comes in time. */
const ASK_AFTER_TOLD = 10;
/** With this code the room client opens a new line at once; the browser would first wait for the old one's goodbye. */
const MAY_TRY_RECONNECT = 4010;

export type Answered = (ms: number) => void;

export class LinePulse {
  /** The line is lost, and the room client tries to come back. */
  isDown = false;
  /** When the room's state was last known to be the newest: it has changed, or there was nothing new. Page clock. */
  heardAt = 0;
  private readonly listening = setInterval(() => this.listen(), LISTEN_EVERY_MS);
  private silentLooks = 0;
  private unansweredLooks = 0;
  /**
   * How often the server was told what the player does since it last proved that it hears. News of the world prove
   * nothing: they also come while the way to the server is dead.
   */
  private unheard = 0;
  /** Those who wait for the ping that is out, and for the next one: the room client remembers only one. */
  private asking: Answered[] | null = null;
  private nextAsking: Answered[] = [];

  constructor(private readonly room: WorldRoom) {
    room.onStateChange(() => this.hear());
    room.onDrop(() => this.restart(true));
    room.onReconnect(() => this.restart(false));
    room.onLeave(() => clearInterval(this.listening));
  }

  /** The server may hear nothing. Until it answers, it is told only what the player no longer does. */
  get isSilent(): boolean {
    return this.unheard >= MOST_UNHEARD;
  }

  /** The server was told what the player does. */
  noteTold(): void {
    this.unheard += 1;
    if (this.unheard >= ASK_AFTER_TOLD) this.ping();
  }

  /** The server answers after all that was sent before; a line that breaks never does. */
  ping(answered?: Answered): void {
    if (this.isDown) return;
    if (answered) this.nextAsking.push(answered);
    if (!this.asking) this.ask();
  }

  /** Those who wait for an answer will get none. */
  private restart(isDown: boolean): void {
    this.isDown = isDown;
    this.asking = null;
    this.nextAsking = [];
    this.silentLooks = 0;
    this.unansweredLooks = 0;
    this.unheard = 0;
  }

  private hear(): void {
    this.heardAt = performance.now();
    this.silentLooks = 0;
  }

  private ask(): void {
    const answered = this.nextAsking;
    const told = this.unheard;
    this.asking = answered;
    this.nextAsking = [];
    this.room.ping((ms) => {
      if (this.asking !== answered) return;
      this.unansweredLooks = 0;
      this.unheard -= told;
      this.hear();
      for (const hearAnswer of answered) hearAnswer(ms);
      // Not yet: once this has returned, the room client forgets whoever has asked.
      queueMicrotask(() => {
        if (this.asking !== answered) return;
        this.asking = null;
        if (this.nextAsking.length > 0 || this.isSilent) this.ask();
      });
    });
  }

  private listen(): void {
    const { connection, reconnection } = this.room;
    // Between two attempts there is nothing to hear.
    if (!connection.isOpen && !isOpening(connection)) return;
    this.silentLooks++;
    this.unansweredLooks++;
    const most = this.isDown ? MOST_OPENING_LOOKS + reconnection.retryCount : MOST_SILENT_LOOKS;
    const isDeaf = !this.isDown && this.unansweredLooks > MOST_UNANSWERED_LOOKS;
    if (this.silentLooks > most || isDeaf) connection.close(MAY_TRY_RECONNECT);
    else if (!this.isDown && !this.asking && (this.silentLooks > 1 || this.unansweredLooks >= ASK_AFTER_LOOKS))
      this.ask();
  }
}

function isOpening({ transport }: WorldRoom["connection"]): boolean {
  const { ws } = transport as { ws?: WebSocket };
  return ws?.readyState === WebSocket.CONNECTING;
}
