import { ownEntry } from "#shared/own-entry";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import { confirmDialog } from "#ui/frame/dialogs";
import type { ItemContext } from "#windows/item-context";
import { inBag } from "#windows/item-places";
import { petReleaseLines } from "./pet-model";
import type { PetHandlers } from "./pet-window";

/** What the player does with the own animals. */
export function petRequests(items: ItemContext): PetHandlers {
  const { map, host, notice } = items;
  const request: typeof items.request = (type, payload) => !items.tradeBusy() && items.request(type, payload);
  return {
    summon: (uid) => request("petSummon", { uid }),
    dismiss: () => request("petDismiss", EMPTY_PAYLOAD),
    feed: (petUid, { uid }) => items.request("useItem", { uid, petUid }),
    rename: (uid, name) => request("petRename", { uid, name }),
    async release({ uid, name, level }) {
      const isSure = await confirmDialog(
        host,
        `${name} (Sv. ${level}) serbest bırakılsın mı?`, // pets out of equal eggs have the same name
        petReleaseLines(name),
        "Serbest bırak",
      );
      if (isSure) request("petRelease", { uid });
    },
    unequip: (uid, slot) => request("petUnequip", { uid, slot }),
    drop(uid, slot, ref) {
      if (items.tradeBusy()) return;
      const item = items.itemAt(ref);
      const kind = item && ownEntry(map.pets?.items ?? {}, item.itemId)?.kind;
      if (item && "invIndex" in ref && kind === slot) {
        request(
          "petEquip",
          inBag(items, item, (place) => ({ uid, ...place })),
        );
      } else notice("Bu eşya bu yuvaya takılamaz", "error");
    },
  };
}
