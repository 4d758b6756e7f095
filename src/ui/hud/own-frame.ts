/** The own character at the top left: face, name, level, the three bars, money. */
import { appendEl } from "#platform/page/elements";
import { COIN_ICONS, svgIcon } from "#platform/page/line-icons";
import { nameOfClass } from "#shared/character/classes";
import { formatCount, goldAmountText } from "#shared/number-texts";
import type { SelfView } from "#shared/protocol/self-view";
import { Bar } from "./bar";
import type { DomWriter } from "./dom-writer";
import { hudPart } from "./lanes";
import { applyPortrait, portraitBody } from "./portraits";
import "./own-frame.css";

export class OwnFrame {
  private readonly el: HTMLElement;
  private readonly level: HTMLElement;
  private readonly name: HTMLElement;
  private readonly cls: HTMLElement;
  private readonly hp: Bar;
  private readonly mp: Bar;
  private readonly xp: Bar;
  private readonly gold: HTMLElement;
  private readonly premium: HTMLElement;

  constructor(
    host: HTMLElement,
    private readonly dom: DomWriter,
  ) {
    this.el = hudPart("frame", host);
    const top = appendEl("div", "frame-top", this.el);
    this.level = appendEl("span", "frame-level", top);
    const line = appendEl("span", "frame-name", top);
    this.name = appendEl("span", null, line);
    this.cls = appendEl("span", "frame-class", line);
    this.hp = new Bar(this.el, "hp");
    this.mp = new Bar(this.el, "mp");
    this.xp = new Bar(this.el, "xp");
    const money = appendEl("div", "frame-gold", this.el);
    money.append(svgIcon(COIN_ICONS.gold, 15));
    this.gold = appendEl("span", "gold-text", money);
    const coin = appendEl("span", null, money);
    coin.title = "Ejder Parası (hesabındaki bütün karakterler aynı bakiyeyi görür)";
    coin.append(svgIcon(COIN_ICONS.premium, 15));
    this.premium = appendEl("span", "premium-text", money);
    this.premium.title = "Ejder Parası";
  }

  setSelf({ name, cls, level, xp, xpToNext, gold, premium = 0, equipped, costumes }: SelfView): void {
    const { dom } = this;
    applyPortrait(this.el, cls, portraitBody(cls, equipped.armor?.itemId ?? "", costumes.costume?.itemId ?? ""));
    dom.setText(this.name, `${name} `);
    dom.setText(this.cls, `· ${nameOfClass(cls)}`);
    dom.setText(this.level, String(level));
    const isTop = xpToNext <= 0;
    const experience = isTop ? "en yüksek seviye" : `XP ${xp} / ${xpToNext}`;
    this.xp.show(isTop ? 100 : (xp / xpToNext) * 100, `Sv.${level} · ${experience}`);
    dom.setText(this.gold, goldAmountText(gold));
    dom.setText(this.premium, `${formatCount(premium)} EP`);
  }

  setVitals(hp: number, maxHp: number, mp: number, maxMp: number): void {
    this.hp.set(hp, maxHp);
    this.mp.set(Math.max(0, Math.round(mp)), Math.round(maxMp));
  }
}
