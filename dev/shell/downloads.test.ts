// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { makeAssetBridge } from "#boot/downloads/asset-bridge";
import { DownloadController } from "#boot/downloads/download-controller";
import { type DownloadSettings, parseDownloadSettings } from "#boot/downloads/download-settings";
import { dispatchNativeEvent } from "#platform/native-bridge";
import { FakeShell } from "./fake-shell";
import { FakeSite } from "./fake-site";

const FILES = {
  "music/title.mp3": "la la",
  "assets/tree.glb": "tree",
  "assets/copy-of-tree.glb": "tree",
  "sfx/step.mp3": "tap",
  "portal/index.html": "site",
  "assets/wall.glb": "wall!",
};
let site: FakeSite;
let shell: FakeShell;
let saved: DownloadSettings;

beforeEach(() => {
  localStorage.clear();
  site = new FakeSite(FILES, []);
  shell = new FakeShell("https://game.example", localStorage);
  saved = parseDownloadSettings(null);
  vi.stubGlobal("fetch", site.fetch);
  vi.stubGlobal("__zevraEvent", dispatchNativeEvent);
});

function enterGame(): DownloadController {
  return new DownloadController({
    bridge: makeAssetBridge(shell)!,
    load: () => saved,
    save: (settings) => {
      saved = settings;
    },
    now: Date.now,
    later: (run, ms) => setTimeout(run, ms / 1000),
  });
}
const ended = (controller: DownloadController, phase: string) =>
  vi.waitFor(() => expect(controller.state().phase).toBe(phase));

test("every file comes once, music last, and the next build fetches only what changed", async () => {
  const controller = enterGame();
  const completions: boolean[] = [];
  controller.onChange((_, completed) => completions.push(completed));
  expect(await controller.start()).toBe(true);
  await ended(controller, "done");
  const fetched = site.asked.filter((path) => path in FILES);
  expect(fetched).toEqual(["assets/tree.glb", "sfx/step.mp3", "assets/wall.glb", "music/title.mp3"]);
  expect(completions.filter(Boolean).length).toBe(1);
  expect(controller.state()).toMatchObject({ missingFiles: 0, haveBytes: 17, storeBytes: 17, update: false });

  site = new FakeSite({ ...FILES, "assets/tree.glb": "taller tree" }, []);
  site.build.buildId = "0123456789abcdef";
  vi.stubGlobal("fetch", site.fetch);
  const next = enterGame();
  await next.refresh();
  expect(next.state()).toMatchObject({ phase: "idle", update: true, missingFiles: 1, missingBytes: 11 });
});

test("files that nobody needs any more leave the phone at the next look", async () => {
  const controller = enterGame();
  await controller.start();
  await ended(controller, "done");
  site = new FakeSite({ "sfx/step.mp3": "tap" }, []);
  vi.stubGlobal("fetch", site.fetch);
  const next = enterGame();
  await next.refresh();
  expect(next.state()).toMatchObject({ phase: "done", storeBytes: 3 });
  expect(await next.clearCache()).toBe(3);
  expect(next.state()).toMatchObject({ phase: "idle", storeBytes: 0, missingBytes: 3 });
});

test("in an older app, files that nobody needs any more stay, and the others come", async () => {
  Object.assign(shell, { assetRemove: undefined });
  const first = enterGame();
  await first.start();
  await ended(first, "done");
  site = new FakeSite({ "sfx/step.mp3": "another tap" }, []);
  vi.stubGlobal("fetch", site.fetch);
  const next = enterGame();
  expect(await next.start()).toBe(true);
  await ended(next, "done");
});

test("an unreadable store leaves the page as it was", async () => {
  site.status = 500;
  vi.stubGlobal("fetch", async () => new Response("<html>"));
  const controller = enterGame();
  await expect(controller.refresh()).rejects.toThrow("dosyalar okunamadı");
  expect(controller.state().ready).toBe(false);
});

test("whoever plays on is told why the download does not come", async () => {
  vi.resetModules();
  vi.stubGlobal("ZevraNative", shell);
  vi.stubGlobal("__zevraEvent", (await import("#platform/native-bridge")).dispatchNativeEvent);
  const { installDownloads } = await import("#boot/downloads/download-ui");
  const toast = vi.fn();
  const options = { win: document.createElement("div"), host: document.body, openOptions() {}, toast };
  const controller = installDownloads(options)!;
  shell.device.freeBytes = 1;
  await controller.start();
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining("yeterli boş yer yok"));
  shell.device.freeBytes = 8e9;
  shell.trouble = "file";
  await controller.start();
  await vi.waitFor(() => expect(toast).toHaveBeenLastCalledWith(expect.stringContaining("4 dosya indirilemedi")));
  expect(toast).toHaveBeenCalledTimes(2);
});
