/** Asks for the words of an announcement scroll. */
import { makeElement } from "#platform/page/elements";
import { askWithField } from "#ui/frame/dialogs";
import { makeTextField } from "#ui/frame/text-field";

export const ANNOUNCE_MAX_LETTERS = 80;

/** Null when cancelled. `refused`: what the server did not like last time, to be corrected. */
export function askAnnouncement(host: HTMLElement, maxLetters: number, refused = ""): Promise<string | null> {
  const input = makeTextField({
    className: "announce-input",
    maxLength: maxLetters,
    placeholder: "Duyurun…",
    value: refused,
  });
  const count = makeElement("div", { className: "announce-count" });
  const showCount = () => {
    count.textContent = `${[...input.value].length} / ${maxLetters}`; // an emoji is one letter
  };
  showCount();
  input.addEventListener("input", showCount);
  const rules = `Bütün haritalarda üstte 4 saniye görünür. En çok ${maxLetters} harf; küfür, site adresi ve telefon numarası olamaz (öyleyse parşömen harcanmaz).`;
  return askWithField(host, {
    className: "announce-dialog",
    question: "📜 Duyuru Parşömeni",
    lines: [rules],
    yes: "Duyur",
    field: makeElement("div", {}, input, count),
    input,
    answer: () => input.value.trim() || null,
  });
}
