/*
 * Raises an item one step at the smith, or makes the player pay for a failed try. The handler
 * first works through whatever can refuse the request, then settles the payment, and only then
 * rolls, so the price does not depend on the outcome. `raise` or `fail` changes the item in place
 * and returns the text for the answer.
 */
import { rareTierOf } from "#shared/items/item-colors";
import { scaledUpgradeGold } from "#shared/items/smith-scaling";
import type { ItemInstance, ItemRef, UpgradeStep } from "#shared/protocol/items";
import { both, flag, record, yes } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { RULES } from "../content/rules";
import { UPGRADE } from "../content/smith";
import { announce } from "../room/announcing";
import { done, refused } from "../room/answers";
import { happened } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { itemAt } from "../store/bag";
import type { Character } from "../store/character";
import { pay } from "../store/payment";
import { itemRef } from "./bag";

export const SMITH_FAR = "Demirci'nin yanına git";
const NEWS_FROM = 7;

interface Wishes {
  blessing: boolean;
  protection: boolean;
  acceptGift?: true;
  mitikConfirm?: true;
}

on(
  "upgrade",
  both(itemRef, record<Wishes>({ blessing: flag, protection: flag, acceptGift: yes, mitikConfirm: yes })),
  (player, request) => {
    const { character, room } = player;
    if (!player.isNear(room.info.npc)) return refused(SMITH_FAR);
    const item = itemAt(character, request);
    const def = item && ITEMS[item.itemId];
    if (!item || !def || def.slot === "material") return refused("Bu eşya geliştirilemez");
    // Indexed by the present level: a +3 item reads entry 3. Past the last entry there is no step,
    // which is how a finished item is recognised.
    const step = UPGRADE[item.plus];
    if (!step) return refused("Eşya zaten en yüksek seviyede");

    const isMitik = rareTierOf(def) === "mitik";
    if (isMitik && !request.mitikConfirm) return refused("Mistik eşya yok olabilir; önce onaylamalısın");
    // What would not help is not spent.
    const blessed = request.blessing && !isMitik && step.chance < 100;
    // Uses the same limit as `fail`: below `downgradeFrom` a failure takes no level, so protection
    // would buy nothing there. Change both places together.
    const isProtected = request.protection && item.plus >= RULES.downgradeFrom;
    const materials = [{ itemId: step.materialItem, qty: step.materialQty }];
    if (blessed) materials.push({ itemId: "blessing", qty: 1 });
    if (isProtected) materials.push({ itemId: "protection", qty: 1 });
    const gold = scaledUpgradeGold(step.gold, def.levelReq, RULES.upgradeGold);
    const payment = pay(character, { materials, gold }, request.acceptGift || item.bound === true);
    if (payment.refusal !== undefined) return refused(payment.refusal);
    // Binds the item even when the roll below fails, because the gifts are already spent.
    if (payment.withGifts) item.bound = true;

    // The roll is at least 0 and below 100, so a chance of 100 or more succeeds every time.
    const success = Math.random() * 100 < chanceOf(step, isMitik, blessed);
    const message = success
      ? raise(player, item, step, def.name)
      : fail(character, request, item, isProtected, isMitik);
    player.refresh();
    return done({ success, message });
  },
);

/**
 * A step without its own `mitikChance` falls back to `chance`. With a chance of 40 and a bonus of
 * 10, a blessed ordinary item gets 50.
 */
function chanceOf({ chance, mitikChance = chance }: UpgradeStep, isMitik: boolean, blessed: boolean): number {
  if (isMitik) return mitikChance;
  return chance + (blessed ? RULES.blessingBonusPercent : 0);
}

function raise(player: Player, item: ItemInstance, { targetLevel }: UpgradeStep, name: string): string {
  const { world, character } = player;
  item.plus = targetLevel;
  happened("did", player, "upgrade");
  if (targetLevel >= NEWS_FROM) {
    const text = `${character.name} +${targetLevel} ${name} bastı!`;
    announce(world, { text, kind: "upgrade", tier: targetLevel === UPGRADE.length ? "big" : "medium" });
  }
  return `${name} artık +${targetLevel}`;
}

/** Protection keeps the level, but not the lives of a mythical piece. */
function fail(character: Character, ref: ItemRef, item: ItemInstance, isProtected: boolean, isMitik: boolean): string {
  const name = ITEMS[item.itemId]?.name ?? "";
  if (isMitik) {
    // With three lives, the first two failures go on to the level rules below and the third
    // destroys the piece. `raise` does not reset the count, so failures add up across levels.
    item.fails = (item.fails ?? 0) + 1;
    if (item.fails >= RULES.mitikLives) {
      if ("slot" in ref) delete character.equipped[ref.slot];
      else character.bag[ref.invIndex] = null;
      // Emptying the place with null, instead of cutting it out, keeps the indexes of the other
      // bag items.
      return `${name} son hakkını da yitirdi ve yok oldu`;
    }
  }
  if (item.plus < RULES.downgradeFrom) return "Yükseltme başarısız oldu";
  if (isProtected) return "Yükseltme başarısız oldu, ama seviye korundu";
  // With `downgradeFrom` at 5, a +5 item falls to +4 and further failures leave it there.
  item.plus -= 1;
  return `Yükseltme başarısız oldu: ${name} +${item.plus} seviyesine düştü`;
}
