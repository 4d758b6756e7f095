import { appendEl } from "#platform/page/elements";
import { goldAmountText } from "#shared/number-texts";
import { confirmDialog } from "#ui/frame/dialogs";
import type { ResetQuote } from "./character-model";

export interface ResetOffer {
  className: string;
  label: string;
  quote: ResetQuote;
  busy: boolean;
  /** When there is nothing to give back. */
  nothing: string;
  /** Tooltip while there are points to give back. */
  tip: string;
  question: string;
  lines: readonly string[];
}

/** Takes all points back for gold, after a question. */
export function appendResetButton(
  parent: HTMLElement,
  host: HTMLElement,
  { className, label, quote, busy, nothing, tip, question, lines }: ResetOffer,
  reset: () => void,
): void {
  const cost = goldAmountText(quote.cost);
  const button = appendEl("button", className, parent, `${label} · ${cost}`);
  button.disabled = busy || quote.blocked !== "";
  button.title = { nothing, gold: `Yeterli altının yok (${cost} gerekir)`, "": tip }[quote.blocked];
  button.onclick = async () => {
    const price = { text: `Bedel: ${cost}`, danger: true };
    if (await confirmDialog(host, question, [...lines, price], "Sıfırla")) reset();
  };
}
