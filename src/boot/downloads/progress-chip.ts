import { hudPart } from "#ui/hud/lanes";
import type { DownloadController } from "./download-controller";
import { filesChipText } from "./download-texts";

/** Shortest time between two texts: progress arrives often, and each new text causes a layout. */
const CHIP_MIN_INTERVAL_MS = 500;

/** A small progress line over the game during downloads. */
export function buildProgressChip(host: HTMLElement, controller: DownloadController, onPress: () => void): void {
  const chip = hudPart("dl-chip", host);
  chip.role = "button";
  chip.title = "Oyun dosyaları indiriliyor";
  chip.hidden = true;
  chip.onclick = onPress;

  let shown = "";
  let wanted = "";
  let updatedAt = 0;
  let timer = 0;
  const update = () => {
    clearTimeout(timer);
    timer = 0;
    updatedAt = performance.now();
    shown = wanted;
    chip.hidden = shown === "";
    if (shown) chip.textContent = shown;
  };
  controller.onChange((state) => {
    wanted = filesChipText(state);
    if (wanted === shown) return;
    const wait = updatedAt + CHIP_MIN_INTERVAL_MS - performance.now();
    if (wanted === "" || shown === "" || wait <= 0) update();
    else if (timer === 0) timer = window.setTimeout(update, wait);
  });
}
