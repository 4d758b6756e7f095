import type { ClientMessages, ServerMessages } from "#shared/protocol/messages";
import type { RoomState } from "#shared/protocol/room-state";
import type { ItemPayload } from "./item-payload";

/** The `send` option of every part: `sessionSend`, which drops everything once the session has ended. */
export type Send = <T extends keyof ClientMessages>(type: T, payload: ClientMessages[T]) => void;

/** What is asked; a place can be named by what lies there. */
export type Payload<T extends keyof ClientMessages> = ClientMessages[T] | ItemPayload<ClientMessages[T]>;

/** The same for who has to know: false when such a request still waits for its answer, and nothing is sent. */
export type Request = <T extends keyof ClientMessages>(type: T, payload: Payload<T>) => boolean;

/** What the client uses of the room client's `Room`. */
export interface WorldRoom {
  /** The own player's id in the state. */
  readonly sessionId: string;
  /** One object for the room's life, changed in place. */
  readonly state: RoomState;
  /** `retryCount`: 0 when a drop is reported, then 1, 2, ... */
  readonly reconnection: { readonly retryCount: number };
  readonly connection: { readonly isOpen: boolean; readonly transport: object; close(code: number): void };
  send<T extends keyof ClientMessages>(type: T, payload: ClientMessages[T]): void;
  onMessage<T extends keyof ServerMessages>(type: T, handler: (payload: ServerMessages[T]) => void): unknown;
  onStateChange(handler: (state: RoomState) => void): unknown;
  onLeave(handler: (code: number) => void): unknown;
  /** Again for every failed attempt to come back. */
  onDrop(handler: () => void): unknown;
  onReconnect(handler: () => void): unknown;
  leave(consented?: boolean): Promise<unknown>;
  /** Does nothing while the connection is down, and remembers only the last who asks: use the session's connection. */
  ping(answer: (ms: number) => void): void;
}

export function sendToRoom<T extends keyof ClientMessages>(room: WorldRoom, type: T, payload: ClientMessages[T]): void {
  room.send(type, payload);
}

export const worldPresence: {
  /** Set true by `enterWorld`, never back: every way out of the world reloads the page. */
  inWorld: boolean;
  /** Set by `enterWorld`: the game hears the keys. Not while it loads, and not on the last screens. */
  isPlaying(): boolean;
  /** Set by `enterWorld`: the last screen is shown, or the page is about to load anew. */
  hasEnded(): boolean;
  /** Set by `enterWorld`: ends the session and leaves the room. Called before a final error screen. */
  endSession: (() => void) | null;
  /** Set by `enterWorld`: how many monsters have their name shown. */
  monsterNames(): number;
} = { inWorld: false, isPlaying: () => false, hasEnded: () => false, endSession: null, monsterNames: () => 0 };
