/** The HTTP interface of the game server. Every failure is an `ApiError` whose message can be shown as it is. */

import { IN_NATIVE_SHELL } from "#platform/native-bridge";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { TERMS_VERSION } from "#shared/protocol/connection";
import type {
  AccountInfo,
  BanInfo,
  CharacterList,
  DeletionStatus,
  HttpFailure,
  HttpPosts,
  LocationInfo,
  LoginAnswer,
  LoginBody,
  ServerStatus,
  SessionAnswer,
} from "#shared/protocol/http";
import { fillMissingMapFields, makeAnswerWhole } from "#shared/protocol/missing-fields";
import type { CharId, ClassId } from "#shared/protocol/words";
import { abortAfter } from "./abort-after";
import { SERVER_BASE } from "./server-address";
import { deviceSessionStore } from "./session-stores";

/** Of the longest answer, the description of a map, on a slow line. */
const ANSWER_WITHIN_S = 20;
const STATUS_WITHIN_S = 4;

const BAD_GATEWAY = 502;
const UNREACHABLE_TEXT = "Sunucuya ulaşılamadı. Sunucu açık mı?";

export class ApiError extends Error {
  constructor(
    message: string,
    /** 0 when no server answered. */
    readonly status: number,
    readonly ban?: BanInfo,
  ) {
    super(message);
    this.name = "ApiError";
  }
}

/** The server said nothing, or stopped in the middle of a word. */
export class NoAnswer extends ApiError {
  constructor() {
    super(UNREACHABLE_TEXT, 0);
  }
}

/** For what does no harm when it is done twice. */
export async function retryOnce<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  try {
    return await ask();
  } catch (failure) {
    if (failure instanceof NoAnswer) return ask();
    throw failure;
  }
}

/**
 * For what can be done only once. The server may have done it, and only the answer got lost: browsers then send the
 * request again by themselves, and the page hears that its own name is taken. So before such a failure is believed,
 * `look` asks what came of the request, and fails if that is nothing. Without an answer to that, nothing is known.
 */
export async function askAndVerify<Answer>(ask: () => Promise<Answer>, look: () => Promise<Answer>): Promise<Answer> {
  try {
    return await ask();
  } catch (failure) {
    if (!isUnanswered(failure) && !isDoneAlready(failure)) throw failure;
    return look().catch((unseen) => Promise.reject(isUnanswered(unseen) ? unseen : failure));
  }
}

/** By the server itself. */
function isUnanswered(failure: unknown): boolean {
  return failure instanceof ApiError && (failure.status === 0 || failure.status >= 500);
}

/** Perhaps an earlier attempt has succeeded: the session has ended, the thing is gone, or it exists already. */
function isDoneAlready(failure: unknown): boolean {
  return failure instanceof ApiError && [401, 404, 409].includes(failure.status);
}

async function requestJson(
  method: "GET" | "POST",
  path: string,
  body?: object,
  withinS = ANSWER_WITHIN_S,
): Promise<unknown> {
  const sent = body && { headers: { "Content-Type": "application/json" }, body: JSON.stringify(body) };
  const signal = abortAfter(withinS);
  const response = await fetch(SERVER_BASE + path, { method, signal, ...sent }).catch(() => {
    throw signal.aborted ? new NoAnswer() : new ApiError(UNREACHABLE_TEXT, 0);
  });
  const text = await response.text().catch(() => {
    if (signal.aborted || response.ok) throw new NoAnswer(); // cut off: what it said is not known
    return "";
  });
  const answer = parsed(text);
  /** The login page of a hotel's network, or a proxy's error page: it knows nothing of sessions and accounts. */
  const isForeign = answer === undefined && text !== "";
  if (response.ok && isForeign) throw new ApiError(UNREACHABLE_TEXT, 0);
  if (response.ok) return answer;
  const failure = (answer ?? {}) as HttpFailure;
  const status = isForeign ? BAD_GATEWAY : response.status;
  throw new ApiError(failure.message || `Sunucu hatası (${response.status})`, status, failure.ban);
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

async function post<P extends keyof HttpPosts>(path: P, body: HttpPosts[P]["body"]): Promise<HttpPosts[P]["answer"]> {
  return makeAnswerWhole(path, await requestJson("POST", path, body));
}

/** Marks requests that come from the app. */
const fromApp: { app?: true } = IN_NATIVE_SHELL ? { app: true } : {};

export const ServerApi = {
  async register(username: string, password: string, email: string): Promise<void> {
    await post("/api/register", { username, password, email, acceptTerms: true, termsVersion: TERMS_VERSION });
  },

  login(username: string, password: string, remember = false): Promise<LoginAnswer> {
    const body: LoginBody = { username, password };
    if (remember) Object.assign(body, { remember: true }, fromApp);
    const device = deviceSessionStore.get();
    if (device) body.replaceDevice = device;
    return post("/api/login", body);
  },

  resume: (device: string): Promise<SessionAnswer> =>
    retryOnce(() => post("/api/session/resume", { device, ...fromApp })),

  devices: (token: string) => post("/api/account/devices", { token }),

  async revokeDevice(token: string, id: number): Promise<void> {
    await post("/api/account/devices/revoke", { token, id });
  },

  async createCharacter(token: string, name: string, cls: ClassId, flag = ""): Promise<void> {
    await post("/api/character", { token, name, cls, ...(flag && { flag }) });
  },

  characters: (token: string): Promise<CharacterList> => retryOnce(() => post("/api/characters", { token })),

  async select(token: string, characterId: CharId, channel?: number): Promise<void> {
    await retryOnce(() => post("/api/select", { token, characterId, ...(channel && { channel }) }));
  },

  /** Forgets the remembered device, too, whether the server hears of it or not. */
  async logout(token: string, device = deviceSessionStore.get()): Promise<void> {
    deviceSessionStore.clear();
    await post("/api/logout", { token, ...(device && { device }) });
  },

  map: async (id: string) =>
    fillMissingMapFields(
      (await retryOnce(() => requestJson("GET", `/api/map?id=${encodeURIComponent(id)}`))) as MapInfo,
    ),

  location: (token: string): Promise<LocationInfo> => retryOnce(() => post("/api/location", { token })),

  account: (token: string): Promise<AccountInfo> => post("/api/account", { token }),

  async setEmail(token: string, password: string, email: string): Promise<void> {
    await post("/api/account/email", { token, password, email });
  },

  changePassword: (token: string, oldPassword: string, newPassword: string): Promise<SessionAnswer> =>
    post("/api/account/password", { token, oldPassword, newPassword, ...fromApp }),

  async logoutAll(token: string): Promise<void> {
    await post("/api/account/logout-all", { token });
    deviceSessionStore.clear();
  },

  forgot: (login: string) => post("/api/forgot", { login }),

  async reset(token: string, password: string): Promise<void> {
    await post("/api/reset", { token, password });
  },

  deleteStatus: (token: string): Promise<DeletionStatus> =>
    retryOnce(() => post("/api/account/delete/status", { token })),

  deleteRequest: (token: string, password: string, confirm: string) =>
    post("/api/account/delete/request", { token, password, confirm }),

  async deleteCancel(token: string): Promise<void> {
    await post("/api/account/delete/cancel", { token });
  },

  /** Browsers ask one after the other at one address: a question without an answer would keep back the next one. */
  status: (withinS = STATUS_WITHIN_S) => requestJson("GET", "/api/status", undefined, withinS) as Promise<ServerStatus>,

  /** Success alone means administrator. */
  async adminMe(token: string): Promise<void> {
    await post("/api/admin/me", { token });
  },
};

/** Keeps the device token of an answer, or forgets the device when there is none. */
export function rememberDevice(answer: SessionAnswer): void {
  if (answer.deviceToken) deviceSessionStore.set(answer.deviceToken);
  else deviceSessionStore.clear();
}
