/** Asks for the words of an announcement scroll. */
import { appendEl } from "../../boot/page/elements";

export const ANNOUNCE_MAX_LETTERS = 80;

let cancelOpen: (() => void) | null = null;

/** Null when cancelled, also by the next question of this kind. */
export function askAnnouncement(host: HTMLElement, maxLetters: number): Promise<string | null> {
  cancelOpen?.();
  const back = appendEl("div", "dialog-back");
  const box = appendEl("div", "dialog announce-dialog", back);
  appendEl("div", "dialog-text", box, "📜 Duyuru Parşömeni");
  const rules = `Bütün haritalarda üstte 4 saniye görünür. En çok ${maxLetters} harf; küfür, site adresi ve telefon numarası olamaz (öyleyse parşömen harcanmaz).`;
  appendEl("div", "dialog-detail", box, rules);
  const input = appendEl("input", "announce-input", box);
  input.maxLength = maxLetters;
  input.placeholder = "Duyurun…";
  input.autocomplete = "off";
  input.spellcheck = false;
  const count = appendEl("div", "announce-count", box);
  const row = appendEl("div", "row", box);
  const no = appendEl("button", "dialog-no", row, "Vazgeç");
  const yes = appendEl("button", "primary dialog-yes", row, "Duyur");
  const focusedBefore = document.activeElement;

  back.addEventListener("mousedown", (event) => event.stopPropagation());
  host.append(back);
  setTimeout(() => input.focus());

  return new Promise((resolve) => {
    const cancel = () => close(null);
    const close = (text: string | null) => {
      if (cancelOpen !== cancel) return;
      cancelOpen = null;
      back.remove();
      if (focusedBefore instanceof HTMLElement && focusedBefore.isConnected) focusedBefore.focus();
      resolve(text);
    };
    const accept = () => {
      const text = input.value.trim();
      if (text) close(text);
    };
    const check = () => {
      count.textContent = `${[...input.value].length} / ${maxLetters}`; // an emoji is one letter
      yes.disabled = !input.value.trim();
    };
    cancelOpen = cancel;
    check();
    input.oninput = check;
    no.onclick = cancel;
    yes.onclick = accept;
    input.onkeydown = (event) => {
      event.stopPropagation(); // typing never drives the game
      if (event.key === "Enter") accept();
      if (event.key === "Escape") cancel();
    };
  });
}
