/**
 * What the keys, the button bar, the key help and Escape know of a window. It stands in the window's own folder, and
 * `window-list.ts` names it.
 */
export interface WindowEntry<Parts> {
  /** Shown on its button and in the list of keys. */
  name: string;
  /** Code of the key that opens and closes it, until the player binds another. */
  key: string;
  /** Its line in the key help. */
  help: string;
  /** Line drawing on 24 by 24 units for its button; null: it has none. */
  icon: string | null;
  toggle(parts: Parts): void;
  /** Closes it, or first what lies over it; false when nothing was open. */
  close(parts: Parts): boolean;
}
