/**
 * The questions that windows ask the player. One confirmation and one dialog with a field can be open at a time; a new
 * one of the same kind cancels the old one. Each question gets exactly one answer.
 */

import { giveKeysTo } from "#control/input/key-focus";
import { appendEl, makeElement } from "#platform/page/elements";
import { DESTROY_CONFIRM_WORD } from "#shared/items/item-disposal";
import { clampQuantity } from "#shared/typed-numbers";
import { CALM_MS, enableWhenClicksPause } from "./on-press";
import { isEnter, makeTextField } from "./text-field";

/** With `danger`, the line is shown as a warning. */
export type DetailLine = string | { text: string; danger: boolean };

interface Question {
  /** Null when another one took its place. */
  answer: Promise<boolean | null>;
  /** Page time in ms. An Escape that is pressed earlier was meant for something else. */
  heedsEscapeFrom: number;
  close(answer: boolean | null): void;
}

let open: Question | null = null;
let cancelBagDialog: (() => void) | null = null;

/**
 * False when cancelled or when another confirmation takes its place. The game goes on meanwhile: check again what the
 * question was about.
 */
export async function confirmDialog(
  host: HTMLElement,
  question: string,
  lines: readonly DetailLine[] = [],
  yes = "Evet",
): Promise<boolean> {
  return (await ask(host, { question, lines, yes }).answer) === true;
}

/**
 * Asks something that the player has not triggered, perhaps in the middle of a fight: waits until other questions are
 * answered, and ignores clicks and an Escape that are meant for something else. False once it is `withdrawn`.
 */
export async function askUnprompted(
  host: HTMLElement,
  /** Called each time the question is shown. */
  texts: () => QuestionTexts,
  withdrawn = new AbortController().signal,
): Promise<boolean> {
  const end = new Promise<false>((resolve) => withdrawn.addEventListener("abort", () => resolve(false)));
  while (!withdrawn.aborted) {
    if (open) {
      await Promise.race([open.answer, end]);
      continue;
    }
    const own = ask(host, texts(), true);
    const answer = await Promise.race([own.answer, end]);
    own.close(false);
    if (answer !== null) return answer;
  }
  return false;
}

/** Cancels the open one; false when there was none, or when it has only just come up by itself. */
export function closeConfirm(): boolean {
  if (!open || performance.now() < open.heedsEscapeFrom) return false;
  open.close(false);
  return true;
}

/** Cancels all questions, because the situation has changed. `askUnprompted` shows its question again. */
export function dropQuestions(): void {
  open?.close(null);
  closeBagDialog();
}

export function isConfirmOpen(): boolean {
  return open !== null;
}

export interface QuestionTexts {
  question: string;
  lines: readonly DetailLine[];
  yes: string;
  /** "Vazgeç" when absent. */
  no?: string;
}

function ask(host: HTMLElement, { question, lines, yes, no: refusal }: QuestionTexts, isUnprompted = false): Question {
  open?.close(null);
  const { back, box, row, no, ok } = buildDialog("dialog", question, lines, yes, refusal);
  box.append(row);
  if (isUnprompted) enableWhenClicksPause(back, row);
  host.append(back);
  let resolve: (answer: boolean | null) => void;
  const own: Question = {
    answer: new Promise((done) => {
      resolve = done;
    }),
    heedsEscapeFrom: isUnprompted ? performance.now() + CALM_MS : 0,
    close(answer) {
      if (open !== own) return;
      open = null;
      back.remove();
      resolve(answer);
    },
  };
  open = own;
  no.onclick = () => own.close(false);
  ok.onclick = () => own.close(true);
  return own;
}

/** 1 to `max`, or null when cancelled. */
export function askQuantity(
  host: HTMLElement,
  question: string,
  max: number,
  yes = "Tamam",
  start = Math.max(1, Math.floor(max / 2)),
): Promise<number | null> {
  const input = makeTextField({
    className: "bag-qty-input",
    type: "number",
    inputMode: "numeric",
    min: "1",
    max: String(max),
    value: String(Math.min(max, Math.max(1, start))),
  });
  const quantity = () => clampQuantity(input.value, max);
  const steps: [label: string, quantity: () => number][] = [
    ["−", () => quantity() - 1],
    ["+", () => quantity() + 1],
    ["Yarısı", () => Math.ceil(max / 2)],
    ["Tümü", () => max],
  ];
  const [less, ...more] = steps.map(([label, next]) => {
    const button = makeElement("button", { type: "button", className: "bag-qty-btn" }, label);
    button.onclick = () => {
      input.value = String(clampQuantity(next(), max));
    };
    return button;
  });
  const field = makeElement("div", { className: "bag-qty-row" }, less!, input, ...more);
  const lines = [`1 – ${max} arası bir adet yaz.`];
  return askWithField(host, { className: "bag-dialog", question, lines, yes, field, input, answer: quantity });
}

export async function confirmByTyping(
  host: HTMLElement,
  question: string,
  lines: readonly DetailLine[],
  yes: string,
  word = DESTROY_CONFIRM_WORD,
): Promise<boolean> {
  const input = makeTextField({
    className: "bag-type-input",
    maxLength: word.length + 4,
    placeholder: word,
  });
  const answer = () => (input.value.trim().toLocaleUpperCase("tr") === word ? true : null);
  const isSure = await askWithField(host, {
    className: "bag-dialog",
    question,
    lines: [...lines, `Onaylamak için kutuya ${word} yaz.`],
    yes,
    field: input,
    input,
    answer,
    danger: true,
  });
  return isSure === true;
}

/** Cancels an open question with a field. */
export function closeBagDialog(): boolean {
  const wasOpen = cancelBagDialog !== null;
  cancelBagDialog?.();
  return wasOpen;
}

export interface FieldDialog<T> {
  className: string;
  question: string;
  lines: readonly DetailLine[];
  yes: string;
  /** Stands above the buttons and holds the input. */
  field: HTMLElement;
  input: HTMLInputElement;
  /** Null while what is typed is no answer. */
  answer(): T | null;
  danger?: boolean;
}

/** Null when cancelled, also by the next question with a field. */
export function askWithField<T>(host: HTMLElement, dialog: FieldDialog<T>): Promise<T | null> {
  closeBagDialog();
  const { input, answer } = dialog;
  const { back, box, row, no, ok } = buildDialog(
    `dialog ${dialog.className}`,
    dialog.question,
    dialog.lines,
    dialog.yes,
  );
  ok.classList.toggle("danger", dialog.danger === true);
  box.append(dialog.field, row);
  host.append(back);
  setTimeout(() => {
    input.focus();
    input.select();
  });
  const releaseKeys = giveKeysTo(input);
  return new Promise((resolve) => {
    const cancel = () => close(null);
    const close = (result: T | null) => {
      if (cancelBagDialog !== cancel) return;
      cancelBagDialog = null;
      releaseKeys();
      back.remove();
      resolve(result);
    };
    const accept = () => {
      const result = answer();
      if (result !== null) close(result);
    };
    cancelBagDialog = cancel;
    no.onclick = cancel;
    ok.onclick = accept;
    const allow = () => {
      ok.disabled = answer() === null;
    };
    allow();
    input.oninput = allow;
    input.onkeydown = (event) => {
      if (isEnter(event)) accept();
      if (event.key !== "Escape") return;
      event.stopPropagation();
      cancel();
    };
  });
}

function buildDialog(
  className: string,
  question: string,
  lines: readonly DetailLine[],
  yes: string,
  refusal = "Vazgeç",
) {
  const back = appendEl("div", "dialog-back");
  const box = appendEl("div", className, back);
  appendEl("div", "dialog-text", box, question);
  for (const line of lines) {
    const { text, danger } = typeof line === "string" ? { text: line, danger: false } : line;
    appendEl("div", danger ? "dialog-detail danger" : "dialog-detail", box, text);
  }
  const row = appendEl("div", "row");
  const no = appendEl("button", "dialog-no", row, refusal);
  const ok = appendEl("button", "primary dialog-yes", row, yes);
  return { back, box, row, no, ok };
}
