/** Builds what concerns only the own character: points, skills, buffs, the horse, travelling. */
import { coatSwatch } from "#entities/horses/horse-coats";
import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import { materialUseText } from "#ui/items/item-texts";
import { BuffBar } from "#windows/buffs/buff-bar";
import { CharacterPanel } from "#windows/character/character-panel";
import { MountPanel } from "#windows/mount/mount-panel";
import { TravelCastBar } from "#windows/mount/travel-cast-bar";
import type { ViewParts } from "./build-views";

export interface CharacterParts {
  character: CharacterPanel;
  buffs: BuffBar;
  mount: MountPanel;
  travelCast: TravelCastBar;
}

export function buildCharacter(session: WorldSession, { map }: LoadedWorld, { hud }: ViewParts): CharacterParts {
  const { rules, skills, powerData, research } = map;
  const character = new CharacterPanel(hud.root, skills, session.send, session.pending, {
    ...rules,
    classes: powerData?.classes,
    systemsMap: map,
    research,
  });
  const buffs = new BuffBar(hud.root, skills);
  buffs.itemTitle = (itemId) => materialUseText(map, itemId);
  const mount = new MountPanel(hud.root, coatSwatch, (coat) => session.parts?.ui.pickCoat(coat));
  const travelCast = new TravelCastBar(hud.root);
  session.messages.route({
    travelCast(message, arrivedAt) {
      const refusal = travelCast.onCast(message, arrivedAt);
      if (refusal) hud.notice(refusal, "error");
    },
  });
  return { character, buffs, mount, travelCast };
}
