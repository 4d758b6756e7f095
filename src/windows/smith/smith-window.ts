import "./smith.css";
import { appendEl } from "#platform/page/elements";
import { RARE_TIER_LABELS } from "#shared/items/item-colors";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { BagSlot, ItemRef } from "#shared/protocol/items";
import { GameWindow } from "#ui/frame/game-window";
import { redrawFor } from "#ui/frame/redraw";
import { describeItem } from "#ui/items/item-description";
import { acceptItemDrop } from "#ui/items/item-drag";
import { renderItemSlot } from "#ui/items/item-slot";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { type EnchantHandlers, EnchantPage } from "./enchant-page";
import type { SmithState } from "./smith-model";
import { type StoneHandlers, StonesPage } from "./stones-page";
import { UpgradePage } from "./upgrade-page";

const SMITH_TABS = { upgrade: "Yükselt", enchant: "Efsun", stones: "Ruh Taşı" };
export type SmithTab = keyof typeof SMITH_TABS;
const TAB_NAMES = Object.keys(SMITH_TABS) as SmithTab[];

export interface SmithHandlers extends EnchantHandlers, StoneHandlers {
  upgrade(blessing: boolean, protection: boolean): unknown;
  select(ref: ItemRef): void;
}

/** One piece lies on the anvil; three pages say what can be done to it. */
export class SmithWindow extends GameWindow {
  private readonly slot: HTMLElement;
  private readonly name: HTMLElement;
  private readonly sub: HTMLElement;
  private readonly tabs = {} as Record<SmithTab, HTMLButtonElement>;
  private readonly pages = {} as Record<SmithTab, HTMLElement>;
  private readonly drawers: Record<SmithTab, { draw(state: SmithState): void }>;
  private tab: SmithTab = "upgrade";
  private state: SmithState | null = null;

  constructor(
    host: HTMLElement,
    private readonly map: MapInfo,
    tooltip: ItemTooltip,
    handlers: SmithHandlers,
  ) {
    super(host, "smith", "Demirci", "interact");
    const tabs = appendEl("div", "gw-tabs", this.root);
    const box = appendEl("div", "smith-item", this.root);
    this.slot = appendEl("div", "item-slot big smith-slot", box);
    const info = appendEl("div", "smith-item-info", box);
    this.name = appendEl("div", "smith-item-name", info);
    this.sub = appendEl("div", "smith-item-sub", info);
    for (const tab of TAB_NAMES) {
      this.tabs[tab] = appendEl("button", `gw-tab tab-${tab}`, tabs, SMITH_TABS[tab]);
      this.tabs[tab].onclick = () => this.setTab(tab);
      this.pages[tab] = appendEl("div", `gw-page page-${tab}`, this.root);
    }
    const { upgrade, enchant, stones } = this.pages;
    const redraw = () => this.draw();
    this.drawers = {
      upgrade: new UpgradePage(upgrade, map, handlers.upgrade, redraw),
      enchant: new EnchantPage(enchant, map, handlers, redraw),
      stones: new StonesPage(stones, this.root, map, handlers),
    };
    tooltip.attach(
      this.slot,
      () => this.state?.item ?? null,
      () => this.state && { level: this.state.view.level, cls: this.state.view.cls },
    );
    acceptItemDrop(this.slot, (ref) => handlers.select(ref));
    this.setTab("upgrade");
  }

  setTab(tab: SmithTab): void {
    this.tab = tab;
    for (const name of TAB_NAMES) {
      this.tabs[name].classList.toggle("active", name === tab);
      this.pages[name].hidden = name !== tab;
    }
    this.draw();
  }

  render(state: SmithState): void {
    this.state = state;
    this.draw();
  }

  /** @frame While a result is awaited: 0 to 3. */
  setStage(stage: number): void {
    const text = String(stage);
    if (this.root.dataset.stage !== text) this.root.dataset.stage = text;
  }

  /** Page pixels; null while the item is not shown. */
  slotCentre(): { x: number; y: number } | null {
    if (!this.isOpen) return null;
    const { left, top, width, height } = this.slot.getBoundingClientRect();
    return { x: left + width / 2, y: top + height / 2 };
  }

  protected override draw(): void {
    const { state } = this;
    if (!state || !this.isOpen) return;
    redrawFor(this.root, () => {
      this.drawItem(state.item);
      this.drawers[this.tab].draw(state);
    });
  }

  private drawItem(item: BagSlot): void {
    renderItemSlot(this.slot, item, this.map);
    if (!item) {
      this.name.textContent = "Eşya seçilmedi";
      this.name.style.color = "";
      this.sub.textContent = "Envanterden bir eşyaya tıkla ya da buraya sürükle";
      return;
    }
    const { title, color, rareTier, rarityName, slotName } = describeItem(item, this.map, null);
    this.name.textContent = title;
    this.name.style.color = color;
    const rarity = rareTier ? RARE_TIER_LABELS[rareTier] : rarityName;
    const enchantments = `Efsun ${item.bonuses.length}/5`;
    this.sub.textContent = [rarity, slotName, enchantments].filter(Boolean).join(" · ");
  }
}
