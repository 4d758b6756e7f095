import { once } from "node:events";
import type { AddressInfo } from "node:net";
import { expect, test } from "vitest";
import { WebSocket, WebSocketServer } from "ws";
import { PackedSocket } from "./packed-socket";

test("messages arrive as they were sent, though all are written into the same memory", async () => {
  const server = new WebSocketServer({ port: 0, perMessageDeflate: { threshold: 0 }, WebSocket: PackedSocket });
  server.on("connection", (line) => {
    const memory = new Uint8Array(2000);
    for (const news of [1, 2, 3]) line.send(memory.fill(news), { binary: true });
  });
  const client = new WebSocket(`ws://127.0.0.1:${(server.address() as AddressInfo).port}`);
  const arrived: number[] = [];
  client.on("message", (message: Buffer) => arrived.push(message[0]!));
  while (arrived.length < 3) await once(client, "message");
  expect(arrived).toEqual([1, 2, 3]);
  client.close();
  server.close();
});
