/** The boss nearby, at the top of the screen. */

import { CastBar, type CastBarState } from "#control/combat/cast-bar";
import { appendEl } from "#platform/page/elements";
import { Bar } from "./bar";
import type { DomWriter } from "./dom-writer";
import { hudPart } from "./lanes";
import "./foe-frames.css";

export interface BossBarInfo {
  name: string;
  hp: number;
  maxHp: number;
  cast: Readonly<CastBarState> | null;
  enraged: boolean;
}

export class BossBar {
  private readonly el: HTMLElement;
  private readonly name: HTMLElement;
  private readonly bar: Bar;
  private readonly cast: CastBar;
  private enraged = false;

  constructor(
    host: HTMLElement,
    private readonly dom: DomWriter,
  ) {
    this.el = hudPart("boss-bar", host);
    this.el.hidden = true;
    this.name = appendEl("div", "boss-name", this.el);
    this.bar = new Bar(this.el, "boss");
    this.cast = new CastBar(this.el);
  }

  set(boss: Readonly<BossBarInfo> | null): void {
    if (this.el.hidden !== (boss === null)) this.el.hidden = boss === null;
    if (boss === null) return;
    this.dom.setText(this.name, boss.name);
    this.bar.set(boss.hp, boss.maxHp);
    this.cast.set(boss.cast);
    if (boss.enraged === this.enraged) return;
    this.enraged = boss.enraged;
    this.name.classList.toggle("enraged", boss.enraged);
  }
}
