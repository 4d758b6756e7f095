/** Joins the room of the character's map or, if the character is in a dungeon, the dungeon's room. */

import { abortAfter } from "#platform/server/abort-after";
import type { WorldRoom } from "#platform/server/room-link";
import { ApiError, NoAnswer, retryOnce, ServerApi } from "#platform/server/server-api";
import { WORLD_ROOM } from "#shared/protocol/connection";
import type { JoinOptions } from "#shared/protocol/joining";

export interface WorldJoin {
  room: WorldRoom;
  mapId: string;
  /** 0 on a map without channels. */
  channel: number;
}

export class WorldConnectError extends Error {
  constructor(
    message: string,
    /** `auth`: the session has ended. `no_character`: the character can't be used. */
    readonly kind: "auth" | "no_character" | "other",
  ) {
    super(message);
  }
}

export const JOIN_FAILED_TEXT = "Dünyaya bağlanılamadı";

/** Timeout of the join. Shorter than Firefox's own of 20 seconds, whose error doesn't tell the reason. */
const JOIN_WITHIN_S = 15;

/** The part of the room client that the join uses. */
export interface RoomClient {
  joinOrCreate(name: string, options: JoinOptions): Promise<WorldRoom>;
  joinById(roomId: string, options: JoinOptions): Promise<WorldRoom>;
  /**
   * Closes the socket that the last join is opening. Browsers open sockets one after the other, so a dead one would
   * block the next.
   */
  hangUp(): void;
}

/** The code of the world, which is loaded while the player signs in. */
export interface WorldEntrance {
  client: RoomClient;
  /** Builds the map that the player will probably enter, and drops any other. Null: only drops it. */
  prepareMap(mapId: string | null, isAwaited: boolean): void;
  /** Takes over the page: every way out of the world reloads it. */
  enterWorld(room: WorldRoom, mapId: string, token: string, teleported: boolean, channel: number): Promise<void>;
}

/** `onMap` is called with the map before the room answers, so that the map can be built during the join. */
export async function joinWorld(
  token: string,
  client: RoomClient,
  onMap: (mapId: string) => void = () => {},
): Promise<WorldJoin> {
  try {
    const join = await joinOnce(token, client, onMap).catch((failure) => {
      if (statusOf(failure) !== 409) throw failure;
      return joinOnce(token, client, onMap);
    });
    tuneReconnection(join.room);
    return join;
  } catch (failure) {
    throw connectError(failure);
  }
}

async function joinOnce(token: string, client: RoomClient, onMap: (mapId: string) => void): Promise<WorldJoin> {
  const { mapId, channel = 0, dungeon } = await ServerApi.location(token);
  if (dungeon) {
    try {
      const room = await answered(client, () => client.joinById(dungeon.roomId, { token, mapId: dungeon.mapId }));
      return { room, mapId: dungeon.mapId, channel: 0 };
    } catch (failure) {
      // Without a refusal, the dungeon may still exist, and joining the world instead would leave it for good.
      if (!isRefusal(failure)) throw failure;
    }
  }
  onMap(mapId);
  const options = { token, mapId, ...(channel && { channel }) };
  const room = await answered(client, () => client.joinOrCreate(WORLD_ROOM, options));
  return { room, mapId, channel };
}

/** Adds a timeout to the join: the room client would wait for ever. If the room opens after that, it is left again. */
function answered(client: RoomClient, join: () => Promise<WorldRoom>): Promise<WorldRoom> {
  return retryOnce(async () => {
    const joining = join();
    const signal = abortAfter(JOIN_WITHIN_S);
    const room = await Promise.race([joining, new Promise<null>((giveUp) => (signal.onabort = () => giveUp(null)))]);
    if (room) return room;
    joining.then((late) => late.leave()).catch(() => {});
    client.hangUp();
    throw new NoAnswer();
  });
}

/** The HTTP status, or the code with which the room refused the join. */
function statusOf(failure: unknown): number {
  const { status, code } = (failure ?? {}) as { status?: unknown; code?: unknown };
  return Number(status ?? code) || 0;
}

/** Whether the game server has refused the join: by an HTTP status, or by a code (520 to 529) of its room server. */
function isRefusal(failure: unknown): boolean {
  const status = statusOf(failure);
  return (status >= 400 && status < 500) || (status >= 520 && status < 530);
}

/** Standard messages of web servers while the game server restarts. They tell the player nothing. */
const NO_WORDS = /^(Internal Server Error|Bad Gateway|Service (Temporarily )?Unavailable|Gateway Time-?out)$/i;

/** Parts of the browsers' messages if no server answered. "load failed" is Safari's. */
const OFFLINE = /fetch|network|load failed|ECONNREFUSED/i;

export function connectError(failure: unknown): WorldConnectError {
  const message = (failure instanceof Error && failure.message) || JOIN_FAILED_TEXT;
  const status = statusOf(failure);
  // A ban also leads to the sign-in screen, which shows why, and for how long.
  const isBanned = failure instanceof ApiError && failure.ban !== undefined;
  if (status === 401 || isBanned) return new WorldConnectError(message, "auth");
  if (status === 403) return new WorldConnectError(message, "no_character");
  if (NO_WORDS.test(message)) return new WorldConnectError(`Sunucu hatası (${status})`, "other");
  if (OFFLINE.test(message)) return new WorldConnectError("Sunucuya ulaşılamadı. Sunucu açık mı?", "other");
  // The answer isn't from the game server, but for example the login page of a hotel's network.
  if (failure instanceof TypeError) return new WorldConnectError(JOIN_FAILED_TEXT, "other");
  return new WorldConnectError(message, "other");
}

export function tuneReconnection(room: WorldRoom): void {
  const tuning = { maxRetries: 12, maxDelay: 4000, minUptime: 3000, maxEnqueuedMessages: 5 };
  if (room.reconnection) Object.assign(room.reconnection, tuning); // other versions of the room client don't have it
}
