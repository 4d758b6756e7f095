import { id, record } from "../checks";
import { PREMIUM_SHOP } from "../content/shop";
import { done, refused } from "../room/answers";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { whenChanged } from "../room/when-changed";
import { newItem } from "../store/bag";
import { lengthenVip } from "../store/vip";
import { deliver } from "./mail";
import { openPremiumTrack } from "./season";

const DAY = 86_400_000;

on("premiumBuy", record({ productId: id }), (player, { productId }) => {
  const { account } = player.character;
  const product = PREMIUM_SHOP.find((known) => known.id === productId);
  if (!product) return refused("Böyle bir ürün yok");
  const give = SPECIAL[productId] ?? (product.itemId && ITEM);
  if (product.status !== "satista" || !give) return refused("Bu ürün henüz satışta değil");
  if (account.premium < product.price) return refused("Yeterli Ejder Paran yok");
  const answer = give(player, product);
  if (answer.ok) account.premium -= product.price;
  return answer;
});

/** All characters of the account spend from one purse. */
whenChanged(
  ({ character }) => character.account.premium,
  (player) => player.changed(),
);

type Give = (player: Player, product: (typeof PREMIUM_SHOP)[number]) => ReturnType<typeof done>;

const SPECIAL: Record<string, Give | undefined> = {
  vip_30(player, { days = 30 }) {
    const { account } = player.character;
    lengthenVip(account, days);
    player.refresh();
    return done({ message: `${days} gün VIP kazandın!` });
  },
  premium_pass: (player) =>
    openPremiumTrack(player)
      ? done({ message: "Premium Sezon Yolu açıldı" })
      : refused("Premium Sezon Yolu zaten açık ya da sezon kapalı"),
};

const ITEM: Give = (player, { itemId = "", name, days }) => {
  const expiry = days ? { expiresAt: Date.now() + days * DAY } : {};
  const isMailed = deliver(player, [newItem(itemId, 1, { bound: true, ...expiry })], name);
  return done({ message: isMailed ? `${name} posta kutunda` : `${name} çantanda` });
};
