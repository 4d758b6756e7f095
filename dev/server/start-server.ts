/**
 * The game server of a developer's machine: page, HTTP interface, rooms and asset files in one process on one port,
 * everything in memory. Tests start it inside their own process and reach into its world.
 */

import { createServer, type Server as HttpServer, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import { Server } from "@colyseus/core";
import { Encoder } from "@colyseus/schema";
import { WebSocketTransport } from "@colyseus/ws-transport";
import compression from "compression";
import express from "express";
import { WebSocket } from "ws";
import { WORLD_ROOM } from "#shared/protocol/connection";
import { filledAssetFolder } from "../asset-folder";
import { assetFiles } from "./asset-files";
import { httpInterface } from "./http/interface";
import { PackedSocket } from "./packed-socket";
import { servePage } from "./page";
import { DungeonRoom } from "./room/dungeon-room";
import { WorldRoom } from "./room/world-room";
import { World } from "./store/world";

export interface ServerOptions {
  /** 0 takes any free port. */
  port: number;
  /** Folder of a built page, or "live" to build it while it is edited. */
  page: string;
  /** Address to listen on; this machine only when absent. */
  host?: string;
  /** False sends everything as it is: packing takes a moment of real time. */
  pack?: boolean;
  /** What players open, for the links in e-mails; the server's own address when absent. */
  publicUrl?: string;
  /** Folder that e-mails are written to; one of its own, outside the project, when absent. */
  mail?: string;
}

export interface GameServer {
  url: string;
  http: HttpServer;
  /** Accounts, characters, guilds ...: change it to bring a character into any state. */
  world: World;
  stop(): Promise<void>;
}

/** Each file answers its own messages. */
import.meta.glob(["./features/*.ts", "!./features/*.test.ts"], { eager: true });

/** Nothing that the client sends is longer; by default the transport cuts the line at 4 KB. */
const LONGEST_MESSAGE = 65_536;
/** Bytes: room for the state of a full map, which would else grow with a warning. */
Encoder.BUFFER_SIZE = 64 * 1024;
/** The room tells everybody's steps 20 times a second: packed, they take half of a player's mobile data. */
const PACKED_MESSAGES = { threshold: 64, zlibDeflateOptions: { level: 3 } };
/** One ping takes three seconds. While a page prepares WebGL, it can miss more than the default of two. */
const UNANSWERED_PINGS = 10;

export async function startServer(options: ServerOptions): Promise<GameServer> {
  // Node 20 has no WebSocket, and the room server fails at every reconnection without it.
  Object.assign(globalThis, { WebSocket: globalThis.WebSocket ?? WebSocket });
  const host = options.host ?? "127.0.0.1";
  const world = new World(options.mail);
  WorldRoom.world = world;

  const app = express().disable("x-powered-by");
  app.set("trust proxy", "loopback"); // a web server in front of this one names the player's address in a header
  if (options.pack !== false) app.use(compression()); // texts, scripts and models
  const http = createServer(app);
  http.keepAliveTimeout = 0; // after seconds of work, such as a new map, it would close connections that have a request
  const transport = new WebSocketTransport({
    noServer: true,
    maxPayload: LONGEST_MESSAGE,
    perMessageDeflate: options.pack !== false && PACKED_MESSAGES,
    WebSocket: PackedSocket,
    pingMaxRetries: UNANSWERED_PINGS,
  });
  transport.attachToServer(http, {
    filter: (request) => !String(request.headers["sec-websocket-protocol"]).startsWith("vite-"),
  });
  app.use("/api", httpInterface(world));
  app.use(assetFiles(filledAssetFolder()));
  const page = await servePage(app, http, options.page);

  const rooms = new Server({ transport, greet: false, gracefullyShutdown: false });
  rooms.define(WORLD_ROOM, WorldRoom).filterBy(["mapId", "channel"]);
  rooms.define("dungeon", DungeonRoom);
  await rooms.listen(options.port, host);
  refuseLongBodies(http);
  const { port } = http.address() as AddressInfo;
  const name = ["0.0.0.0", "::"].includes(host) ? "localhost" : host.includes(":") ? `[${host}]` : host;
  const url = `http://${name}:${port}`;
  world.url = options.publicUrl ? new URL(options.publicUrl).origin : url;

  return {
    url,
    http,
    world,
    async stop() {
      world.stop();
      await page.close();
      await rooms.gracefullyShutdown(false);
      http.closeAllConnections();
      await new Promise((done) => http.close(done));
    },
  };
}

/**
 * The room server reads a request to the end before anything can refuse it, and all rooms would stand still meanwhile.
 */
function refuseLongBodies(http: HttpServer): void {
  const listeners = http.listeners("request") as RequestListener[];
  http.removeAllListeners("request");
  http.on("request", (request, response) => {
    const { "content-length": length = 0, "transfer-encoding": encoding } = request.headers;
    // The browser always tells the length.
    if (encoding || Number(length) > LONGEST_MESSAGE) response.writeHead(413, { Connection: "close" }).end();
    else for (const listener of listeners) listener.call(http, request, response);
  });
}
