/**
 * The name tag above a body, as an HTML element that `LabelLayer` paints onto a canvas. The views set all values again
 * in each frame; only changes are written to the document.
 */
import "./name-tag.css";
import { appendEl } from "#platform/page/elements";
import { isCosmeticId } from "#shared/character/cosmetics";
import { roundHp } from "#shared/character/hp-numbers";
import { clamp } from "#shared/clamp";
import type { TitleStyle } from "#shared/protocol/catalogue/map-info";
import { vipBadgeText } from "#shared/social/nameplates";

/** CSS class of the tag. */
export type TagClass = "self" | "player" | "monster" | "boss" | "stone" | "npc";

const SPARKLING_VIP = 11;

export class NameTag {
  readonly element: HTMLElement;
  /** Whether the tag should be visible. Set by `Culling`, read by `ScreenPicking`. */
  wanted = false;
  private readonly name: HTMLElement;
  private readonly hpFill: HTMLElement;
  private text = "";
  private bearer = "";
  private level = -1;
  private frameId = "";
  private vip = 0;
  private vipName = false;
  private crown: HTMLElement | null = null;
  private title: TitleStyle | null = null;
  private titleSpan: HTMLElement | null = null;
  private hpShown = false;
  private hp = -1;
  private maxHp = -1;

  constructor(parent: HTMLElement, kind: TagClass) {
    this.element = appendEl("div", `nametag ${kind}`);
    this.name = appendEl("span", "nametag-name", this.element);
    this.hpFill = appendEl("div", null, appendEl("div", "nametag-hp", this.element));
    this.element.style.visibility = "hidden";
    // The browser's translator would replace the text node, and later changes would be lost.
    this.element.translate = false;
    parent.append(this.element);
  }

  /** Builds the text only if name or level has changed. */
  setName(name: string, level: number): void {
    if (this.level === level && this.bearer === name) return;
    this.bearer = name;
    this.level = level;
    this.setText(`${name}  Sv.${level}`);
  }

  setText(text: string): void {
    if (this.text === text) return;
    this.text = text;
    // Changes only the text node: the span may also contain the flag's element.
    const [first] = this.name.childNodes;
    if (first instanceof Text) first.data = text;
    else this.name.prepend(text);
  }

  /**
   * Stored in a data attribute, not as a class: ids come from the server, and the id "gold" would match another rule.
   */
  setFrame(frameId: string): void {
    if (this.frameId === frameId) return;
    this.frameId = frameId;
    this.name.dataset.frame = frameId;
    this.name.classList.toggle("name-frame", isCosmeticId(frameId));
  }

  /** `gold`: whether the name is golden as well. */
  setVip(level: number, gold: boolean): void {
    if (this.vipName !== gold) {
      this.vipName = gold;
      this.element.classList.toggle("vip-name", gold);
    }
    if (this.vip === level) return;
    this.vip = level;
    if (level <= 0) {
      this.crown?.remove();
      this.crown = null;
      return;
    }
    if (!this.crown) {
      this.crown = appendEl("span");
      this.element.prepend(this.crown);
    }
    this.crown.className = level >= SPARKLING_VIP ? "nametag-crown sparkle" : "nametag-crown";
    this.crown.textContent = vipBadgeText(level);
    this.crown.title = `VIP ${level}`;
  }

  /** `top`: highlights the title. */
  setTitle(title: TitleStyle | null, top = false): void {
    if (this.title === title) return;
    this.title = title;
    if (!title) {
      this.titleSpan?.remove();
      this.titleSpan = null;
      return;
    }
    if (!this.titleSpan) {
      this.titleSpan = appendEl("span");
      this.name.before(this.titleSpan);
    }
    this.titleSpan.className = top ? "nametag-title top" : "nametag-title";
    this.titleSpan.textContent = title.title;
    this.titleSpan.style.color = title.color;
  }

  /** `always`: shows the health bar even at full health. */
  setHp(hp: number, max: number, always = false): void {
    const shown = max > 0 && hp > 0 && (always || hp < max);
    if (this.hpShown !== shown) {
      this.hpShown = shown;
      this.element.classList.toggle("show-hp", shown);
    }
    if (!shown || (this.hp === hp && this.maxHp === max)) return;
    this.hp = hp;
    this.maxHp = max;
    const width = `${clamp((hp / max) * 100, 0, 100).toFixed(1)}%`;
    const title = `${roundHp(hp)} / ${roundHp(max)}`;
    if (this.hpFill.style.width !== width) this.hpFill.style.width = width;
    if (this.element.title !== title) this.element.title = title;
  }

  mark(name: "elite" | "party" | "duel", on: boolean): void {
    this.element.classList.toggle(name, on);
  }

  dispose(): void {
    this.element.remove();
  }
}
