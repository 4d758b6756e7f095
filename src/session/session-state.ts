/**
 * The one record that all handlers and callbacks of the session share. It exists at once; `world` is there when
 * everything is loaded, `parts` when everything is built, so that nobody meets a half-built record: whoever is called
 * earlier finds null.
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
  /** Came by a map change; the first frame with the own player clears it. */
  teleported: boolean;

  // The own character.
  self: SelfView | null;
  /** Predicted; null until the first frame with the own player. Changed in place. */
  position: Point | null;
  facing: number;
  /** As last moved: length 1 or 0. */
  readonly direction: Point;
  autoRun: boolean;
  lastDead: boolean;
  lastStunned: boolean;
  zone: ZoneKind | null;

  // Others.
  /** 0 without a party. */
  partySize: number;
  /** Name, "" without one. */
  partyLeader: string;
  farPlayers: readonly FarPlayer[];

  // What the parts get as options.
  /**
   * Drops everything once the session has ended, what is told anew while the connection is down, and what costs
   * something while the same still waits for its answer.
   */
  readonly send: Request;
  me(): PlayerState | null;
  pos(): Point | null;
  serverNow(): number;

  /** What the first frame can do without: one piece a frame, once the world is seen. */
  readonly afterFirstFrame: (() => void)[];
  readonly connection: LinePulse;
  readonly inbox: Inbox;
  readonly messages: EarlyMessages;
  readonly mail: MailMessageBuffer;
  readonly progress: ProgressMessageBuffer;
  readonly bossCasts: BossCastTracker;
  readonly pending: PendingRequests;
  readonly vitals: SelfVitalsFreeze;
  /** One record an event, filled anew for each emit. */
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
 * What the player does at this moment, and what open windows ask every few seconds. While the connection is down it is
 * not sent but told anew afterwards: the room client keeps only a few messages, and these would push out the rest.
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
