import type { ClientMessages, ServerMessages } from "#shared/protocol/messages";
import type { RoomState } from "#shared/protocol/room-state";
import type { ItemPayload } from "./item-payload";

/** Type of `sessionSend`, which sends a message unless the session has ended. */
export type Send = <T extends keyof ClientMessages>(type: T, payload: ClientMessages[T]) => void;

/** The payload itself, or an `ItemPayload` that creates it when the request is sent. */
export type Payload<T extends keyof ClientMessages> = ClientMessages[T] | ItemPayload<ClientMessages[T]>;

/** Like `Send`, but returns false if nothing was sent, for example because the same request is still unanswered. */
export type Request = <T extends keyof ClientMessages>(type: T, payload: Payload<T>) => boolean;

/** The part of the room client's `Room` that this client uses. */
export interface WorldRoom {
  /** The own player's id in the state. */
  readonly sessionId: string;
  /** Always the same object, changed in place. */
  readonly state: RoomState;
  /** `retryCount`: the current attempt to reconnect; 0 when `onDrop` is called. */
  readonly reconnection: { readonly retryCount: number };
  readonly connection: { readonly isOpen: boolean; readonly transport: object; close(code: number): void };
  send<T extends keyof ClientMessages>(type: T, payload: ClientMessages[T]): void;
  onMessage<T extends keyof ServerMessages>(type: T, handler: (payload: ServerMessages[T]) => void): unknown;
  onStateChange(handler: (state: RoomState) => void): unknown;
  onLeave(handler: (code: number) => void): unknown;
  /** Also called after every failed attempt to reconnect. */
  onDrop(handler: () => void): unknown;
  onReconnect(handler: () => void): unknown;
  leave(consented?: boolean): Promise<unknown>;
  /**
   * Only `LinePulse` may call it, others use its `ping`: this one keeps only the latest callback, and does nothing
   * while the connection is down.
   */
  ping(answer: (ms: number) => void): void;
}

export function sendToRoom<T extends keyof ClientMessages>(room: WorldRoom, type: T, payload: ClientMessages[T]): void {
  room.send(type, payload);
}

export const worldPresence: {
  /** `enterWorld` sets it to true. It is never reset, because every way out of the world reloads the page. */
  inWorld: boolean;
  /** Set by `enterWorld`. True while the game reacts to keys: not while it loads, and not on the last screens. */
  isPlaying(): boolean;
  /** Set by `enterWorld`. True once the last screen is shown, or the page is about to reload. */
  hasEnded(): boolean;
  /** Set by `enterWorld`: ends the session and leaves the room. Called before a final error screen. */
  endSession: (() => void) | null;
  /** Set by `enterWorld`: how many monsters have their name shown. */
  monsterNames(): number;
} = { inWorld: false, isPlaying: () => false, hasEnded: () => false, endSession: null, monsterNames: () => 0 };
