/** Numbers and short words that rise from a body and fade. */
import { appendEl } from "#platform/page/elements";
import "./damage-numbers.css";
import type { Project, ScreenPoint } from "#control/camera/screen-point";
import { RecyclingPool } from "./recycling-pool";

const DAMAGE_TEXT_MS = 900;
const CRIT_TEXT_MS = 1250;
/** Metres that a number rises, and the most that it drifts to a side. */
const DAMAGE_RISE = 1.3;
const DRIFT = 0.4;

interface FloatingText {
  el: HTMLElement;
  x: number;
  y: number;
  z: number;
  drift: number;
  start: number;
  life: number;
}

const screen: ScreenPoint = { x: 0, y: 0 };

export class DamageNumbers {
  showHits = true;
  private readonly pool: RecyclingPool<FloatingText>;

  constructor(host: HTMLElement, poolSize = 48) {
    const layer = appendEl("div", "damage-numbers", host);
    this.pool = new RecyclingPool<FloatingText>(poolSize, () => {
      const el = appendEl("div", "dmg", layer);
      el.hidden = true;
      return { el, x: 0, y: 0, z: 0, drift: 0, start: 0, life: 0 };
    });
  }

  /** The height counts from the ground, as with `spawnText`. */
  spawn(x: number, height: number, z: number, text: string, crit: boolean, classes: string, now: number): void {
    const item = this.pool.acquire();
    item.x = x;
    item.y = height;
    item.z = z;
    item.drift = (Math.random() * 2 - 1) * DRIFT;
    item.start = now;
    item.life = crit ? CRIT_TEXT_MS : DAMAGE_TEXT_MS;
    item.el.hidden = true; // until `update` has placed it
    item.el.className = `dmg ${crit ? "crit " : ""}${classes}`;
    item.el.textContent = text;
  }

  /** `kind` becomes a style class: `heal`, `xp`, `gold`, `immune`, `st-poison` ... */
  spawnText(x: number, height: number, z: number, text: string, kind: string, now: number): void {
    this.spawn(x, height, z, text, false, kind, now);
  }

  /** Call it after the scene is drawn. */
  update(now: number, project: Project): void {
    if (this.pool.active.length === 0) return;
    let over = 0;
    for (const item of this.pool.active) {
      const age = (now - item.start) / item.life;
      if (age >= 1) over++;
      else place(item, age, project);
    }
    if (over === 0) return;
    this.pool.releaseWhere((item) => {
      const isOver = now - item.start >= item.life;
      if (isOver) item.el.hidden = true;
      return isOver;
    });
  }
}

function place({ el, x, y, z, drift }: FloatingText, age: number, project: Project): void {
  const seen = project(x + drift * age, y + DAMAGE_RISE * Math.sqrt(age), z, screen);
  if (el.hidden === seen) el.hidden = !seen;
  if (!seen) return;
  const scale = age < 0.12 ? 0.6 + (age / 0.12) * 0.6 : 1.2 - Math.min(0.2, (age - 0.12) * 0.5);
  const at = `translate(${screen.x.toFixed(1)}px, ${screen.y.toFixed(1)}px)`;
  el.style.transform = `${at} translate(-50%, -50%) scale(${scale.toFixed(2)})`;
  el.style.opacity = age < 0.6 ? "1" : ((1 - age) / 0.4).toFixed(2);
}
