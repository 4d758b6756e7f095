import { readFile } from "node:fs/promises";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

/** Each test has a page of its own. */
beforeEach(() => void vi.resetModules());
afterEach(() => void vi.unstubAllGlobals());

const openPage = async () => (await import("./file-thread")).fileTask;

test("a file crosses the line once, for whoever comes first", async () => {
  const asked = vi.fn(async (url: string) => new Response(url, { status: url === "/gone" ? 404 : 200 }));
  vi.stubGlobal("fetch", asked);
  const fileTask = await openPage();
  const text = async (url: string) => {
    const bytes = await fileTask("bytes", url);
    return bytes && new TextDecoder().decode(bytes);
  };

  void fileTask("fetchAhead", ["/tree", "/gone"]);
  expect(await text("/tree"), "still on its way").toBe("/tree");
  expect(await text("/stone")).toBe("/stone");
  void fileTask("fetchAhead", ["/stone", "/tree"]);
  expect(asked.mock.calls.map(([url]) => url)).toEqual(["/tree", "/gone", "/stone"]);
  expect(await text("/gone")).toBeNull();
});

test("where the worker's script doesn't come, the page does what it was asked for", async () => {
  const workers: FakeWorker[] = [];
  class FakeWorker {
    onerror?: () => void;
    constructor() {
      workers.push(this);
    }
    postMessage(): void {}
  }
  vi.stubGlobal("Worker", FakeWorker);
  vi.stubGlobal("fetch", async (url: string) => new Response(url));
  const fileTask = await openPage();
  const early = fileTask("bytes", "/early");
  workers[0]?.onerror?.();
  expect((await early)?.byteLength).toBe(6);
  expect((await fileTask("bytes", "/late"))?.byteLength).toBe(5);
  expect(workers.length).toBe(1);
});

test("the pictures inside a model are decoded with it", async () => {
  vi.stubGlobal("fetch", async (url: string) => new Response(await readFile(`assets${url}`)));
  vi.stubGlobal("createImageBitmap", async (file: Blob) => ({
    width: 1,
    height: 1,
    start: await file.slice(0, 4).text(),
  }));
  const fileTask = await openPage();
  const model = await fileTask("model", "/assets/polyhaven/bucket_low.glb", { largest: 512 });
  expect(model?.pictures).toMatchObject([{ start: "RIFF" }, { start: "RIFF" }]);
});
