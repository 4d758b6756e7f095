/** The options of display, camera and mouse. */
import { appendEl } from "#platform/page/elements";
import { deviceProfile } from "#platform/settings/device-profile";
import { NUMBER_SETTINGS, type SettingsState, type SettingsStore } from "#platform/settings/settings-store";
import type { GameWindow } from "#ui/frame/game-window";
import { appendTab } from "./key-bindings-page";
import { appendCheck, appendSlider, type Slider } from "./setting-rows";

type SliderName = keyof typeof NUMBER_SETTINGS;

const percentText = (value: number) => `%${Math.round(value * 100)}`;

const UI_SLIDERS: Readonly<
  Record<SliderName, { label: string; title: string; step: number; text: (value: number) => string }>
> = {
  uiScale: {
    label: "Arayüz boyutu",
    title: "Çerçeveler, pencereler ve düğmeler büyür ya da küçülür",
    step: 0.05,
    text: percentText,
  },
  camSens: { label: "Kamera hassasiyeti", title: "Sağ tuşla kamerayı çevirme hızı", step: 0.1, text: percentText },
  maxZoom: {
    label: "En uzak kamera",
    title: "Tekerlekle kameranın en çok ne kadar uzaklaşacağı",
    step: 1,
    text: (value) => `${Math.round(value)} m`,
  },
  uiVolume: {
    label: "Arayüz sesi",
    title: "Tıklama, pencere, görev ve fısıltı sesleri (efekt sesinin içinde)",
    step: 0.05,
    text: (value) => String(Math.round(value * 100)),
  },
};

const UI_TOGGLES = {
  gameMode: {
    label: "Oyun modu (tam ekran, fare oyunda kalır)",
    title:
      "Oyuna girince ilk tıkta tam ekran olur; fare tarayıcının sekmelerine, adres çubuğuna kaçmaz. Esc tam ekrandan çıkar, oyuna tıklayınca geri döner",
    start: true,
  },
  invertY: {
    label: "Kamerayı dikeyde ters çevir",
    title: "Fareyi yukarı itince kamera aşağı bakar",
    start: false,
  },
  clickMove: {
    label: "Yere tıklayınca yürü",
    title: "Yere kısa bir sol tık: karakter oraya yürür. Basılı tutmak yine saldırır",
    start: true,
  },
  showNames: { label: "Oyuncu adlarını göster", title: "Diğer oyuncuların başındaki adlar", start: true },
  showDamage: { label: "Hasar sayılarını göster", title: "Vuruşlarda yükselen sayılar", start: true },
  showRings: {
    label: "Ayak altı halkalarını göster",
    title:
      "Karakterlerin ayaklarının altındaki büyü çemberleri (Görünüm). Kapatınca bu ekranda hiçbiri çizilmez; kendi halkanı kapatmak için Envanterdeki Halka yuvasından çıkar",
    start: true,
  },
  xpFloat: {
    label: "Kazanılan tecrübeyi göster",
    title: 'Canavar öldürünce karakterin üstünde küçük "+XP" yazısı',
    start: true,
  },
  showFps: {
    label: "FPS ve gecikmeyi göster",
    title: "Ekranın köşesinde saniyedeki kare sayısı ve sunucu gecikmesi",
    start: false,
  },
};
type ToggleName = keyof typeof UI_TOGGLES;

export class InterfaceOptionsPage {
  /** Set by the session to `reset` of `enableWindowDragging`. */
  onReset: (() => void) | null = null;
  private readonly sliders = new Map<SliderName, Slider>();
  private readonly toggles = new Map<ToggleName, HTMLInputElement>();

  /** Create it after `KeyBindingsPage`, which builds the tabs. */
  constructor(options: GameWindow, settings: SettingsStore) {
    const tabs = options.el.querySelector<HTMLElement>(".opt-tabs");
    if (tabs) tabs.firstElementChild?.after(appendTab(tabs, "feel", "Arayüz"));
    const page = appendEl("div", "opt-page opt-feel", options.el);
    page.dataset.page = "feel";
    page.hidden = true;
    options.buildLater(() => this.fill(page, settings));
  }

  private fill(page: HTMLElement, settings: SettingsStore): void {
    const { mobile } = deviceProfile();
    for (const name of Object.keys(UI_SLIDERS) as SliderName[]) {
      const { label, title, step } = UI_SLIDERS[name];
      const range = { ...NUMBER_SETTINGS[name], step };
      this.sliders.set(
        name,
        appendSlider(page, label, title, range, (value) => settings.set({ [name]: value })),
      );
    }
    // While the slider is dragged, only its text changes: a new scale would move it away from the pointer.
    const size = this.sliders.get("uiScale")!;
    size.input.oninput = () => size.show(Number(size.input.value), percentText(Number(size.input.value)));
    size.input.onchange = () => settings.set({ uiScale: Number(size.input.value) });
    for (const name of Object.keys(UI_TOGGLES) as ToggleName[]) {
      if (name === "gameMode" && mobile) continue;
      const { label, title } = UI_TOGGLES[name];
      this.toggles.set(
        name,
        appendCheck(page, label, title, (on) => settings.set({ [name]: on })),
      );
    }
    const reset = appendEl("button", null, page, "Varsayılana dön");
    reset.title = "Bu sayfadaki ayarları ve pencere yerlerini ilk haline getirir";
    reset.onclick = () => {
      settings.set(startValues(mobile));
      this.onReset?.();
    };
    this.render(settings.state);
    settings.onChange((state) => this.render(state));
  }

  private render(state: Readonly<SettingsState>): void {
    for (const [name, slider] of this.sliders) slider.show(state[name], UI_SLIDERS[name].text(state[name]));
    for (const [name, box] of this.toggles) box.checked = state[name];
  }
}

function startValues(mobile: boolean): Partial<SettingsState> {
  const values: Partial<SettingsState> = {};
  for (const name of Object.keys(UI_SLIDERS) as SliderName[]) values[name] = NUMBER_SETTINGS[name].default;
  for (const name of Object.keys(UI_TOGGLES) as ToggleName[]) values[name] = UI_TOGGLES[name].start;
  return { ...values, gameMode: !mobile };
}
