import "./calendar.css";
import { appendEl } from "#platform/page/elements";
import { formatCount } from "#shared/number-texts";
import type { RestView } from "#shared/protocol/progress/rest";
import { redrawFor } from "#ui/frame/redraw";
import { restDoubleBlocker, restDurationText } from "./calendar-model";

const HOUR = 3_600_000;

/** Greets a player who comes back with what the character gathered meanwhile. */
export class RestRewardDialog {
  private readonly back = appendEl("div", "dialog-back rest-back");
  private readonly box = appendEl("div", "dialog rest-box", this.back);
  private readonly body: HTMLElement;
  private view: RestView | null = null;
  private balance = 0;
  private busy = false;

  constructor(
    host: HTMLElement,
    private readonly handlers: { collect(double: boolean): void; close(): void },
  ) {
    this.back.hidden = true;
    appendEl("div", "rest-title", this.box, "Sen yokken…");
    this.body = appendEl("div", "rest-body", this.box);
    host.append(this.back);
  }

  get isOpen(): boolean {
    return !this.back.hidden;
  }

  /** Null hides it. */
  setView(view: RestView | null): void {
    this.view = view;
    this.back.hidden = view === null;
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
    this.back.hidden = true;
  }

  private draw(): void {
    const { view } = this;
    if (view && this.isOpen) redrawFor(this.box, () => this.fill(view));
  }

  private fill(view: RestView): void {
    const { ms, capMs, xp, gold, doublePrice, doublesLeft } = view;
    const full = ms >= capMs ? " (dinlenme dolu)" : "";
    this.body.replaceChildren();
    appendEl(
      "div",
      "rest-text",
      this.body,
      `${restDurationText(ms)} dinlendin${full}. Karakterin seni beklerken güçlendi:`,
    );
    const gains = appendEl("div", "rest-gains", this.body);
    appendEl("span", "rest-xp", gains, `+${formatCount(xp)} tecrübe`);
    appendEl("span", "rest-gold", gains, `+${formatCount(gold)} altın`);

    const buttons = appendEl("div", "row rest-buttons", this.body);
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
    const note = `Oyunda değilken ya da kasabada 10 dakika hareketsiz kalınca birikir; en çok ${hours} saat.`;
    appendEl("div", "rest-note", this.body, note);
  }
}
