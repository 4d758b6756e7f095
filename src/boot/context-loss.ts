/**
 * A lost graphics context means too little memory: once a tab we come back with lighter graphics. Phones also take it from
 * pages in the background, which says nothing about memory.
 */

import { reportClientError } from "#platform/page/error-reports";
import { reloadPage } from "#platform/page/reload-page";
import { sessionValue } from "#platform/page/session-value";
import { worldPresence } from "#platform/server/room-link";
import { serverAnswers } from "#platform/server/server-answers";
import { showBootError, useSafeGraphics } from "./boot-error";

const RETRY_KEY = "mmo.gfx.ctxretry";
const RELOAD_DELAY_MS = 2500;

export function watchContextLoss(canvas: HTMLCanvasElement): void {
  canvas.addEventListener("webglcontextlost", () => {
    if (!worldPresence.inWorld) return; // nobody has seen a picture yet, and a form may be half filled in
    if (document.hidden) {
      document.addEventListener("visibilitychange", reloadWhenOnline, { once: true });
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
    useSafeGraphics();
    const hope = "Ekran kartı bağlantısı koptu. Oyun daha hafif ayarlarla yeniden açılıyor…";
    showBootError("Grafik belleği yetmedi", hope);
    setTimeout(reloadWhenOnline, RELOAD_DELAY_MS);
  });
}

/** A phone that has just woken up may have no network yet: the browser would show its own error page instead of the game. */
async function reloadWhenOnline(): Promise<void> {
  if (await serverAnswers({ mayRefuse: true })) reloadPage();
  else void reloadWhenOnline();
}
