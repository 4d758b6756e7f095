import { ownEntry } from "#shared/own-entry";
import type { ClassId } from "#shared/protocol/words";

export const CLASS_NAMES: Record<ClassId, string> = {
  warrior: "Savaşçı",
  assassin: "Suikastçı",
  mage: "Büyücü",
};

/** An unknown class keeps its id. */
export function nameOfClass(cls: string): string {
  return ownEntry(CLASS_NAMES, cls) ?? cls;
}

/** Looks and bodies need a class: whatever is unknown is dressed as a warrior. */
export function classOf(id: string): ClassId {
  return id === "assassin" || id === "mage" ? id : "warrior";
}
