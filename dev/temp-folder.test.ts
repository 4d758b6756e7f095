import { spawnSync } from "node:child_process";
import { existsSync, mkdirSync, rmSync } from "node:fs";
import { dirname } from "node:path";
import { expect, test } from "vitest";
import { tempFolder } from "./temp-folder";

test("what a killed run has left goes with the next one, and what a running one needs stays", () => {
  const running = tempFolder("page");
  const killed = `out/process-${spawnSync(process.execPath, ["--version"]).pid}`;
  mkdirSync(killed);
  tempFolder("other");
  expect([running, killed].map(existsSync)).toEqual([true, false]);
  rmSync(dirname(running), { recursive: true }); // test workers are killed, so their own clean-up never runs
});
