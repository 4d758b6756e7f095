/** Positions of the coins in a pile of gold. The drop's id is the random seed, so all players see the same pile. */
import { clamp01 } from "#shared/clamp";
import { fnv1a, mulberry32, type Rng } from "#shared/random/rng";

/** Metres. */
export const COIN_DIAMETER = 0.035;
export const COIN_THICKNESS = 0.004;

export type GoldTier = "few" | "heap" | "hoard";

/** Position relative to the middle of the pile, metres; angles in radians. */
export interface Coin {
  x: number;
  y: number;
  z: number;
  rx: number;
  ry: number;
  rz: number;
}

export interface GoldPile {
  tier: GoldTier;
  coins: readonly Coin[];
  pouch: { x: number; z: number; yaw: number } | null;
}

const COIN_COUNTS: Readonly<Record<GoldTier, readonly [min: number, max: number]>> = {
  few: [5, 9],
  heap: [26, 40],
  hoard: [52, 72],
};
const MOST_COINS_ON_LOW = 24;

/** The mound below the coins, metres. */
export const GOLD_MOUNDS = { heap: { radius: 0.08, height: 0.035 }, hoard: { radius: 0.12, height: 0.055 } };

/** The random numbers for the look of a drop. */
export function lootRandom(seed: string): Rng {
  return mulberry32(fnv1a(seed));
}

function goldTier(amount: number): GoldTier {
  return amount < 100 ? "few" : amount < 1000 ? "heap" : "hoard";
}

export function goldCoinCount(amount: number, low: boolean): number {
  const tier = goldTier(amount);
  const [min, max] = COIN_COUNTS[tier];
  const share = { few: amount / 100, heap: (amount - 100) / 900, hoard: Math.log10(amount / 1000) / 2 }[tier];
  const count = Math.round(min + (max - min) * clamp01(share));
  return low ? Math.min(count, MOST_COINS_ON_LOW) : count;
}

export function goldPileLayout(amount: number, id: string, low: boolean): GoldPile {
  const tier = goldTier(amount);
  const random = lootRandom(id);
  const count = goldCoinCount(amount, low);
  if (tier === "few") return { tier, coins: scatteredCoins(count, random), pouch: null };

  const hoard = tier === "hoard";
  const mound = GOLD_MOUNDS[tier];
  const stacks: number[] = [];
  if (!low) {
    const stackCount = (hoard ? 3 : 1) + Math.floor(2 * random());
    for (let i = 0; i < stackCount; i++) stacks.push(3 + Math.floor((hoard ? 6 : 4) * random()));
  }
  const stacked = Math.min(
    stacks.reduce((sum, size) => sum + size, 0),
    Math.floor(0.4 * count),
  );
  const rim = hoard ? 7 : 4;
  const coins = moundCoins(Math.max(1, count - rim - stacked), mound, random);
  coins.push(...stackedCoins(stacked, stacks, mound, random));
  while (coins.length < count) coins.push(rimCoin(mound.radius, random));

  const angle = turn(random);
  const reach = mound.radius + 0.05;
  const pouch = hoard ? { x: Math.cos(angle) * reach, z: Math.sin(angle) * reach, yaw: angle + Math.PI / 2 } : null;
  return { tier, coins, pouch };
}

interface Mound {
  radius: number;
  height: number;
}

const LYING = COIN_THICKNESS / 2;

function scatteredCoins(count: number, random: Rng): Coin[] {
  return Array.from({ length: count }, (_, i) => {
    const angle = turn(random);
    const distance = 0.01 + 0.07 * random();
    const tilted = i > 0 && random() < 0.3;
    const tilt = tilted ? 0.7 : 0.06;
    return {
      x: Math.cos(angle) * distance,
      y: tilted ? 0.006 : LYING + (i % 2) * 0.0003,
      z: Math.sin(angle) * distance,
      rx: around(random, tilt),
      rz: around(random, tilt),
      ry: turn(random),
    };
  });
}

function moundCoins(count: number, { radius, height }: Mound, random: Rng): Coin[] {
  return Array.from({ length: count }, (_, i) => {
    const angle = turn(random);
    const distance = radius * Math.sqrt(random()) * (1 - (0.35 * i) / count);
    const slope = Math.atan2(height, radius) * (0.6 + 0.6 * random());
    const under = moundHeight(distance, { radius, height });
    return {
      x: Math.cos(angle) * distance,
      y: LYING + under * (0.8 + 0.2 * random()),
      z: Math.sin(angle) * distance,
      rx: -Math.sin(angle) * slope + around(random, 0.35),
      rz: Math.cos(angle) * slope + around(random, 0.35),
      ry: turn(random),
    };
  });
}

function stackedCoins(count: number, stacks: readonly number[], mound: Mound, random: Rng): Coin[] {
  const coins: Coin[] = [];
  for (let j = 0; j < stacks.length && coins.length < count; j++) {
    const angle = (2 * Math.PI * j) / stacks.length + 0.8 * random();
    const distance = mound.radius * (0.45 + 0.35 * random());
    const bottom = LYING + 0.85 * moundHeight(distance, mound);
    const lean = around(random, 0.12);
    const size = Math.min(count - coins.length, stacks[j]!);
    for (let k = 0; k < size; k++) {
      coins.push({
        x: Math.cos(angle) * distance + around(random, 0.002) + lean * k * COIN_THICKNESS,
        z: Math.sin(angle) * distance + around(random, 0.002),
        y: bottom + k * COIN_THICKNESS * 1.02,
        rx: around(random, 0.05),
        rz: 0.4 * lean + around(random, 0.05),
        ry: turn(random),
      });
    }
  }
  return coins;
}

function rimCoin(radius: number, random: Rng): Coin {
  const angle = turn(random);
  const distance = radius + 0.008 + 0.05 * random();
  const tilted = random() < 0.3;
  const tilt = tilted ? 0.8 : 0.08;
  return {
    x: Math.cos(angle) * distance,
    y: tilted ? 0.006 : LYING,
    z: Math.sin(angle) * distance,
    rx: around(random, tilt),
    rz: around(random, tilt),
    ry: turn(random),
  };
}

function moundHeight(distance: number, { radius, height }: Mound): number {
  return height * Math.max(0, 1 - distance / radius);
}

function turn(random: Rng): number {
  return 2 * Math.PI * random();
}

function around(random: Rng, width: number): number {
  return (random() - 0.5) * width;
}
