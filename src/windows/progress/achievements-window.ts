import { appendEl } from "#platform/page/elements";
import { formatNumber } from "#shared/number-texts";
import type { AchievementEntry, AchievementsView } from "#shared/protocol/progress/achievements";
import { GameWindow } from "#ui/frame/game-window";
import { onPress } from "#ui/frame/on-press";
import { ACHIEVEMENTS } from "./achievements-entry";
import { progressBar, rewardText } from "./progress-bits";

const ALL_CATEGORIES_LABEL = "Tümü";

export interface AchievementHandlers {
  /** The window has opened. */
  ask(): void;
  claim(id: string): void;
  /** "" takes the title off. */
  wear(id: string): void;
  itemName(itemId: string): string;
}

/** Has something to collect that is worth a reminder; experience alone is not. */
export function isRewardWaiting({ unlockedAt, claimed, itemId, gold }: AchievementEntry): boolean {
  return unlockedAt > 0 && !claimed && (itemId !== "" || gold > 0);
}

/** What waits first, then what is nearly done, then the past. */
export function sortAchievements(list: readonly AchievementEntry[]): AchievementEntry[] {
  const share = ({ progress, target }: AchievementEntry) => (target > 0 ? progress / target : 0);
  const waiting = list.filter(isRewardWaiting);
  const locked = list.filter(({ unlockedAt }) => unlockedAt === 0).sort((a, b) => share(b) - share(a));
  const past = list.filter((entry) => entry.unlockedAt > 0 && !isRewardWaiting(entry));
  return [...waiting, ...locked, ...past];
}

export class AchievementsWindow extends GameWindow {
  private readonly points: HTMLElement;
  private readonly title: HTMLElement;
  private readonly tabs: HTMLElement;
  private readonly list: HTMLElement;
  private view: AchievementsView | null = null;
  private category = ALL_CATEGORIES_LABEL;

  constructor(
    host: HTMLElement,
    private readonly handlers: AchievementHandlers,
  ) {
    super(host, "achievements", ACHIEVEMENTS.name, "achievements");
    const top = appendEl("div", "ach-top", this.root);
    this.points = appendEl("span", "ach-points", top);
    this.title = appendEl("span", "ach-title-line", top);
    this.tabs = appendEl("div", "gw-tabs ach-tabs", this.root);
    this.list = appendEl("div", "ach-list", this.root);
  }

  setView(view: AchievementsView): void {
    this.view = view;
    this.draw();
  }

  override ask(): void {
    this.handlers.ask();
  }

  protected override draw(): void {
    const { view, category } = this;
    if (!this.isOpen) return;
    if (view) this.drawChanges([view, category], () => this.fill(view));
    else this.points.textContent = "Yükleniyor…";
  }

  private fill({ list, points, title }: AchievementsView): void {
    const isOpened = ({ unlockedAt }: AchievementEntry) => unlockedAt > 0;
    this.points.textContent = `${formatNumber(points)} puan · ${list.filter(isOpened).length}/${list.length} başarım`;
    const worn = list.find(({ id }) => id === title && title !== "");
    const name = appendEl("b", null, null, worn?.title || "seviye unvanı");
    if (worn) name.style.color = worn.titleColor;
    this.title.replaceChildren("Unvan: ", name);

    const categories = [...new Set(list.map(({ category }) => category))];
    if (!categories.includes(this.category)) this.category = ALL_CATEGORIES_LABEL;
    const of = (category: string) =>
      category === ALL_CATEGORIES_LABEL ? list : list.filter((entry) => entry.category === category);
    const { scrollTop } = this.list;
    this.tabs.replaceChildren();
    for (const category of [ALL_CATEGORIES_LABEL, ...categories]) {
      const own = of(category);
      const tab = appendEl("button", "gw-tab", this.tabs, `${category} ${own.filter(isOpened).length}/${own.length}`);
      tab.classList.toggle("active", category === this.category);
      tab.onclick = () => {
        this.category = category;
        this.draw();
      };
    }
    this.list.replaceChildren(...sortAchievements(of(this.category)).map((entry) => this.makeRow(entry, title)));
    this.list.scrollTop = scrollTop;
  }

  private makeRow(entry: AchievementEntry, worn: string): HTMLElement {
    const { id, name, description, points, progress, target, unlockedAt, claimed, title, titleColor } = entry;
    const isUnlocked = unlockedAt > 0;
    const row = appendEl("div", isUnlocked ? "ach-row unlocked" : "ach-row");
    appendEl("span", "ach-medal", row, String(points));
    const body = appendEl("div", "ach-body", row);
    appendEl("div", "ach-name", body, name);
    appendEl("div", "ach-desc", body, description);
    body.append(progressBar(isUnlocked ? target : progress, target));

    const reward = rewardText(entry, this.handlers.itemName);
    const extra = appendEl("div", "ach-extra");
    if (title) {
      const word = appendEl("span", "ach-ttl", null, `"${title}"`);
      word.style.color = titleColor;
      extra.append("Unvan: ", word, " ");
    }
    if (reward) extra.append(`Ödül: ${reward}${claimed ? " (alındı)" : ""}`);
    if (isUnlocked) {
      const day = new Date(unlockedAt).toLocaleDateString("tr-TR");
      extra.append(`${extra.hasChildNodes() ? " · " : ""}Açıldı: ${day}`);
    }
    if (extra.hasChildNodes()) body.append(extra);

    const actions = appendEl("div", "ach-actions");
    const add = (label: string, className: string | null, press: () => void) => {
      const button = appendEl("button", className, actions, label);
      onPress(button, press);
    };
    if (isUnlocked && reward && !claimed) add("Ödülü Al", "primary", () => this.handlers.claim(id));
    if (isUnlocked && title) {
      if (worn === id) add("Unvanı Çıkar", null, () => this.handlers.wear(""));
      else add("Unvanı Tak", null, () => this.handlers.wear(id));
    }
    if (actions.hasChildNodes()) row.append(actions);
    return row;
  }
}
