/*
 * Runs the prize wheel: takes the payment, draws the prizes and hands them out. A request goes
 * through `payFor`, then once per spin through `spin`, `draw` and `give`. `Fortunes` holds the
 * luck of each account, so its characters share free spins and the count towards a sure big prize.
 * `payFor` uses up the free spins, `spin` moves the count, and `viewOf` reports both.
 */
import { cosmeticSlotOf } from "#shared/character/cosmetics";
import { BIG_PRIZE_TIER, prizeItemId } from "#shared/economy/wheel-odds";
import type { WheelPrize, WheelSpin, WheelSpinResult } from "#shared/protocol/economy/wheel";
import { either, nothing, oneOf, record } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { PREMIUM_SHOP } from "../content/shop";
import { WHEEL } from "../content/wheel";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { whenChanged } from "../room/when-changed";
import type { Account } from "../store/accounts";
import { newItem, takeFromBag } from "../store/bag";
import { Depots } from "../store/depots";
import { Mails } from "../store/mails";
import { dayOf, nextMidnight } from "../store/turkish-days";
import { lengthenVip } from "../store/vip";
import { deliver } from "./mail";

const TICKET = "s_wheel_ticket";

interface Luck {
  day: number;
  freeUsed: number;
  /** Spins since the last big prize. */
  unlucky: number;
}

class Fortunes {
  private readonly byAccount = new WeakMap<Account, Luck>();

  of(account: Account): Luck {
    const luck = this.byAccount.get(account) ?? { day: 0, freeUsed: 0, unlucky: 0 };
    const today = dayOf(Date.now());
    // A new day is noticed at the next reading, without a timer. It gives back the free spins but
    // leaves `unlucky` as it was.
    if (luck.day !== today) Object.assign(luck, { day: today, freeUsed: 0 });
    this.byAccount.set(account, luck);
    return luck;
  }
}

on("wheelView", nothing, show);

/** Who sits before the wheel at midnight may spin at once. */
whenChanged((_, now) => dayOf(now), show);

function show(player: Player): void {
  player.send("wheel", viewOf(player));
}

on(
  "wheelSpin",
  either<WheelSpin, WheelSpin>(
    record<{ count: 1; pay: "free" | "ep" | "ticket" }>({ count: oneOf(1), pay: oneOf("free", "ep", "ticket") }),
    record<{ count: 10; pay: "ep" }>({ count: oneOf(10), pay: oneOf("ep") }),
  ),
  (player, { count, pay }) => {
    // The whole price is taken before the first spin, so ten spins are never half paid.
    const refusal = payFor(player, count, pay);
    if (refusal) {
      player.send("wheelResult", { ok: false, message: refusal, view: viewOf(player) });
      return;
    }
    const results = Array.from({ length: count }, () => spin(player, pay === "free"));
    player.refresh();
    const names = results.map(({ prizeId }) => WHEEL.prizes.find(({ id }) => id === prizeId)?.name);
    player.show("wheelResult", { ok: true, message: `Kazandın: ${names.join(", ")}`, results, view: viewOf(player) });
  },
);

/**
 * Returns null once paid, or the reason with nothing taken. The accepted messages allow ten spins
 * only for "ep", so the other two ways can charge for a single spin without looking at `count`.
 */
function payFor({ world, character }: Player, count: WheelSpin["count"], pay: WheelSpin["pay"]): string | null {
  const { account } = character;
  if (pay === "ticket") return takeFromBag(character, TICKET, 1) ? null : "Çark Biletin yok";
  if (pay === "free") {
    const luck = world.part(Fortunes).of(account);
    if (luck.freeUsed >= WHEEL.freePerDay) return "Bugünkü ücretsiz çevirişini kullandın";
    luck.freeUsed += 1;
    return null;
  }
  const price = count === 10 ? WHEEL.x10Cost : WHEEL.cost;
  if (account.premium < price) return "Yeterli Ejder Paran yok";
  account.premium -= price;
  return null;
}

function spin(player: Player, isFree: boolean): WheelSpinResult {
  const luck = player.world.part(Fortunes).of(player.character.account);
  // A free spin may be left out of the count. If it still wins a big prize, it resets the count
  // like any other.
  const counts = !isFree || WHEEL.freeCountsPity;
  if (counts) luck.unlucky += 1;
  // With `pitySpins` at 50 and 49 unlucky spins behind, this one makes 50 and draws from the big
  // prizes alone. A value of 0 switches the rule off.
  const pity = counts && WHEEL.pitySpins > 0 && luck.unlucky >= WHEEL.pitySpins;
  const prize = draw(WHEEL.prizes.filter(({ tier }) => !pity || tier === BIG_PRIZE_TIER));
  if (prize.tier === BIG_PRIZE_TIER) luck.unlucky = 0;
  return { prizeId: prize.id, pity, ...give(player, prize) };
}

/**
 * Walks along the weights. For 5, 3 and 2 a roll of 6 leaves 1 after the first prize and -2 after
 * the second, which wins. The last prize is the fallback should rounding leave nothing below zero.
 */
function draw(prizes: readonly WheelPrize[]): WheelPrize {
  let left = Math.random() * prizes.reduce((sum, { weight }) => sum + weight, 0);
  for (const prize of prizes) {
    left -= prize.weight;
    if (left < 0) return prize;
  }
  return prizes.at(-1)!;
}

function give(player: Player, prize: WheelPrize): Pick<WheelSpinResult, "refund" | "mailed"> {
  const { character } = player;
  const { account } = character;
  const { kind, qty, epValue } = prize;
  if (kind === "ep") account.premium += qty;
  if (kind === "gold") character.gold += qty;
  if (kind === "vip") lengthenVip(account, qty);
  const itemId = prizeItemId(prize, character.cls);
  if (!itemId) return { refund: 0, mailed: false };
  // A cosmetic the account already owns is turned into premium money. At a price of 300 and 20 per
  // cent, 60 comes back; `epValue` stands in when the shop does not sell the item.
  if (cosmeticSlotOf(ITEMS[itemId]) && owns(player, itemId)) {
    const price = PREMIUM_SHOP.find((product) => product.itemId === itemId)?.price ?? epValue;
    const refund = Math.round((price * WHEEL.duplicatePercent) / 100);
    account.premium += refund;
    return { refund, mailed: false };
  }
  return { refund: 0, mailed: deliver(player, [newItem(itemId, qty, { bound: true })], "Kader Çarkı") };
}

/** Whether the account has the item: on a character, in the mail or in the depot. A look on loan does not count. */
function owns({ world, character: { account } }: Player, itemId: string): boolean {
  const mails = world.part(Mails);
  const kept = [
    ...world.part(Depots).of(account).slots,
    ...account.characters.flatMap(({ bag, costumes }) => [...bag, ...Object.values(costumes)]),
    ...account.characters.flatMap(({ id }) => mails.of(id)).flatMap(({ items }) => items),
  ];
  return kept.some((item) => item?.itemId === itemId && item.expiresAt === undefined);
}

/**
 * `pityLeft` includes the sure spin itself: with `pitySpins` at 50 and 49 unlucky spins it shows
 * 1, meaning the next one. It does not go below 1.
 */
function viewOf({ world, character }: Player) {
  const { freeUsed, unlucky } = world.part(Fortunes).of(character.account);
  const now = Date.now();
  return {
    freeLeft: Math.max(0, WHEEL.freePerDay - freeUsed),
    resetInMs: nextMidnight(now) - now,
    pityLeft: Math.max(1, WHEEL.pitySpins - unlucky),
  };
}
