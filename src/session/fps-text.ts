/** "60 FPS · 24 ms"; without a ping only the first part. */
export function fpsText(fps: number, pingMs: number | null): string {
  return `${Math.round(fps)} FPS${pingMs === null ? "" : ` · ${Math.round(pingMs)} ms`}`;
}
