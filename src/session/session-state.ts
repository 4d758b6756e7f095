/**
 * The one record that all handlers and callbacks of the session share. It exists from the join on. `world` is null
 * until everything is loaded, and `parts` is null until everything is built, so no handler ever sees a half-built
 * record.
 */

import type { GameEvents } from "#control/game-events";
import { BossCastTracker } from "#fx/boss/boss-cast-tracker";
import { guardedSend } from "#platform/server/guarded-send";
import { PendingRequests } from "#platform/server/pending-requests";
import { type Request, type Send, sendToRoom, type WorldRoom } from "#platform/server/room-link";
import { serverNow } from "#platform/server/server-clock";
import type { ZoneKind } from "#shared/protocol/catalogue/map-info";
import type { PlayerState } from "#shared/protocol/room-state";
import type { SelfView } from "#shared/protocol/self-view";
import type { EntityId, Point } from "#shared/protocol/words";
import type { FarPlayer } from "#shared/protocol/world/world-map";
import { channelKey } from "#shared/social/channels";
import { MailMessageBuffer } from "#windows/mail/mail-buffer";
import { ProgressMessageBuffer } from "#windows/progress/progress-buffer";
import { watchConnection } from "./connection/connection-watch";
import { LinePulse } from "./connection/line-pulse";
import { OtherTabs } from "./connection/other-tabs";
import type { ConnectedSession } from "./connection/room-closed";
import type { LoadedWorld } from "./load-map";
import { EarlyMessages } from "./messages/early-messages";
import { Inbox } from "./messages/inbox";
import { SelfVitalsFreeze } from "./messages/self-vitals-freeze";
import type { WorldParts } from "./parts/world-parts";

export interface WorldSession extends ConnectedSession {
  readonly selfId: EntityId;
  readonly mapId: string;
  /** 0 on a map without channels. */
  readonly channel: number;
  readonly channelKey: string;
  /** The player arrived by a map change. The first frame with the own character resets it, after the arrival effect. */
  teleported: boolean;

  // The own character.
  self: SelfView | null;
  /** Predicted position; null until the first frame with the own character. The object is changed in place. */
  position: Point | null;
  facing: number;
  /** Direction of the last movement: a vector of length 1, or 0 when standing. */
  readonly direction: Point;
  autoRun: boolean;
  lastDead: boolean;
  lastStunned: boolean;
  zone: ZoneKind | null;

  // Other players.
  /** 0 without a party. */
  partySize: number;
  /** Name of the party's leader, "" without one. */
  partyLeader: string;
  farPlayers: readonly FarPlayer[];

  // Functions that the parts get as options.
  /**
   * Sends a request, with three exceptions: nothing is sent after the session has ended; types in `REPEATED` are
   * dropped while the connection is down; and a request that costs something is dropped while the same one is still
   * unanswered.
   */
  readonly send: Request;
  me(): PlayerState | null;
  pos(): Point | null;
  serverNow(): number;

  /** Work that the first frame doesn't need. Runs one function a frame once the loading screen is gone. */
  readonly afterFirstFrame: (() => void)[];
  readonly connection: LinePulse;
  readonly inbox: Inbox;
  readonly messages: EarlyMessages;
  readonly mail: MailMessageBuffer;
  readonly progress: ProgressMessageBuffer;
  readonly bossCasts: BossCastTracker;
  readonly pending: PendingRequests;
  readonly vitals: SelfVitalsFreeze;
  /** One reused object for each game event. */
  readonly payloads: Pick<GameEvents, "levelUp" | "hit" | "item" | "dash" | "buff" | "window">;

  world: LoadedWorld | null;
  parts: WorldParts | null;
}

export type RunningSession = WorldSession & { world: LoadedWorld; parts: WorldParts };

export interface Arrival {
  room: WorldRoom;
  mapId: string;
  token: string;
  teleported: boolean;
  channel: number;
}

/**
 * Messages that are sent again and again: what the player does now, and what open windows poll. While the connection is
 * down they are dropped, and the current values are sent afterwards: the room client queues only a few messages, and
 * these would push out the others.
 */
const REPEATED: ReadonlySet<string> = new Set(["move", "attack", "seasonView", "achievementsView", "dailyView"]);

export function createSession({ room, mapId, token, teleported, channel }: Arrival): WorldSession {
  const sessionSend: Send = (type, payload) => {
    const isRepeated = REPEATED.has(type);
    if (session.ended || (connection.isDown && isRepeated)) return;
    sendToRoom(room, type, payload);
    if (isRepeated) connection.noteTold();
  };
  const inbox = new Inbox(room);
  const connection = new LinePulse(room);
  const line = {
    send: sessionSend,
    ping: (answered: () => void) => connection.ping(answered),
    isOpen: () => !connection.isDown && room.connection.isOpen,
  };
  const pending = new PendingRequests(line, {
    tell: (sentence) => session.parts?.ui.tell(sentence),
    refuse: (text) => session.parts?.hud.notice(text),
  });
  const session: WorldSession = {
    room,
    token,
    mapId,
    teleported,
    channel,
    selfId: room.sessionId,
    channelKey: channelKey(mapId, channel),

    ended: false,
    teleporting: false,
    teleportTarget: "",
    lastOwnHitAt: null,
    fadeOut() {},
    stopInput: () => session.parts?.movement.stop(),

    self: null,
    position: null,
    facing: 0,
    direction: { x: 0, z: 0 },
    autoRun: false,
    lastDead: false,
    lastStunned: false,
    zone: null,

    partySize: 0,
    partyLeader: "",
    farPlayers: [],

    afterFirstFrame: [],
    send: guardedSend(pending, sessionSend),
    me: () => room.state.players?.get(room.sessionId) ?? null,
    pos: () => session.position,
    serverNow,

    inbox,
    messages: new EarlyMessages(inbox),
    mail: new MailMessageBuffer(inbox),
    progress: new ProgressMessageBuffer(inbox),
    bossCasts: new BossCastTracker(),
    pending,
    vitals: new SelfVitalsFreeze(),
    connection,
    findServer: watchConnection(room),
    otherTabs: new OtherTabs(),
    payloads: {
      levelUp: { level: 0 },
      hit: { targetId: "", sourceId: "", crit: false, skillId: null, self: false },
      item: { action: "equip" },
      dash: { sourceId: "", skillId: "", self: false },
      buff: { playerId: "", skillId: "", self: false },
      window: { open: false },
    },

    world: null,
    parts: null,
  };
  return session;
}
