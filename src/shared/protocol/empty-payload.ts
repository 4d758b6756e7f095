import type { EmptyPayload } from "./words";

/** Shared by all messages and events that carry nothing, so that they allocate nothing. */
export const EMPTY_PAYLOAD: EmptyPayload = Object.freeze({});
