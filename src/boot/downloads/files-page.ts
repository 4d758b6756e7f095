/** "Dosyalar", a page of the options window. */

import { appendEl, makeElement, setText } from "#platform/page/elements";
import type { DownloadHost } from "#session/enter-world";
import { confirmDialog } from "#ui/frame/dialogs";
import type { DownloadController, DownloadState } from "./download-controller";
import { onMobileData } from "./download-plan";
import { filesNetNote, filesStatusText, mbText, sizeText } from "./download-texts";

/** Returns the button of the tab that shows the page. */
export function buildFilesPage(controller: DownloadController, { win, host, toast }: DownloadHost): HTMLElement {
  const page = appendEl("div", "opt-page opt-files");
  page.dataset.page = "files";
  page.hidden = true;
  appendEl("div", "gd-h", page, "Oyun dosyaları");
  const status = appendEl("div", "files-status", page);
  const bar = appendEl("div", "loading-bar files-bar", page);
  const fill = appendEl("div", null, bar);
  const net = appendEl("div", "opt-hint", page);
  const space = appendEl("div", "opt-hint", page);

  const buttons = appendEl("div", "files-buttons", page);
  const start = appendEl("button", "primary", buttons);
  const pause = appendEl("button", null, buttons, "Duraklat");
  const cancel = appendEl("button", null, buttons, "İptal");

  const offer = makeElement("input", { type: "checkbox" });
  const offerRow = makeElement(
    "label",
    { className: "opt-row", title: "Oyuna girdiğinde, inmemiş dosya varsa bir kez sorulur" },
    makeElement("span", { className: "opt-label" }, "Oyuna girince indirmeyi teklif et"),
    offer,
  );
  const storeText = makeElement("span", { className: "opt-label" });
  const clear = makeElement("button", { title: "İndirilen dosyaları siler; uygulamayla gelenler ve girişin kalır" });
  clear.textContent = "Önbelleği temizle";
  page.append(offerRow, makeElement("div", { className: "opt-row" }, storeText, clear));

  start.onclick = async () => {
    const state = controller.state();
    const isOnCell = onMobileData(state.device);
    if (state.phase !== "running" && isOnCell) {
      const cost = `${mbText(state.missingBytes)} MB mobil veri kotandan gider.`;
      const lines = [{ text: cost, danger: true }, "Wi-Fi’ye bağlanınca indirmek daha iyidir."];
      if (!(await confirmDialog(host, "Mobil veri kullanıyorsun. Yine de indirilsin mi?", lines, "İndir"))) return;
    }
    controller.start(isOnCell).catch(warn);
  };
  pause.onclick = () => controller.pause();
  cancel.onclick = () => controller.cancel();
  offer.onchange = () => controller.setOffer(offer.checked);
  clear.onclick = async () => {
    const size = sizeText(controller.state().storeBytes);
    const lines = [
      `${size} yer açılır. Uygulamayla gelen dosyalar, hesabın ve girişin silinmez.`,
      { text: "Silinen dosyalar gerektiğinde yeniden indirilir.", danger: true },
    ];
    if (!(await confirmDialog(host, "İndirilen oyun dosyaları silinsin mi?", lines, "Temizle"))) return;
    clear.disabled = true;
    const tell = (freed: number) =>
      toast(freed > 0 ? `Önbellek temizlendi (${sizeText(freed)})` : "Önbellek temizlenemedi");
    controller.clearCache().then(tell).catch(warn);
  };

  const draw = () => {
    const state = controller.state();
    const { phase, stop, device } = state;
    const stopped = stop === "space" || stop === "failed" || stop === "metered";
    const active = phase === "running" || phase === "paused";
    setText(status, filesStatusText(state));
    status.classList.toggle("gd-warn", stopped || state.waiting);
    bar.hidden = !state.ready || state.allBytes === 0 || !active;
    fill.style.width = `${(100 * (state.haveBytes / (state.allBytes || 1))).toFixed(1)}%`;
    const note = filesNetNote(state);
    setText(net, note.text);
    net.hidden = note.text === "";
    net.classList.toggle("gd-warn", note.warn);
    setText(space, `Telefonda boş yer: ${sizeText(device.freeBytes)}`);
    space.hidden = device.freeBytes === 0;
    setText(start, startLabel(state));
    start.hidden = !state.ready || phase === "running" || state.missingFiles === 0;
    pause.hidden = phase !== "running";
    cancel.hidden = !active;
    offer.checked = !controller.settings().offerAnswered;
    setText(storeText, `İndirilen dosyalar: ${sizeText(state.storeBytes)}`);
    clear.disabled = !state.ready || state.storeBytes === 0;
  };
  const drawIfShown = () => {
    if (!page.hidden && !win.hidden) draw();
  };

  const tabs = win.querySelector<HTMLElement>(".gw-tabs");
  const tab = appendEl("button", "gw-tab", tabs, "Dosyalar");
  tab.dataset.page = "files";
  tab.addEventListener("click", () => {
    if (controller.state().phase !== "running") controller.refresh().catch(warn);
  });
  tabs?.addEventListener("click", drawIfShown);
  win.append(page);
  new MutationObserver(drawIfShown).observe(win, { attributes: true, attributeFilter: ["hidden"] });
  controller.onChange(drawIfShown);
  draw();
  return tab;
}

function startLabel({ phase, stop }: DownloadState): string {
  if (phase === "paused") return "Devam et";
  return stop === "failed" ? "Tekrar dene" : "Tüm dosyaları şimdi indir (Wi-Fi önerilir)";
}

export function warn(error: unknown): void {
  console.warn("oyun dosyaları:", error);
}
