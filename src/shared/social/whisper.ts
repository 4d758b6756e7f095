/** Begins a chat line that only this player reads. */
export function whisperPrefix(name: string): string {
  return `/f ${name} `;
}
