import type { WindowEntry } from "#windows/window-entry";
import type { CharacterPanel } from "./character-panel";

export const CHARACTER: WindowEntry<{ character: CharacterPanel }> = {
  name: "Karakter",
  key: "KeyC",
  help: "Nitelikler",
  icon: "M12 11.5a4.2 4.2 0 1 0 0-8.4 4.2 4.2 0 0 0 0 8.4zM4 21c.4-4.6 3.4-7 8-7s7.6 2.4 8 7",
  toggle: ({ character }) => character.toggle("stats"),
  close: ({ character }) => character.close(),
};

export const SKILLS: WindowEntry<{ character: CharacterPanel }> = {
  name: "Beceriler",
  key: "KeyK",
  help: "Beceriler: puan ver, geliştir, sıfırla",
  icon: "M10 2.5c.7 5.3 2.3 6.9 7.5 7.5-5.2.7-6.8 2.3-7.5 7.5-.7-5.2-2.3-6.8-7.5-7.5 5.2-.6 6.8-2.2 7.5-7.5zM18.5 15.5v6M15.5 18.5h6",
  toggle: ({ character }) => character.toggle("skills"),
  close: ({ character }) => character.close(),
};
