import { whenChanged } from "../room/when-changed";
import { vipOf } from "../store/vip";

/** It is the account's: another character may have bought it, a friend given it, and it ends while one plays. */
whenChanged(
  ({ character }, now) => vipOf(character.account, now).active,
  (player) => {
    player.refresh();
    if (!vipOf(player.character.account).active)
      player.send("progressNotice", { text: "VIP süren doldu, avantajların sona erdi" });
  },
);
