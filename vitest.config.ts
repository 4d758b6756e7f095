import { defineConfig } from "vitest/config";

/** For what hangs. Nothing slower may fail by it: machines of tests are slow, and some are busy. */
const TIMEOUTS = { testTimeout: 600_000, hookTimeout: 600_000 };

/** Node has a `localStorage` of its own since version 25, which hides that of the page's stand-in and keeps nothing. */
const NO_STORAGE = ["--no-experimental-webstorage"].filter((word) => process.allowedNodeEnvironmentFlags.has(word));

export default defineConfig({
  test: {
    silent: "passed-only",
    projects: [
      {
        test: {
          ...TIMEOUTS,
          name: "unit",
          execArgv: NO_STORAGE,
          include: ["src/**/*.test.ts", "dev/**/*.test.ts", "e2e/support/*.test.ts"],
          setupFiles: ["dev/testing/patient-waits.ts", "dev/testing/quiet-tests.ts"],
          sequence: { groupOrder: 0 },
        },
      },
      {
        test: {
          ...TIMEOUTS,
          name: "play",
          include: ["e2e/*.test.ts"],
          globalSetup: ["e2e/support/built-page.ts"],
          // Each file runs its own game server and draws WebGL in software: more at once only slow each other down.
          maxWorkers: 3,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
