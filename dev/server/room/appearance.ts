import type { CosmeticSlot } from "#shared/protocol/words";
import { ITEMS } from "../content/items/catalogue";
import type { Character } from "../store/character";
import { activePet } from "../store/character-stats";
import { vipOf } from "../store/vip";
import type { Player } from "./player";

/** Writes into the room state what others see of the character. */
export function showAppearance({ character, state }: Player): void {
  const { equipped, costumes, mount } = character;
  const pet = activePet(character);
  state.name = character.name;
  state.cls = character.cls;
  state.level = character.level;
  state.flag = character.flag;
  state.vip = vipOf(character.account).level;
  state.weaponId = equipped.weapon?.itemId ?? "";
  state.weaponPlus = equipped.weapon?.plus ?? 0;
  state.armorId = equipped.armor?.itemId ?? "";
  state.armorPlus = equipped.armor?.plus ?? 0;
  state.shieldId = equipped.shield?.itemId ?? "";
  state.costumeId = costumes.costume?.itemId ?? "";
  state.weaponLookId = costumes.weaponLook?.itemId ?? "";
  state.nameFrame = style(character, "nameFrame");
  const looks = (["footRing", "weaponGlow", "armorGlow", "skillFx", "title"] as const).map((slot) =>
    style(character, slot),
  );
  state.cosFx = looks.some((look) => look !== "") ? looks.join("|") : "";
  state.mountCoat = style(character, "mountLook") || mount.coat;
  state.petSpecies = pet?.species ?? "";
  state.petName = pet?.name ?? "";
}

/** The model of a look is its kind and its style: `ring_fire`. */
function style({ costumes }: Character, slot: CosmeticSlot): string {
  const item = costumes[slot];
  return item ? (ITEMS[item.itemId]?.model.replace(/^[a-z]+_/, "") ?? "") : "";
}
