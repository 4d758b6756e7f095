import "./progress.css";
import { appendEl } from "#platform/page/elements";
import { formatNumber } from "#shared/number-texts";
import type { Reward } from "#shared/protocol/progress/achievements";

export function progressBar(value: number, max: number): HTMLElement {
  const share = max > 0 ? Math.min(1, Math.max(0, value / max)) : 0;
  const bar = appendEl("div", share >= 1 ? "pg-bar full" : "pg-bar");
  appendEl("div", "pg-fill", bar).style.width = `${(share * 100).toFixed(1)}%`;
  appendEl("span", "pg-text", bar, `${formatNumber(Math.min(value, max))} / ${formatNumber(max)}`);
  return bar;
}

/** "" without any. */
export function rewardText({ xp = 0, gold, itemId, itemQty }: Reward, itemName: (itemId: string) => string): string {
  const parts: string[] = [];
  if (xp) parts.push(`${formatNumber(xp)} tecrübe`);
  if (gold > 0) parts.push(`${formatNumber(gold)} altın`);
  if (itemId) parts.push(`${itemQty > 1 ? `${itemQty} × ` : ""}${itemName(itemId)}`);
  return parts.join(" · ");
}
