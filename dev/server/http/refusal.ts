import type { BanInfo } from "#shared/protocol/http";

/** A request that fails with a text for the player. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly ban?: BanInfo,
  ) {
    super(message);
  }
}
