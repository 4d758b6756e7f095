import { whenChanged } from "../room/when-changed";
import { vipOf } from "../store/vip";

/**
 * VIP time belongs to the account: it also changes when another character buys it, a friend gives it, or it runs out.
 */
whenChanged(
  ({ character }, now) => vipOf(character.account, now).active,
  (player) => {
    player.refresh();
    if (!vipOf(player.character.account).active)
      player.send("progressNotice", { text: "VIP süren doldu, avantajların sona erdi" });
  },
);
