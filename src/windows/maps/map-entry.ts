import { isConfirmOpen } from "#ui/frame/dialogs";
import type { WindowEntry } from "#windows/window-entry";
import type { WorldMap } from "./world-map";

export const MAP: WindowEntry<{ worldMap: WorldMap }> = {
  name: "Harita",
  key: "KeyM",
  help: "Harita",
  icon: "M3 6l6-2.5 6 2.5 6-2.5V18l-6 2.5L9 18l-6 2.5zM9 3.5V18M15 6v14.5",
  toggle: ({ worldMap }) => {
    if (!isConfirmOpen()) worldMap.toggleBig();
  },
  close: ({ worldMap }) => worldMap.closeBig(),
};
