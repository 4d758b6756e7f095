import "./calendar.css";
import { appendEl } from "#platform/page/elements";
import { formatCount } from "#shared/number-texts";
import type { RestView } from "#shared/protocol/progress/rest";
import { enableWhenClicksPause } from "#ui/frame/on-press";
import { redrawFor } from "#ui/frame/redraw";
import { restDoubleBlocker, restDurationText } from "./calendar-model";

const HOUR = 3_600_000;

/** Greets a player who comes back with what the character gathered meanwhile. */
export class RestRewardDialog {
  /** Built anew for each showing: new buttons first ignore the clicks that are meant for the game below. */
  private parts: ReturnType<typeof buildParts> | null = null;
  private view: RestView | null = null;
  private balance = 0;
  private busy = false;

  constructor(
    private readonly host: HTMLElement,
    private readonly handlers: { collect(double: boolean): void; close(): void },
  ) {}

  get isOpen(): boolean {
    return this.parts !== null;
  }

  /** Null hides it. */
  setView(view: RestView | null): void {
    this.view = view;
    if (view) this.parts ??= buildParts(this.host);
    else this.hide();
    this.draw();
  }

  setBalance(balance: number): void {
    if (balance === this.balance) return;
    this.balance = balance;
    this.draw();
  }

  setBusy(busy: boolean): void {
    if (busy === this.busy) return;
    this.busy = busy;
    this.draw();
  }

  hide(): void {
    this.parts?.back.remove();
    this.parts = null;
  }

  private draw(): void {
    const { view, parts } = this;
    if (view && parts) redrawFor(parts.back, () => this.fill(view, parts));
  }

  private fill(view: RestView, { text, gains, buttons, note }: ReturnType<typeof buildParts>): void {
    const { ms, capMs, xp, gold, doublePrice, doublesLeft } = view;
    const full = ms >= capMs ? " (dinlenme dolu)" : "";
    text.textContent = `${restDurationText(ms)} dinlendin${full}. Karakterin seni beklerken güçlendi:`;
    gains.replaceChildren();
    appendEl("span", "rest-xp", gains, `+${formatCount(xp)} tecrübe`);
    appendEl("span", "rest-gold", gains, `+${formatCount(gold)} altın`);

    buttons.replaceChildren();
    const later = appendEl("button", "rest-later", buttons, "Sonra");
    later.title = "Dinlenme birikmeye devam eder; bir sonraki girişte yine sorulur.";
    later.onclick = () => this.handlers.close();
    const take = appendEl("button", "primary rest-take", buttons, "Topla");
    take.disabled = this.busy;
    take.onclick = () => this.handlers.collect(false);
    const blocker = restDoubleBlocker(view, this.balance);
    const double = appendEl("button", "rest-double", buttons, `2 katı topla (${doublePrice} EP)`);
    double.title =
      blocker ?? `${doublePrice} Ejder Parası karşılığında iki katı. Bu hafta ${doublesLeft} hakkın kaldı.`;
    double.disabled = this.busy || blocker !== null;
    double.onclick = () => this.handlers.collect(true);

    const hours = Math.round(capMs / HOUR);
    note.textContent = `Oyunda değilken ya da kasabada 10 dakika hareketsiz kalınca birikir; en çok ${hours} saat.`;
  }
}

function buildParts(host: HTMLElement) {
  const back = appendEl("div", "dialog-back rest-back", host);
  const box = appendEl("div", "dialog rest-box", back);
  appendEl("div", "rest-title", box, "Sen yokken…");
  const body = appendEl("div", "rest-body", box);
  const text = appendEl("div", "rest-text", body);
  const gains = appendEl("div", "rest-gains", body);
  const buttons = appendEl("div", "row rest-buttons", body);
  const note = appendEl("div", "rest-note", body);
  enableWhenClicksPause(back, buttons);
  return { back, text, gains, buttons, note };
}
