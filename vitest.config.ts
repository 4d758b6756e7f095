import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: "unit",
          include: ["src/**/*.test.ts", "dev/**/*.test.ts", "e2e/support/*.test.ts"],
          testTimeout: 30_000, // some lay out whole maps or wait for a game server
          sequence: { groupOrder: 0 },
        },
      },
      {
        test: {
          name: "play",
          include: ["e2e/*.test.ts"],
          globalSetup: ["e2e/support/built-page.ts"],
          // Each file runs its own game server and draws WebGL in software: more at once only slow each other down.
          maxWorkers: 3,
          testTimeout: 240_000,
          hookTimeout: 240_000,
          retry: 1, // a busy machine may let a whole fight pass between two looks
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
