/**
 * For whatever shows an effect because of a message. Effects end only in frames, and a hidden page gets messages but no
 * frames: a night of fights would pile up there, and burst all at once when the player returns.
 */
export function skipWhileHidden<Args extends unknown[]>(show: (...args: Args) => void): (...args: Args) => void {
  return (...args) => {
    if (!document.hidden) show(...args);
  };
}
