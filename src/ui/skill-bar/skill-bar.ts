/**
 * What the hands reach for in a fight: four skills, two potions, four more things out of the bag. The bar decides
 * nothing: it only reports every press to its callbacks.
 */

import type { CooldownTracker } from "#control/combat/cooldown-tracker";
import type { SlotSkill } from "#control/combat/skill-slots";
import { type ActionId, keyBindings } from "#control/input/key-bindings";
import { appendEl } from "#platform/page/elements";
import type { ItemRef } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import type { PotionKind } from "#shared/protocol/words";
import { hudPart } from "#ui/hud/lanes";
import { AutoPotionPanel, type PotionThresholds } from "./auto-potion-panel";
import { QuickSlot, type QuickSlotView } from "./quick-slot";
import { EXTRA_SLOTS, potionCooldownKey, quickActionId } from "./quick-slot-store";
import { SkillSlot } from "./skill-slot";
import "./skill-bar.css";

const POTION_NAMES: Readonly<Record<PotionKind, string>> = { hp: "Can iksiri", mp: "Mana iksiri" };

export class SkillBar {
  /** The automatic hunting panel adds its button and status line. */
  readonly root: HTMLElement;
  quickCooldowns: CooldownTracker | null = null;

  // Set by the interface controller. Extra slots are 0 to 3.
  onQuickUse: (kind: PotionKind) => void = () => {};
  onQuickDrop: (kind: PotionKind, ref: ItemRef) => void = () => {};
  onQuickClear: (kind: PotionKind) => void = () => {};
  onExtraUse: (index: number) => void = () => {};
  onExtraDrop: (index: number, ref: ItemRef) => void = () => {};
  onExtraClear: (index: number) => void = () => {};
  onAutoPotion: (thresholds: PotionThresholds) => void = () => {};

  private readonly skills: readonly SkillSlot[];
  private readonly potions: Readonly<Record<PotionKind, QuickSlot>>;
  private readonly autoPotion: AutoPotionPanel;
  private readonly extras: readonly QuickSlot[];
  private readonly castBar: HTMLElement;
  private readonly castFill: HTMLElement;
  private cast: number | null = null;
  private castPercent = -1;

  constructor(
    host: HTMLElement,
    /** Four, by key; null where the class has none. */
    readonly slots: readonly (SlotSkill | null)[],
    private readonly cooldowns: CooldownTracker,
    onSkill: (slot: number) => void,
  ) {
    this.root = hudPart("skillbar", host);
    this.skills = slots.map((skill, index) => new SkillSlot(this.root, index, skill, () => onSkill(index)));
    this.potions = { hp: this.potionSlot("hp", "potionHp"), mp: this.potionSlot("mp", "potionMp") };
    this.autoPotion = new AutoPotionPanel(this.root, (thresholds) => this.onAutoPotion(thresholds));
    const row = appendEl("div", "quick-extras", this.root);
    this.extras = Array.from({ length: EXTRA_SLOTS }, (_, index) => this.extraSlot(row, index));
    this.castBar = appendEl("div", "skill-castbar", this.root);
    this.castBar.hidden = true;
    this.castFill = appendEl("div", "skill-castbar-fill", this.castBar);
    keyBindings().onChange(() => {
      for (const { face } of this.skills) face.relabel();
      for (const slot of [this.potions.hp, this.potions.mp, ...this.extras]) slot.relabel();
    });
  }

  /** Called with each new view at once, while other parts may still wait for a result to be revealed. */
  setSelf(view: SelfView): void {
    for (const slot of this.skills) slot.setSelf(view);
  }

  /** @frame */
  update(now: number, mana: number, dead: boolean): void {
    const { quickCooldowns } = this;
    if (quickCooldowns) {
      for (const slot of this.extras) slot.update(now, quickCooldowns);
      this.potions.hp.update(now, quickCooldowns);
      this.potions.mp.update(now, quickCooldowns);
    }
    for (const slot of this.skills) slot.update(now, mana, dead, this.cooldowns);
  }

  /** @frame Null without a cast, -1 for a skill that has no slot; progress from 0 to 1. */
  setCast(slot: number | null, progress: number): void {
    if (slot !== this.cast) {
      this.markCast(false);
      this.cast = slot;
      this.markCast(true);
      this.root.classList.toggle("casting", slot !== null);
      this.castBar.hidden = slot === null;
    }
    if (slot === null) return;
    const percent = Math.round(progress * 100);
    if (percent === this.castPercent) return;
    this.castPercent = percent;
    const width = `${percent}%`;
    this.castFill.style.width = width;
    this.castFill.style.setProperty("--w", width);
  }

  flash(slot: number): void {
    this.skills[slot]?.face.flash();
  }

  setQuick(kind: PotionKind, view: QuickSlotView & { bound: boolean }): void {
    const slot = this.potions[kind];
    if (!slot.isNews(view, String(view.bound))) return;
    const isFull = view.itemId !== null && view.count > 0;
    const what = isFull ? `${view.name || view.itemId} (${view.count})` : `${POTION_NAMES[kind]} yok`;
    const title = `${what}. Bir iksiri buraya sürükle; sağ tık: bağlamayı kaldır.`;
    slot.show(view, { isFull, isBound: view.bound, title });
  }

  /** `cooldown` is the `potionCooldownKey` of a potion. */
  setExtra(index: number, view: QuickSlotView & { cooldown: string | null }): void {
    const slot = this.extras[index];
    if (!slot?.isNews(view, String(view.cooldown))) return;
    slot.cooldown = view.cooldown;
    const isBound = view.itemId !== null;
    const title = isBound
      ? `${view.name || view.itemId} (${view.count}). Sağ tık: yuvayı boşalt.`
      : "boş hızlı yuva. Envanterden kullanılabilir bir eşya sürükle (iksir, parşömen, pet yemi).";
    slot.show(view, { isFull: isBound, isBound, title });
  }

  flashQuick(kind: PotionKind): void {
    this.potions[kind].face.flash();
  }

  flashExtra(index: number): void {
    this.extras[index]?.face.flash();
  }

  setAutoPotion(settings: PotionThresholds, maxPct: number): void {
    this.autoPotion.set(settings, maxPct);
  }

  closeAutoPotion(): boolean {
    return this.autoPotion.close();
  }

  private markCast(on: boolean): void {
    if (this.cast !== null) this.skills[this.cast]?.face.el.classList.toggle("casting", on);
  }

  private potionSlot(kind: PotionKind, action: ActionId): QuickSlot {
    const actions = {
      use: () => this.onQuickUse(kind),
      drop: (ref: ItemRef) => this.onQuickDrop(kind, ref),
      clear: () => this.onQuickClear(kind),
    };
    const slot = new QuickSlot(this.root, `quick-${kind}`, action, actions, false);
    slot.face.el.dataset.kind = kind;
    slot.cooldown = potionCooldownKey(kind);
    return slot;
  }

  private extraSlot(row: HTMLElement, index: number): QuickSlot {
    const actions = {
      use: () => this.onExtraUse(index),
      drop: (ref: ItemRef) => this.onExtraDrop(index, ref),
      clear: () => this.onExtraClear(index),
    };
    const slot = new QuickSlot(row, "quick-x", quickActionId(index), actions, true);
    slot.face.el.dataset.extra = String(index);
    return slot;
  }
}
