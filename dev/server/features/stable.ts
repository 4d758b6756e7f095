import { HORSE_COAT_LABELS, HORSE_COATS, HORSE_LOCKED_TEXT } from "#shared/character/mounts";
import { oneOf, record } from "../checks";
import { RULES } from "../content/rules";
import { done, refused } from "../room/answers";
import { on } from "../room/messages";

on("mountCoat", record({ coat: oneOf(...HORSE_COATS) }), (player, { coat }) => {
  const { character, room } = player;
  const { mount } = character;
  if (!player.isNear(room.info.stable)) return refused("Seyis'in yanına git");
  if (!mount.owned) return refused(HORSE_LOCKED_TEXT);
  if (mount.coat === coat) return refused("Atın zaten bu renkte");
  if (character.gold < RULES.mountCoatGold) return refused("Yeterli altının yok");
  character.gold -= RULES.mountCoatGold;
  mount.coat = coat;
  player.refresh();
  return done({ message: `Atın artık ${HORSE_COAT_LABELS[coat].toLocaleLowerCase("tr")}` });
});
