import { TERMS_VERSION } from "#shared/protocol/connection";
import { oneOf, optional, record, text } from "../checks";
import { type Account, activeBan } from "../store/accounts";
import { hashPassword, passwordMatches } from "../store/passwords";
import { checkEmail, checkPassword, checkUsername } from "./fields";
import { Limits, slowDown } from "./limits";
import type { Operations } from "./operations";
import { Refusal } from "./refusal";

const BANNED_TEXT = "Bu hesap yasaklı.";

export const SIGNING_IN: Operations<
  "/api/register" | "/api/login" | "/api/session/resume" | "/api/logout" | "/api/admin/me"
> = {
  "/api/register": {
    check: record({
      username: text(64),
      password: text(128),
      email: text(254),
      acceptTerms: oneOf(true),
      termsVersion: text(20),
    }),
    async answer(world, { username, password, email, termsVersion }, { ip }) {
      checkUsername(username);
      checkPassword(password);
      checkEmail(email);
      if (termsVersion !== TERMS_VERSION)
        throw new Refusal(400, "Kullanım Şartları yenilendi. Sayfayı yenileyip yeniden dene.");
      slowDown(world.part(Limits).registrations, ip);
      const hash = await hashPassword(password);
      // Checked after the wait, because two registrations may have come at the same time.
      if (world.accounts.byName(username)) throw new Refusal(409, "Bu ad alınmış, başka bir ad dene.");
      if (world.accounts.byEmail(email)) throw new Refusal(409, "Bu e-posta adresiyle açılmış bir hesap var.");
      world.accounts.add(username, email, hash);
    },
  },
  "/api/login": {
    check: record({
      username: text(64),
      password: text(128),
      remember: optional(oneOf(true)),
      app: optional(oneOf(true)),
      replaceDevice: optional(text(128)),
    }),
    async answer(world, { username, password, remember, replaceDevice }, { ip, device: label }) {
      const limits = world.part(Limits);
      slowDown(limits.passwordsFrom, ip);
      slowDown(limits.passwords, username);
      const account = world.accounts.byName(username);
      if (!(await passwordMatches(password, account?.password)) || !account)
        throw new Refusal(401, "Kullanıcı adı ya da şifre yanlış.");
      limits.passwords.forget(username.toLowerCase());
      limits.passwordsFrom.takeBack(ip.toLowerCase()); // a whole school may have one address
      refuseBanned(account);

      const replaced = replaceDevice && world.sessions.deviceOf(replaceDevice);
      if (replaced && replaced.account === account) world.sessions.forget(replaced);
      const remembered = remember && world.sessions.remember(account, label);
      return {
        token: world.sessions.open({ account, device: remembered ? remembered.device : null }),
        deviceToken: remembered ? remembered.deviceToken : undefined,
        hasCharacter: account.characters.length > 0,
      };
    },
  },
  "/api/session/resume": {
    check: record({ device: text(128), app: optional(oneOf(true)) }),
    answer(world, { device: deviceToken }) {
      const device = world.sessions.deviceOf(deviceToken);
      if (!device) throw new Refusal(401, "Bu cihazdaki oturum sona ermiş, lütfen yeniden giriş yap.");
      refuseBanned(device.account);
      return {
        token: world.sessions.open({ account: device.account, device }),
        deviceToken: world.sessions.renew(device, deviceToken),
      };
    },
  },
  "/api/logout": {
    check: record({ token: text(128), device: optional(text(128)) }),
    answer(world, { token, device: deviceToken }) {
      const session = world.sessions.find(token);
      const device = deviceToken ? world.sessions.deviceOf(deviceToken) : undefined;
      // The browser may remember the device of another account, which stays signed in.
      if (device && (!session || session.account === device.account)) world.sessions.forget(device);
      if (session?.device) world.sessions.forget(session.device);
      world.sessions.close(token);
    },
  },
  "/api/admin/me": {
    check: record({ token: text(128) }),
    answer() {
      throw new Refusal(403, "Bu hesap yönetici değil."); // nobody is: this server has no administration page
    },
  },
};

function refuseBanned(account: Account): void {
  const ban = activeBan(account);
  if (ban) throw new Refusal(403, BANNED_TEXT, ban);
}
