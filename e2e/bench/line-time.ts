/** How long a slow line alone would hold up the player: the requests of a visit, played again without a processor. */

export interface Request {
  /** Ms of any clock. */
  start: number;
  end: number;
  /** As they travel. */
  bytes: number;
}

export interface Line {
  /** Ms there and back. */
  latency: number;
  /** Bytes a second. */
  downloadThroughput: number;
}

/** Each request waits for those that had come before it was sent. In ms. */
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
