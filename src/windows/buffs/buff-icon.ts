import { appendEl } from "#platform/page/elements";
import { isStatusEffect, STATUS_EFFECTS } from "#shared/character/statuses";
import { ownEntry } from "#shared/own-entry";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import { iconUrl } from "#ui/items/item-icon";
import { skillEffectText } from "#ui/skill-bar/skill-texts";

/** Buffs from a used item have this prefix before the item's id. */
const ITEM_PREFIX = "item:";

/** Buffs with a look of their own; the others show the first letter of their skill. */
const BUFF_MARKS: Record<string, { mark: string; className: string }> = {
  warrior_warcry: { mark: "", className: "buff-warcry" },
  assassin_shadowstep: { mark: "", className: "buff-shadow" },
  xp_scroll: { mark: "2×", className: "buff-xp" },
};

const BUFF_TITLES: Record<string, string> = {
  xp_scroll: "2× Tecrübe Parşömeni — canavarlardan gelen tecrübe 2 katı",
};

export interface BuffAbout {
  skills: Readonly<Record<string, SkillDef>>;
  level: number;
  stacks: number;
  itemTitle(itemId: string): string | null;
}

export class BuffIcon {
  readonly stacks: number;
  private readonly sweep: HTMLElement;
  private readonly seconds: HTMLElement;
  private shownSeconds = -1;
  private shownPercent = 0;

  constructor(
    host: HTMLElement,
    readonly id: string,
    about: BuffAbout,
  ) {
    this.stacks = about.stacks;
    const { mark, className, title, icon } = lookOf(id, about);
    const el = appendEl("div", `buff ${className}`.trim(), host);
    el.dataset.buff = id;
    el.title = title;
    const face = appendEl("span", "buff-mark", el, mark);
    if (icon) face.style.backgroundImage = `url("${icon}")`;
    this.sweep = appendEl("span", "buff-sweep", el);
    this.seconds = appendEl("span", "buff-secs", el);
    if (about.stacks > 1) appendEl("span", "buff-stacks", el, `×${about.stacks}`);
  }

  /** @frame */
  update(leftMs: number, fraction: number): void {
    const seconds = Math.ceil(leftMs / 1000);
    if (seconds !== this.shownSeconds) {
      this.shownSeconds = seconds;
      this.seconds.textContent = buffTimeText(seconds);
    }
    const percent = Math.round((1 - fraction) * 100);
    if (percent === this.shownPercent) return;
    this.shownPercent = percent;
    this.sweep.style.background =
      percent > 0 ? `conic-gradient(rgb(11 7 4 / 0.68) ${percent}%, transparent ${percent}%)` : "";
  }
}

function buffTimeText(seconds: number): string {
  return seconds > 99 ? `${Math.ceil(seconds / 60)}dk` : String(seconds);
}

function lookOf(id: string, { skills, level, itemTitle }: BuffAbout) {
  if (isStatusEffect(id)) {
    const { mark, title } = STATUS_EFFECTS[id];
    return { mark, className: `debuff debuff-${id}`, title, icon: null };
  }
  if (id.startsWith(ITEM_PREFIX)) {
    const itemId = id.slice(ITEM_PREFIX.length);
    return { mark: "", className: "buff-item", title: itemTitle(itemId) ?? "", icon: iconUrl(itemId) };
  }
  const skill = ownEntry(skills, id);
  const { mark = skill?.name.charAt(0) ?? "?", className = "" } = ownEntry(BUFF_MARKS, id) ?? {};
  const title = skill ? `${skill.name} — ${skillEffectText(skill, level)}` : (ownEntry(BUFF_TITLES, id) ?? "");
  return { mark, className, title, icon: null };
}
