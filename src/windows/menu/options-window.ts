/** The settings: each control writes one at once, and every change shows here, wherever it was made. */

import { appendEl, makeElement } from "#platform/page/elements";
import type { Notice } from "#platform/page/notice";
import { reloadOnPress } from "#platform/page/reload-button";
import {
  QUALITY_LABELS,
  type SettingsState,
  type SettingsStore,
  VIEW_STEP_LABELS,
} from "#platform/settings/settings-store";
import type { Quality } from "#shared/protocol/words";
import { GameWindow } from "#ui/frame/game-window";
import { onPress } from "#ui/frame/on-press";
import type { AccountWindow } from "#windows/account/account-settings";
import { graphicsPreset } from "#world/scene/graphics-presets";
import { appendCheck, appendChoices, appendOptionRow, appendSlider, type Slider } from "./setting-rows";
import "./menu.css";

const QUALITY_HINTS: Readonly<Record<Quality, string>> = {
  low: "Düşük: en hızlısı. Zayıf bilgisayarlar için.",
  high: "Yüksek: gerçekçi ışık, yumuşak gölgeler, parlama. Çoğu bilgisayar için.",
  ultra: "Ultra: en iyi gölgeler ve temas gölgesi. İyi bir ekran kartı gerekir.",
};
const VIEW_TITLE = "Ne kadar uzağın çizileceği: kısa mesafe daha akıcıdır (uzak sis içinde kalır)";
const PERCENT = { min: 0, max: 100, step: 1 };

type Check = "fpsGuard" | "muted" | "shake" | "hideAnnounce";

const CHECKS: Readonly<Record<Check, { label: string; title: string }>> = {
  fpsGuard: {
    label: "Otomatik FPS koruması",
    title:
      "FPS bir süre düşük kalırsa görüş mesafesini, sonra çözünürlüğü kendiliğinden azaltır; rahatlayınca geri açar",
  },
  muted: { label: "Sesi kapat", title: "" },
  shake: { label: "Ekran sarsıntısı", title: "Kritik vuruşlarda ve boss ölünce kamera hafifçe sarsılır" },
  hideAnnounce: {
    label: "Oyuncu duyurularını gösterme",
    title: "Diğer oyuncuların Duyuru Parşömeni ile yaptığı duyurular ekranın üstünde görünmez",
  },
};

/** Rows that others append to `el` move to the general page. Tab strip: `opt-tabs`; pages: `opt-page`. */
export class OptionsWindow extends GameWindow {
  private readonly gear: HTMLButtonElement;
  private readonly startQuality: Quality;
  private readonly showQuality: (quality: Quality) => void;
  private readonly showView: (step: SettingsState["viewDistance"]) => void;
  private readonly qualityHint: HTMLElement;
  private readonly reloadNote: HTMLElement;
  private readonly checks = {} as Record<Check, HTMLInputElement>;
  private readonly volume: Slider;
  private readonly music: Slider;
  private account: AccountWindow | null = null;

  constructor(
    private readonly host: HTMLElement,
    private readonly settings: SettingsStore,
    private readonly notice: Notice,
  ) {
    super(host, "options-window", "Ayarlar", null);
    this.startQuality = settings.state.quality;
    this.root.querySelector(".pp-close")!.textContent = "✕";
    this.gear = makeElement("button", { className: "hud-gear" }, "⚙");
    this.root.before(this.gear);
    this.gear.title = "Ayarlar";
    onPress(this.gear, () => this.toggle());

    const { el } = this;
    const qualityRow = appendOptionRow(el, "Grafik kalitesi");
    this.showQuality = appendChoices(qualityRow, QUALITY_LABELS, (quality) => settings.set({ quality }));
    qualityRow.querySelector<HTMLElement>('[data-value="ultra"]')!.title = "İyi bir ekran kartı gerekir";
    this.qualityHint = appendEl("div", "opt-hint", el);
    this.reloadNote = appendEl("div", "opt-row opt-reload", el);
    const note = appendEl("span", "opt-label", this.reloadNote, "Işık ve gölgeler sayfa yenilenince tam değişir.");
    reloadOnPress(appendEl("button", null, this.reloadNote, "Yenile"), note);
    const viewRow = appendOptionRow(el, "Görüş mesafesi", VIEW_TITLE);
    this.showView = appendChoices(viewRow, VIEW_STEP_LABELS, (viewDistance) => settings.set({ viewDistance }));
    this.appendCheck("fpsGuard");
    this.volume = appendSlider(el, "Efekt sesi", "", PERCENT, (value) => settings.set({ volume: value / 100 }));
    this.music = appendSlider(el, "Müzik", "", PERCENT, (value) => settings.set({ musicVolume: value / 100 }));
    this.appendCheck("muted");
    this.appendCheck("shake");
    this.appendCheck("hideAnnounce");
    const account = appendEl("button", null, appendOptionRow(el, "Hesap"), "Hesap Güvenliği");
    account.title = "E-posta, şifre değiştirme, tüm cihazlardan çıkış";
    onPress(account, () => this.toggleAccount());

    this.render(settings.state);
    settings.onChange((state) => this.render(state));
  }

  /** Closes one window at a time: the account's window lies over this one. */
  back(): boolean {
    return this.account?.close() || this.close();
  }

  override dispose(): void {
    super.dispose();
    this.gear.remove();
  }

  protected override opened(): void {
    this.render(this.settings.state);
    this.gear.classList.add("active");
  }

  protected override closed(): void {
    this.account?.close();
    this.gear.classList.remove("active");
  }

  private appendCheck(name: Check): void {
    const { label, title } = CHECKS[name];
    this.checks[name] = appendCheck(this.el, label, title, (on) => this.settings.set({ [name]: on }));
  }

  /** Loads the window on demand, as few players open it. Loading fails when offline, or after an update of the game. */
  private async toggleAccount(): Promise<void> {
    if (!this.account) {
      const script = await import("#windows/account/account-settings").catch((error) => console.warn(error));
      if (!script) return this.notice("Hesap Güvenliği yüklenemedi. Sayfayı yenileyip tekrar dene.", "error");
      this.account ??= new script.AccountWindow(this.host);
    }
    this.account.toggle();
  }

  private render(state: Readonly<SettingsState>): void {
    this.showQuality(state.quality);
    this.qualityHint.textContent = QUALITY_HINTS[state.quality];
    this.reloadNote.hidden = !qualityNeedsReload(this.startQuality, state.quality);
    this.showView(state.viewDistance);
    for (const [name, box] of Object.entries(this.checks)) box.checked = state[name as Check];
    for (const [slider, level] of [
      [this.volume, state.volume],
      [this.music, state.musicVolume],
    ] as const) {
      const percent = Math.round(level * 100);
      slider.show(percent, String(percent));
      slider.input.disabled = state.muted;
    }
  }
}

/** Most of the world keeps the quality that it was built with, until the page is loaded again. */
function qualityNeedsReload(from: Quality, to: Quality): boolean {
  return JSON.stringify(graphicsPreset(from).world) !== JSON.stringify(graphicsPreset(to).world);
}
