import type { HorseCoat } from "#shared/protocol/words";
import type { ItemContext } from "#windows/item-context";
import type { MountPanel } from "./mount-panel";

/** Where the stable keeper dyes the horse. */
export type CoatDialog = Pick<MountPanel, "openDialog" | "closeDialog" | "dialogOpen">;

/** The stable keeper's trade with those who own a horse. */
export function coatRequests(items: ItemContext, dialog: CoatDialog | undefined, isPending: () => boolean) {
  const { map, request } = items;
  const coats = {
    /** False for who has no horse. */
    open(): boolean {
      const { latest } = items;
      if (!latest?.mount?.owned || !dialog || !map.stable) return false;
      const look = latest.costumes.mountLook;
      dialog.openDialog(
        map.stable.name ?? "Seyis",
        latest.mount,
        latest.gold,
        map.rules.mountCoatGold ?? 0,
        isPending(),
        look ? items.nameOf(look) : null,
      );
      return true;
    },
    refresh(): void {
      if (dialog?.dialogOpen) coats.open();
    },
    close: () => dialog?.closeDialog() === true,
    pick: (coat: HorseCoat) => request("mountCoat", { coat }),
  };
  return coats;
}
