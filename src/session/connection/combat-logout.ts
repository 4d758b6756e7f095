/** Players can't leave the world in the middle of a fight. */

const COMBAT_LOGOUT_MS = 5000;

export type LogoutCheck = { ok: true } | { ok: false; waitSeconds: number; message: string };

export function combatLogoutCheck(now: number, lastOwnHitAt: number | null): LogoutCheck {
  const left = lastOwnHitAt === null ? 0 : COMBAT_LOGOUT_MS - (now - lastOwnHitAt);
  if (left <= 0) return { ok: true };
  const waitSeconds = Math.ceil(left / 1000);
  return { ok: false, waitSeconds, message: `Savaştayken çıkamazsın. ${waitSeconds} sn sonra tekrar dene.` };
}
