import { appendEl } from "#platform/page/elements";
import { installWindowEscape, OnboardingWindow } from "./document-window";
import gizlilik from "./legal/gizlilik.md?raw";
import iade from "./legal/iade.md?raw";
import kvkk from "./legal/kvkk.md?raw";
import sartlar from "./legal/sartlar.md?raw";
import satis from "./legal/satis.md?raw";
import { renderMarkdown } from "./render-markdown";

export type LegalDocumentId = "sartlar" | "gizlilik" | "kvkk" | "satis" | "iade";

interface LegalDocument {
  id: LegalDocumentId;
  title: string;
  text: string;
}

const ALL_DOCUMENTS: readonly LegalDocument[] = [
  { id: "sartlar", title: "Kullanım Şartları", text: sartlar },
  { id: "gizlilik", title: "Gizlilik Politikası", text: gizlilik },
  { id: "kvkk", title: "KVKK Aydınlatma Metni", text: kvkk },
  { id: "satis", title: "Mesafeli Satış Sözleşmesi", text: satis },
  { id: "iade", title: "İade Politikası", text: iade },
];

/** Without the unfinished ones, which carry the word "TASLAK". */
export const LEGAL_DOCUMENTS = ALL_DOCUMENTS.filter((document) => !document.text.includes("TASLAK"));

interface LegalWindow {
  window: OnboardingWindow;
  tabs: Map<LegalDocumentId, HTMLElement>;
  content: HTMLElement;
}

let legalWindow: LegalWindow | null = null;

/** An unknown or unfinished document opens nothing. */
export function openLegalTexts(id: LegalDocumentId = "sartlar"): void {
  const shown = LEGAL_DOCUMENTS.find((document) => document.id === id);
  if (!shown) return;
  installWindowEscape();
  legalWindow ??= buildLegalWindow();
  const { window, tabs, content } = legalWindow;
  for (const [tabId, tab] of tabs) tab.classList.toggle("active", tabId === id);
  content.replaceChildren(renderMarkdown(shown.text));
  window.open();
  window.body.scrollTop = 0;
}

function buildLegalWindow(): LegalWindow {
  const window = new OnboardingWindow("Yasal Metinler", "onb-legal");
  const bar = appendEl("div", "gw-tabs onb-tabs", window.body);
  const tabs = new Map<LegalDocumentId, HTMLElement>();
  for (const { id, title } of LEGAL_DOCUMENTS) {
    const tab = appendEl("button", "gw-tab", bar, title);
    tab.onclick = () => openLegalTexts(id);
    tabs.set(id, tab);
  }
  return { window, tabs, content: appendEl("div", null, window.body) };
}
