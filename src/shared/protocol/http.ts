import type { CharId, ClassId, Quality, ServerTime } from "./words";
import type { ChannelStatus } from "./world/channels";

/** The session token travels in the body. */
export interface TokenBody {
  token: string;
}

/** POST operations: JSON both ways; where the answer is void, only the status counts. */
export interface HttpPosts {
  "/api/register": {
    body: {
      username: string;
      password: string;
      email: string;
      acceptTerms: true;
      termsVersion: string;
    };
    answer: void;
  };
  "/api/login": { body: LoginBody; answer: LoginAnswer };
  "/api/session/resume": { body: { device: string; app?: true }; answer: SessionAnswer };
  "/api/logout": { body: TokenBody & { device?: string }; answer: void };
  /** The login is a user name or an e-mail address. */
  "/api/forgot": { body: { login: string }; answer: { message: string } };
  /** The token is the one of the e-mailed link. */
  "/api/reset": { body: { token: string; password: string }; answer: void };

  "/api/characters": { body: TokenBody; answer: CharacterList };
  "/api/character": {
    body: TokenBody & { name: string; cls: ClassId; flag?: string };
    answer: void;
  };
  "/api/select": { body: TokenBody & { characterId: CharId; channel?: number }; answer: void };
  "/api/location": { body: TokenBody; answer: LocationInfo };

  "/api/account": { body: TokenBody; answer: AccountInfo };
  "/api/account/email": { body: TokenBody & { password: string; email: string }; answer: void };
  /** Ends every other session. */
  "/api/account/password": {
    body: TokenBody & { oldPassword: string; newPassword: string; app?: true };
    answer: SessionAnswer;
  };
  "/api/account/devices": {
    body: TokenBody;
    answer: { devices: DeviceInfo[]; remembered: boolean };
  };
  "/api/account/devices/revoke": { body: TokenBody & { id: number }; answer: void };
  "/api/account/logout-all": { body: TokenBody; answer: void };
  "/api/account/delete/status": { body: TokenBody; answer: DeletionStatus };
  /** The word to confirm comes as it was typed. */
  "/api/account/delete/request": {
    body: TokenBody & { password: string; confirm: string };
    answer: { message: string };
  };
  "/api/account/delete/cancel": { body: TokenBody; answer: void };

  /** Succeeds for administrators only. */
  "/api/admin/me": { body: TokenBody; answer: void };
  /** Sent as plain text, so that a closing page can still send it. */
  "/api/client-error": { body: ClientErrorReport; answer: void };
}

/** Body of every failure. */
export interface HttpFailure {
  message?: string;
  /** The account is banned. */
  ban?: BanInfo;
}

export interface BanInfo {
  /** May be "". */
  reason: string;
  /** 0 for good. */
  until: ServerTime;
}

export interface LoginBody {
  username: string;
  password: string;
  remember?: true;
  /** Set inside the app's shell. */
  app?: true;
  /** Remembered device whose place this login takes. */
  replaceDevice?: string;
}

export interface SessionAnswer {
  token: string;
  /** Set when the device is remembered. */
  deviceToken?: string;
}

export interface LoginAnswer extends SessionAnswer {
  hasCharacter: boolean;
}

export interface DeviceInfo {
  id: number;
  /** May be "". */
  label: string;
  /** The device that sends the request. */
  current: boolean;
  lastUsedAt: ServerTime;
}

export interface CharacterList {
  characters: CharacterSummary[];
  /** Characters that an account can have. */
  max: number;
  /** By map id. */
  channels: Record<string, ChannelStatus[]>;
}

export interface CharacterSummary {
  id: CharId;
  name: string;
  cls: ClassId;
  level: number;
  mapId: string;
  mapName: string;
  channel: number;
}

/** Where the character enters the world. */
export interface LocationInfo {
  mapId: string;
  channel?: number;
  dungeon?: { roomId: string; mapId: string };
}

export interface AccountInfo {
  username: string;
  email?: string | null;
}

export interface DeletionStatus {
  pending: boolean;
  dueAt: ServerTime;
  graceDays: number;
}

export interface ServerStatus {
  maintenance: boolean;
  message: string;
}

/** How far the client has come. */
export type BootStage = "açılış" | "bağlantı" | "grafik" | "harita" | "modeller" | "dünya" | "oyun";

export interface ClientErrorReport {
  kind: "error" | "rejection" | "context-lost" | "world-init" | "slow-load";
  stage: BootStage;
  message: string;
  stack: string;
  /** Graphics interface; "" until known. */
  gl: string;
  /** "" until known. */
  renderer: string;
  /** "" until known. */
  quality: Quality | "";
  /** Size of the window, pixel ratio and kind of device. */
  screen: string;
  ua: string;
  /** Path of the page. */
  url: string;
  detail: string;
}
