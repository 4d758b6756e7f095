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
import { fillMissingAnswerFields, fillMissingMapFields } from "#shared/protocol/missing-fields";
import type { CharId, ClassId } from "#shared/protocol/words";
import { abortAfter } from "./abort-after";
import { SERVER_BASE } from "./server-address";
import { deviceSessionStore } from "./session-stores";

/** Timeout of a request. The longest answer, a map's description, takes this long on a slow line. */
const ANSWER_WITHIN_S = 20;
const STATUS_WITHIN_S = 4;

const BAD_GATEWAY = 502;
const UNREACHABLE_TEXT = "Sunucuya ulaşılamadı. Sunucu açık mı?";

export class ApiError extends Error {
  constructor(
    message: string,
    /** HTTP status; 0 if no server answered. */
    readonly status: number,
    readonly ban?: BanInfo,
  ) {
    super(message);
    this.name = "ApiError";
  }
}

/** No answer arrived before the timeout, or the connection broke in the middle of it. */
export class NoAnswer extends ApiError {
  constructor() {
    super(UNREACHABLE_TEXT, 0);
  }
}

/** Repeats a request once if no answer arrives. Only for requests that are harmless when sent twice. */
export async function retryOnce<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  try {
    return await ask();
  } catch (failure) {
    if (failure instanceof NoAnswer) return ask();
    throw failure;
  }
}

/**
 * For requests that can succeed only once, such as creating a character. If only the answer was lost, browsers repeat
 * the request by themselves, and the server then reports that the name is taken: by the player's own character. So
 * after such an error, `look` checks whether the first request has succeeded, and throws if not. If `look` gets no
 * answer either, its own error is thrown.
 */
export async function askAndVerify<Answer>(ask: () => Promise<Answer>, look: () => Promise<Answer>): Promise<Answer> {
  try {
    return await ask();
  } catch (failure) {
    if (!isUnanswered(failure) && !isDoneAlready(failure)) throw failure;
    return look().catch((unseen) => Promise.reject(isUnanswered(unseen) ? unseen : failure));
  }
}

/** The game server itself has not answered: the connection failed, or a proxy sent an error. */
function isUnanswered(failure: unknown): boolean {
  return failure instanceof ApiError && (failure.status === 0 || failure.status >= 500);
}

/**
 * These errors may mean that an earlier attempt has succeeded: signed out (401), deleted (404), already exists (409).
 */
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
    if (signal.aborted || response.ok) throw new NoAnswer(); // the answer was cut off
    return "";
  });
  const answer = parsed(text);
  /**
   * A web page isn't from the game server, but from a hotel's network or a proxy. What begins like JSON was cut off. A
   * plain word, such as "OK" or "Unauthorized", counts as an empty answer.
   */
  const isForeign = answer === undefined && /^\s*[<{["]/.test(text);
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
  return fillMissingAnswerFields(path, await requestJson("POST", path, body));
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

  /** Also forgets the remembered device, even if the server can't be reached. */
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

  /**
   * Has a short timeout: browsers send equal requests one after the other, so an unanswered one would block the next.
   */
  status: (withinS = STATUS_WITHIN_S) => requestJson("GET", "/api/status", undefined, withinS) as Promise<ServerStatus>,

  /** Fails unless the player is an administrator. */
  async adminMe(token: string): Promise<void> {
    await post("/api/admin/me", { token });
  },
};

/** Stores the device token of the answer. Without one, forgets the device. */
export function rememberDevice(answer: SessionAnswer): void {
  if (answer.deviceToken) deviceSessionStore.set(answer.deviceToken);
  else deviceSessionStore.clear();
}
