import { type Client, type ClientPrivate, ClientState, Room, ServerError } from "@colyseus/core";
import type { WebSocket } from "ws";
import type { ColliderGrid } from "#shared/collision/collider-grid";
import { DynamicColliders } from "#shared/collision/dynamic-colliders";
import { PLAYER_RADIUS, pushOut } from "#shared/collision/movement";
import { syncStoneObstacles } from "#shared/collision/stone-obstacles";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { NORMAL_CLOSE_CODE, SESSION_EXPIRED_TEXT, TELEPORT_CLOSE_CODE } from "#shared/protocol/connection";
import type { ServerMessages } from "#shared/protocol/messages";
import type { CharId, EntityId, Point } from "#shared/protocol/words";
import { optional, record, text, whole } from "../checks";
import { mapInfo } from "../content/map-info";
import type { GameMap } from "../content/maps/game-map";
import { mapOf } from "../content/maps/maps";
import { MONSTERS } from "../content/monsters";
import { keepAttacking } from "../simulation/basic-attack";
import { populateCamps } from "../simulation/camps";
import { distance } from "../simulation/geometry";
import type { Drop } from "../simulation/loot";
import type { Monster } from "../simulation/monster";
import { MonsterMind } from "../simulation/monster-mind";
import { movePlayer } from "../simulation/movement";
import { activeBan } from "../store/accounts";
import type { Character } from "../store/character";
import { characterOf, type Session } from "../store/sessions";
import type { World } from "../store/world";
import { withoutEmpty } from "../without-empty";
import { happened } from "./events";
import { groundOf } from "./ground";
import { dispatch } from "./messages";
import { Player } from "./player";
import { WorldEntries } from "./room-schema";

const TICK_MS = 50;
/** Nobody needs that many; a flood of messages ends the connection. */
const MOST_MESSAGES_A_SECOND = 150;
const RECONNECTION_SECONDS = 30;
/** A slow device that prepares the map takes its seat late. */
const SEAT_SECONDS = 60;
/** A room waits for those whose pages load anew: what they have done there would be lost with it. */
const AWAY_MS = 120_000;
/** Close codes after which no client returns: page closed, player left, too many messages, goodbye received. */
const FINAL_CODES: ReadonlySet<number | undefined> = new Set([
  1001,
  4000,
  4002,
  NORMAL_CLOSE_CODE,
  TELEPORT_CLOSE_CODE,
]);
/** Metres between two who appear at the same place. */
const APART = 1.2;
const GOLDEN_ANGLE = 2.4;
const ELSEWHERE_TEXT = "Karakterin başka bir yerde, yeniden dene.";
const AFTER_STATE: ReadonlySet<keyof ServerMessages> = new Set(["buff", "status", "stun", "heal"]);

export interface RoomOptions {
  mapId: string;
  channel?: number;
}

const anyChannel = whole(Number.MIN_SAFE_INTEGER, Number.MAX_SAFE_INTEGER); // battlefields have numbers below 0
const joining = record({ token: text(128), mapId: text(40), channel: optional(anyChannel) });

/** One channel of one map, with everybody and everything on it. */
export class WorldRoom extends Room<{ state: WorldEntries }> {
  /** Set before the first room opens. */
  static world: World;

  override state = new WorldEntries();
  override seatReservationTimeout = SEAT_SECONDS;
  readonly players = new Map<EntityId, Player>();
  readonly monsters = new Map<EntityId, Monster>();
  readonly drops = new Map<EntityId, Drop>();
  /** Players whose page is gone, but may be reloading: they still get what they have earned here. */
  private readonly away = new Map<CharId, Player>();
  readonly mind = new MonsterMind(this);
  map!: GameMap;
  info!: MapInfo;
  channel = 0;
  grid!: ColliderGrid;
  private obstacles!: DynamicColliders;
  /** Last messages for players who have left the room, but whose client may not know it yet. */
  private readonly goodbyes = new Map<EntityId, { player: Player; say(client: Client): void }>();
  private nextSecondAt = 0;
  private leftAt = 0;

  get world(): World {
    return WorldRoom.world;
  }

  static override async onAuth(_token: string, options: unknown): Promise<true> {
    admit(WorldRoom.world, options);
    return true;
  }

  override onCreate(options: RoomOptions): void {
    this.map = this.chooseMap(options);
    this.info = mapInfo(this.map.id);
    this.channel = options.channel ?? 0;
    this.grid = groundOf(this.info);
    this.obstacles = new DynamicColliders(this.grid);
    this.maxMessagesPerSecond = MOST_MESSAGES_A_SECOND;
    this.patchRate = TICK_MS;
    this.onMessage("*", (client, type, payload) => {
      const player = this.players.get(client.sessionId);
      if (player) dispatch(player, String(type), payload);
    });
    this.populate();
    this.setSimulationInterval((elapsed) => this.tick(Math.min(elapsed, 250) / 1_000), TICK_MS);
  }

  override onJoin(client: Client, options: unknown): void {
    client.userData = client.reconnectionToken;
    // The matchmaker hands over nothing but plain data, so the ticket is asked for again.
    const { session, character } = admit(this.world, options);
    this.arrive(character);
    this.world.online.get(character.id)?.kick("Karakterin başka bir yerden oyuna girdi");
    const player = new Player(client.sessionId, client, session, character, this);
    this.takeOver(player);
    this.players.set(player.id, player);
    this.state.players.set(player.id, player.state);
    this.world.online.set(character.id, player);
    player.showChanges();
    happened("joined", player);
  }

  /**
   * A client that returns by another network is here before the server has noticed that the old connection is dead. The
   * server would wait for that longer than the client does, so the old connection is ended now.
   */
  override hasReservedSeat(sessionId: string, reconnectionToken?: string): boolean {
    const old = this.clients.get(sessionId);
    if (old && old.reconnectionToken === reconnectionToken) (old.ref as unknown as WebSocket).terminate();
    return super.hasReservedSeat(sessionId, reconnectionToken);
  }

  override async onDrop(client: Client, code?: number): Promise<void> {
    if (FINAL_CODES.has(code)) return;
    const player = this.players.get(client.sessionId);
    if (player) {
      player.attackHeld = false;
      player.direction.x = 0;
      player.direction.z = 0;
      player.isLost = true;
    }
    // With this field, the room server refuses a client whose new connection broke before it was confirmed.
    delete (client as Partial<ClientPrivate>)._enqueuedMessages;
    await this.allowReconnection(client, RECONNECTION_SECONDS).catch(() => {});
  }

  override onReconnect(client: Client): void {
    client.reconnectionToken = client.userData; // keeps the old one, since a new one can get lost on its way
    this.welcome(client);
  }

  /** Waits until the client confirms that it is back: messages on a connection that breaks again would be lost. */
  private welcome(client: Client): void {
    this.after(0, () => {
      if (this.clients.get(client.sessionId) !== client) return;
      if (client.state !== ClientState.JOINED) return this.welcome(client);
      this.goodbyes.get(client.sessionId)?.say(client);
      const player = this.players.get(client.sessionId);
      if (!player) return;
      player.comeBack(client);
      happened("returned", player);
    });
  }

  override onLeave({ sessionId }: Client, code?: number): void {
    const player = this.players.get(sessionId);
    const { session } = player ?? this.goodbyes.get(sessionId)?.player ?? {};
    if (session) session.isLost = !FINAL_CODES.has(code);
    this.goodbyes.delete(sessionId);
    if (player) this.remove(player);
    this.leftAt = Date.now();
    this.autoDispose = false;
    this.after(AWAY_MS, () => {
      this.autoDispose = Date.now() - this.leftAt >= AWAY_MS;
    });
  }

  /** Removes a player from the room. A client whose connection is dead gets the last message when it comes back. */
  dismiss(player: Player, say: (client: Client) => void): void {
    this.goodbyes.set(player.id, { player, say });
    player.session.isLost = true; // until `onLeave` shows that the client got the message
    if (!player.isLost) say(player.client);
    this.remove(player);
  }

  private remove(player: Player): void {
    if (!player.leaving) player.save();
    player.leaving = true;
    player.isLost = true;
    if (this.isPlaceOf(player.character)) this.expectBack(player);
    this.players.delete(player.id);
    this.state.players.delete(player.id);
    if (this.world.online.get(player.character.id) === player) this.world.online.delete(player.character.id);
    happened("left", player);
  }

  /** Remembers a player whose page may be reloading: for a while, in a dungeon as long as it exists. */
  private expectBack(player: Player): void {
    const { id } = player.character;
    this.away.set(id, player);
    if (this.map.dungeon) return;
    this.after(AWAY_MS, () => {
      if (this.away.get(id) === player) this.away.delete(id);
    });
  }

  /** Lets a character that returns by a new page go on as it was. */
  private takeOver(player: Player): void {
    const old = this.away.get(player.character.id);
    if (!old) return;
    this.away.delete(player.character.id);
    player.takeOver(old);
    for (const { wounds } of this.monsters.values()) {
      const damage = wounds.get(old);
      if (damage === undefined) continue;
      wounds.delete(old);
      wounds.set(player, damage);
    }
    for (const { state } of this.drops.values()) if (state.ownerId === old.id) state.ownerId = player.id;
  }

  /** Those who get what is earned here, also while their pages load anew. */
  get earners(): Player[] {
    const away = [...this.away.values()].filter(({ character }) => this.isPlaceOf(character));
    return [...this.players.values(), ...away];
  }

  /** To everybody in the room. */
  tell<T extends keyof ServerMessages>(type: T, payload: ServerMessages[T]): void {
    this.broadcast(type, withoutEmpty(payload), { afterNextPatch: AFTER_STATE.has(type) });
  }

  /** Does something in a while, unless the room has closed. */
  after(ms: number, act: () => void): void {
    this.clock.setTimeout(act, ms);
  }

  /** The place itself, or the nearest one beside an obstacle. */
  freePlace(near: Point): Point {
    const half = this.info.size / 2 - 1;
    const inside = { x: Math.max(-half, Math.min(half, near.x)), z: Math.max(-half, Math.min(half, near.z)) };
    return pushOut(inside, PLAYER_RADIUS, this.grid, inside);
  }

  /** Beside whoever stands there already, so that nobody appears inside somebody else. */
  placeApart(near: Point): Point {
    const standing = [...this.players.values()].filter(({ leaving, state }) => !leaving && !state.dead);
    let place = this.freePlace(near);
    for (let turn = 1; turn < 50 && standing.some(({ state }) => distance(state, place) < APART); turn++) {
      const [angle, far] = [turn * GOLDEN_ANGLE, APART * 1.2 * Math.sqrt(turn)];
      place = this.freePlace({ x: near.x + Math.cos(angle) * far, z: near.z + Math.sin(angle) * far });
    }
    return place;
  }

  addMonster(monster: Monster): void {
    this.monsters.set(monster.id, monster);
    this.state.monsters.set(monster.id, monster.state);
  }

  removeMonster(monster: Monster): void {
    this.mind.forget(monster);
    this.monsters.delete(monster.id);
    this.state.monsters.delete(monster.id);
  }

  addDrop(drop: Drop): void {
    this.drops.set(drop.id, drop);
    this.state.drops.set(drop.id, drop.state);
  }

  removeDrop({ id }: Drop): void {
    this.drops.delete(id);
    this.state.drops.delete(id);
  }

  /** Back to life after death. */
  revive(player: Player): void {
    const { state } = player;
    const place = this.placeApart(player.base ?? this.revivalPlace());
    state.x = place.x;
    state.z = place.z;
    state.dead = false;
    state.hp = Math.ceil(state.maxHp * 0.6);
    state.mp = Math.max(state.mp, Math.ceil(state.maxMp * 0.4));
  }

  /** Only one room stands for a channel, whatever a client asks the matchmaker for. */
  protected chooseMap({ mapId, channel = 0 }: RoomOptions): GameMap {
    const map = mapOf(mapId);
    const taken = [...this.world.online.values()].some(({ room }) => room.map === map && room.channel === channel);
    if (map.dungeon || taken) throw new ServerError(409, "Bu harita zaten açık, yeniden dene.");
    return map;
  }

  /** What runs on the map from the start. */
  protected populate(): void {
    populateCamps(this);
  }

  /** Throws when the character does not belong here. */
  protected arrive(character: Character): void {
    const { mapId, channel } = character.place;
    if (mapId !== this.map.id || channel !== this.channel) throw new ServerError(409, ELSEWHERE_TEXT);
    character.dungeon = null;
  }

  /** Where the character will enter the world again. */
  protected isPlaceOf({ place, dungeon }: Character): boolean {
    return !dungeon && place.mapId === this.map.id && place.channel === this.channel;
  }

  /** Where a character enters. */
  entrance({ place }: Character): Point {
    return place;
  }

  protected revivalPlace(): Point {
    return this.map.start;
  }

  /** Whether kills bring the player experience and chests here. */
  givesRewards(_player: Player): boolean {
    return true;
  }

  protected tick(dt: number): void {
    const now = Date.now();
    syncStoneObstacles(this.obstacles, this.state.monsters, isStone);
    for (const player of this.players.values()) {
      if (player.state.stunned && player.effects.stunnedUntil <= now) player.state.stunned = false;
      if (player.effects.expire(now)) player.refresh();
      movePlayer(player);
      keepAttacking(player, now);
    }
    this.mind.tick(dt, now);
    happened("tick", this, now);
    if (now >= this.nextSecondAt) {
      this.nextSecondAt = now + 1_000;
      happened("second", this, now);
    }
    for (const player of this.players.values()) player.showChanges();
  }
}

/** The numbers of a refusal tell the client what to do: log in again, make a character, ask again where to go. */
function admit(world: World, options: unknown): { session: Session; character: Character } {
  const { token, mapId, channel = 0 } = joining(options);
  const session = world.sessions.find(token);
  if (!session) throw new ServerError(401, SESSION_EXPIRED_TEXT);
  const { account } = session;
  if (activeBan(account) || account.deletionDueAt > 0) throw new ServerError(401, SESSION_EXPIRED_TEXT);
  const character = characterOf(session);
  if (!character) throw new ServerError(403, "Önce bir karakter oluştur.");
  const { place, dungeon } = character;
  const isHere = mapId === dungeon?.mapId || (mapId === place.mapId && channel === place.channel);
  if (!isHere) throw new ServerError(409, ELSEWHERE_TEXT);
  return { session, character };
}

function isStone(type: string): boolean {
  return MONSTERS[type]?.kind === "stone";
}
