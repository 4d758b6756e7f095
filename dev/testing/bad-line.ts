/**
 * A connection between a client and the server that can be delayed, stalled and cut, in one direction or in both. It is
 * in memory instead of on the network, so that a test sees the same order of events in every run.
 */
import { Agent, type Server } from "node:http";
import net from "node:net";
import { type Duplex, duplexPair } from "node:stream";
import type { GameServer } from "../server/start-server";

/** `up`: from the client to the server. */
export type Way = "up" | "down";

interface Connection {
  client: Duplex;
  server: Duplex;
}

interface Pipe extends Connection {
  way: Way;
  to: Duplex;
  /** Data under way, and when each piece arrives. `null` data closes the connection. */
  queue: { at: number; data: Buffer | null }[];
}

const lines = new Map<string, BadLine>();
/** Pipes that are delivering data right now. */
const moving = new Set<Pipe>();

export const isAnythingMoving = (): boolean => moving.size > 0;

export class BadLine {
  /** The server's address by this line. */
  readonly url: string;
  /** Ms. */
  readonly delay: Record<Way, number> = { up: 0, down: 0 };
  private readonly pipes = new Set<Pipe>();
  private readonly stalled: Record<Way, boolean> = { up: false, down: false };
  private isCut = false;
  /** Requests whose address contains this text lose their answers, this many times. */
  private unheard = { address: "", answers: 0 };

  private constructor(
    private readonly server: Server,
    host: string,
  ) {
    this.url = `http://${host}`;
    lines.set(host, this);
  }

  /** `host`: give the host of an earlier line to replace it. */
  static to({ http }: GameServer, host = `line-${lines.size + 1}.test`): BadLine {
    return new BadLine(http, host);
  }

  /**
   * Closes all connections, and new ones fail until `mend`. Data under way is lost, except for requests to the server
   * if `arrives`.
   */
  cut(arrives = false): void {
    this.isCut = true;
    for (const { way, queue, to } of this.pipes) {
      if (arrives && way === "up") for (const { data } of queue) if (data) to.write(data);
    }
    const ended = this.forget();
    const tellServer = () => {
      for (const { server } of ended) server.destroy();
    };
    if (arrives) setTimeout(tellServer, 100);
    else tellServer();
  }

  /**
   * The client changes to another network: its old connections are dead, which the server can't know, and new ones
   * work.
   */
  change(): void {
    this.forget();
  }

  /** The server handles requests to this address, but the connection is cut before the answer arrives. */
  loseAnswers(address: string, answers: number): void {
    this.unheard = { address, answers };
  }

  /** Nothing arrives any more, but the connections stay open. */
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
  }

  connect(): Duplex {
    const [client, clientsOther] = duplexPair();
    Object.assign(client, { setTimeout: () => client }); // HTTP sets time limits on its sockets
    if (this.isCut) {
      setImmediate(() => client.destroy(new Error("connect ECONNREFUSED")));
      return client;
    }
    const [server, serversOther] = duplexPair();
    this.server.emit("connection", server);
    const connection = { client, server };
    this.pass(clientsOther, { ...connection, way: "up", to: serversOther, queue: [] });
    this.pass(serversOther, { ...connection, way: "down", to: clientsOther, queue: [] });
    clientsOther.on("data", (data: Buffer) => {
      const { address, answers } = this.unheard;
      if (answers === 0 || !data.toString("latin1").split("\n", 1)[0]!.includes(address)) return;
      this.unheard.answers -= 1;
      serversOther.once("data", () => this.forget(client));
    });
    return client;
  }

  private pass(from: Duplex, pipe: Pipe): void {
    this.pipes.add(pipe);
    const send = (data: Buffer | null) => {
      const wait = Math.round(this.delay[pipe.way]);
      pipe.queue.push({ at: performance.now() + wait, data });
      if (wait > 0) setTimeout(() => this.flush(pipe), wait + 1);
      else this.flush(pipe);
    };
    from.on("data", send);
    from.on("end", () => send(null));
    const sender = pipe.way === "up" ? pipe.client : pipe.server;
    sender.on("close", () => send(null));
  }

  /** Delivers one piece at a time, as a browser also finishes one message before it handles the next. */
  private flush(pipe: Pipe): void {
    if (moving.has(pipe)) return;
    moving.add(pipe);
    setImmediate(() => {
      moving.delete(pipe);
      const { queue, to, way } = pipe;
      if (!this.pipes.has(pipe) || this.stalled[way] || !queue[0] || queue[0].at > performance.now()) return;
      const { data } = queue.shift()!;
      if (data) {
        to.write(data);
        this.flush(pipe);
      } else {
        this.pipes.delete(pipe);
        to.end();
      }
    });
  }

  /** Closes the clients' ends at once: all of them, or `only` one. */
  private forget(only?: Duplex): Pipe[] {
    const ended = [...this.pipes].filter(({ client }) => !only || client === only);
    for (const pipe of ended) {
      this.pipes.delete(pipe);
      pipe.client.destroy(new Error("read ECONNRESET"));
    }
    return ended;
  }
}

// Connections to the host of a line go through it.
const { connect } = net;
const connectByLine = (options: net.TcpNetConnectOpts): Duplex =>
  lines.get(options.host ?? "")?.connect() ?? connect(options);
Object.assign(net, { connect: connectByLine });
Object.assign(Agent.prototype, { createConnection: connectByLine });
