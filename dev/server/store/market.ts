import type { MarketBoxEntry, MarketListing } from "#shared/protocol/economy/market";
import type { ItemInstance } from "#shared/protocol/items";
import type { CharId } from "#shared/protocol/words";
import { ITEMS } from "../content/items/catalogue";
import { RULES } from "../content/rules";
import { found } from "../simulation/loot";
import { newItem } from "./bag";
import { Residents } from "./residents";
import type { World } from "./world";

export interface Offer extends Omit<MarketListing, "leftMs"> {
  sellerId: CharId;
  endsAt: number;
}

const STAY_MS = RULES.market.hours * 3_600_000;
const WARES = [
  ...["wolf_pelt", "iron_ore", "silver_ore", "ghost_essence", "healing_herb", "u_steel", "blessing"],
  ...["sword_l10", "dagger_l20", "staff_l20", "robe_l10", "ring_l10", "rs_atak_1", "egg_tavsan", "tonic_wolf"],
];

/** The players' market of all lands. */
export class Market {
  /** The newest last. */
  readonly offers = new Map<number, Offer>();
  private readonly boxes = new Map<CharId, MarketBoxEntry[]>();
  private lastId = 0;

  constructor(world: World) {
    const { list: sellers } = world.part(Residents);
    WARES.forEach((itemId, index) => {
      const seller = sellers[index % sellers.length];
      const def = ITEMS[itemId]!;
      const item = def.stackable ? newItem(itemId, 5 + index) : found(itemId, def.levelReq, "epic");
      const price = Math.round(def.price * item.qty * (1.2 + (index % 5) / 5)) + 10;
      if (seller) this.add(seller.id, seller.name, item, price);
    });
  }

  add(sellerId: CharId, seller: string, item: ItemInstance, price: number): void {
    const id = this.nextId();
    this.offers.set(id, { id, sellerId, seller, item, price, endsAt: Date.now() + STAY_MS });
  }

  of(seller: CharId): Offer[] {
    return [...this.offers.values()].filter(({ sellerId }) => sellerId === seller);
  }

  /** What waits for a character. */
  boxOf(owner: CharId): MarketBoxEntry[] {
    return this.boxes.get(owner) ?? [];
  }

  putIntoBox(owner: CharId, entry: Omit<MarketBoxEntry, "id">): void {
    this.boxes.set(owner, [...this.boxOf(owner), { id: this.nextId(), ...entry }]);
  }

  takeFromBox(owner: CharId, id: number): void {
    this.boxes.set(
      owner,
      this.boxOf(owner).filter((entry) => entry.id !== id),
    );
  }

  private nextId(): number {
    this.lastId += 1;
    return this.lastId;
  }
}
