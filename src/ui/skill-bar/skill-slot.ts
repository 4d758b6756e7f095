/** One of the four skills: its icon, its price, and why it cannot be used right now. */

import type { CooldownTracker } from "#control/combat/cooldown-tracker";
import { type SkillBlock, type SlotSkill, skillBlockReason } from "#control/combat/skill-slots";
import type { ActionId } from "#control/input/key-bindings";
import { assetUrl } from "#platform/asset-manifest";
import { setText } from "#platform/page/elements";
import type { SelfView } from "#shared/protocol/self-view";
import { skillEffectText, skillHint, unlockLevelText } from "./skill-texts";
import { SlotFace } from "./slot-face";

export class SkillSlot {
  readonly face: SlotFace;
  private readonly levelText: HTMLElement | null = null;
  private rank = 0;
  private charLevel = 1;
  private blocked: SkillBlock = "";

  constructor(
    host: HTMLElement,
    index: number,
    private readonly skill: SlotSkill | null,
    onPress: () => void,
  ) {
    this.face = new SlotFace(host, skill ? "" : "empty", `skill${index + 1}` as ActionId);
    if (!skill) return;
    const { el } = this.face;
    el.dataset.skill = skill.id;
    el.style.setProperty(
      "--skill-icon",
      `url("${assetUrl(`/assets/ui/skills/${encodeURIComponent(skill.id)}.webp`)}")`,
    );
    this.face.add("span", "skill-name", skill.name);
    const price = this.face.add("span", "skill-mp", `${skill.mpCost} MP`);
    this.levelText = this.face.add("span", "skill-level");
    if (skill.minLevel) el.dataset.lock = price.dataset.lock = `Sv.${skill.minLevel}`;
    el.title = `${skill.name} — ${skill.mpCost} MP, ${Number((skill.cooldownMs / 1000).toFixed(1))} sn bekleme`;
    el.addEventListener("mousedown", (event) => {
      event.preventDefault();
      onPress();
    });
  }

  setSelf({ skills, level }: SelfView): void {
    const { skill, levelText } = this;
    if (!skill || !levelText) return;
    this.rank = skills[skill.id] ?? 0;
    this.charLevel = level;
    const parts = [skill.name, skillHint(skill), skillEffectText(skill, this.rank), unlockLevelText(skill, level)];
    const title = parts.filter(Boolean).join(" — ");
    if (this.face.el.title !== title) this.face.el.title = title;
    const rankText = this.rank > 0 ? `Sv.${this.rank}` : "";
    setText(levelText, rankText);
  }

  /** @frame */
  update(now: number, mana: number, dead: boolean, cooldowns: CooldownTracker): void {
    const { skill, face } = this;
    if (!skill) return;
    const blocked = skillBlockReason(skill, this.rank, mana, dead, this.charLevel);
    if (blocked !== this.blocked) {
      this.blocked = blocked;
      face.el.dataset.blocked = blocked;
    }
    face.showCooldown(cooldowns.fraction(skill.id, now), cooldowns.remainingMs(skill.id, now), false);
  }
}
