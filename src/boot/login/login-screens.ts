/** The screens for players without a session: sign-in, registration, forgotten password, ban. */

import { assetUrl } from "#platform/asset-manifest";
import { appendEl, makeElement } from "#platform/page/elements";
import { buttonRow, errorLine, onSubmit, plainButton, sendForm, submitButton } from "#platform/page/form-parts";
import { apiErrorText, buildScreen } from "#platform/page/screen";
import { takeUrlFlag } from "#platform/page/url-params";
import { ApiError, askAndVerify, rememberDevice, ServerApi } from "#platform/server/server-api";
import type { BanInfo, LoginAnswer } from "#shared/protocol/http";
import { openCredits } from "#windows/documents/credits";
import { banEndText } from "./ban-text";
import { buildLoginExtras, CONSENT_REQUIRED_TEXT } from "./login-extras";

export interface LoginResult {
  token: string;
  hasCharacter: boolean;
}

type LoginOutcome = { kind: "done"; login: LoginResult } | { kind: "forgot" } | { kind: "banned"; ban: BanInfo };

const REGISTER_HINT_TEXT = "Yeni hesap: kullanıcı adı, şifre ve e-postanı yaz, kutuyu işaretle ve “Kayıt Ol”a bas.";
const PASSWORD_CHANGED_TEXT =
  "Şifren değiştirildi. Yeni şifrenle giriş yapabilirsin (bütün cihazlardaki oturumlar kapatıldı).";
/**
 * Shown if the answer to a new password was lost. The reset link doesn't contain the user name, so the client can't
 * check whether the password has changed; only the player can, by signing in.
 */
const MAYBE_CHANGED_TEXT = "Şifren yine de değişmiş olabilir: “Vazgeç”e bas ve yeni şifrenle giriş yapmayı dene.";
const REMEMBER_TIP =
  "Bu cihazda oturumun açık kalır; her açılışta şifre sorulmaz. Ortak kullanılan bir bilgisayarda işareti kaldır.";
const SHORTEST_PASSWORD = 6;
const RULES_HINT =
  "Kullanıcı adı 3-16 harf/rakam/_ , şifre en az 6 karakter. E-posta yalnız kayıt olurken gerekir: şifreni unutursan yenileme bağlantısı oraya gelir.";

/**
 * Resolves once the player has signed in. `notice`: shown in the error line, even if it is good news. `byAddress`:
 * parameters of the page's address may open another screen first.
 */
export async function runLogin(host: HTMLElement, notice: string | null, byAddress: boolean): Promise<LoginResult> {
  let shown = notice;
  if (byAddress && takeUrlFlag("unuttum")) shown = await showForgotPassword(host);
  else if (byAddress && takeUrlFlag("kayit")) shown = REGISTER_HINT_TEXT;

  for (;;) {
    const outcome = await showLoginScreen(host, shown);
    if (outcome.kind === "done") return outcome.login;
    if (outcome.kind === "forgot") {
      shown = await showForgotPassword(host);
    } else {
      await showBanScreen(host, outcome.ban);
      shown = null;
    }
  }
}

export function showLoginScreen(host: HTMLElement, notice: string | null): Promise<LoginOutcome> {
  const { container, card } = buildScreen("Zevra Online", "Hesabınla giriş yap ya da yeni hesap aç", {
    logoImage: assetUrl("/brand/zevra-logo.webp"),
  });
  const username = makeElement("input", {
    name: "username",
    autocomplete: "username",
    autocapitalize: "none",
    spellcheck: false,
    maxLength: 16,
    placeholder: "Kullanıcı adı",
  });
  const password = passwordInput("password", "Şifre", "current-password");
  const email = makeElement("input", {
    type: "email",
    name: "email",
    autocomplete: "email",
    maxLength: 254,
    placeholder: "ornek@eposta.com",
  });
  const remember = makeElement("input", { type: "checkbox", id: "remember-me", name: "remember", checked: true });
  const rememberRow = makeElement("label", { className: "onb-consent remember-row", title: REMEMBER_TIP });
  rememberRow.append(remember, "Beni hatırla");
  const error = errorLine();
  // The notice has a style of its own, since it may be good news. The next error replaces it.
  if (notice) appendEl("span", "login-notice", error, notice);
  const loginButton = submitButton("btn-login", "Giriş Yap");
  const registerButton = plainButton("btn-register", "Kayıt Ol");
  const forgotButton = plainButton("btn-forgot", "Şifremi unuttum", "link-button");
  const extras = buildLoginExtras(openCredits);
  // `noValidate`: the server checks the e-mail address, not the browser.
  const form = makeElement(
    "form",
    { noValidate: true },
    makeElement("label", {}, "Kullanıcı adı", username),
    makeElement("label", {}, "Şifre", password),
    makeElement("label", {}, "E-posta (kayıt için)", email),
    rememberRow,
    error,
    buttonRow(loginButton, registerButton),
    forgotButton,
    makeElement("p", { className: "hint", textContent: RULES_HINT }),
    extras.el,
  );
  const portal = { className: "link-button portal-link", id: "link-portal", href: "/" };
  card.append(form, makeElement("a", portal, "← Ana sayfaya dön"));
  host.replaceChildren(container);
  username.focus();
  void showMaintenance(error);

  return new Promise((resolve) => {
    const signIn = () => ServerApi.login(username.value.trim(), password.value, remember.checked);
    const register = async () => {
      await ServerApi.register(username.value.trim(), password.value, email.value.trim());
      return signIn();
    };
    /**
     * Checks whether the registration has succeeded. Signing in isn't enough: somebody else may have the same name and
     * a common password such as 123456, so the e-mail address has to match as well.
     */
    const findRegistered = async () => {
      const answer = await signIn();
      const account = await ServerApi.account(answer.token);
      if (account.email?.toLowerCase() === email.value.trim().toLowerCase()) return answer;
      rememberDevice(answer);
      await ServerApi.logout(answer.token);
      throw new Error("Somebody else's account");
    };
    const attempt = async (request: () => Promise<LoginAnswer>) => {
      const buttons = [loginButton, registerButton, forgotButton];
      error.textContent = "";
      for (const button of buttons) button.disabled = true;
      try {
        const answer = await request();
        rememberDevice(answer);
        resolve({ kind: "done", login: { token: answer.token, hasCharacter: answer.hasCharacter } });
      } catch (failure) {
        if (failure instanceof ApiError && failure.ban) return resolve({ kind: "banned", ban: failure.ban });
        error.textContent = apiErrorText(failure);
        for (const button of buttons) button.disabled = false;
      }
    };
    onSubmit(form, () => attempt(signIn));
    registerButton.onclick = () => {
      if (extras.accepted()) {
        void attempt(() => askAndVerify(register, findRegistered));
        return;
      }
      error.textContent = CONSENT_REQUIRED_TEXT;
      extras.checkbox.focus();
    };
    // Only a registration needs these two fields, but Enter would sign in. Phones' keyboards also lead through the empty
    // e-mail field on the way from the password.
    form.onkeydown = (event) => {
      const registers = event.target === extras.checkbox || event.target === email;
      if (event.key !== "Enter" || !registers || !email.value) return;
      event.preventDefault();
      if (!event.repeat) registerButton.click();
    };
    forgotButton.onclick = () => resolve({ kind: "forgot" });
  });
}

/** Shows that the server is under maintenance, unless the line already shows a notice. */
async function showMaintenance(error: HTMLElement): Promise<void> {
  const status = await ServerApi.status().catch(() => null);
  if (status?.maintenance && !error.textContent) error.textContent = status.message || "Sunucu bakımda";
}

/** Resolves with the server's message, or with null if the player goes back. */
export function showForgotPassword(host: HTMLElement): Promise<string | null> {
  const { container, card } = buildScreen(
    "Şifremi Unuttum",
    "Kullanıcı adını ya da kayıtlı e-posta adresini yaz; şifre yenileme bağlantısı e-postana gelir",
  );
  const login = makeElement("input", {
    name: "forgot",
    autocomplete: "username",
    autocapitalize: "none",
    spellcheck: false,
    maxLength: 254,
    placeholder: "Kullanıcı adı ya da e-posta",
  });
  const error = errorLine();
  const back = plainButton("btn-forgot-back", "Geri");
  const send = submitButton("btn-forgot-send", "Bağlantı Gönder");
  const label = makeElement("label", {}, "Kullanıcı adı / e-posta", login);
  const form = makeElement("form", {}, label, error, buttonRow(back, send));
  card.append(form);
  host.replaceChildren(container);
  login.focus();

  return new Promise((resolve) => {
    back.onclick = () => resolve(null);
    onSubmit(form, () =>
      sendForm(send, error, async () => resolve((await ServerApi.forgot(login.value.trim())).message)),
    );
  });
}

/** Resolves with a message when the password has changed, or with null if the player cancels. */
export function showNewPassword(host: HTMLElement, resetToken: string): Promise<string | null> {
  const { container, card } = buildScreen("Yeni Şifre", "Hesabın için yeni bir şifre belirle");
  const first = passwordInput("newpass", "Yeni şifre", "new-password");
  const second = passwordInput("newpass2", "Yeni şifre (tekrar)", "new-password");
  const error = errorLine();
  const advice = makeElement("p", { className: "hint", textContent: MAYBE_CHANGED_TEXT, hidden: true });
  const giveUp = plainButton("btn-reset-back", "Vazgeç");
  const change = submitButton("btn-reset", "Şifreyi Değiştir");
  const form = makeElement(
    "form",
    {},
    makeElement("label", {}, "Yeni şifre", first),
    makeElement("label", {}, "Yeni şifre (tekrar)", second),
    error,
    advice,
    buttonRow(giveUp, change),
  );
  card.append(form);
  host.replaceChildren(container);
  first.focus();

  return new Promise((resolve) => {
    giveUp.onclick = () => resolve(null);
    onSubmit(form, () => {
      if (first.value !== second.value) {
        error.textContent = "İki şifre aynı değil";
        return;
      }
      void sendForm(change, error, async () => {
        advice.hidden = true;
        await ServerApi.reset(resetToken, first.value).catch((failure) => {
          advice.hidden = first.value.length < SHORTEST_PASSWORD; // a password that is too short was certainly refused
          throw failure;
        });
        resolve(PASSWORD_CHANGED_TEXT);
      });
    });
  });
}

export function showBanScreen(host: HTMLElement, ban: BanInfo): Promise<void> {
  const { container, card } = buildScreen("Hesap Yasaklı", "Bu hesapla şu an oyuna girilemez");
  card.classList.add("banned");
  appendEl("div", "ban-label", card, "Sebep");
  appendEl("div", "ban-reason", card, ban.reason || "Belirtilmedi");
  appendEl("div", "ban-label", card, "Bitiş");
  appendEl("div", "ban-end", card, banEndText(ban));
  appendEl("p", "hint", card, "Bir yanlışlık olduğunu düşünüyorsan oyunun yöneticilerine yaz.");
  const ok = appendEl("button", "primary", card, "Tamam");
  ok.id = "btn-banned-ok";
  host.replaceChildren(container);
  ok.focus();
  return new Promise((resolve) => {
    ok.onclick = () => resolve();
  });
}

function passwordInput(name: string, placeholder: string, autocomplete: AutoFill): HTMLInputElement {
  return makeElement("input", { type: "password", name, placeholder, autocomplete, maxLength: 128 });
}
