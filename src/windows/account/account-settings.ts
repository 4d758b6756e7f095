/** "Hesap Güvenliği": e-mail address, password, devices and the end of an account, from inside the game. */

import { appendEl } from "#platform/page/elements";
import { apiErrorText } from "#platform/page/screen";
import { askAndVerify, rememberDevice, ServerApi } from "#platform/server/server-api";
import { deviceSessionStore, sessionTokenStore } from "#platform/server/session-stores";
import { GameWindow } from "#ui/frame/game-window";
import { buildAccountDeletionSection } from "./account-deletion";
import { appendField, appendMessage, appendPassword, appendSection, runAction, showMessage } from "./account-form";
import { currentToken, reloadLoggedOut } from "./account-session";
import { buildDeviceList } from "./device-list";
import "./account.css";

export class AccountWindow extends GameWindow {
  private readonly info: HTMLElement;
  private readonly devices = buildDeviceList(currentToken, reloadLoggedOut);
  private readonly messages: HTMLElement[] = [];
  private username = "";

  constructor(host: HTMLElement) {
    super(host, "account-window", "Hesap Güvenliği", null);
    this.root.querySelector(".pp-close")!.textContent = "✕";
    const body = appendEl("div", "acc-body", this.root);
    this.info = appendEl("p", "acc-info", body);
    this.buildEmailForm(body);
    this.buildPasswordForm(body);
    body.append(this.devices.el);
    this.buildSessions(body);
    buildAccountDeletionSection(body);
  }

  protected override opened(): void {
    for (const message of this.messages) showMessage(message, "");
    void this.refresh();
    void this.devices.refresh();
  }

  /** The next person at this computer must not find the password typed in. */
  protected override closed(): void {
    for (const field of this.root.querySelectorAll<HTMLInputElement>("input[type=password]")) field.value = "";
  }

  async refresh(): Promise<void> {
    this.info.textContent = "Yükleniyor…";
    this.info.classList.remove("warn");
    try {
      const { username, email } = await ServerApi.account(currentToken());
      this.username = username;
      this.info.textContent = `Hesap: ${username} · E-posta: ${email ?? "kayıtlı değil — aşağıdan ekle"}`;
      this.info.classList.toggle("warn", !email);
    } catch (failure) {
      this.info.textContent = apiErrorText(failure);
    }
  }

  private buildEmailForm(body: HTMLElement): void {
    const note = "Şifreni unutursan yenileme bağlantısı bu adrese gelir.";
    const form = appendSection(body, "form", "E-posta", note) as HTMLFormElement;
    form.noValidate = true;
    const email = appendField(form, "acc-email", "ornek@eposta.com", {
      type: "email",
      autocomplete: "email",
      maxLength: 254,
    });
    const password = appendPassword(form, "acc-email-pass", "Şifren", "current-password");
    const { message, button } = this.appendOutcome(form, "primary", "E-postayı Kaydet");
    form.onsubmit = (event) => {
      event.preventDefault();
      void runAction(button, message, async () => {
        await ServerApi.setEmail(currentToken(), password.value, email.value.trim());
        password.value = "";
        void this.refresh();
        return "E-posta adresin kaydedildi.";
      });
    };
  }

  private buildPasswordForm(body: HTMLElement): void {
    const note = "Değişince diğer bütün cihazlardaki oturumların kapanır.";
    const form = appendSection(body, "form", "Şifre Değiştir", note) as HTMLFormElement;
    const old = appendPassword(form, "acc-old", "Mevcut şifre", "current-password");
    const first = appendPassword(form, "acc-new", "Yeni şifre", "new-password");
    const second = appendPassword(form, "acc-new2", "Yeni şifre (tekrar)", "new-password");
    const { message, button } = this.appendOutcome(form, "primary", "Şifreyi Değiştir");
    form.onsubmit = (event) => {
      event.preventDefault();
      if (first.value !== second.value) {
        showMessage(message, "İki yeni şifre aynı değil");
        return;
      }
      void runAction(button, message, async () => {
        const [oldPassword, newPassword] = [old.value, first.value]; // closing the window empties the fields
        if (!this.username) await this.refresh(); // `login` below needs the name
        const answer = await askAndVerify(
          () => ServerApi.changePassword(currentToken(), oldPassword, newPassword),
          () => ServerApi.login(this.username, newPassword, deviceSessionStore.get() !== null),
        );
        rememberDevice(answer);
        sessionTokenStore.set(answer.token); // the new password has ended all old sessions
        for (const field of [old, first, second]) field.value = "";
        void this.devices.refresh();
        return "Şifren değiştirildi; diğer cihazlardaki oturumlar kapatıldı.";
      });
    };
  }

  private buildSessions(body: HTMLElement): void {
    const note = "Hesabın açık kaldığı her yerden (bu cihaz dahil) çıkış yapılır.";
    const section = appendSection(body, "section", "Oturumlar", note);
    const { message, button } = this.appendOutcome(section, "danger", "Tüm Cihazlardan Çık");
    button.type = "button";
    button.onclick = () => {
      if (!confirm("Bütün cihazlardan (bu cihaz dahil) çıkış yapılsın mı?")) return;
      void runAction(button, message, async () => {
        await ServerApi.logoutAll(currentToken());
        reloadLoggedOut();
        return "Çıkış yapılıyor…";
      });
    };
  }

  private appendOutcome(section: HTMLElement, className: string, label: string) {
    const message = appendMessage(section);
    this.messages.push(message);
    return { message, button: appendEl("button", className, section, label) };
  }
}
