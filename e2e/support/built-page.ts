/**
 * Before the first browser test: installs what they need, and builds the client once for all. They play what players get,
 * and no saved file reloads their pages.
 */

import { rmSync } from "node:fs";
import { resolve } from "node:path";
import { build } from "vite";
import type { TestProject } from "vitest/node";
import { findChromium } from "./find-chromium";
import { installPrograms } from "./programs";

declare module "vitest" {
  export interface ProvidedContext {
    page: string;
    chromium: string;
  }
}

export default async function buildPage(project: TestProject): Promise<() => void> {
  installPrograms();
  const page = resolve("out", `page-${process.pid}`);
  await build({ logLevel: "warn", build: { outDir: page, emptyOutDir: true } });
  project.provide("page", page);
  project.provide("chromium", findChromium());
  return () => rmSync(page, { recursive: true, force: true });
}
