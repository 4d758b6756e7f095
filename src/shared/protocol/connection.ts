/** What client and server must agree on before the first message. */

export const WORLD_ROOM = "world";

/** Sent with a registration: the terms that the player has agreed to. */
export const TERMS_VERSION = "2026-12-02";

/** The room closes because the player changes the map. */
export const TELEPORT_CLOSE_CODE = 4101;

/** The room closes because the player leaves. */
export const NORMAL_CLOSE_CODE = 4100;

export const SESSION_EXPIRED_TEXT = "Oturumun süresi doldu, lütfen yeniden giriş yap";

export function isUnexpectedClose(code: number): boolean {
  return code !== NORMAL_CLOSE_CODE && code !== TELEPORT_CLOSE_CODE;
}
