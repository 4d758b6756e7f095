/**
 * A lost graphics context means too little memory: once a tab we come back with lighter graphics. Phones also take it
 * from pages in the background, which says nothing about memory.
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
    useSafeGraphics();
    const hope = "Ekran kartı bağlantısı koptu. Oyun daha hafif ayarlarla yeniden açılıyor…";
    showBootError("Grafik belleği yetmedi", hope);
    setTimeout(() => serverBack().then(reloadPage), RELOAD_DELAY_MS);
  });
}

/** Not once the session has ended: a new page would throw out a player who has gone on playing on another device. */
async function comeBack(): Promise<void> {
  await serverBack();
  if (!worldPresence.hasEnded()) reloadPage();
}

/** A phone that has just woken up may have no network yet, and a reload would show the browser's error page. */
async function serverBack(): Promise<void> {
  while (!(await serverAnswers({ mayRefuse: true })));
}
