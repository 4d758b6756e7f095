/**
 * Runs before the first browser test: installs the programs that the tests need, and builds the client once for all. So
 * the tests play what players get, and no saved source file reloads their pages.
 */

import { build } from "vite";
import type { TestProject } from "vitest/node";
import { tempFolder } from "../../dev/temp-folder";
import { findChromium } from "./find-chromium";
import { installPrograms } from "./programs";

declare module "vitest" {
  export interface ProvidedContext {
    /** Folder of the built client. Whatever lies beside it is deleted with it after the last test. */
    page: string;
    chromium: string;
  }
}

export default async function buildPage(project: TestProject): Promise<void> {
  installPrograms();
  const page = tempFolder("page");
  await build({ logLevel: "warn", build: { outDir: page, emptyOutDir: true } });
  project.provide("page", page);
  project.provide("chromium", findChromium());
}
