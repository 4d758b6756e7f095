import { plainButton } from "#platform/page/form-parts";
import { uiRoot } from "#platform/page/page";
import { showOverlay } from "#platform/page/screen";
import type { ResumeScreens } from "./device-session";

/**
 * Shows a message with a "retry" button and, below it, an alternative. Resolves with true if the player chooses the
 * alternative.
 */
export function offerOtherWay(message: string, id: string, label: string): Promise<boolean> {
  return new Promise((resolve) => {
    const retry = { label: "Tekrar dene", onClick: () => resolve(false) };
    const screen = showOverlay(uiRoot, "Bağlantı hatası", message, retry);
    const other = plainButton(id, label, "link-button");
    other.onclick = () => resolve(true);
    screen.querySelector(".panel")?.append(other);
  });
}

export const RESUME_UI: ResumeScreens = {
  loading() {
    showOverlay(uiRoot, "Giriş yapılıyor…", "Kayıtlı oturumun açılıyor");
  },
  async offerRetry(message) {
    return (await offerOtherWay(message, "btn-other-login", "Şifreyle giriş yap")) ? "form" : "retry";
  },
};
