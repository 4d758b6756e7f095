import { WebSocket } from "ws";

/**
 * A line that packs its messages does so a moment after they are sent, when the room already writes the next one into
 * the same memory: each one travels as a copy.
 */
export class PackedSocket extends WebSocket {
  override send(message: Uint8Array, ...rest: unknown[]): void {
    super.send(Buffer.from(message), ...(rest as [object, () => void]));
  }
}
