import type { WindowEntry } from "#windows/window-entry";
import type { PetWindow } from "./pet-window";

export const PETS: WindowEntry<{ ui: { togglePets(): void; windows: { pets: PetWindow } } }> = {
  name: "Petler",
  key: "KeyP",
  help: "Petler: çağır, besle, kuşandır",
  icon: "M12 12.3c-2.9 0-5.4 2.7-5.4 5.1 0 1.7 1.2 2.9 2.7 2.9 1 0 1.7-.6 2.7-.6s1.7.6 2.7.6c1.5 0 2.7-1.2 2.7-2.9 0-2.4-2.5-5.1-5.4-5.1zM4.2 12.8l-.4-2M8.8 8.3l-.3-3M15.2 8.3l.3-3M19.8 12.8l.4-2",
  toggle: ({ ui }) => ui.togglePets(),
  close: ({ ui }) => ui.windows.pets.close(),
};
