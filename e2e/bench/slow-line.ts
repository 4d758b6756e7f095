/**
 * A proxy that slows down the line between browser and server, and records what travels on it. The browser's own
 * throttling leaves out the workers that load the page's files.
 */

import { createServer, type IncomingMessage, request } from "node:http";
import { type AddressInfo, connect } from "node:net";
import type { Duplex } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
import type { Line, Request } from "./line-time";

export interface Answer extends Request {
  path: string;
}

export class SlowLine {
  /** In the order in which they were complete. */
  readonly answers: Answer[] = [];
  private freeAt = 0;

  private constructor(
    private readonly server: URL,
    private readonly line: Line,
  ) {}

  /** Through `url`, the browser reaches the server over the slow line. */
  static async open(server: string, line: Line): Promise<{ url: string; line: SlowLine }> {
    const slow = new SlowLine(new URL(server), line);
    const gate = createServer((asked, answer) => {
      const start = performance.now();
      const { hostname, port } = slow.server;
      const { method, headers, url: path = "" } = asked;
      const passedOn = request({ hostname, port, path, method, headers }, async (response) => {
        await wait(line.latency);
        answer.writeHead(response.statusCode!, response.headers);
        let bytes = 0;
        for await (const chunk of response as AsyncIterable<Buffer>) {
          bytes += chunk.length;
          await slow.carry(chunk.length);
          answer.write(chunk);
        }
        answer.end();
        slow.answers.push({ path, start, end: performance.now(), bytes });
      });
      passedOn.on("error", () => answer.destroy());
      asked.pipe(passedOn);
    });
    gate.on("upgrade", (asked, browser) => slow.connectRoom(asked, browser));
    await new Promise<void>((done) => gate.listen(0, "127.0.0.1", done));
    return { url: `http://127.0.0.1:${(gate.address() as AddressInfo).port}`, line: slow };
  }

  /** Waits until this many bytes are through: all answers share the bandwidth. */
  private async carry(bytes: number): Promise<void> {
    const now = performance.now();
    this.freeAt = Math.max(this.freeAt, now) + (1000 * bytes) / this.line.downloadThroughput;
    await wait(this.freeAt - now);
  }

  private connectRoom({ method, url: path = "", rawHeaders }: IncomingMessage, browser: Duplex): void {
    const start = performance.now();
    const oneWay = this.line.latency / 2;
    const room = connect(Number(this.server.port), this.server.hostname);
    let head = `${method} ${path} HTTP/1.1\r\n`;
    for (let i = 0; i < rawHeaders.length; i += 2) head += `${rawHeaders[i]}: ${rawHeaders[i + 1]}\r\n`;
    setTimeout(() => room.write(`${head}\r\n`), oneWay);
    room.once("data", () => this.answers.push({ path, start, end: performance.now() + oneWay, bytes: 0 }));
    for (const [from, to] of [
      [browser, room],
      [room, browser],
    ] as const) {
      from.on("data", (chunk: Buffer) => setTimeout(() => to.write(chunk), oneWay));
      from.on("close", () => to.destroy());
      from.on("error", () => to.destroy());
    }
  }
}
