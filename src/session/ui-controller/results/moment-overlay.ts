/** Full-screen glow and large letters while the smith or a chest keeps the player in suspense, and for the outcome. */
import "./moments.css";
import type { ScreenPoint } from "#control/camera/screen-point";
import { appendEl, restartAnimation } from "#platform/page/elements";

export type MomentColor =
  "gold" | "purple" | "special" | "legendary" | "epic" | "rare" | "nadir" | "cok_nadir" | "mitik";

const MOST_SPARKS = 90;
/** Texts up to this length ("+9!") are drawn on a star, longer ones (item names) on a ribbon. */
const LETTERS_ON_STAR = 9;

export class MomentOverlay {
  private readonly root: HTMLElement;
  private readonly charge: HTMLElement;
  private readonly flash: HTMLElement;
  private readonly text: HTMLElement;
  private readonly sub: HTMLElement;
  private stage = 0;

  constructor(host: HTMLElement) {
    this.root = appendEl("div", "moments", host);
    this.root.dataset.stage = "0";
    this.root.dataset.color = "gold";
    appendEl("div", "moment-vignette", this.root);
    this.charge = appendEl("div", "moment-charge", this.root);
    this.flash = appendEl("div", "moment-flash", this.root);
    this.text = resting("moment-text", this.root);
    this.sub = resting("moment-sub", this.root);
  }

  /** @frame `tension`: 0 to 1. Returns the stage of the glow, 0 to 3. Calls `place` only when the stage changes. */
  setTension(tension: number, color: MomentColor = "gold", place?: () => ScreenPoint): number {
    const stage = stageOf(tension);
    if (stage === this.stage) return stage;
    this.stage = stage;
    this.root.dataset.stage = String(stage);
    this.root.dataset.color = color;
    if (stage > 0 && place) moveTo(this.charge, place());
    return stage;
  }

  success(text: string, point: ScreenPoint, color: MomentColor, scale = 1, sub = ""): void {
    this.root.dataset.color = color;
    restartAnimation(this.flash, "go");
    this.burst(point, color, scale);
    if (text) this.showText(text, sub, ` win ${color}`, scale);
  }

  failure(text: string, sub: string, shaken: HTMLElement | null): void {
    if (shaken) restartAnimation(shaken, "shake");
    this.showText(text, sub, " lose", 1);
  }

  private showText(text: string, sub: string, look: string, scale: number): void {
    this.text.textContent = text;
    this.sub.textContent = sub;
    this.text.style.setProperty("--scale", String(scale));
    this.text.className = "moment-text";
    this.sub.className = "moment-sub";
    void this.text.offsetWidth; // forces a layout, which restarts the CSS animations
    this.text.className = `moment-text show${look}${text.length > LETTERS_ON_STAR ? " long" : ""}`;
    if (sub) this.sub.className = `moment-sub show${look}`;
  }

  private burst(point: ScreenPoint, color: MomentColor, scale: number): void {
    for (const old of this.root.querySelectorAll(".spark")) old.remove();
    const count = Math.min(MOST_SPARKS, Math.round(40 * scale));
    const reach = 170 + 90 * scale;
    for (let i = 0; i < count; i++) {
      const spark = appendEl("span", `spark ${color}`);
      const angle = (i / count) * 2 * Math.PI + Math.random() * 0.4;
      const distance = reach * (0.45 + Math.random() * 0.75);
      moveTo(spark, point);
      spark.style.setProperty("--dx", `${Math.cos(angle) * distance}px`);
      spark.style.setProperty("--dy", `${Math.sin(angle) * distance - 40}px`);
      spark.style.setProperty("--size", `${4 + Math.random() * 7}px`);
      spark.style.setProperty("--delay", `${Math.random() * 120}ms`);
      spark.onanimationend = () => spark.remove();
      this.text.before(spark);
    }
  }
}

function stageOf(tension: number): number {
  if (tension <= 0) return 0;
  if (tension < 0.4) return 1;
  return tension < 0.75 ? 2 : 3;
}

/** An element that drops all other classes when its animation ends. */
function resting(className: string, parent: HTMLElement): HTMLElement {
  const el = appendEl("div", className, parent);
  el.onanimationend = () => {
    el.className = className;
  };
  return el;
}

function moveTo(el: HTMLElement, { x, y }: ScreenPoint): void {
  el.style.left = `${x}px`;
  el.style.top = `${y}px`;
}
