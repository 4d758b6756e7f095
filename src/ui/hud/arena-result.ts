/** How a fight against a world boss ended, and what the player has earned. */
import { appendEl } from "#platform/page/elements";
import { formatCount, goldAmountText } from "#shared/number-texts";
import type { ArenaResult, ArenaRewardItem, ArenaView } from "#shared/protocol/world/arena";
import { enableWhenClicksPause } from "#ui/frame/on-press";
import { iconUrl } from "#ui/items/item-icon";

export function buildArenaResult(
  { kind, bossName, participants }: ArenaView,
  result: ArenaResult,
  itemName: (itemId: string) => string,
): HTMLElement {
  const { outcome, totalDamage, top, me } = result;
  const el = appendEl("div", kind === "vip" ? "arena-result vip" : "arena-result");
  appendEl("div", "arena-title", el, `${bossName} ${outcome === "won" ? "yenildi!" : "kaçtı!"}`);
  const body = appendEl("div", "ar-body", el);
  appendEl("div", "ar-sub", body, `${formatCount(participants)} kişi · toplam ${formatCount(totalDamage)} hasar`);
  const list = appendEl("ol", "ar-top", body);
  for (const { rank, name, damage, pct, vip } of top) {
    const row = appendEl("li", rank === me.rank ? "me" : null, list);
    appendEl("span", "ar-rank", row, `${rank}.`);
    appendEl("span", vip > 0 ? "an-name vip-name" : "an-name", row, name);
    appendEl("span", "an-dmg", row, formatCount(damage));
    appendEl("span", "ar-pct", row, percentText(pct));
  }
  const own = `Senin sıran: ${me.rank}. · ${formatCount(me.damage)} hasar (${percentText(me.pct)})`;
  appendEl("div", "arena-me", body, me.rank > 0 ? own : "Bu savaşta hasar vermedin.");
  body.append(buildRewards(result, itemName));
  const end = appendEl("div", "ar-end", el);
  appendEl("button", "primary", end, "Kapat").onclick = () => {
    el.hidden = true;
  };
  enableWhenClicksPause(el, end);
  return el;
}

function buildRewards(result: ArenaResult, itemName: (itemId: string) => string): HTMLElement {
  const { note, claimed, items } = result;
  const box = appendEl("div", "ar-rewards");
  appendEl("div", "arena-head", box, "Ödüllerin");
  if (note) appendEl("div", claimed ? "ar-note claimed" : "ar-note", box, note);
  const rewards = [
    ...items.map((item) => itemRow(item, itemName)),
    ...rewardTexts(result).map((text) => appendEl("div", "ar-item", null, text)),
  ];
  if (rewards.length > 0) appendEl("div", "ar-items", box).append(...rewards);
  if (items.some((item) => item.box)) {
    const full = "Envanterin dolu olduğu için bazı ödüller Pazar Kutusu'nda: bir Pazarcı'dan al.";
    appendEl("div", "ar-hint", box, full);
  } else if (items.length > 0) {
    appendEl("div", "ar-hint", box, "Sandıklar envanterinde: açmak için tıkla.");
  }
  return box;
}

function itemRow({ itemId, qty, box }: ArenaRewardItem, itemName: (itemId: string) => string): HTMLElement {
  const row = appendEl("div", box ? "ar-item box" : "ar-item");
  const icon = appendEl("img", "ar-icon", row);
  icon.alt = "";
  icon.onerror = () => icon.remove();
  icon.src = iconUrl(itemId);
  appendEl("span", null, row, qty > 1 ? `${formatCount(qty)}× ${itemName(itemId)}` : itemName(itemId));
  if (box) appendEl("span", "ar-tag", row, "Pazar Kutusu");
  return row;
}

function rewardTexts({ gold, xp, vipPoints, title, titleHours }: ArenaResult): string[] {
  const texts: string[] = [];
  if (gold > 0) texts.push(`+${goldAmountText(gold)}`);
  if (xp > 0) texts.push(`+${formatCount(xp)} tecrübe`);
  if (vipPoints > 0) texts.push(`+${formatCount(vipPoints)} VIP puanı`);
  if (title) texts.push(`"${title}" unvanı (${titleHours} saat)`);
  return texts;
}

function percentText(percent: number): string {
  return `%${percent.toFixed(1)}`;
}
