/** Deleting the account: the player asks for it in the account window, and can still cancel it at the next start. */

import { appendEl } from "#platform/page/elements";
import { buttonRow, errorLine, onSubmit, plainButton, sendForm } from "#platform/page/form-parts";
import { buildScreen } from "#platform/page/screen";
import { ApiError, ServerApi } from "#platform/server/server-api";
import { makeActionLink } from "#windows/documents/action-link";
import { openLegalTexts } from "#windows/documents/legal-texts";
import { appendField, appendMessage, appendPassword, appendSection } from "./account-form";
import { currentToken, reloadLoggedOut } from "./account-session";
import { DELETE_CONFIRM_WORD, isDeleteConfirmWord, lastMomentText } from "./account-texts";

const DELETED = [
  "Hesabın: kullanıcı adın, e-postan, şifren",
  "Bütün karakterlerin: seviye, eşyalar, altın, binekler, evcil hayvanlar, kostümler, başarımlar",
  "Ejder Parası (EP) bakiyen, VIP süren, Sezon Yolu ilerlemen, depon",
  "Arkadaş listen, postaların, pazar ilanların, lonca üyeliğin (liderliğin sıradaki üyeye geçer; tek üyeysen lonca dağılır)",
];
const KEPT = [
  "Satın alma kayıtları (varsa) ve EP dökümü: yasal saklama yükümlülüğü nedeniyle, adın ve e-postan olmadan",
  "Güvenlik ve işlem kayıtları (cezalar, şikâyetler, ticaret dökümleri): karakter adın “Silinmiş oyuncu” yapılarak",
];

function buildDeletionFacts(days?: number): DocumentFragment {
  const facts = document.createDocumentFragment();
  for (const [title, lines] of [
    ["Silinecekler", DELETED],
    ["Saklananlar", KEPT],
  ] as const) {
    appendEl("b", null, facts, title);
    const list = appendEl("ul", null, facts);
    for (const line of lines) appendEl("li", null, list, line);
  }
  const term = days ? `${days} gün` : "bir süre"; // only the server knows how long, and it may not answer
  const wait = `İstekten sonra bütün cihazlardan çıkış yapılır ve hesabın ${term} bekler. Bu sürede giriş yapıp vazgeçebilirsin; süre dolunca silme kalıcıdır, hiçbir şey geri getirilemez.`;
  appendEl("p", null, facts, wait);
  return facts;
}

export function buildAccountDeletionSection(parent: HTMLElement): void {
  const section = appendSection(parent, "section", "Yasal metinler ve hesap silme");
  section.classList.add("accdel");
  const links = appendEl("p", "accdel-links", section);
  links.append(
    makeActionLink("Gizlilik Politikası", () => openLegalTexts("gizlilik")),
    " · ",
    makeActionLink("Kullanım Şartları", () => openLegalTexts("sartlar")),
    " · ",
    makeActionLink("KVKK", () => openLegalTexts("kvkk")),
  );
  const open = appendEl("button", "accdel-open", section, "Hesabımı sil…");
  open.type = "button";

  const form = appendEl("form", "accdel-body", section);
  form.hidden = true;
  const facts = appendEl("div", "accdel-facts", form);
  const password = appendPassword(form, "accdel-pass", "Şifren", "current-password");
  const wordHint = `Onay için ${DELETE_CONFIRM_WORD} yaz`;
  const word = appendField(form, "accdel-word", wordHint, { autocomplete: "off", maxLength: 8 });
  const message = appendMessage(form);
  const submit = appendEl("button", "danger accdel-go", form, "Hesabımı kalıcı olarak sil");

  open.onclick = async () => {
    form.hidden = !form.hidden;
    if (form.hidden) return;
    message.textContent = "";
    facts.replaceChildren(buildDeletionFacts());
    const status = await ServerApi.deleteStatus(currentToken()).catch(() => null);
    if (status) facts.replaceChildren(buildDeletionFacts(status.graceDays));
  };
  onSubmit(form, () => {
    if (!isDeleteConfirmWord(word.value)) {
      message.textContent = `Onay için kutuya ${DELETE_CONFIRM_WORD} yazmalısın.`;
      return;
    }
    void sendForm(submit, message, async () => {
      const answer = await ServerApi.deleteRequest(currentToken(), password.value, word.value);
      alert(answer.message);
      reloadLoggedOut();
    });
  });
}

/** Blocks the start while the account waits for its deletion. "auth": the session has ended meanwhile. */
export async function deletionGate(host: HTMLElement, token: string): Promise<"ok" | "logout" | "auth"> {
  const status = await ServerApi.deleteStatus(token).catch(() => null);
  if (!status?.pending) return "ok";
  const { container, card } = buildScreen(
    "Hesabın silinmek üzere",
    `Bu hesap için silme isteği var. Hesabın ve bütün karakterlerin ${lastMomentText(status.dueAt)} tarihinde kalıcı olarak silinecek.`,
  );
  card.classList.add("accdel-gate");
  const advice =
    "Vazgeçtiysen “Silmeyi iptal et”e bas: hiçbir şey silinmez ve oyuna devam edersin. İsteği sen yapmadıysan iptal ettikten sonra şifreni de değiştir.";
  appendEl("p", "hint", card, advice);
  const error = errorLine();
  const cancel = plainButton("btn-delete-cancel", "Silmeyi iptal et", "primary");
  const leave = plainButton("btn-delete-leave", "Çıkış yap");
  card.append(error, buttonRow(cancel, leave));
  host.replaceChildren(container); // focuses no button: the Enter that sent the password may still be held down

  return new Promise((resolve) => {
    leave.onclick = () => resolve("logout");
    cancel.onclick = () =>
      sendForm(cancel, error, async () => {
        await ServerApi.deleteCancel(token).catch((failure) => {
          if (failure instanceof ApiError && failure.status === 401) resolve("auth");
          throw failure;
        });
        resolve("ok");
      });
  });
}
