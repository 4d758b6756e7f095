import { DownloadController } from "#boot/downloads/download-controller";
import { parseDownloadSettings } from "#boot/downloads/download-settings";
import { buildFilesPage } from "#boot/downloads/files-page";
import { buildProgressChip } from "#boot/downloads/progress-chip";
import { keyBindings } from "#control/input/key-bindings";
import type { AssetScan } from "#shared/protocol/shell-bridge";
import { KeyBindingsPage } from "#windows/menu/key-bindings-page";
import { buildDisplay } from "../display";
import type { Stage } from "../stage";
import { showTracker } from "./quests";

export const ways = ["chip", "page"];

const MB = 1_048_576;
const STORE: AssetScan = {
  buildId: "abcdef0123456789",
  files: { "assets/ground.webp": [43 * MB, "a".repeat(16)], "assets/tree.glb": [268 * MB, "b".repeat(16)] },
  stored: { ["a".repeat(16)]: 43 * MB },
  trial: false,
  freeBytes: 8e9,
  minFreeBytes: 3e8,
  net: "wifi",
  metered: false,
};

/** The app while it downloads the game's files, which takes minutes. */
export async function show(stage: Stage, way: string): Promise<void> {
  const { hud, options } = buildDisplay(stage);
  showTracker(hud, stage);
  const freed = async () => ({ files: 0, bytes: 0 });
  const controller = new DownloadController({
    bridge: { scan: async () => STORE, fetch() {}, cancel() {}, remove: freed, clear: freed, onBatch() {} },
    load: () => parseDownloadSettings(null),
    save() {},
    now: Date.now,
    later: setTimeout,
  });
  new KeyBindingsPage(options, { keys: keyBindings(), touchPref: () => "auto", setTouchPref: stage.log }); // makes the tabs
  const host = { win: options.el, host: hud.root, openOptions: () => options.open(), toast: stage.log };
  const tab = buildFilesPage(controller, host);
  buildProgressChip(hud.root, controller, () => stage.log("files"));
  await controller.start();
  if (way !== "page") return;
  options.open();
  tab.click();
}
