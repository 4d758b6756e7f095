/** Picking up loot, by pressing or by holding the key, and the prompt that names the loot in reach. */

import { keyBindings } from "#control/input/key-bindings";
import type { Notice } from "#platform/page/notice";
import type { SentRequest } from "#platform/server/pending-requests";
import type { Send } from "#platform/server/room-link";
import { groundDistance } from "#shared/ground-distance";
import { lootLockSeconds } from "#shared/loot-lock";
import { goldAmountText } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ActionResult } from "#shared/protocol/results";
import type { DropState, PlayerState } from "#shared/protocol/room-state";
import type { EntityId, Point, ServerTime } from "#shared/protocol/words";

export interface LootPickupOptions {
  map: MapInfo;
  hud: LootHud;
  entities: Drops;
  selfId: EntityId;
  send: Send;
  me(): PlayerState | null;
  /** The predicted position. */
  pos(): Readonly<Point> | null;
  /** True while the connection is lost: requests would be queued, and take effect only when it is back. */
  isCutOff(): boolean;
  /** Needed for loot that is locked for others until a server time. */
  serverNow(): ServerTime;
}

export interface LootHud {
  notice: Notice;
  /** Null hides the prompt. */
  setPrompt(text: string | null, locked?: boolean): void;
}

/** The loot that lies on the ground. */
export interface Drops {
  dropPoints(): Iterable<DropPoint>;
  drop(id: string): DropState | undefined;
  dropName(drop: DropState): string;
}

export type DropPoint = Readonly<Point & { id: string }>;

/** Metres. */
const RANGE_ALLOWANCE = 0.1;
const PROMPT_ALLOWANCE = 1.5;
/** While the key is held: delay until the first repeat, and until the same drop is requested again. */
const HOLD_FIRST_MS = 350;
const HOLD_RETRY_MS = 1500;
/**
 * A press this soon after the last loot was meant for more loot, so it does nothing else. Players who press the key
 * again and again are faster than this.
 */
const CALM_MS = 500;

const DEFAULTS = { pickupRange: 2.5, pickupHoldMs: 200 };

export class LootPickup {
  private takeable = false;
  private isRefused = false;
  private offeredAt = Number.NEGATIVE_INFINITY;
  private readonly tried = new Map<string, number>();
  /** Requested drops by id, in order. Kept here because the room may remove a drop before the answer arrives. */
  private readonly asked = new Map<string, { name: string; isGold: boolean }>();
  /** Ids of drops that were requested and not refused. */
  private readonly coming = new Set<string>();
  private holdArmed = false;
  private nextHoldAt: number | null = null;
  private readonly range: number;

  constructor(private readonly options: LootPickupOptions) {
    this.range = (options.map.rules.pickupRange ?? DEFAULTS.pickupRange) + RANGE_ALLOWANCE;
  }

  /** True if the player can take loot now. */
  get lootInReach(): boolean {
    return this.takeable;
  }

  /** Whether the player has requested this drop: if it disappears, the player probably has it. */
  isComing(id: string): boolean {
    return this.coming.has(id);
  }

  /**
   * Takes the loot that the prompt offers. Returns false if the key may do something else, such as talking to an NPC:
   * if nothing is offered, and once after a refusal, because a player with a full bag has to reach the merchant.
   * Shortly after the last loot it still returns true: that press was meant for more loot.
   */
  takeOffered(now: number): boolean {
    if (this.takeable && !this.isRefused) {
      this.offeredAt = now;
      this.pickup();
      return true;
    }
    if (now - this.offeredAt < CALM_MS) return true;
    this.isRefused = false;
    return false;
  }

  pickup(): void {
    const { me, pos, hud, isCutOff } = this.options;
    const position = pos();
    if (!position || me()?.dead || isCutOff()) return;
    // On a slow line, drops that were already requested still lie there, so others come first.
    const id =
      this.nearest(position, this.range, (drop) => this.isFree(drop) && !this.asked.has(drop)) ??
      this.offered(position, this.range);
    if (id === null) {
      hud.notice("Yakında alınacak ganimet yok", "info");
      return;
    }
    this.holdArmed = true;
    this.askFor(id, performance.now());
  }

  /** Call it right before `frame`. A held key repeats only if its press has requested loot. */
  holdPickup(now: number, held: boolean): void {
    if (!held) {
      this.holdArmed = false;
      this.nextHoldAt = null;
      this.tried.clear();
      return;
    }
    if (!this.holdArmed) return;
    this.nextHoldAt ??= now + HOLD_FIRST_MS;
    if (now >= this.nextHoldAt) this.askForNearest(now);
  }

  /** A function of its own, because its closures would otherwise be allocated in every frame. */
  private askForNearest(now: number): void {
    const { map, me, pos, isCutOff } = this.options;
    this.nextHoldAt = now + (map.rules.feel?.pickupHoldMs ?? DEFAULTS.pickupHoldMs);
    const position = pos();
    if (!position || me()?.dead || isCutOff()) return;
    const id = this.nearest(position, this.range, (drop) => {
      const triedAt = this.tried.get(drop) ?? Number.NEGATIVE_INFINITY;
      return now - triedAt >= HOLD_RETRY_MS && this.isFree(drop);
    });
    if (id !== null) this.askFor(id, now);
  }

  /** The nearest drop that the player may take or, if there is none, the nearest one that is locked for others. */
  private offered(position: Readonly<Point>, range: number): string | null {
    return this.nearest(position, range, this.isFree) ?? this.nearest(position, range);
  }

  /** At the same distance, the drop with the smaller id. */
  private nearest(position: Readonly<Point>, range: number, isWanted?: (id: string) => boolean): string | null {
    let best = range;
    let nearest: string | null = null;
    for (const { id, x, z } of this.options.entities.dropPoints()) {
      const distance = groundDistance(x - position.x, z - position.z);
      if (distance > best || (distance === best && nearest !== null && id > nearest)) continue;
      if (isWanted && !isWanted(id)) continue;
      best = distance;
      nearest = id;
    }
    return nearest;
  }

  private readonly isFree = (id: string): boolean => {
    const { entities, selfId, serverNow } = this.options;
    const drop = entities.drop(id);
    return drop !== undefined && lootLockSeconds(drop, selfId, serverNow()) === 0;
  };

  /**
   * A refusal stops the repeats of the held key. In a party, the result for gold may be `partyGold`, instead of the
   * answer or in addition to one without an amount. So a result is matched with the next requested drop of its kind
   * (gold or item), and if there is none, with the drop of its own request.
   */
  onResult({ ok, gold = 0 }: Pick<ActionResult, "ok" | "gold">, request: SentRequest | null): void {
    if (!ok) this.holdArmed = false;
    if (request?.type !== "pickup") return;
    this.isRefused = !ok;
    const { dropId } = request.payload;
    if (!ok) this.coming.delete(dropId);
    const asked = [...this.asked];
    const own = Math.max(
      0,
      asked.findIndex(([id]) => id === dropId),
    );
    const next = asked.findIndex(([, { isGold }], i) => i >= own && isGold === gold > 0);
    const answered = ok && next >= 0 ? next : own;
    for (const [id] of asked.slice(0, answered + 1)) this.asked.delete(id);
    // Names the amount in the result, not in the drop: a party shares its gold.
    const name = gold > 0 ? goldAmountText(gold) : asked[answered]?.[1].name;
    if (ok && name) this.options.hud.notice(`${name} alındı`, "ok");
  }

  showPrompt(): void {
    const { entities, hud, me, pos, selfId, serverNow } = this.options;
    const position = pos();
    const promptRange = this.range - RANGE_ALLOWANCE + PROMPT_ALLOWANCE;
    const id = position && !me()?.dead ? this.offered(position, promptRange) : null;
    const drop = id === null ? undefined : entities.drop(id);
    if (!position || !drop) {
      this.takeable = false;
      this.isRefused = false;
      hud.setPrompt(null);
      return;
    }
    const locked = lootLockSeconds(drop, selfId, serverNow());
    const near = Math.hypot(drop.x - position.x, drop.z - position.z) <= this.range;
    this.takeable = near && locked === 0;
    if (locked > 0) hud.setPrompt(`Bu ganimet henüz senin değil — ${locked} sn`, true);
    else if (near) hud.setPrompt(`[${keyBindings().label("interact")}] Al: ${entities.dropName(drop)}`);
    else hud.setPrompt(`${entities.dropName(drop)} — almak için yaklaş`);
  }

  private askFor(id: string, now: number): void {
    const { entities, send } = this.options;
    const drop = entities.drop(id);
    this.asked.delete(id);
    if (drop) this.asked.set(id, { name: entities.dropName(drop), isGold: drop.gold > 0 });
    this.tried.set(id, now);
    for (const old of this.coming) if (!entities.drop(old)) this.coming.delete(old);
    this.coming.add(id);
    send("pickup", { dropId: id });
  }
}
