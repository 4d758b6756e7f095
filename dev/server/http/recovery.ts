import { record, text } from "../checks";
import type { Account } from "../store/accounts";
import { hashPassword } from "../store/passwords";
import { TokenBook } from "../store/token-book";
import { checkPassword } from "./fields";
import { Limits, slowDown } from "./limits";
import type { Operations } from "./operations";
import { Refusal } from "./refusal";

const LINK_MINUTES = 30;

/** Links that were e-mailed and not used yet. */
class RecoveryLinks extends TokenBook<Account> {
  constructor() {
    super(LINK_MINUTES * 60_000);
  }
}

export const RECOVERY: Operations<"/api/forgot" | "/api/reset"> = {
  "/api/forgot": {
    check: record({ login: text(254) }),
    answer(world, { login }, { ip }) {
      slowDown(world.part(Limits).recoveries, ip);
      const account = world.accounts.byName(login) ?? world.accounts.byEmail(login);
      if (account?.email) {
        const token = world.part(RecoveryLinks).issue(account);
        const body = `Merhaba ${account.username},\n\nYeni bir şifre belirlemek için bu bağlantıyı aç:\n${world.url}/?sifre=${token}\n\nBağlantı ${LINK_MINUTES} dakika geçerli. İsteği sen yapmadıysan bu e-postayı yok say.`;
        // Not awaited: the answer must not tell by its time whether the account exists.
        world.outbox.send(account.email, "Zevra Online: şifreni yenile", body).catch(console.error);
      }
      return {
        message: "Bu bilgiyle kayıtlı bir hesap varsa yenileme bağlantısı o hesabın e-posta adresine gönderildi.",
      };
    },
  },
  "/api/reset": {
    check: record({ token: text(128), password: text(128) }),
    async answer(world, { token, password }) {
      checkPassword(password);
      const links = world.part(RecoveryLinks);
      const account = links.find(token);
      if (!account) throw new Refusal(400, "Bağlantının süresi dolmuş ya da kullanılmış. Yeni bir bağlantı iste.");
      links.revokeWhere((known) => known === account);
      account.password = await hashPassword(password);
      world.part(Limits).passwords.forget(account.username.toLowerCase());
      world.signOut(account, "Şifren değiştirildi, yeniden giriş yap");
    },
  },
};
