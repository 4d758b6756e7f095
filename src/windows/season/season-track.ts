import { appendEl } from "#platform/page/elements";
import { svgIcon } from "#platform/page/line-icons";
import { formatCount, goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance } from "#shared/protocol/items";
import type { SeasonTrack, SeasonView } from "#shared/protocol/progress/season";
import { makeItemIcon } from "#ui/items/item-icon";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { isSeasonCellReady, SEASON_CELL_HINTS, seasonCellState, seasonRewardText, TRACKS } from "./season-model";

/** Pixels, assumed while the element has no layout. */
const LABEL_WIDTH = 70;
const COLUMN_GAP = 4;
const PADLOCK = "M5.5 11h13v9.5h-13zM8 11V7.8a4 4 0 0 1 8 0V11M12 14.5v2.5";

/** All levels side by side, the premium rewards above, the free ones below. */
export class SeasonTrackView {
  readonly el = appendEl("div", "sz-track");

  constructor(
    private readonly map: MapInfo,
    private readonly tooltip: ItemTooltip,
    private readonly claim: (level: number, track: SeasonTrack) => void,
  ) {
    this.el.addEventListener(
      "wheel",
      (event) => {
        if (Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
        event.preventDefault();
        this.el.scrollLeft += event.deltaY;
      },
      { passive: false },
    );
  }

  draw(view: SeasonView): void {
    const { scrollLeft } = this.el;
    const labels = appendEl("div", "sz-labels");
    appendEl("div", "sz-label premium", labels, "Premium");
    appendEl("div", "sz-label mid", labels);
    appendEl("div", "sz-label free", labels, "Ücretsiz");
    const columns = Array.from({ length: view.levels }, (_, index) => this.makeColumn(view, index + 1));
    this.el.replaceChildren(labels, ...columns);
    this.el.scrollLeft = scrollLeft;
  }

  /** To the first reward that waits, else to the reached level. */
  scrollToNext(view: SeasonView): void {
    let target = Math.max(1, view.level);
    for (let level = view.level; level >= 1; level--) {
      if (TRACKS.some((track) => isSeasonCellReady(view, level, track))) target = level;
    }
    const [labels, ...columns] = this.el.children as unknown as HTMLElement[];
    const column = columns[target - 1];
    const before = (labels?.offsetWidth || LABEL_WIDTH) + 2 * ((column?.offsetWidth ?? 0) + COLUMN_GAP);
    this.el.scrollLeft = column ? Math.max(0, column.offsetLeft - before) : 0;
  }

  private makeColumn(view: SeasonView, level: number): HTMLElement {
    const column = appendEl("div", "sz-col");
    column.dataset.level = String(level);
    column.classList.toggle("reached", level <= view.level);
    column.classList.toggle("current", level === view.level);
    const number = appendEl("div", "sz-num", null, String(level));
    column.append(this.makeCell(view, level, "premium"), number, this.makeCell(view, level, "free"));
    return column;
  }

  private makeCell(view: SeasonView, level: number, track: SeasonTrack): HTMLElement {
    const rewards = view.rewards.filter((reward) => reward.level === level && reward.track === track);
    const state = seasonCellState(view, level, track);
    const canClaim = state === "ready" && rewards.length > 0;
    const cell = appendEl(canClaim ? "button" : "div", `sz-cell ${track} ${state}`);
    Object.assign(cell.dataset, { level: String(level), track });
    const face = rewards.find(({ itemId }) => itemId) ?? rewards[0];
    if (!face) {
      cell.classList.add("empty");
      return cell;
    }
    const hint = `${rewards.map((reward) => seasonRewardText(this.map, reward)).join(" + ")} — ${SEASON_CELL_HINTS[state]}`;
    const { itemId, qty = 1, gold = 0 } = face;
    if (itemId && ownEntry(this.map.items, itemId)) {
      appendEl("span", "sz-icon", cell).append(makeItemIcon(this.map, itemId));
      if (qty > 1) appendEl("span", "sz-qty", cell, `×${qty}`);
      const item: ItemInstance = {
        uid: `sz${level}${track}`,
        itemId,
        qty,
        plus: 0,
        rarity: null,
        bonuses: [],
        bound: true,
      };
      this.tooltip.attach(
        cell,
        () => item,
        null,
        () => hint,
      );
    } else {
      cell.title = hint;
      if (gold > 0) appendEl("span", "sz-gold", cell, formatCount(gold)).title = goldAmountText(gold);
    }
    if (state === "claimed") appendEl("span", "sz-tick", cell, "✓");
    if (state === "locked") appendEl("span", "sz-lock", cell).append(svgIcon(PADLOCK, 15));
    if (canClaim) cell.onclick = () => this.claim(level, track);
    return cell;
  }
}
