import type { InspectedItem } from "#shared/protocol/social/inspect";
import type { EquipSlot } from "#shared/protocol/words";
import { InspectWindow } from "#windows/inventory/inspect-window";
import type { Stage } from "../stage";

export const ways = ["", "hidden"];

export function show({ hud, map, self, tooltip }: Stage, way: string): void {
  const window = new InspectWindow(hud, map, tooltip, map.titles ?? []);
  window.load("someone", "Gülbaharhanımkız", () => {});
  const hidden = way === "hidden";
  const items = Object.entries(self.equipped).flatMap(([slot, item]): InspectedItem[] =>
    item ? [{ ...item, slot: slot as EquipSlot, name: map.items[item.itemId]?.name ?? "" }] : [],
  );
  window.set({
    playerId: "someone",
    name: "Gülbaharhanımkız",
    cls: "assassin",
    level: 84,
    flag: "tr",
    guild: "Bozkıratlıları12",
    duel: { wins: 41, losses: 12 },
    hidden,
    power: 51_230,
    costumes: [{ slot: "costume", name: "Ejder Soyu Kostümü" }],
    items: hidden ? [] : items,
  });
}
