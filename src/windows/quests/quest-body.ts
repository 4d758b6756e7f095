import { appendEl } from "#platform/page/elements";
import { iconUrl } from "#ui/items/item-icon";
import type { QuestDialogView } from "./quest-model";

/** What a quest says of itself, in the speech of its giver and in the journal. */
export function renderQuestDialogBody(
  el: HTMLElement,
  { title, lines, hint, rewards, rewardItem }: QuestDialogView,
): void {
  appendEl("div", "dialog-text qd-title", el, title);
  for (const [index, text] of lines.entries()) {
    const line = appendEl("div", "dialog-detail qd-line", el, text);
    if (hint?.line === index) appendEl("span", "qd-hint", line, ` (${hint.text})`);
  }
  if (rewards.length === 0) return;
  const block = appendEl("div", "qd-rewards", el);
  appendEl("span", "qd-rewards-head", block, "Ödül: ");
  if (rewardItem) {
    const icon = appendEl("img", "qd-reward-icon", block);
    icon.alt = "";
    icon.draggable = false;
    icon.onerror = () => icon.remove();
    icon.src = iconUrl(rewardItem);
  }
  appendEl("span", null, block, rewards.join(" · "));
}
