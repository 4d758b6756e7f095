import { execFile } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import express from "express";
import { expect, test } from "vitest";
import { servePage } from "./page";

async function listen(http: Server): Promise<number> {
  await once(http.listen(0, "127.0.0.1"), "listening");
  return (http.address() as AddressInfo).port;
}

test("every address opens the page, also from a hidden folder", async () => {
  const page = mkdtempSync(join(tmpdir(), ".page-"));
  writeFileSync(join(page, "index.html"), "the page");
  const app = express();
  const http = createServer(app);
  await servePage(app, http, page);
  const port = await listen(http);
  for (const path of ["/", "/oyun"])
    expect(await (await fetch(`http://127.0.0.1:${port}${path}`)).text()).toBe("the page");
  http.close();
  rmSync(page, { recursive: true });
});

test("a start on a taken port says what to do", async () => {
  const http = createServer();
  const port = await listen(http);
  const env = { ...process.env, HOST: "127.0.0.1", PORT: `${port}` };
  const [failure, told] = await new Promise<[Error | null, string]>((ended) =>
    execFile(process.execPath, ["dev/run.mjs", "./dev/server/main.ts"], { env }, (error, _, text) =>
      ended([error, text]),
    ),
  );
  expect(failure).toMatchObject({ code: 1 });
  expect(told).toMatch(/in use.*\n.*PORT/);
  http.close();
});
