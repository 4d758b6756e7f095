import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import express from "express";
import { expect, test } from "vitest";
import { assetFiles } from "./asset-files";

test("browsers keep a file whose address names its content, but never a missing one", async () => {
  const http = createServer(express().use(assetFiles("assets"))).listen(0);
  const ask = async (path: string) => {
    const { status, headers } = await fetch(`http://localhost:${(http.address() as AddressInfo).port}${path}`);
    return [status, /immutable/.test(headers.get("cache-control") ?? "")];
  };
  expect(await ask("/brand/icon-32.png?v=Ab3_-9xY")).toEqual([200, true]);
  expect(await ask("/brand/icon-32.png")).toEqual([200, false]);
  expect(await ask("/brand/gone.png?v=Ab3_-9xY")).toEqual([404, false]);
  http.close();
});
