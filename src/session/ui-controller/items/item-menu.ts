/** The menu that a long press on an own item opens. */
import type { TouchMenuEntry } from "#ui/items/touch/touch-items";

/** What decides which entries the menu has. */
export interface MenuSituation {
  isPotion: boolean;
  isChest: boolean;
  isCosmetic: boolean;
  isUsable: boolean;
  isMaterial: boolean;
  isWorn: boolean;
  canSplit: boolean;
  isLocked: boolean;
  isQuestItem: boolean;
  inBulkBox: boolean;
  /** Whether these windows are open. */
  trade: boolean;
  storage: boolean;
  merchant: boolean;
  market: boolean;
  smith: boolean;
}

export interface MenuActions {
  openChest(): void;
  putAway(): void;
  doubleClick(): void;
  rightClick(): void;
  split(): void;
  lock(): void;
  link(): void;
  bulk(): void;
  destroy(): void;
}

export function itemMenu(about: MenuSituation, act: MenuActions): TouchMenuEntry[] {
  return [...itemMainActions(about, act), ...itemExtraActions(about, act)];
}

function itemMainActions(about: MenuSituation, act: MenuActions): TouchMenuEntry[] {
  if (about.trade) return [{ label: "Teklife ekle", run: act.rightClick }];
  const entries: TouchMenuEntry[] = [];
  const use = useLabel(about);
  if (about.storage && !about.isWorn) entries.push({ label: "Depoya koy", run: act.putAway });
  else if (use) entries.push({ label: use, run: act.doubleClick });
  if (about.isChest && !about.storage) entries.push({ label: "Sandığı aç", run: act.openChest });
  if (about.merchant) entries.push({ label: "Sat", run: act.rightClick, danger: true });
  else if (about.market) entries.push({ label: "Pazara koy", run: act.rightClick });
  else if (about.smith && !about.isMaterial) entries.push({ label: "Demirciye koy", run: act.rightClick });
  return entries;
}

/** Label of the entry that does the same as a double click. */
function useLabel(about: MenuSituation): string | null {
  if (about.isPotion) return "İç";
  if (about.isCosmetic && !about.isWorn) return "Giy";
  if (about.isUsable) return "Kullan";
  if (about.isMaterial) return null;
  return about.isWorn ? "Çıkar" : "Kuşan";
}

function itemExtraActions(about: MenuSituation, act: MenuActions): TouchMenuEntry[] {
  const entries: TouchMenuEntry[] = [];
  if (about.canSplit) entries.push({ label: "Böl", run: act.split });
  if (!about.trade) entries.push({ label: about.isLocked ? "Kilidi Aç" : "Kilitle", run: act.lock });
  entries.push({ label: "Sohbete Bağla", run: act.link });
  if (about.trade || about.isWorn) return entries;
  const canGo = !about.isLocked && !about.isQuestItem;
  if (about.inBulkBox) entries.push({ label: "Toplu kutudan çıkar", run: act.bulk });
  else if (canGo) entries.push({ label: "Toplu kutuya ekle", run: act.bulk });
  if (canGo) entries.push({ label: "Yok Et", run: act.destroy, danger: true });
  return entries;
}
