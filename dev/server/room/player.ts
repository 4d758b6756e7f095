import type { Client } from "@colyseus/core";
import { NORMAL_CLOSE_CODE, TELEPORT_CLOSE_CODE } from "#shared/protocol/connection";
import type { ServerMessages } from "#shared/protocol/messages";
import type { ActionName } from "#shared/protocol/results";
import type { DerivedStats, PetPower } from "#shared/protocol/self-view";
import type { EntityId, Point } from "#shared/protocol/words";
import { FIRST_MAP, mapOf } from "../content/maps/maps";
import { RULES } from "../content/rules";
import type { Character, Place } from "../store/character";
import { petPowerOf, statsOf } from "../store/character-stats";
import type { Session } from "../store/sessions";
import type { World } from "../store/world";
import { withoutEmpty } from "../without-empty";
import type { Answer } from "./answers";
import { showAppearance } from "./appearance";
import { Effects } from "./effects";
import { PlayerEntry } from "./room-schema";
import { selfView } from "./self-view";
import type { WorldRoom } from "./world-room";

/** Messages that wait for the next update of the room's state, which the client needs first. */
const AFTER_STATE: ReadonlySet<keyof ServerMessages> = new Set(["buff", "status", "stun", "heal"]);

const MOUNTED_SPEED = 1.65;
const SLOWED_PACE = 0.6;

/** A message for a player whose connection was lost. */
type Missed = {
  [T in keyof ServerMessages]: { type: T; payload: ServerMessages[T]; at: number };
}[keyof ServerMessages];

/**
 * A character in a room, with everything a feature needs: the stored `character`, the `state` that all see, the `room`
 * with its map, and the `world` beyond. After a change of the character call `changed()`, or `refresh()` when it
 * touches gear, points or looks.
 */
export class Player {
  readonly kind = "player";
  readonly state = new PlayerEntry();
  readonly effects: Effects;
  readonly radius = 0.4;
  /** Including the pet's share. */
  stats!: DerivedStats;
  petPower: PetPower | null = null;

  /** Where the player wants to go: length 0 to 1. */
  readonly direction: Point = { x: 0, z: 0 };
  /** Time of the last step, by `performance.now()`. */
  movedAt = performance.now();
  attackHeld = false;
  nextAttackAt = 0;
  castingUntil = 0;
  /** When each skill and the next potion are ready. */
  readonly readyAt = new Map<string, number>();
  /** Time of the last blow given or taken. */
  lastFightAt = 0;

  /** Nothing can hurt the player. */
  protected = false;
  /** Until then, monsters do not notice the player. */
  shelteredUntil = 0;
  /** Where the player rises again, when that is not the map's start. */
  base: Point | null = null;
  /** On the way to another map or out of the game: nothing more is heard of the player. */
  leaving = false;
  /** The connection is lost, and the client may come back. */
  isLost = false;
  /** Messages that the lost client has missed, the oldest first. */
  private missed: Missed[] = [];

  private viewDue = false;
  /** Other views that changed along with the own one. */
  private readonly views: (() => void)[] = [];

  constructor(
    readonly id: EntityId,
    public client: Client,
    readonly session: Session,
    readonly character: Character,
    readonly room: WorldRoom,
  ) {
    this.effects = new Effects(character.buffs);
    const { hp, mp } = character;
    const { x, z } = room.placeApart(room.entrance(character));
    this.state.x = x;
    this.state.z = z;
    this.refresh();
    this.state.hp = Math.max(1, Math.min(hp, this.state.maxHp));
    this.state.mp = Math.min(mp, this.state.maxMp);
  }

  get world(): World {
    return this.room.world;
  }

  /** Metres a second, in the saddle or slowed. */
  get moveSpeed(): number {
    return this.stats.moveSpeed * (this.state.mounted ? MOUNTED_SPEED : 1) * this.pace;
  }

  /** Factor for the speed of steps and blows: less than 1 while something slows the player. */
  get pace(): number {
    return this.effects.has("slow") ? SLOWED_PACE : 1;
  }

  /** Sends a message, after the own view if that is due. A lost client hears it when it is back. */
  send<T extends keyof ServerMessages>(type: T, payload: ServerMessages[T]): void {
    if (this.isLost) {
      this.missed.push({ type, payload, at: Date.now() } as Missed);
      return;
    }
    this.showChanges();
    this.client.send(type, withoutEmpty(payload), { afterNextPatch: AFTER_STATE.has(type) });
  }

  /** For answers that come later than their request. */
  answer(action: ActionName, answer: Answer): void {
    if (answer.ok) this.changed();
    this.send("result", { action, ...answer });
  }

  /** The own view goes out before the next message, at the latest with the next tick. */
  changed(): void {
    this.viewDue = true;
  }

  /** Sends the own view anew, then this one, and only then whatever comes next. */
  show<T extends keyof ServerMessages>(type: T, payload: ServerMessages[T]): void {
    this.views.push(() => this.client.send(type, withoutEmpty(payload)));
    this.changed();
  }

  showChanges(): void {
    if (!this.viewDue || this.isLost) return;
    this.viewDue = false;
    this.client.send("self", withoutEmpty(selfView(this)));
    for (const send of this.views.splice(0)) send();
  }

  /** Continues on a new connection, and first sends what was missed. */
  comeBack(client: Client): void {
    this.client = client;
    this.isLost = false;
    this.changed();
    this.hearMissed();
  }

  /**
   * Continues on a new page. Of the missed messages only texts are kept: views are sent again, and questions have
   * ended.
   */
  takeOver(old: Player): void {
    this.missed = old.missed.filter(
      ({ type, payload }) => "text" in payload || "message" in payload || type === "achievementUnlocked",
    );
  }

  hearMissed(): void {
    for (const { type, payload, at } of this.missed.splice(0)) this.send(type, aged(payload, Date.now() - at) as never);
  }

  /** Computes the character anew. */
  refresh(): void {
    const { character, state } = this;
    const own = statsOf(character, this.effects.sum());
    this.petPower = petPowerOf(character, own);
    const { attack = 0, maxHp = 0, critChance = 0 } = this.petPower ?? {};
    this.stats = {
      ...own,
      attack: own.attack + attack,
      maxHp: own.maxHp + maxHp,
      critChance: own.critChance + critChance,
    };
    state.maxHp = Math.round(this.stats.maxHp);
    state.maxMp = Math.round(this.stats.maxMp);
    state.hp = Math.min(state.hp, state.maxHp);
    state.mp = Math.min(state.mp, state.maxMp);
    state.buffs = this.effects.buffsText();
    state.status = this.effects.statusText();
    showAppearance(this);
    this.changed();
  }

  /** Whether the player stands by one of the map's services; a little farther than the client thinks. */
  isNear(place: Point | undefined, range = RULES.npcRange): boolean {
    return place !== undefined && Math.hypot(place.x - this.state.x, place.z - this.state.z) <= range + 3;
  }

  /** Puts what lives in the room back into the store. */
  save(): void {
    const { character, state } = this;
    character.hp = state.dead ? Math.ceil(state.maxHp / 2) : state.hp;
    character.mp = state.mp;
    if (!character.dungeon && character.place.mapId === this.room.map.id) {
      const { x, z } = state.dead ? this.room.map.start : state;
      character.place = { ...character.place, x, z };
    }
  }

  /** Sends the player to another map, channel or dungeon. The client joins the new room by itself. */
  travel(place: Place, dungeon: Character["dungeon"] = null): void {
    this.save();
    this.character.place = place;
    const { arena, guildWar } = mapOf(place.mapId);
    if (!arena && !guildWar) this.character.returnTo = null;
    this.character.dungeon = dungeon;
    this.end(TELEPORT_CLOSE_CODE, "teleport", { name: mapOf(dungeon?.mapId ?? place.mapId).name });
  }

  /** In a dungeon, an arena or on a battlefield: no scroll leads away, and nobody duels. */
  get isAway(): boolean {
    const { dungeon, arena, guildWar } = this.room.map;
    return (dungeon ?? arena ?? guildWar) !== undefined;
  }

  /** Back from an arena or a battlefield to where the character came from. */
  goHome(): void {
    if (!this.isAway || this.leaving) return;
    this.travel(homeOf(this.character));
  }

  kick(reason: string): void {
    this.save();
    this.end(NORMAL_CLOSE_CODE, "kicked", { reason });
  }

  /** Tells why, and closes the connection. */
  private end<T extends keyof ServerMessages>(code: number, type: T, payload: ServerMessages[T]): void {
    this.showChanges();
    this.leaving = true;
    this.room.dismiss(this, (client) => {
      client.send(type, withoutEmpty(payload));
      client.leave(code);
    });
  }
}

/** Where the character came from into an arena or onto a battlefield. */
export function homeOf({ returnTo }: Character): Place {
  return returnTo ?? { mapId: FIRST_MAP, channel: 1, ...mapOf(FIRST_MAP).start };
}

/** Corrects the times in a message that is sent later than planned. */
function aged(payload: object, waited: number): object {
  if ("now" in payload) return { ...payload, now: Date.now() };
  return "ms" in payload ? { ...payload, ms: Math.max(1, Number(payload.ms) - waited) } : payload;
}
