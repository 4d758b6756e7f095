/** Temporary folders below `out/`, removed when the process ends. For example for a page that was built for a test. */
import { mkdirSync, readdirSync, rmSync } from "node:fs";
import { join, resolve } from "node:path";

const BELOW = resolve("out");
const OWNED = /^process-(\d+)$/;

export function tempFolder(name: string): string {
  const own = join(BELOW, `process-${process.pid}`);
  const folder = join(own, name);
  mkdirSync(folder, { recursive: true });
  for (const other of readdirSync(BELOW)) {
    const owner = OWNED.exec(other)?.[1];
    if (owner && !isRunning(Number(owner))) remove(join(BELOW, other)); // left behind by a process that was killed
  }
  process.once("exit", () => remove(own));
  return folder;
}

const remove = (folder: string): void => rmSync(folder, { recursive: true, force: true });

function isRunning(id: number): boolean {
  try {
    return process.kill(id, 0);
  } catch (failure) {
    return (failure as NodeJS.ErrnoException).code === "EPERM"; // the process exists, but belongs to another user
  }
}
