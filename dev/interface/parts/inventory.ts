import type { ItemRef } from "#shared/protocol/items";
import { bulkEntries } from "#windows/inventory/bulk-rules";
import { InventoryWindow } from "#windows/inventory/inventory-window";
import type { Stage } from "../stage";

export const ways = ["", "bulk", "rows", "moved"];

export function show({ hud, map, self, tooltip, log }: Stage, way: string): void {
  const say =
    (what: string) =>
    (...words: unknown[]): void =>
      log(what, ...words);
  const bag = new InventoryWindow(
    hud,
    map,
    tooltip,
    {
      click: say("click"),
      isSingleClick: () => false,
      doubleClick: say("double click"),
      rightClick: say("right click"),
      menu: (ref: ItemRef) => [
        { label: "Kullan", run: () => log("use", ref) },
        { label: "Sohbete bağla", run: () => log("link", ref) },
        { label: "Yok et", danger: true, run: () => log("destroy", ref) },
      ],
      drop: say("drop"),
      storageDrop: say("from the depot"),
      destroy: say("destroy"),
      sort: say("sort"),
      recipes: say("recipes"),
      buyRow: say("buy row"),
      bulk: {
        add: say("mark"),
        remove: say("unmark"),
        sell: say("sell"),
        destroy: say("destroy all"),
        clear: say("clear"),
      },
    },
    () => null,
  );
  bag.setView(self);
  bag.show(true);
  const uids = self.inventory.flatMap((item, index) => (item && index % 3 === 1 ? [item.uid] : [])).slice(0, 9);
  if (way === "bulk") {
    bag.setBulk({
      entries: bulkEntries(uids, self.inventory, map.items, map.rules.sellDivisor),
      canSell: false,
      busy: false,
    });
    bag.showBulk(true);
  }
  if (way === "moved") requestAnimationFrame(pullToTheEdge);
  if (way === "rows") document.querySelector<HTMLElement>('.inv-tab[data-page="2"]')?.click();
}

/** Drags the bag by its title bar to the right edge of the screen. */
function pullToTheEdge(): void {
  const head = document.querySelector(".inventory > .gw-head")!;
  const { left, top } = head.getBoundingClientRect();
  const [x, y] = [left + 30, top + 20];
  const send = (type: string, clientX: number) =>
    head.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType: "mouse", clientX, clientY: y }));
  send("pointerdown", x);
  send("pointermove", innerWidth - 4);
  send("pointerup", innerWidth - 4);
}
