import type { ClassId } from "#shared/protocol/words";

export const CLASS_NAMES: Record<ClassId, string> = {
  warrior: "Savaşçı",
  assassin: "Suikastçı",
  mage: "Büyücü",
};

/** Looks and bodies need a class: whatever is unknown is dressed as a warrior. */
export function classOf(id: string): ClassId {
  return id === "assassin" || id === "mage" ? id : "warrior";
}
