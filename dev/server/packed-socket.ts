import { WebSocket } from "ws";

/**
 * A socket with compression packs a message a moment after `send`, when the room already writes the next one into the
 * same buffer. So each message is copied.
 */
export class PackedSocket extends WebSocket {
  override send(message: Uint8Array, ...rest: unknown[]): void {
    super.send(Buffer.from(message), ...(rest as [object, () => void]));
  }
}
