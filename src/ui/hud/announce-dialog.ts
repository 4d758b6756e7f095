/** Asks for the words of an announcement scroll. */
import { makeElement } from "#platform/page/elements";
import { askWithField } from "#ui/frame/dialogs";
import { makeTextField } from "#ui/frame/text-field";

export const ANNOUNCE_MAX_LETTERS = 80;

/** Null when cancelled. `draft`: the text to begin with; `keep` gets each change of it. */
export function askAnnouncement(
  host: HTMLElement,
  maxLetters: number,
  draft = "",
  keep: (draft: string) => void = () => {},
): Promise<string | null> {
  const input = makeTextField({
    className: "announce-input",
    maxLength: maxLetters,
    placeholder: "Duyurun…",
    value: draft,
  });
  const count = makeElement("div", { className: "announce-count" });
  const showCount = () => {
    count.textContent = `${[...input.value].length} / ${maxLetters}`; // an emoji is one letter
  };
  showCount();
  input.addEventListener("input", () => {
    showCount();
    keep(input.value);
  });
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
