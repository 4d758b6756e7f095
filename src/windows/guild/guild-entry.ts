import type { WindowEntry } from "#windows/window-entry";
import type { GuildController } from "./guild-controller";

export const GUILD: WindowEntry<{ guild: GuildController }> = {
  name: "Lonca",
  key: "KeyG",
  help: "Lonca",
  icon: "M12 2.7l7.8 2.6v6c0 4.9-3.2 8.2-7.8 10-4.6-1.8-7.8-5.1-7.8-10v-6zM12 7.5l3.8 3.9-3.8 3.9-3.8-3.9z",
  toggle: ({ guild }) => guild.guild.toggle(),
  close: ({ guild }) => guild.guild.close(),
};
