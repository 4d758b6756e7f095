/** The way between a client and the server: it delays, stalls and breaks, in one direction or in both. */
import { connect, createServer, type Server, type Socket } from "node:net";

/** `up`: to the server. */
export type Way = "up" | "down";

interface Pipe {
  from: Socket;
  to: Socket;
  way: Way;
  /** Under way; `at`: when it arrives. */
  queue: { at: number; data: Buffer }[];
  hasEnded: boolean;
}

export class BadLine {
  /** Ms. */
  readonly delay: Record<Way, number> = { up: 0, down: 0 };
  private readonly pipes = new Set<Pipe>();
  private readonly stalled: Record<Way, boolean> = { up: false, down: false };
  private isCut = false;

  private constructor(
    private readonly entrance: Server,
    private readonly port: number,
  ) {}

  /** The client then has the address `url`. */
  static async to(serverUrl: string): Promise<BadLine> {
    const entrance = createServer();
    await new Promise<void>((listening) => entrance.listen(0, "127.0.0.1", listening));
    const line = new BadLine(entrance, Number(new URL(serverUrl).port));
    entrance.on("connection", (client) => line.join(client));
    return line;
  }

  get url(): string {
    const { port } = this.entrance.address() as { port: number };
    return `http://127.0.0.1:${port}`;
  }

  /** Both ends learn it, and new lines fail until `mend`. What is under way is lost, but for requests if `arrives`. */
  cut(arrives = false): void {
    this.isCut = true;
    const ups = this.forget();
    for (const { from, to, queue } of ups) {
      if (arrives) for (const { data } of queue) to.write(data);
      from.resetAndDestroy();
    }
    const endServers = () => {
      for (const { to } of ups) to.destroy();
    };
    if (arrives) setTimeout(endServers, 100);
    else endServers();
  }

  /** The client is in another network: its line is dead, which the server cannot know, and a new one works. */
  change(): void {
    for (const { from } of this.forget()) from.resetAndDestroy();
  }

  /** Nothing arrives, and nobody is told. */
  stall(...ways: Way[]): void {
    for (const way of ways) this.stalled[way] = true;
  }

  mend(): void {
    this.isCut = false;
    this.stalled.up = false;
    this.stalled.down = false;
    for (const pipe of this.pipes) this.flush(pipe);
  }

  close(): void {
    this.cut();
    this.entrance.close();
  }

  private join(client: Socket): void {
    if (this.isCut) {
      client.destroy();
      return;
    }
    const server = connect(this.port, "127.0.0.1");
    this.pass(client, server, "up");
    this.pass(server, client, "down");
  }

  private pass(from: Socket, to: Socket, way: Way): void {
    const pipe: Pipe = { from, to, way, queue: [], hasEnded: false };
    this.pipes.add(pipe);
    from.setNoDelay(true);
    from.on("data", (data) => {
      const wait = Math.round(this.delay[way]);
      pipe.queue.push({ at: performance.now() + wait, data });
      if (wait > 0) setTimeout(() => this.flush(pipe), wait + 1);
      else this.flush(pipe);
    });
    from.on("error", () => {}); // the other end learns it from the close
    from.on("close", () => {
      pipe.hasEnded = true;
      this.flush(pipe);
    });
  }

  private flush(pipe: Pipe): void {
    if (this.stalled[pipe.way] || !this.pipes.has(pipe)) return;
    while (pipe.queue[0] && pipe.queue[0].at <= performance.now()) pipe.to.write(pipe.queue.shift()!.data);
    if (!pipe.hasEnded || pipe.queue.length > 0) return;
    this.pipes.delete(pipe);
    pipe.to.destroy();
  }

  private forget(): Pipe[] {
    const ups = [...this.pipes].filter(({ way }) => way === "up");
    this.pipes.clear();
    return ups;
  }
}
