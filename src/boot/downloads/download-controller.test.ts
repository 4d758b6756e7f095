import { beforeEach, expect, test } from "vitest";
import type { AssetBatch, AssetResult, AssetScan, DeviceStatus } from "#shared/protocol/shell-bridge";
import { DownloadController } from "./download-controller";
import { type DownloadSettings, parseDownloadSettings } from "./download-settings";

const MB = 1_048_576;
const WIFI: DeviceStatus = { freeBytes: 0, minFreeBytes: 0, net: "wifi", metered: false };
const CELL: DeviceStatus = { ...WIFI, net: "cell" };

let scan: AssetScan;
let saved: DownloadSettings;
let fetching: string[];
let now: number;
let timers: { run: () => void; at: number }[];
let tell: (batch: AssetBatch) => void;

beforeEach(() => {
  const files: AssetScan["files"] = {};
  for (const name of ["a", "b", "c", "d"]) files[name] = [MB, name.repeat(16)];
  scan = { ...WIFI, buildId: "b1", files, stored: {}, trial: false };
  saved = parseDownloadSettings(null);
  fetching = [];
  timers = [];
  now = 0;
});

function enterGame(): DownloadController {
  const freed = async () => ({ files: 0, bytes: 0 });
  return new DownloadController({
    bridge: {
      scan: async () => scan,
      fetch: (path) => fetching.push(path),
      cancel: () => {
        fetching = [];
      },
      remove: freed,
      clear: freed,
      onBatch: (handler) => {
        tell = handler;
      },
    },
    load: () => saved,
    save: (settings) => {
      saved = settings;
    },
    now: () => now,
    later: (run, ms) => timers.push({ run, at: now + ms }),
  });
}

function answer(path: string, outcome: Partial<AssetResult> = {}, device = WIFI): void {
  fetching = fetching.filter((other) => other !== path);
  tell({ ...device, partial: 0, results: [{ path, ok: !outcome.error, ...outcome }] });
}

function passTime(ms: number): void {
  now += ms;
  const due = timers.filter((timer) => timer.at <= now);
  timers = timers.filter((timer) => timer.at > now);
  for (const timer of due) timer.run();
}

test("a second press while the files are looked through starts no second run", async () => {
  scan.files = { a: [MB, "a".repeat(16)] };
  const controller = enterGame();
  expect(await Promise.all([controller.start(), controller.start()])).toEqual([true, true]);
  answer("a");
  expect(controller.state()).toMatchObject({ phase: "done", haveBytes: MB });
  expect(saved).toMatchObject({ want: "off", completeBuild: "b1" });
});

test("whoever pressed by the light of a Wi-Fi that is gone is asked before it costs mobile data", async () => {
  const controller = enterGame();
  await controller.refresh();
  scan = { ...scan, ...CELL };
  expect(await controller.start()).toBe(false);
  expect(controller.state()).toMatchObject({ phase: "paused", stop: "metered" });
  expect(fetching).toEqual([]);
  expect(await controller.start(true)).toBe(true);
});

test("a run that is called off while the files are looked through does not begin", async () => {
  const controller = enterGame();
  await controller.start();
  controller.pause();
  const again = controller.start();
  controller.cancel();
  expect(await again).toBe(false);
  expect(controller.state().phase).toBe("idle");
});

test("after a network failure one file at a time is tried, at growing distances", async () => {
  const controller = enterGame();
  await controller.start();
  expect(fetching).toEqual(["a", "b", "c"]);
  for (const path of ["a", "b", "c"]) answer(path, { error: "net" });
  expect(controller.state()).toMatchObject({ phase: "running", waiting: true });
  passTime(7_900);
  expect(fetching).toEqual([]);
  passTime(200);
  expect(fetching).toEqual(["d"]);
  answer("d");
  expect(fetching).toEqual(["a", "b", "c"]);
  expect(controller.state().waiting).toBe(false);
});

test("a file that fails five times is left out, and the rest still comes", async () => {
  scan.files = { a: [MB, "a".repeat(16)], b: [MB, "b".repeat(16)] };
  const controller = enterGame();
  await controller.start();
  answer("b");
  for (let times = 0; times < 5; times++) {
    expect(fetching).toEqual(["a"]);
    answer("a", { error: "net" });
    passTime(61_000);
  }
  expect(controller.state()).toMatchObject({ phase: "idle", stop: "failed", failed: 1, missingFiles: 1 });
  expect(saved.want).toBe("off");
});

test("a run from Wi-Fi stops on mobile data and stays stopped at the next start", async () => {
  const controller = enterGame();
  await controller.start();
  answer("a", {}, CELL);
  expect(controller.state()).toMatchObject({ phase: "paused", stop: "metered", missingFiles: 3 });
  expect(fetching).toEqual([]);

  Object.assign(scan, CELL);
  expect(await enterGame().resumeIfWanted()).toBe(false);
});

test("with the last file a run is complete, whatever network it came by", async () => {
  const controller = enterGame();
  await controller.start();
  for (const path of ["a", "b", "c"]) answer(path);
  answer("d", {}, CELL);
  expect(controller.state()).toMatchObject({ phase: "done", stop: "" });
  expect(saved).toMatchObject({ want: "off", completeBuild: "b1" });
});

test("a run that was wanted on mobile data goes on there by itself", async () => {
  Object.assign(scan, CELL);
  const controller = enterGame();
  await controller.start(true);
  answer("a", {}, CELL);
  expect(controller.state().phase).toBe("running");
  expect(await enterGame().resumeIfWanted()).toBe(true);
});

test("too little space stops a run before or while it fetches, and loses no file", async () => {
  Object.assign(scan, { freeBytes: 5 * MB, minFreeBytes: 2 * MB });
  const controller = enterGame();
  expect(await controller.start()).toBe(false);
  expect(controller.state()).toMatchObject({ stop: "space", short: MB });

  scan.freeBytes = 6 * MB;
  expect(await controller.start()).toBe(true);
  answer("a", { error: "space" });
  expect(controller.state()).toMatchObject({ phase: "idle", stop: "space", missingFiles: 4 });
});

test("a file that came in after the pause counts; it is not fetched again", async () => {
  const controller = enterGame();
  await controller.start();
  controller.pause();
  answer("b");
  answer("a", { error: "cancelled" });
  expect(controller.state()).toMatchObject({ phase: "paused", haveBytes: MB, missingFiles: 3 });
  scan.stored = { ["b".repeat(16)]: MB };
  await controller.start();
  expect(fetching).toEqual(["a", "c", "d"]);
});

test("with the last file a run is complete, though it was paused", async () => {
  const controller = enterGame();
  await controller.start();
  for (const path of ["a", "b", "c"]) answer(path);
  controller.pause();
  answer("d");
  expect(controller.state()).toMatchObject({ phase: "done", missingFiles: 0 });
});

test("files that are removed while they are looked through are missing afterwards", async () => {
  const stored = Object.fromEntries(Object.values(scan.files).map(([size, hash]) => [hash, size]));
  const [full, empty] = [{ ...scan, stored }, scan];
  let find = (_scan: AssetScan) => {};
  scan = new Promise<AssetScan>((resolve) => {
    find = resolve;
  }) as unknown as AssetScan;
  const controller = enterGame();
  void controller.refresh();
  const removal = controller.clearCache();
  await Promise.resolve();
  scan = empty;
  find(full);
  await removal;
  expect(controller.state()).toMatchObject({ phase: "idle", missingFiles: 4, storeBytes: 0 });
  expect(saved.completeBuild).toBe("");
});

test.each([
  { rule: "half a megabyte is not worth a question", size: MB / 2, answered: false, due: false },
  { rule: "a whole one is", size: MB, answered: false, due: true },
  { rule: "nobody is asked twice", size: MB, answered: true, due: false },
])("$rule", async ({ size, answered, due }) => {
  scan.files = { a: [size, "a".repeat(16)] };
  const controller = enterGame();
  if (answered) controller.answerOffer();
  await controller.refresh();
  expect(controller.offerDue()).toBe(due);
});
