import type { CharacterLook, ItemInstance } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";

/** What the own character is seen in. */
export function previewLook({ cls, equipped, costumes }: SelfView): CharacterLook & { armorPlus: number } {
  const id = (item: ItemInstance | null | undefined): string => item?.itemId ?? "";
  const { weapon, armor, shield } = equipped;
  return {
    cls,
    weaponId: id(weapon),
    armorId: id(armor),
    costumeId: id(costumes.costume),
    weaponLookId: weapon ? id(costumes.weaponLook) : "",
    weaponPlus: weapon?.plus ?? 0,
    armorPlus: armor?.plus ?? 0,
    shieldId: id(shield),
  };
}
