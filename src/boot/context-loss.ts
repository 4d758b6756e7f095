/**
 * If the WebGL context is lost, the device has too little memory: the page then reloads with safe graphics, once per
 * tab. Phones also take the context from background pages. That says nothing about memory, so the page just reloads
 * when the player returns.
 */

import { reportClientError } from "#platform/page/error-reports";
import { reloadPage } from "#platform/page/reload-page";
import { sessionValue } from "#platform/page/session-value";
import { worldPresence } from "#platform/server/room-link";
import { serverAnswers } from "#platform/server/server-answers";
import { setSafeGraphics } from "#platform/settings/device-profile";
import { showBootError } from "./boot-error";

const RETRY_KEY = "mmo.gfx.ctxretry";
const RELOAD_DELAY_MS = 2500;

export function watchContextLoss(canvas: HTMLCanvasElement): void {
  canvas.addEventListener("webglcontextlost", () => {
    if (!worldPresence.inWorld) return; // before the world, a reload would clear a half-filled form
    if (worldPresence.hasEnded()) return; // the last screen needs no graphics
    if (document.hidden) {
      document.addEventListener("visibilitychange", comeBack, { once: true });
      return;
    }
    const again = sessionValue(RETRY_KEY) === "1";
    reportClientError("context-lost", new Error("WebGL bağlamı kayboldu"), again ? "ikinci kez" : "ilk kez");
    if (again) {
      const advice = "Ekran kartı bağlantısı yine koptu. Diğer uygulamaları ve sekmeleri kapatıp tekrar dene.";
      showBootError("Grafik belleği yetmedi", advice);
      return;
    }
    sessionValue(RETRY_KEY, "1");
    setSafeGraphics(true);
    const hope = "Ekran kartı bağlantısı koptu. Oyun daha hafif ayarlarla yeniden açılıyor…";
    showBootError("Grafik belleği yetmedi", hope);
    setTimeout(() => serverBack().then(reloadPage), RELOAD_DELAY_MS);
  });
}

/**
 * Doesn't reload if the session has ended: the player may be on another device by now, and a new page would throw that
 * one out.
 */
async function comeBack(): Promise<void> {
  await serverBack();
  if (!worldPresence.hasEnded()) reloadPage();
}

/**
 * Waits until the server answers: a phone that was just unlocked may have no network yet, and a reload would end on the
 * browser's error page.
 */
async function serverBack(): Promise<void> {
  while (!(await serverAnswers({ mayRefuse: true })));
}
