import type { WindowEntry } from "#windows/window-entry";
import type { RankingsWindow } from "./rankings-window";

export const RANKING: WindowEntry<{ guild: { rankings: RankingsWindow } }> = {
  name: "Sıralama",
  key: "KeyR",
  help: "Sıralama",
  icon: "M3 21v-5.5h6V21M9 21v-9h6v9M15 17h6v4M3 21h18M12 2.5l1.1 2.3 2.4.3-1.8 1.7.5 2.4L12 8l-2.2 1.2.5-2.4-1.8-1.7 2.4-.3z",
  toggle: ({ guild }) => guild.rankings.toggle(),
  close: ({ guild }) => guild.rankings.close(),
};
