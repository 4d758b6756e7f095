/** The drops on the ground, and their names. */

import { gameEvents } from "#control/game-events";
import type { LootView } from "#entities/loot/loot-view";
import type { WorldPoint } from "#fx/locate";
import { serverNow } from "#platform/server/server-clock";
import {
  GOLD_COLOR,
  hasSpecialBonuses,
  RARE_TIER_LABELS,
  RARITY_LABELS,
  rareTierOf,
  rarityColor,
} from "#shared/items/item-colors";
import { lootLockSeconds } from "#shared/loot-lock";
import { goldDropLabel } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { DropState } from "#shared/protocol/room-state";
import type { Point } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import type { DropEntry, EntityContext, PlayerEntry } from "./entity-context";

/** Reach for picking up drops if the map doesn't set one, metres. */
const PICKUP_RANGE = 2.5;
/** Added to the reach, because positions of other players arrive late. */
const PICKUP_SLACK = 1.5;

export class DropViews {
  constructor(
    private readonly ctx: EntityContext,
    private readonly loot: LootView,
    private readonly mayHaveTaken: (dropId: string) => boolean,
  ) {}

  createDrop(id: string, state: DropState, fresh: boolean): DropEntry {
    const { x, z, itemId, rarity, gold, isChest } = state;
    const item = ownEntry(this.ctx.map.items, itemId);
    const isItem = !isChest && gold <= 0;
    const special = isItem && hasSpecialBonuses(item);
    const rareTier = isItem ? rareTierOf(item) : null;
    const hex = gold > 0 ? GOLD_COLOR : rarityColor(rarity, isChest, special, rareTier);
    const vis = this.loot.build({ id, itemId, rarity, gold, isChest, special, rareTier, hex, item }, fresh);
    vis.root.position.set(x, groundHeight(x, z), z);

    const label = document.createElement("div");
    label.className = "nametag drop";
    label.style.color = hex;
    label.style.visibility = "hidden";
    label.textContent = this.dropName(state);
    if (gold > 0) label.dataset.rarity = "gold";
    else if (isItem && rarity) {
      label.dataset.rarity = rarity;
      label.title = RARITY_LABELS[rarity] ?? "";
    }
    if (rareTier) {
      label.classList.add("rare-tier");
      label.dataset.rareTier = rareTier;
      label.title = RARE_TIER_LABELS[rareTier];
    }
    this.ctx.labels.append(label);
    return { id, root: vis.root, vis, x, z, state, label, labelWanted: false, held: false };
  }

  /** Lets the drop fly to the nearest player who can have taken it, because the server doesn't send who did. */
  removeDrop(id: string, entry: DropEntry): void {
    gameEvents.emit("lootGone", { id });
    entry.label.remove();
    this.ctx.drops.delete(id);
    const isSeen = !this.ctx.disposed && !document.hidden && entry.root.isEnabled(false);
    const taker = isSeen ? this.nearestPlayer(entry) : null;
    if (!taker) {
      this.loot.remove(entry.vis);
      return;
    }
    const target = (out: WorldPoint): boolean => {
      const avatar = this.ctx.players.get(taker.id)?.avatar;
      if (!avatar) return false;
      out.x = avatar.x;
      out.y = groundHeight(avatar.x, avatar.z) + 0.55 * avatar.height;
      out.z = avatar.z;
      return true;
    };
    this.loot.pickup(entry.vis, target, entry.state.gold > 0);
  }

  /** @frame */
  dropPoints(): Iterable<Readonly<Point> & { readonly id: string }> {
    return this.ctx.drops.list;
  }

  drop(id: string): DropState | undefined {
    return this.ctx.drops.get(id)?.state;
  }

  dropName({ gold, isChest, itemId, plus }: DropState): string {
    if (gold > 0) return goldDropLabel(gold);
    const name = ownEntry(this.ctx.map.items, itemId)?.name;
    if (isChest) return name ?? "Patron Sandığı";
    return `${name ?? itemId}${plus > 0 ? ` +${plus}` : ""}`;
  }

  private nearestPlayer({ id, x, z, state }: DropEntry): PlayerEntry | null {
    const now = serverNow();
    const isOwn = state.gold > 0 || this.mayHaveTaken(id); // gold needs no request: pets fetch it
    let nearest: PlayerEntry | null = null;
    let reach = (this.ctx.map.rules.pickupRange ?? PICKUP_RANGE) + PICKUP_SLACK;
    for (const player of this.ctx.players.values()) {
      if (player.state.dead || lootLockSeconds(state, player.id, now) > 0) continue;
      if (player.id === this.ctx.selfId && !isOwn) continue;
      const distance = Math.hypot(player.avatar.x - x, player.avatar.z - z);
      if (distance > reach) continue;
      nearest = player;
      reach = distance;
    }
    return nearest;
  }
}
