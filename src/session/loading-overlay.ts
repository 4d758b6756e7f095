/** What the player sees while the map loads: a progress bar, tips, and a message if it takes very long. */
import { appendEl, setText } from "#platform/page/elements";
import { reportClientError } from "#platform/page/error-reports";
import { uiRoot } from "#platform/page/page";
import { reloadOnPress } from "#platform/page/reload-button";
import { showOverlay } from "#platform/page/screen";

const SLOW_MS = 120_000;
const SLOW_TEXT = "Yükleme uzun sürüyor: bağlantın yavaş olabilir. Beklemeye devam et ya da sayfayı yenile.";
const TIP_MS = 4500;
const TIP_CHECK_MS = 500;

export class LoadingOverlay {
  private readonly panel: HTMLElement;
  private readonly fill: HTMLElement;
  private readonly percent: HTMLElement;
  private slowTimer: ReturnType<typeof setTimeout> | undefined;
  private tipTimer: ReturnType<typeof setInterval> | undefined;

  constructor() {
    const screen = showOverlay(uiRoot, "Dünya yükleniyor…", "Modeller ve harita hazırlanıyor");
    this.panel = screen.querySelector<HTMLElement>(".panel") ?? screen;
    this.fill = appendEl("div", null, appendEl("div", "loading-bar", this.panel));
    this.fill.style.width = "0";
    this.percent = appendEl("div", "loading-pct", this.panel, "%0");
  }

  showProgress(done: number, total: number): void {
    const percent = total > 0 ? (done / total) * 100 : 0;
    this.fill.style.width = `${percent}%`;
    this.percent.textContent = `%${Math.round(percent)}`;
  }

  /** Called once the map's data has arrived, because the tips are in it. */
  startTips(tips: readonly string[]): void {
    this.slowTimer = setTimeout(() => {
      if (!this.panel.isConnected) return; // the session has ended meanwhile
      reportClientError("slow-load", new Error("Yükleme 2 dakikayı geçti"), this.percent.textContent ?? "");
      const line = appendEl("div", "loading-tip", this.panel, SLOW_TEXT);
      reloadOnPress(appendEl("button", "primary", this.panel, "Tekrar dene"), line);
    }, SLOW_MS);
    if (tips.length === 0) return;
    const line = appendEl("div", "loading-tip", this.panel);
    const first = Math.floor(Math.random() * tips.length);
    const startedAt = performance.now();
    const show = () => {
      const text = `İpucu: ${tipAt(tips, first, performance.now() - startedAt)}`;
      setText(line, text);
    };
    show();
    this.tipTimer = setInterval(show, TIP_CHECK_MS);
  }

  stop(): void {
    clearTimeout(this.slowTimer);
    clearInterval(this.tipTimer);
  }
}

export function tipAt(tips: readonly string[], first: number, elapsedMs: number): string {
  const index = Math.floor(Math.abs(first)) + Math.floor(Math.max(0, elapsedMs) / TIP_MS);
  return tips[index % tips.length] ?? "";
}
