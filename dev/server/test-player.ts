/** A player for tests: signs up over HTTP and joins with the same room client as the page. */

import { Client, type Room } from "@colyseus/sdk";
import { vi } from "vitest";
import type { WebSocket } from "ws";
import { TERMS_VERSION, WORLD_ROOM } from "#shared/protocol/connection";
import type { HttpPosts, LocationInfo } from "#shared/protocol/http";
import type { ClientMessages, ServerMessages } from "#shared/protocol/messages";
import { fillMissingAnswerFields, fillMissingFields } from "#shared/protocol/missing-fields";
import type { RoomState } from "#shared/protocol/room-state";
import type { ClassId } from "#shared/protocol/words";
import { raiseLevel } from "./simulation/experience";
import { type GameServer, startServer } from "./start-server";

const TICK_MS = 50;

let testServer: GameServer | undefined;

type Messages = { [T in keyof ServerMessages]?: ServerMessages[T][] };

export class TestPlayer {
  room!: Room;
  /** Everything received since the last join, by type. */
  heard: Messages = {};
  closeCode = 0;

  constructor(
    private readonly server: GameServer,
    readonly name: string,
    public token: string,
  ) {}

  get state(): RoomState {
    return this.room.state as RoomState;
  }

  get me() {
    return this.state.players.get(this.room.sessionId)!;
  }

  async join(): Promise<void> {
    const { mapId, channel, dungeon } = await post(this.server, "/api/location", { token: this.token });
    const client = new Client(this.server.url);
    this.heard = {};
    this.room = dungeon
      ? await client.joinById(dungeon.roomId, { token: this.token, mapId: dungeon.mapId })
      : await client.joinOrCreate(WORLD_ROOM, { token: this.token, mapId, channel });
    this.room.onMessage("*", (type, payload) => {
      fillMissingFields(type as keyof ServerMessages, payload);
      const messages = this.heard as Record<string, unknown[]>;
      messages[String(type)] = [...(messages[String(type)] ?? []), payload];
    });
    this.room.onLeave((code) => {
      this.closeCode = code;
    });
    await until(() => this.heard.self && this.state.players?.get(this.room.sessionId));
  }

  send<T extends keyof ClientMessages>(type: T, payload: ClientMessages[T]): void {
    this.room.send(type, payload);
  }

  /** The answer to one request. */
  ask<T extends keyof ClientMessages>(type: T, payload: ClientMessages[T]): Promise<ServerMessages["result"]> {
    const answer = this.next("result");
    this.send(type, payload);
    return answer;
  }

  last<T extends keyof ServerMessages>(type: T): ServerMessages[T] | undefined {
    return this.heard[type]?.at(-1) as ServerMessages[T] | undefined;
  }

  /** The next message of the type, whatever came before. */
  async next<T extends keyof ServerMessages>(type: T): Promise<ServerMessages[T]> {
    const before = this.heard[type]?.length ?? 0;
    await until(() => (this.heard[type]?.length ?? 0) > before);
    return this.heard[type]![before] as ServerMessages[T];
  }

  /** Follows the server out of one room and into the next. */
  async change(act: () => void): Promise<LocationInfo> {
    this.closeCode = 0;
    act();
    await until(() => this.closeCode > 0);
    await this.join();
    return post(this.server, "/api/location", { token: this.token });
  }
}

export async function post<P extends keyof HttpPosts>(
  { url }: GameServer,
  path: P,
  body: HttpPosts[P]["body"],
): Promise<HttpPosts[P]["answer"]> {
  const response = await fetch(url + path, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify(body),
  });
  const answer = await response.json();
  if (!response.ok) throw Object.assign(new Error(answer.message), { status: response.status, ban: answer.ban });
  return fillMissingAnswerFields(path, answer);
}

export async function signUp(server: GameServer, username: string, password = "parola123"): Promise<string> {
  const email = `${username}@example.com`;
  await post(server, "/api/register", { username, password, email, acceptTerms: true, termsVersion: TERMS_VERSION });
  return (await post(server, "/api/login", { username, password })).token;
}

/** A new account with a character of the same name, standing in the world. */
export async function enter(server: GameServer, name: string, cls: ClassId = "warrior"): Promise<TestPlayer> {
  const token = await signUp(server, name);
  await post(server, "/api/character", { token, name, cls });
  const player = new TestPlayer(server, name, token);
  await player.join();
  return player;
}

/** Puts the player at the gate of the map's dungeon, with the level and the gold to enter it. */
export async function goToGate({ world }: GameServer, player: TestPlayer, mapId: string, level: number): Promise<void> {
  world.change(player.name, (character) => {
    raiseLevel(character, level);
    character.gold = 10_000;
    character.place = { mapId, channel: 1, x: 3, z: 10 };
  });
  world.playerNamed(player.name)!.leaving = true; // so that leaving doesn't overwrite the place above
  await player.room.leave();
  await player.join();
}

/**
 * A server whose time passes only while a test waits: `pass` and `until` take its rooms from tick to tick. So nothing
 * comes late on a busy machine, and an hour of the game is over at once.
 */
export async function startTestServer(mail?: string): Promise<GameServer> {
  vi.useFakeTimers({
    now: new Date().setUTCHours(9, 5, 0, 0), // no happy hour, and midnight is far
    toFake: ["Date", "performance", "setTimeout", "clearTimeout", "setInterval", "clearInterval"],
  });
  testServer = await startServer({ port: 0, page: "src", mail, pack: false });
  return testServer;
}

/** Lets time pass in steps. The clock of a test server stands still until all that was said has been heard. */
export async function pass(ms: number, stepMs = TICK_MS): Promise<void> {
  for (let left = ms; left > 0; left -= stepMs) {
    if (vi.isFakeTimers()) await vi.advanceTimersByTimeAsync(Math.min(left, stepMs));
    else await new Promise((resume) => setTimeout(resume, stepMs));
    await delivered(); // what players have said
    await delivered(); // what the rooms have answered
  }
}

async function delivered(): Promise<void> {
  await new Promise((resume) => setImmediate(resume));
  const players = [...(testServer?.world.online.values() ?? [])];
  await Promise.all(players.map(({ client }) => echo(client.ref as unknown as WebSocket)));
}

/** Nothing overtakes on a line: with the echo, both ends have read whatever was sent before. */
function echo(line: WebSocket): Promise<void> {
  return new Promise((resume) => {
    if (line.readyState !== line.OPEN || line.isPaused) return resume();
    const heard = () => {
      line.off("pong", heard).off("close", heard);
      resume();
    };
    line.on("pong", heard).on("close", heard).ping();
  });
}

export async function until(holds: () => unknown, ms = 10_000): Promise<void> {
  for (let waited = 0; !holds(); waited += TICK_MS) {
    if (waited > ms) throw new Error(`Waited in vain for ${holds}`);
    await pass(TICK_MS);
  }
}
