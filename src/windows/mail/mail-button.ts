import "./mail.css";
import { svgIcon } from "#platform/page/line-icons";
import { onPress } from "#ui/frame/on-press";
import { hudPart } from "#ui/hud/lanes";

const ENVELOPE = "M3 5.5h18v13H3zM3.6 6.2l8.4 7 8.4-7";

/** The envelope on the screen. */
export class MailButton {
  private readonly el: HTMLElement;

  constructor(host: HTMLElement, press: () => void) {
    this.el = hudPart("mail-hud", host, "button");
    this.el.classList.add("hud-btn");
    this.el.append(svgIcon(ENVELOPE, 22));
    onPress(this.el, press);
    this.setUnread(0);
  }

  setUnread(count: number): void {
    const { el } = this;
    if (count > 0) el.dataset.badge = count > 99 ? "99+" : String(count);
    else delete el.dataset.badge;
    el.classList.toggle("new", count > 0);
    el.dataset.tip = el.ariaLabel = count > 0 ? `Posta – ${count} okunmamış` : "Posta";
  }
}
