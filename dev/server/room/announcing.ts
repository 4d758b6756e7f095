import type { AnnounceMessage } from "../../../src/shared/protocol/social/announcements";
import type { World } from "../store/world";

/** News for everybody in the game. */
export function announce(world: World, news: AnnounceMessage): void {
  for (const player of world.online.values()) player.send("announce", news);
}
