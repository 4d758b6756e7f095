import { readFile } from "node:fs/promises";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

/** Each test starts like a new page: the modules keep state. */
beforeEach(() => void vi.resetModules());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

class RunningWorker extends EventTarget {
  constructor() {
    super();
    setTimeout(() => this.dispatchEvent(new Event("message")));
  }
}

const openPage = async () => (await import("./file-thread")).fileTask;

test("a file crosses the line once, for whoever comes first", async () => {
  const asked = vi.fn(async (url: string) => new Response(url, { status: url === "/gone" ? 404 : 200 }));
  vi.stubGlobal("fetch", asked);
  const fileTask = await openPage();
  const text = async (url: string) => new TextDecoder().decode(await fileTask("bytes", url));

  void fileTask("fetchAhead", ["/tree", "/gone"]);
  expect(await text("/tree"), "still on its way").toBe("/tree");
  expect(await text("/stone")).toBe("/stone");
  void fileTask("fetchAhead", ["/stone", "/tree"]);
  expect(asked.mock.calls.map(([url]) => url)).toEqual(["/tree", "/gone", "/stone"]);
  await expect(text("/gone")).rejects.toThrow("HTTP 404");
});

test("a file that never begins to answer, or stops in the middle, is asked for once more, then given up", async () => {
  vi.useFakeTimers();
  const times = new Map<string, number>();
  vi.stubGlobal("fetch", (url: string, { signal }: RequestInit) => {
    times.set(url, (times.get(url) ?? 0) + 1);
    return new Promise((answer, fail) => {
      signal!.addEventListener("abort", () => fail(signal!.reason));
      const begin = (controller: ReadableStreamDefaultController) => {
        signal!.addEventListener("abort", () => controller.error(signal!.reason));
        for (let part = 0; part < 4; part++)
          setTimeout(
            () => (part === 3 && url === "/slow" ? controller.close() : controller.enqueue(new Uint8Array(10))),
            part * 15_000,
          );
      };
      if (url !== "/dead") answer(new Response(new ReadableStream({ start: begin })));
    });
  });
  const fileTask = await openPage();
  void fileTask("fetchAhead", ["/dead"]); // fails, and must not be fetched twice
  const slow = fileTask("bytes", "/slow");
  const lost = ["/dead", "/half"].map((url) =>
    fileTask("bytes", url).then(
      () => "came",
      () => "lost",
    ),
  );
  await vi.advanceTimersByTimeAsync(45_000);
  expect((await slow).byteLength).toBe(30);
  expect([...times.values()]).toEqual([1, 1, 1]);
  await vi.advanceTimersByTimeAsync(100_000);
  expect(await Promise.all(lost)).toEqual(["lost", "lost"]);
  expect(Object.fromEntries(times)).toEqual({ "/slow": 1, "/dead": 2, "/half": 2 });
});

test.each([
  { script: "is refused", lose: (worker: { onerror?(): void }) => worker.onerror?.() },
  { script: "never comes", lose: () => vi.advanceTimersByTimeAsync(20_000) },
])("where the worker's script $script, the page does what it was asked for", async ({ lose }) => {
  vi.useFakeTimers();
  const workers: FakeWorker[] = [];
  class FakeWorker extends EventTarget {
    onerror?: () => void;
    constructor() {
      super();
      workers.push(this);
    }
    postMessage(): void {}
    terminate(): void {}
  }
  vi.stubGlobal("Worker", FakeWorker);
  vi.stubGlobal("ErrorEvent", Event);
  vi.stubGlobal("fetch", async (url: string) => new Response(url));
  const fileTask = await openPage();
  const early = fileTask("bytes", "/early");
  await lose(workers[0]!);
  expect((await early).byteLength).toBe(6);
  expect((await fileTask("bytes", "/late")).byteLength).toBe(5);
  expect(workers.length).toBe(1);
});

test("where pictures of a worker make no textures, the page decodes them by itself", async () => {
  class DecodingWorker extends RunningWorker {
    onmessage?: (message: { data: unknown }) => void;
    postMessage({ id }: { id: number }): void {
      setTimeout(() => this.onmessage?.({ data: { id, result: { from: "worker" } } }));
    }
  }
  vi.stubGlobal("Worker", DecodingWorker);
  vi.stubGlobal("fetch", async (url: string) => new Response(url));
  vi.stubGlobal("createImageBitmap", async () => ({ from: "page", width: 1, height: 1 }));
  const { fileTask, tryPictures } = await import("./file-thread");
  tryPictures((pixel) => !("from" in pixel));
  expect(await fileTask("picture", "/early", { largest: 512 })).toMatchObject({ from: "page" });
  expect(await fileTask("bytes", "/sound")).toMatchObject({ from: "worker" });
});

test("the worker ends when it has had nothing to do for a while, but not with files that were fetched ahead", async () => {
  vi.useFakeTimers();
  const workers: AnsweringWorker[] = [];
  class AnsweringWorker extends RunningWorker {
    onmessage?: (message: { data: { id: number; result: string } }) => void;
    terminate = vi.fn();
    constructor() {
      super();
      workers.push(this);
    }
    postMessage({ id }: { id: number }): void {
      setTimeout(() => this.onmessage?.({ data: { id, result: `from worker ${workers.length}` } }), 100);
    }
  }
  vi.stubGlobal("Worker", AnsweringWorker);
  const { fileTask, dropFetched } = await import("./file-thread");
  void fileTask("fetchAhead", ["/tree"]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(workers[0]!.terminate).not.toHaveBeenCalled();
  dropFetched();
  await vi.advanceTimersByTimeAsync(4000);
  void fileTask("bytes", "/stone");
  await vi.advanceTimersByTimeAsync(4000);
  expect(workers[0]!.terminate).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(4000);
  expect(workers[0]!.terminate).toHaveBeenCalled();
  const late = fileTask("bytes", "/late");
  await vi.advanceTimersByTimeAsync(100);
  expect(await late).toBe("from worker 2");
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
  expect(model.pictures).toMatchObject([{ start: "RIFF" }, { start: "RIFF" }]);
});
