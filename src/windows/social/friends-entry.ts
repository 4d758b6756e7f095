import type { WindowEntry } from "#windows/window-entry";
import type { SocialController } from "./social-controller";

export const FRIENDS: WindowEntry<{ social: SocialController }> = {
  name: "Arkadaşlar",
  key: "KeyO",
  help: "Arkadaşlar",
  icon: "M9 11a3.7 3.7 0 1 0 0-7.4A3.7 3.7 0 0 0 9 11zM2.3 20.5c.3-4.3 2.9-6.5 6.7-6.5s6.4 2.2 6.7 6.5M15.5 4a3.7 3.7 0 0 1 0 6.7M18 14.3c2.3.9 3.6 3 3.8 6.2",
  toggle: ({ social }) => social.toggleFriends(),
  close: ({ social }) => social.closeWindow(),
};
