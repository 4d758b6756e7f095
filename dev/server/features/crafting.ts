import { CRAFT_BLOCKER_TEXTS, craftBlocker } from "#shared/items/craft-check";
import type { RecipeDef } from "#shared/protocol/catalogue/recipes";
import type { GiftConsent } from "#shared/protocol/items";
import { id, record, whole, yes } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { RECIPES } from "../content/recipes";
import { type Answer, done, refused } from "../room/answers";
import { happened } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { beginTravelCast, isBusy } from "../simulation/slow-work";
import { giftTag, newItem, placeableSlots, putIntoBag } from "../store/bag";
import { pay } from "../store/payment";

const PIECE_MS = 3_000;
const MOST_IN_FIELD = 10;

on("craft", record<GiftConsent & { recipeId: string }>({ recipeId: id, acceptGift: yes }), (player, request) => {
  const recipe = RECIPES.find((known) => known.id === request.recipeId);
  if (!player.isNear(player.room.info.crafter)) return refused("Minik'in yanına git");
  if (!recipe || recipe.bossOnly) return refused("Minik bunu yapmayı bilmiyor");
  return make(player, recipe, request.acceptGift === true);
});

/** Makes one piece after another, until the order is done or something stops it. */
on(
  "fieldCraft",
  record<GiftConsent & { recipeId: string; count: number }>({
    recipeId: id,
    count: whole(1, MOST_IN_FIELD),
    acceptGift: yes,
  }),
  (player, { recipeId, count, acceptGift }) => {
    const { character, state } = player;
    const recipe = RECIPES.find((known) => known.id === recipeId);
    if (!recipe || !character.recipes.includes(recipeId)) return refused("Bu tarifi bilmiyorsun");
    if (state.dead || state.mounted) return refused(state.dead ? "Ölüyken üretemezsin" : "Önce attan in");
    if (isBusy(player)) return refused("Önce elindeki işi bitir");
    const blocker = craftBlocker({ items: ITEMS }, view(player), recipe, placeableSlots(character));
    if (blocker) return refused(CRAFT_BLOCKER_TEXTS[blocker]);

    const label = ITEMS[recipe.resultItem]?.name;
    let made = 0;
    let tried = 0;
    const next = (): void => {
      const cast = {
        ms: PIECE_MS,
        what: "craft",
        label: count > 1 ? `${label} ${tried + 1}/${count}` : label,
      } as const;
      beginTravelCast(player, cast, finishPiece, () => finish());
    };
    const finishPiece = (): void => {
      const answer = make(player, recipe, acceptGift === true);
      if (!answer.ok) {
        finish(answer);
        return;
      }
      tried += 1;
      if (answer.success) made += 1;
      player.changed();
      if (tried < count) next();
      else finish();
    };
    const finish = (stopped?: Answer): void => {
      if (tried === 0) player.answer("fieldCraft", stopped ?? refused("Üretim yarıda kaldı"));
      else player.answer("fieldCraft", done({ success: made > 0, message: orderText(made, tried, label) }));
    };
    next();
    return undefined;
  },
);

function orderText(made: number, tried: number, name = ""): string {
  if (made === 0) return "Üretim başarısız oldu, malzemeler harcandı";
  return made === tried ? `Üretildi: ${made} × ${name}` : `${tried} denemeden ${made} tanesi tuttu: ${name}`;
}

function make(player: Player, recipe: RecipeDef, acceptGift: boolean): Answer {
  const { character } = player;
  const blocker = craftBlocker({ items: ITEMS }, view(player), recipe, placeableSlots(character));
  if (blocker) return refused(CRAFT_BLOCKER_TEXTS[blocker]);
  const payment = pay(character, recipe, acceptGift);
  if (payment.refusal !== undefined) return refused(payment.refusal);
  const name = ITEMS[recipe.resultItem]?.name;
  const success = Math.random() * 100 < recipe.chance;
  if (success) {
    putIntoBag(character, newItem(recipe.resultItem, recipe.resultQty, giftTag(payment.withGifts)));
    happened("did", player, "craft");
  }
  const message = success ? `Üretildi: ${name}` : "Üretim başarısız oldu, malzemeler harcandı";
  return done({ success, message });
}

function view({ character }: Player) {
  return { level: character.level, gold: character.gold, inventory: character.bag };
}
