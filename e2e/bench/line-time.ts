/**
 * How long a player waits for a slow line alone: replays the requests of a visit as if the page took no time itself.
 */

export interface Request {
  /** Ms of any clock. */
  start: number;
  end: number;
  /** Compressed, as they travel. */
  bytes: number;
}

export interface Line {
  /** Ms of a round trip. */
  latency: number;
  /** Bytes a second. */
  downloadThroughput: number;
}

/** In ms. Each request waits for all answers that had arrived before it was sent in the visit. */
export function lineTime(requests: readonly Request[], { latency, downloadThroughput }: Line): number {
  const sent = [...requests].sort((a, b) => a.start - b.start);
  const arrivals = new Map<Request, number>();
  let freeAt = 0;
  for (const request of sent) {
    const before = sent.filter(({ end }) => end <= request.start).map((known) => arrivals.get(known)!);
    freeAt = Math.max(freeAt, Math.max(0, ...before) + latency) + (1000 * request.bytes) / downloadThroughput;
    arrivals.set(request, freeAt);
  }
  return freeAt;
}
