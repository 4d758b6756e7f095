/** How much room each folder takes, the largest first. */

import { statSync } from "node:fs";
import { dirname, join } from "node:path";
import { filesIn } from "../../asset-folder";

export function sizeTable(folder: string): string {
  const sizes = new Map<string, number>();
  for (const path of filesIn(folder)) {
    const group = dirname(path).split("/").slice(0, 2).join("/");
    sizes.set(group, (sizes.get(group) ?? 0) + statSync(join(folder, path)).size);
  }
  const total = [...sizes.values()].reduce((sum, size) => sum + size, 0);
  return [...sizes, ["all", total] as const]
    .sort(([, a], [, b]) => b - a)
    .map(([name, size]) => `${(size / 1e6).toFixed(2).padStart(8)} MB  ${name}`)
    .join("\n");
}
