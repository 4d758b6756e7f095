/** What a material does when it is used on an item. */
import { FULL_BONUSES } from "#shared/items/bonus-text";
import type { MaterialKind } from "#shared/protocol/items";
import { NOT_EQUIPMENT_TEXT } from "#windows/smith/enchant-transfer";
import type { PickedItem } from "#windows/smith/picked-item";

export type MaterialEffect =
  | { kind: "error"; message: string }
  | { kind: "enchantAdd" }
  /** `question`: asked before; null if it isn't necessary. */
  | { kind: "enchantChange"; question: string | null }
  | { kind: "transfer" }
  | { kind: "blacksmith" };

/** Materials that are used on the item that they are dropped on, instead of changing places with it. */
export const WORKING_MATERIALS: ReadonlySet<MaterialKind | undefined> = new Set([
  "upgrade",
  "enchant_change",
  "enchant_add",
  "blessing",
  "protection",
  "transfer",
]);

const refuse = (message: string): MaterialEffect => ({ kind: "error", message });

export function materialTargetRule(kind: MaterialKind, { slot, bonusCount, name }: PickedItem): MaterialEffect {
  if (slot === "material") return refuse(NOT_EQUIPMENT_TEXT);
  switch (kind) {
    case "enchant_change": {
      if (bonusCount === 0) return refuse("Bu eşyada değiştirilecek efsun yok");
      const isFull = bonusCount >= FULL_BONUSES;
      return {
        kind: "enchantChange",
        question: isFull ? `${name} 5/5! Efsunlar yeniden çekilecek. Emin misin?` : null,
      };
    }
    case "enchant_add":
      return bonusCount >= FULL_BONUSES ? refuse("Eşyada boş efsun yuvası yok") : { kind: "enchantAdd" };
    case "transfer":
      return { kind: "transfer" };
    case "upgrade":
    case "blessing":
    case "protection":
      return { kind: "blacksmith" };
    default:
      return refuse("Bu malzeme eşyaya uygulanamaz");
  }
}
