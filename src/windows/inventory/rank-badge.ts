import { appendEl } from "#platform/page/elements";
import type { TitleStyle } from "#shared/protocol/catalogue/map-info";
import { levelTitle } from "#shared/social/level-titles";

/** Hidden until it is set. */
export function makeRankBadge(): HTMLElement {
  const badge = appendEl("span", "rank");
  badge.hidden = true;
  return badge;
}

/** The title that comes with a level; hidden where there is none. */
export function setRankBadge(badge: HTMLElement, titles: readonly TitleStyle[], level: number): void {
  const reached = levelTitle(titles, level);
  const title = reached?.title ?? "";
  if (title === (badge.dataset.rank ?? "")) return;
  badge.dataset.rank = title;
  badge.textContent = title;
  badge.style.color = reached?.color ?? "";
  badge.hidden = reached === null;
  badge.classList.toggle("top", reached !== null && reached === titles.at(-1));
}
