import type { WindowEntry } from "#windows/window-entry";
import type { SeasonController } from "./season-controller";

export const SEASON: WindowEntry<{ season: SeasonController }> = {
  name: "Sezon Yolu",
  key: "KeyY",
  help: "Sezon Yolu: oynadıkça açılan ödüller",
  icon: "M4 21.2c.5-4.7 13-2.8 13-7.2 0-3.4-7.5-2-7.5-5.5M9.5 9V2.5l7 2.3-7 2.5",
  toggle: ({ season }) => season.toggle(),
  close: ({ season }) => season.escape(),
};
