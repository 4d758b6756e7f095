/** Adds the downloads to the running game: a page in the options, a progress line, and an offer that is made once. */

import { nativeBridge } from "#platform/native-bridge";
import { localStoreOrNull } from "#platform/page/page";
import type { DownloadHost } from "#session/enter-world";
import { askUnprompted } from "#ui/frame/dialogs";
import { makeAssetBridge } from "./asset-bridge";
import { DownloadController, type DownloadEnvironment } from "./download-controller";
import { onMobileData } from "./download-plan";
import { parseDownloadSettings } from "./download-settings";
import { filesStatusText, mbText } from "./download-texts";
import { buildFilesPage, warn } from "./files-page";
import { buildProgressChip } from "./progress-chip";
import "./downloads.css";

const SETTINGS_KEY = "zevra.dosyalar";
/** The offer waits until the player has looked around. */
const OFFER_DELAY_MS = 7000;

/** Null without a shell, or if the shell has no file store. */
export function installDownloads(options: DownloadHost): DownloadController | null {
  const bridge = makeAssetBridge(nativeBridge);
  if (!bridge) return null;
  const controller = new DownloadController({ bridge, ...storedSettings, now: Date.now, later });
  const tab = buildFilesPage(controller, options);
  buildProgressChip(options.host, controller, () => {
    options.openOptions();
    tab.click();
  });
  let lastStop = "";
  controller.onChange((state, completed) => {
    if (completed) options.toast("Tüm dosyalar indirildi");
    else if (state.stop !== "" && state.stop !== lastStop) options.toast(filesStatusText(state));
    lastStop = state.stop;
  });
  setTimeout(() => resumeOrOffer(controller, options.host).catch(warn), OFFER_DELAY_MS);
  return controller;
}

const later = (run: () => void, ms: number) => void setTimeout(run, ms);

const storedSettings: Pick<DownloadEnvironment, "load" | "save"> = {
  load: () => parseDownloadSettings(localStoreOrNull()?.getItem(SETTINGS_KEY) ?? null),
  save(settings) {
    try {
      localStoreOrNull()?.setItem(SETTINGS_KEY, JSON.stringify(settings));
    } catch {
      // The storage is full or blocked: the choice lasts until the page is closed.
    }
  },
};

async function resumeOrOffer(controller: DownloadController, host: HTMLElement): Promise<void> {
  if ((await controller.resumeIfWanted()) || !controller.offerDue()) return;
  const { missingBytes, device } = controller.state();
  const wanted = await askUnprompted(host, () => ({
    question: `Tüm haritaları şimdi indirmek ister misin? Yaklaşık ${mbText(missingBytes)} MB. Wi-Fi önerilir.`,
    lines: [
      "Oynamaya devam edebilirsin; indirme arka planda sürer. Sonra istersen Ayarlar → Dosyalar’dan başlatabilirsin.",
      ...(onMobileData(device) ? [{ text: "Şu an mobil veri kullanıyorsun.", danger: true }] : []),
    ],
    yes: "İndir",
    no: "Sonra",
  }));
  controller.answerOffer();
  if (wanted) await controller.start(onMobileData(device));
}
