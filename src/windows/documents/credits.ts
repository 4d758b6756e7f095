import { appendEl } from "#platform/page/elements";
import { type CreditRow, needsAttribution, parseCreditsTable } from "./credits-table";
import { installWindowEscape, OnboardingWindow } from "./document-window";
import CREDITS_TEXT from "./legal/credits.md?raw";
import { renderMarkdown } from "./render-markdown";

const CREDITS_INTRO = `## Zevra Online

Oyunun tasarımı, kodu ve dengesi bu projede yapıldı. Aşağıda oyunda kullanılan hazır modellerin, dokuların, seslerin, müziklerin ve simgelerin yapımcıları ile lisansları var. Hepsine teşekkürler!

**Atıf gerektirenler** altın çizgiyle işaretlidir.`;

let creditsWindow: OnboardingWindow | null = null;

export function openCredits(): void {
  installWindowEscape();
  creditsWindow ??= buildCreditsWindow();
  creditsWindow.open();
  creditsWindow.body.scrollTop = 0;
}

function buildCreditsWindow(): OnboardingWindow {
  const window = new OnboardingWindow("Emeği Geçenler", "onb-credits");
  window.body.append(renderMarkdown(CREDITS_INTRO));
  const list = appendEl("div", "onb-credit-list", window.body);
  for (const row of parseCreditsTable(CREDITS_TEXT)) {
    const entry = appendEl("div", "onb-credit", list);
    entry.classList.toggle("must", needsAttribution(row.license));
    entry.append(renderMarkdown(creditText(row)));
  }
  // These headings are names, and Turkish upper case would put a dot on their "i".
  for (const heading of window.body.querySelectorAll<HTMLElement>("h3, h4")) heading.lang = "en";
  return window;
}

function creditText(row: CreditRow): string {
  const parts = [
    `### ${row.name}`,
    `**Yapımcı:** ${row.author}`,
    `**Lisans:** ${row.license}`,
    row.source && `**Kaynak:** ${row.source}`,
    row.detail,
  ];
  return parts.filter(Boolean).join("\n\n");
}
