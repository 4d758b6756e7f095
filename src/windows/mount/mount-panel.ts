/** The player's horse: the bar while it comes, the badge while he rides, and the dialog where he chooses its colour. */
import { onKeysChange, withKeyNames } from "#control/input/key-placeholders";
import "./mount-panel.css";
import { CastBar } from "#control/combat/cast-bar";
import { castProgress } from "#control/combat/cast-progress";
import { appendEl } from "#platform/page/elements";
import { HUD_ICONS, svgIcon } from "#platform/page/line-icons";
import type { MountView } from "#shared/protocol/self-view";
import type { HorseCoat } from "#shared/protocol/words";
import { enableWhenClicksPause } from "#ui/frame/on-press";
import { payOnClick } from "#ui/frame/pay-on-click";
import { redrawFor } from "#ui/frame/redraw";
import { hudPart } from "#ui/hud/lanes";
import { buildSpeechBox } from "#windows/quests/speech-box";
import { type CoatChoice, coatChoices, coatLookNote, coatPriceText, STABLE_GREETING } from "./coat-choices";

const MOUNT_CAST_TEXT = "Ata biniliyor…";
const BADGE_ICON_SIZE = 19;

export class MountPanel {
  private readonly bar: CastBar;
  /** What the bar shows. Reused, so that a frame allocates nothing. */
  private readonly cast = { name: MOUNT_CAST_TEXT, progress: 0 };
  private readonly badge: HTMLElement;
  private readonly dialog: HTMLElement;
  private castFrom = 0;
  /** 0 without a cast. */
  private castMs = 0;
  private riding = false;
  /** What the dialog shows; "" when it has to be drawn anew. */
  private dialogKey = "";

  constructor(
    host: HTMLElement,
    /** "#rrggbb". */
    private readonly swatch: (coat: HorseCoat) => string,
    private readonly pick: (coat: HorseCoat) => void,
  ) {
    this.bar = new CastBar(hudPart("mount-cast", host));
    this.badge = appendEl("div", "mount-badge", host);
    this.badge.hidden = true;
    this.badge.append(svgIcon(HUD_ICONS.mount, BADGE_ICON_SIZE));
    onKeysChange(() => {
      this.badge.title = withKeyNames("At üstündesin ({mount}: in)");
    });
    this.dialog = buildSpeechBox(host, "stable-dialog");
  }

  startCast(now: number, ms: number): void {
    this.castFrom = now;
    this.castMs = ms;
  }

  /** The horse is still on its way. */
  get isCasting(): boolean {
    return this.castMs > 0;
  }

  endCast(): void {
    this.castMs = 0;
    this.bar.set(null);
  }

  /** @frame */
  frame(now: number, riding: boolean): void {
    if (this.castMs > 0) {
      const progress = castProgress(now, this.castFrom, this.castMs);
      if (progress === null || riding) this.endCast();
      else {
        this.cast.progress = progress;
        this.bar.set(this.cast);
      }
    }
    if (riding === this.riding) return;
    this.riding = riding;
    this.badge.hidden = !riding;
  }

  get dialogOpen(): boolean {
    return !this.dialog.hidden;
  }

  /** Call it again with new values while the dialog is open. */
  openDialog(
    keeper: string,
    mount: MountView,
    gold: number,
    price: number,
    busy: boolean,
    /** Name of a worn look that covers the coat. */
    look: string | null,
  ): void {
    const rows = coatChoices(mount, gold, price);
    const key = JSON.stringify([keeper, rows, price, busy, look]);
    this.dialog.hidden = false;
    if (key !== this.dialogKey) {
      this.dialogKey = key;
      redrawFor(this.dialog, () => this.drawDialog(keeper, rows, price, busy, look));
    }
  }

  /** @frame False when it was closed already. */
  closeDialog(): boolean {
    if (!this.dialogOpen) return false;
    this.dialog.hidden = true;
    this.dialogKey = "";
    return true;
  }

  private drawDialog(keeper: string, rows: readonly CoatChoice[], price: number, busy: boolean, look: string | null) {
    const { dialog } = this;
    dialog.replaceChildren();
    appendEl("div", "dialog-text qd-title", dialog, keeper);
    appendEl("div", "dialog-detail qd-line", dialog, STABLE_GREETING);
    appendEl("div", "dialog-detail qd-line", dialog, coatPriceText(price));
    if (look) appendEl("div", "dialog-detail qd-line coat-look-note", dialog, coatLookNote(look));
    const choices = appendEl("div", "coat-row", dialog);
    // Also opens by itself, in place of the quest that brought the horse: a second tap there must not buy a coat.
    enableWhenClicksPause(choices, choices);
    for (const { coat, name, current, disabled } of rows) {
      const button = appendEl("button", current ? "coat-btn current" : "coat-btn", choices);
      button.dataset.coat = coat;
      button.disabled = disabled || busy;
      appendEl("span", "coat-swatch", button).style.background = this.swatch(coat);
      appendEl("span", null, button, current ? `${name} (şimdiki)` : name);
      payOnClick(button, () => this.pick(coat));
    }
    const row = appendEl("div", "row", dialog);
    appendEl("button", "dialog-no", row, "Kapat").onclick = () => this.closeDialog();
  }
}
