import { plainButton } from "#platform/page/form-parts";
import { uiRoot } from "#platform/page/page";
import { showOverlay } from "#platform/page/screen";
import type { ResumeScreens } from "./device-session";

/** Resolves when the button is pressed. */
export function showNotice(title: string, text: string, buttonLabel: string): Promise<void> {
  return new Promise((resolve) => {
    showOverlay(uiRoot, title, text, { label: buttonLabel, onClick: resolve });
  });
}

export const RESUME_UI: ResumeScreens = {
  loading() {
    showOverlay(uiRoot, "Giriş yapılıyor…", "Kayıtlı oturumun açılıyor");
  },
  offerRetry(message) {
    return new Promise((resolve) => {
      const retry = { label: "Tekrar dene", onClick: () => resolve("retry") };
      const screen = showOverlay(uiRoot, "Bağlantı hatası", message, retry);
      const form = plainButton("btn-other-login", "Şifreyle giriş yap", "link-button");
      form.onclick = () => resolve("form");
      screen.querySelector(".panel")?.append(form);
    });
  },
};
