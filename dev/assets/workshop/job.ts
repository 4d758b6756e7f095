/** One piece of work: everything that is made from the same recipe in one go. */

/** File contents by path. */
export type Files = Record<string, Uint8Array>;

export interface Job {
  /** Unique. Words on the command line choose jobs by a part of it. */
  name: string;
  /**
   * Modules below `dev/assets/` that decide what comes out: the files are made anew when one of them, or one that they
   * import, changes.
   */
  sources: readonly string[];
  /** The row of a table that the job was made from. A change of it makes the files anew, too. */
  recipe?: unknown;
  /** Jobs whose files it looks at: it is done after them, and again when they are. */
  after?: readonly string[];
  make: (folder: string) => Promise<Files>;
}
