import { appendEl, makeElement } from "#platform/page/elements";
import { makeActionLink } from "#windows/documents/action-link";
import { LEGAL_DOCUMENTS, openLegalTexts } from "#windows/documents/legal-texts";

export const CONSENT_REQUIRED_TEXT =
  "Kayıt olmak için Kullanım Şartları ve Gizlilik Politikası’nı kabul ettiğini işaretlemelisin.";

export interface LoginExtras {
  el: HTMLElement;
  accepted(): boolean;
  checkbox: HTMLInputElement;
}

/** The part below the sign-in form: the consent for a registration, and links to the legal texts. */
export function buildLoginExtras(openCredits: () => void): LoginExtras {
  const el = appendEl("div", "onb-login-extras");
  const checkbox = makeElement("input", { type: "checkbox", id: "onb-consent", name: "consent" });
  const text = makeElement(
    "span",
    {},
    makeActionLink("Kullanım Şartları", () => openLegalTexts("sartlar")),
    " ve ",
    makeActionLink("Gizlilik Politikası", () => openLegalTexts("gizlilik")),
    "’nı kabul ediyorum (kayıt için gerekli; en az 13 yaşındayım)",
  );
  el.append(makeElement("label", { className: "onb-consent" }, checkbox, text));
  const links = appendEl("div", "onb-legal-links", el);
  for (const { id, title } of LEGAL_DOCUMENTS) links.append(makeActionLink(title, () => openLegalTexts(id)));
  links.append(makeActionLink("Emeği Geçenler", openCredits));
  return { el, accepted: () => checkbox.checked, checkbox };
}
