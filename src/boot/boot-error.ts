/** The error screen after a failed start. Each of its buttons reloads the page; there is no other way out. */

import { appendEl } from "#platform/page/elements";
import { errorSummary, pageFacts, reportClientError } from "#platform/page/error-reports";
import { plainButton } from "#platform/page/form-parts";
import { reloadOnPress } from "#platform/page/reload-button";
import { buildScreen } from "#platform/page/screen";
import { worldPresence } from "#platform/server/room-link";
import { returnScreenStore, sessionTokenStore } from "#platform/server/session-stores";
import { setSafeGraphics } from "#platform/settings/device-profile";

export function failWorldInit(failure: unknown): void {
  console.error(failure);
  reportClientError("world-init", failure);
  const advice = "Dünya yüklenirken bir hata oluştu. Tekrar deneyebilir ya da hafif modda açabilirsin.";
  showBootError("Oyun açılamadı", advice, failure);
}

export function showBootError(title: string, text: string, failure?: unknown): void {
  worldPresence.endSession?.(); // the game must not go on behind this screen
  document.querySelector(".boot-error")?.remove();
  const { container, card } = buildScreen(title, text);
  container.classList.add("overlay", "boot-error");
  container.setAttribute("role", "alertdialog");
  const actions = appendEl("div", "row boot-error-actions", card);
  const line = card.querySelector(".subtitle")!;
  reloadOnPress(appendEl("button", "primary", actions, "Tekrar dene"), line);
  if (!pageFacts.safe) {
    const light = appendEl("button", null, actions, "Hafif modda dene");
    light.addEventListener("click", () => setSafeGraphics(true));
    reloadOnPress(light, line);
  }
  if (sessionTokenStore.get()) {
    // Maybe only this character's map fails to load on this device, and every reload would return there.
    const others = plainButton("btn-other-character", "Karakter seçimine dön", "link-button");
    others.addEventListener("click", () => returnScreenStore.set("characters"));
    reloadOnPress(others, line);
    card.append(others);
  }
  appendEl("pre", "boot-error-details", card, errorDetails(failure));
  const note = "Bu bilgi sunucuya da iletildi. Sorun sürerse bu ekranın görüntüsünü gönder.";
  appendEl("p", "hint boot-error-note", card, note);
  document.body.append(container);
  container.tabIndex = -1;
  container.focus(); // not a button: the attack key may be held down, and would press it
}

function errorDetails(failure: unknown): string {
  const { bootStage, gl, renderer, quality, mobile, safe } = pageFacts;
  const lines = [
    failure === undefined ? "" : `Hata: ${errorSummary(failure)}`,
    `Aşama: ${bootStage}`,
    `Grafik: ${gl || "?"} ${renderer}`.trim(),
    `Kalite: ${quality || "?"}${mobile ? " (telefon)" : ""}${safe ? " (hafif mod)" : ""}`,
    `Ekran: ${innerWidth}×${innerHeight} @${devicePixelRatio}`,
    `Tarayıcı: ${navigator.userAgent}`,
  ];
  return lines.filter(Boolean).join("\n");
}
