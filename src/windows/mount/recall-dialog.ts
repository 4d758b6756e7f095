/** The memory scroll's question: back to the remembered place, or remember this one? */
import "./recall-dialog.css";
import { appendEl } from "#platform/page/elements";

export type RecallChoice = "go" | "save";

let cancelOpen: (() => void) | null = null;

/** Called by Escape. False when the dialog wasn't open. */
export function closeRecallDialog(): boolean {
  const wasOpen = cancelOpen !== null;
  cancelOpen?.();
  return wasOpen;
}

/** Null when cancelled. `ready` says when the scroll leads back again. */
export function openRecallDialog(
  host: HTMLElement,
  /** The remembered place. */
  mapName: string | null,
  ready: string | null,
): Promise<RecallChoice | null> {
  closeRecallDialog();
  const back = appendEl("div", "dialog-back", host);
  const box = appendEl("div", "dialog", back);
  appendEl("div", "dialog-text", box, "Hafıza Parşömeni");
  const row = appendEl("div", "row memory-choice");
  const choices = mapName === null ? addFirstChoice(box, row) : addChoices(box, row, mapName, ready);
  const cancel = appendEl("button", "btn-memory-cancel", row, "Vazgeç");
  box.append(row);
  return new Promise((resolve) => {
    const close = (choice: RecallChoice | null) => {
      cancelOpen = null;
      back.remove();
      resolve(choice);
    };
    cancelOpen = () => close(null);
    for (const [choice, button] of choices) button.onclick = () => close(choice);
    cancel.onclick = cancelOpen;
    back.onmousedown = ({ target }) => {
      if (target === back) close(null);
    };
  });
}

type Choices = [RecallChoice, HTMLButtonElement][];

function addFirstChoice(box: HTMLElement, row: HTMLElement): Choices {
  const text = "Henüz hatırlanan bir yer yok. Bulunduğun yeri hatırlamak parşömeni harcamaz.";
  appendEl("div", "dialog-detail", box, text);
  return [["save", appendEl("button", "primary btn-memory-save", row, "Burayı hatırla")]];
}

function addChoices(box: HTMLElement, row: HTMLElement, mapName: string, ready: string | null): Choices {
  const wait = ready ? ` · ${ready}` : "";
  appendEl("div", "dialog-detail", box, `Hatırlanan yer: ${mapName}. Dönüşte bir parşömen harcanır${wait}.`);
  return [
    ["go", appendEl("button", "primary btn-memory-go", row, "Hatırlanan yere dön")],
    ["save", appendEl("button", "btn-memory-save", row, "Burayı hatırla (eskisinin yerine)")],
  ];
}
