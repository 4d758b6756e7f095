/** A proxy between a browser and the game server, which can break the connection. */
import { connect, createServer, type Server, type Socket } from "node:net";

export class Line {
  private readonly sockets = new Set<Socket>();
  private isCut = false;
  /** Addresses, or parts of them, whose next answer gets lost. */
  private readonly unheard = new Set<string>();

  private constructor(
    private readonly entrance: Server,
    private readonly port: number,
  ) {}

  /** Pages that are opened at `url` use this line. */
  static async to(serverUrl: string): Promise<Line> {
    const entrance = createServer();
    await new Promise<void>((listening) => entrance.listen(0, "127.0.0.1", listening));
    const line = new Line(entrance, Number(new URL(serverUrl).port));
    entrance.on("connection", (page) => line.join(page));
    return line;
  }

  get url(): string {
    const { port } = this.entrance.address() as { port: number };
    return `http://127.0.0.1:${port}`;
  }

  /** Ends every connection; new ones fail until `mend`. */
  cut(): void {
    this.isCut = true;
    for (const socket of this.sockets) socket.destroy();
  }

  /** The server does what is asked for next at this address, but the connection ends before its answer comes. */
  loseAnswer(address: string): void {
    this.unheard.add(address);
  }

  /** Nothing passes any more, but both ends believe that they are still connected. */
  stall(): void {
    for (const socket of this.sockets) socket.pause();
  }

  mend(): void {
    this.isCut = false;
    for (const socket of this.sockets) socket.resume();
  }

  close(): void {
    this.cut();
    this.entrance.close();
  }

  private join(page: Socket): void {
    if (this.isCut) {
      page.destroy();
      return;
    }
    const server = connect(this.port, "127.0.0.1");
    this.pass(page, server);
    this.pass(server, page);
    page.on("data", (data) => {
      const [request] = data.toString("latin1").split("\n", 1);
      for (const address of this.unheard) {
        if (!request!.includes(address)) continue;
        this.unheard.delete(address);
        server.removeAllListeners("data").once("data", () => page.destroy());
      }
    });
  }

  private pass(from: Socket, to: Socket): void {
    this.sockets.add(from);
    from.setNoDelay(true);
    from.on("data", (data) => to.write(data));
    from.on("error", () => {}); // the other side learns it from the close
    from.on("close", () => {
      this.sockets.delete(from);
      to.destroy();
    });
  }
}
