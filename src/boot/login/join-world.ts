/** Joins the room of the character's map, or of the dungeon it is in. */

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
    /** The session is over, there is no usable character, or anything else. */
    readonly kind: "auth" | "no_character" | "other",
  ) {
    super(message);
  }
}

export const JOIN_FAILED_TEXT = "Dünyaya bağlanılamadı";

/** After 20 seconds Firefox gives up by itself, and says no more than that something has failed. */
const JOIN_WITHIN_S = 15;

/** What the join needs of the room client. */
export interface RoomClient {
  joinOrCreate(name: string, options: JoinOptions): Promise<WorldRoom>;
  joinById(roomId: string, options: JoinOptions): Promise<WorldRoom>;
  /** Closes the socket that the last join is opening: browsers open one at a time, so a dead one blocks the next. */
  hangUp(): void;
}

/** What signing in can do without. */
export interface WorldEntrance {
  client: RoomClient;
  /** Builds the map that will probably be entered, in place of any other; null when nobody will for now. */
  prepareMap(mapId: string | null, isAwaited: boolean): void;
  /** Takes over for good: every way out of the world loads the page anew. */
  enterWorld(room: WorldRoom, mapId: string, token: string, teleported: boolean, channel: number): Promise<void>;
}

/** `onMap` hears where it leads before the room answers. */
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
      if (!isRefusal(failure)) throw failure; // it may still stand, and whoever joins the world leaves it for good
    }
  }
  onMap(mapId);
  const options = { token, mapId, ...(channel && { channel }) };
  const room = await answered(client, () => client.joinOrCreate(WORLD_ROOM, options));
  return { room, mapId, channel };
}

/** The room client would wait for ever. A room that opens later is left again: nobody would hear it. */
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

/** HTTP status, or the number with which the room refused. */
function statusOf(failure: unknown): number {
  const { status, code } = (failure ?? {}) as { status?: unknown; code?: unknown };
  return Number(status ?? code) || 0;
}

/** The game server itself has decided, by a status of its own or one of the room server's. */
function isRefusal(failure: unknown): boolean {
  const status = statusOf(failure);
  return (status >= 400 && status < 500) || (status >= 520 && status < 530);
}

/** What web servers say by themselves while the game server starts anew. */
const NO_WORDS = /^(Internal Server Error|Bad Gateway|Service (Temporarily )?Unavailable|Gateway Time-?out)$/i;

/** How browsers say that no server answered; the last but one is Safari's. */
const OFFLINE = /fetch|network|load failed|ECONNREFUSED/i;

export function connectError(failure: unknown): WorldConnectError {
  const message = (failure instanceof Error && failure.message) || JOIN_FAILED_TEXT;
  const status = statusOf(failure);
  const isBanned = failure instanceof ApiError && failure.ban !== undefined; // the sign-in tells why, and for how long
  if (status === 401 || isBanned) return new WorldConnectError(message, "auth");
  if (status === 403) return new WorldConnectError(message, "no_character");
  if (NO_WORDS.test(message)) return new WorldConnectError(`Sunucu hatası (${status})`, "other");
  if (OFFLINE.test(message)) return new WorldConnectError("Sunucuya ulaşılamadı. Sunucu açık mı?", "other");
  // Something else has answered in the server's place, as the page of a hotel's network.
  if (failure instanceof TypeError) return new WorldConnectError(JOIN_FAILED_TEXT, "other");
  return new WorldConnectError(message, "other");
}

export function tuneReconnection(room: WorldRoom): void {
  const tuning = { maxRetries: 12, maxDelay: 4000, minUptime: 3000, maxEnqueuedMessages: 5 };
  if (room.reconnection) Object.assign(room.reconnection, tuning); // a room client may come without it
}
