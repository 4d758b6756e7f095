/** Which items lie on the quick slots, kept for each character. */

import type { ActionId } from "#control/input/key-bindings";
import { localStoreOrNull } from "#platform/page/page";
import { countItem } from "#shared/items/bag";
import { pickPotion } from "#shared/items/potions";
import type { BagSlot, ItemDef } from "#shared/protocol/items";
import type { PotionKind } from "#shared/protocol/words";

export const EXTRA_SLOTS = 4;
const USABLE_KINDS: ReadonlySet<string | undefined> = new Set(["potion", "xp_scroll", "pet_food"]);

export class QuickSlotStore {
  private readonly key: string;
  private readonly potions: Partial<Record<PotionKind, string>> = {};
  private readonly extra: (string | null)[] = Array(EXTRA_SLOTS).fill(null);

  constructor(
    characterName: string,
    private readonly storage: Storage | null = localStoreOrNull(),
  ) {
    this.key = `mmo.quick.${characterName}`;
    const stored = this.read();
    for (const kind of ["hp", "mp"] as const) {
      const itemId = stored[kind];
      if (typeof itemId === "string") this.potions[kind] = itemId;
    }
    this.extra.forEach((_, index) => {
      const itemId = stored[`x${index}`];
      if (typeof itemId === "string") this.extra[index] = itemId;
    });
  }

  get(kind: PotionKind): string | null {
    return this.potions[kind] ?? null;
  }

  set(kind: PotionKind, itemId: string | null): void {
    if (itemId) this.potions[kind] = itemId;
    else delete this.potions[kind];
    this.save();
  }

  /** 0 to 3. */
  getSlot(index: number): string | null {
    return this.extra[index] ?? null;
  }

  setSlot(index: number, itemId: string | null): void {
    if (!(index in this.extra)) return;
    this.extra[index] = itemId || null;
    this.save();
  }

  private read(): Record<string, unknown> {
    try {
      const stored: unknown = JSON.parse(this.storage?.getItem(this.key) ?? "null");
      return typeof stored === "object" && stored !== null ? (stored as Record<string, unknown>) : {};
    } catch {
      return {};
    }
  }

  private save(): void {
    const bound: Record<string, string> = { ...this.potions };
    this.extra.forEach((itemId, index) => {
      if (itemId) bound[`x${index}`] = itemId;
    });
    try {
      if (Object.keys(bound).length > 0) this.storage?.setItem(this.key, JSON.stringify(bound));
      else this.storage?.removeItem(this.key);
    } catch {
      // Without storage, the slots are lost when the page closes.
    }
  }
}

/** Of an extra slot, 0 to 3. */
export function quickActionId(index: number): ActionId {
  return `quick${index + 1}` as ActionId;
}

/** Key of the kind in the tracker of the potion cooldowns. */
export function potionCooldownKey(kind: PotionKind): string {
  return `potion:${kind}`;
}

export function isQuickUsable(def: ItemDef | undefined, itemId: string, extraIds: readonly string[] = []): boolean {
  return def !== undefined && (USABLE_KINDS.has(def.materialKind) || extraIds.includes(itemId));
}

/** The potion that the player has bound, as long as there is any; else the strongest. */
export function bestQuickPotion(
  bag: readonly BagSlot[],
  items: Record<string, ItemDef>,
  kind: PotionKind,
  level: number,
  bound: string | null,
): { itemId: string | null; count: number } {
  const itemId = pickPotion(bag, items, kind, level, bound);
  return { itemId, count: itemId ? countItem(bag, itemId) : 0 };
}
