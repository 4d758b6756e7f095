import { withKeyNames } from "#control/input/key-placeholders";
import { isTouchUi } from "#control/input/touch-ui";
import { appendEl } from "#platform/page/elements";
import { installWindowEscape, OnboardingWindow } from "#windows/documents/document-window";
import { renderMarkdown } from "#windows/documents/render-markdown";
import { HELP_PAGES, type HelpPageId } from "./help-pages";

export class HelpWindow {
  private readonly window = new OnboardingWindow("Yardım", "onb-help");
  private readonly page: HTMLElement;
  private readonly buttons = new Map<HelpPageId, HTMLElement>();
  private shown: HelpPageId = "tuslar";

  constructor() {
    installWindowEscape();
    const { body } = this.window;
    body.classList.add("onb-help-body");
    const nav = appendEl("div", "onb-help-nav", body);
    for (const { id, title } of HELP_PAGES) {
      const button = appendEl("button", null, nav, title);
      button.onclick = () => this.show(id);
      this.buttons.set(id, button);
    }
    this.page = appendEl("div", "onb-help-page", body);
  }

  get isOpen(): boolean {
    return this.window.isOpen;
  }

  show(id: HelpPageId): void {
    const page = HELP_PAGES.find((known) => known.id === id) ?? HELP_PAGES[0]!;
    this.shown = page.id;
    for (const [known, button] of this.buttons) button.classList.toggle("active", known === page.id);
    const text = (isTouchUi() && page.touchText) || page.text;
    this.page.replaceChildren(renderMarkdown(`# ${page.title}\n\n${withKeyNames(text).trim()}`));
    this.page.scrollTop = 0;
  }

  /** The page read last unless another one is wanted, with the keys as they are now. */
  open(id = this.shown): void {
    this.show(id);
    this.window.open();
  }

  toggle(): void {
    if (!this.window.close()) this.open();
  }
}
