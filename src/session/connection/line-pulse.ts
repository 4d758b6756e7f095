/**
 * Heartbeat: the one place that knows whether the line to the server works. The socket's state doesn't tell: in a lift
 * or a tunnel it stays open for minutes while nothing arrives. Silence doesn't tell either: where nothing moves, the
 * server sends nothing. So the server is pinged, and a line on which the ping stays unanswered is closed.
 */
import type { WorldRoom } from "#platform/server/room-link";

const LISTEN_EVERY_MS = 1000;
/**
 * Checks in a row without any message until the line is closed. Checks are counted, not seconds: after the page was
 * suspended or busy, messages are still queued. A phone that changes its cell is silent for up to 8 seconds.
 */
const MOST_SILENT_LOOKS = 8;
/**
 * The same limit for the first attempt to reconnect. Each further attempt gets one check more: the line may be slow.
 */
const MOST_OPENING_LOOKS = 4;
/**
 * The line may be dead in one direction only: state still arrives, but the server hears nothing. So it is also pinged
 * after this many checks without an answer, and the line is closed after `MOST_UNANSWERED_LOOKS`.
 */
const ASK_AFTER_LOOKS = 5;
const MOST_UNANSWERED_LOOKS = 12;
/** Limit of unconfirmed messages. A stalled line delivers them all at once, and the server would see a flood. */
const MOST_UNHEARD = 20;
/** Unconfirmed messages that trigger a ping: early enough for a slow answer to arrive before `MOST_UNHEARD`. */
const ASK_AFTER_TOLD = 10;
/** Close code that makes the room client reconnect at once, without waiting for the closing handshake. */
const MAY_TRY_RECONNECT = 4010;

export type Answered = (ms: number) => void;

export class LinePulse {
  /** The line is lost, and the room client tries to come back. */
  isDown = false;
  /** When the room's state was last up to date: a change arrived, or a ping was answered. Page clock. */
  heardAt = 0;
  private readonly listening = setInterval(() => this.listen(), LISTEN_EVERY_MS);
  private silentLooks = 0;
  private unansweredLooks = 0;
  /**
   * Messages sent since the last one that an answered ping has confirmed. State updates confirm nothing: they also
   * arrive while the direction to the server is dead.
   */
  private unheard = 0;
  /** Callbacks of the running ping and of the next one: the room client keeps only one callback. */
  private asking: Answered[] | null = null;
  private nextAsking: Answered[] = [];

  constructor(private readonly room: WorldRoom) {
    room.onStateChange(() => this.hear());
    room.onDrop(() => this.restart(true));
    room.onReconnect(() => this.restart(false));
    room.onLeave(() => clearInterval(this.listening));
  }

  /** The server may not hear us. Until it answers a ping, only released keys are sent. */
  get isSilent(): boolean {
    return this.unheard >= MOST_UNHEARD;
  }

  /** Call it after each message about what the player does. */
  noteTold(): void {
    this.unheard += 1;
    if (this.unheard >= ASK_AFTER_TOLD) this.ping();
  }

  /** The server answers after it has handled all earlier messages. If the line breaks, `answered` is never called. */
  ping(answered?: Answered): void {
    if (this.isDown) return;
    if (answered) this.nextAsking.push(answered);
    if (!this.asking) this.ask();
  }

  /** Drops the waiting callbacks: their answers were lost with the line. */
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
      // In a microtask: after this callback, the room client clears its own, and with it a ping sent from here.
      queueMicrotask(() => {
        if (this.asking !== answered) return;
        this.asking = null;
        if (this.nextAsking.length > 0 || this.isSilent) this.ask();
      });
    });
  }

  private listen(): void {
    const { connection, reconnection } = this.room;
    // Between two attempts to reconnect there is no socket to check.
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
