/*
 * Answers the requests by which players manage their own account: email, password, remembered
 * devices and deletion. Each entry pairs a check of the body with the function that answers it.
 * The token leads to the session and so to the account; changing the email or password and asking
 * for deletion also go through `confirmed`. What cannot be done is thrown as a `Refusal` with its
 * HTTP status.
 */
import { number, oneOf, optional, record, text } from "../checks";
import { DELETION_GRACE_DAYS } from "../store/accounts";
import { hashPassword, passwordMatches } from "../store/passwords";
import type { Session } from "../store/sessions";
import type { World } from "../store/world";
import { checkEmail, checkPassword } from "./fields";
import { Limits, slowDown } from "./limits";
import { type Operations, sessionOf } from "./operations";
import { Refusal } from "./refusal";

const token = text(128);
const password = text(128);

export const ACCOUNT: Operations<
  | "/api/account"
  | "/api/account/email"
  | "/api/account/password"
  | "/api/account/devices"
  | "/api/account/devices/revoke"
  | "/api/account/logout-all"
  | "/api/account/delete/status"
  | "/api/account/delete/request"
  | "/api/account/delete/cancel"
> = {
  "/api/account": {
    check: record({ token }),
    answer(world, body) {
      const { username, email } = sessionOf(world, body.token).account;
      return { username, email };
    },
  },
  "/api/account/email": {
    check: record({ token, password, email: text(254) }),
    async answer(world, body) {
      const { account } = await confirmed(world, body.token, body.password);
      checkEmail(body.email);
      // No `await` stands between this search and the assignment, so no other request can take the
      // address in between. Sending one's own present address is accepted.
      const owner = world.accounts.byEmail(body.email);
      if (owner && owner !== account) throw new Refusal(409, "Bu e-posta adresiyle açılmış bir hesap var.");
      account.email = body.email;
    },
  },
  "/api/account/password": {
    check: record({ token, oldPassword: password, newPassword: password, app: optional(oneOf(true)) }),
    async answer(world, body) {
      checkPassword(body.newPassword);
      const session = await confirmed(world, body.token, body.oldPassword);
      const { account, device } = session;
      account.password = await hashPassword(body.newPassword);
      world.signOut(account, "Şifren değiştirildi, yeniden giriş yap", session);
      // The old token is closed and a new one opened for the same session. The client must go on
      // with the token from the answer.
      world.sessions.close(body.token);
      return {
        token: world.sessions.open(session),
        deviceToken: device ? world.sessions.renew(device) : undefined,
      };
    },
  },
  "/api/account/devices": {
    check: record({ token }),
    answer(world, body) {
      const { account, device } = sessionOf(world, body.token);
      return {
        remembered: device !== null,
        devices: world.sessions
          .devicesOf(account)
          .map(({ id, label, lastUsedAt }) => ({ id, label, lastUsedAt, current: id === device?.id })),
      };
    },
  },
  "/api/account/devices/revoke": {
    check: record({ token, id: number }),
    answer(world, body) {
      const { account } = sessionOf(world, body.token);
      // Searched among the account's own devices only, so the id of somebody else's device ends in
      // the same 404.
      const device = world.sessions.devicesOf(account).find(({ id }) => id === body.id);
      if (!device) throw new Refusal(404, "Bu cihazın oturumu zaten kapalı.");
      world.sessions.forget(device);
      // Characters already playing from that device are sent out here. The device is compared as
      // an object, so sessions from other devices play on.
      for (const { id } of account.characters) {
        const player = world.online.get(id);
        if (player?.session.device === device) player.kick("Bu cihazın oturumu kapatıldı");
      }
    },
  },
  "/api/account/logout-all": {
    check: record({ token }),
    answer(world, body) {
      world.signOut(sessionOf(world, body.token).account, "Bütün cihazlardan çıkış yapıldı");
    },
  },
  "/api/account/delete/status": {
    check: record({ token }),
    answer(world, body) {
      const { deletionDueAt: dueAt } = sessionOf(world, body.token).account;
      // A `deletionDueAt` of 0 means that no deletion is pending; otherwise it is the due time in
      // milliseconds.
      return { pending: dueAt > 0, dueAt, graceDays: DELETION_GRACE_DAYS };
    },
  },
  "/api/account/delete/request": {
    check: record({ token, password, confirm: text(32) }),
    async answer(world, body) {
      // Turkish capitals turn "sil" into "SİL" and "sıl" into "SIL". Both are accepted, so a
      // keyboard without the dotted capital works too.
      const word = body.confirm.trim().toLocaleUpperCase("tr");
      if (word !== "SİL" && word !== "SIL") throw new Refusal(400, "Onay için kutuya SİL yazmalısın.");
      const { account } = await confirmed(world, body.token, body.password);
      // Counted from now, so asking again starts the whole period anew.
      account.deletionDueAt = Date.now() + DELETION_GRACE_DAYS * 86_400_000;
      world.signOut(account, "Hesabın için silme isteği alındı");
      return {
        message: `Silme isteğin alındı. Hesabın ${DELETION_GRACE_DAYS} gün sonra silinecek; o güne kadar giriş yapıp vazgeçebilirsin.`,
      };
    },
  },
  "/api/account/delete/cancel": {
    check: record({ token }),
    answer(world, body) {
      sessionOf(world, body.token).account.deletionDueAt = 0;
    },
  },
};

/** The session, after its owner has shown to know the password. */
async function confirmed(world: World, sessionToken: string, typed: string): Promise<Session> {
  const session = sessionOf(world, sessionToken);
  const { passwords } = world.part(Limits);
  const { username } = session.account;
  // Comes before the comparison, so right and wrong attempts alike pass through the limit.
  slowDown(passwords, username);
  if (!(await passwordMatches(typed, session.account.password))) throw new Refusal(400, "Şifre yanlış.");
  // Reached only with the right password; a wrong one throws above and leaves the earlier attempts
  // on record.
  passwords.forget(username.toLowerCase());
  return session;
}
