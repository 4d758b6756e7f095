/** Below which health and mana the server drinks for the player. */
import { onKeysChange, withKeyNames } from "#control/input/key-placeholders";
import { appendEl } from "#platform/page/elements";
import type { PotionKind } from "#shared/protocol/words";
import type { AutoPotionSettings } from "#shared/protocol/world/auto-potion";
import { onPress } from "#ui/frame/on-press";

export type PotionThresholds = Pick<AutoPotionSettings, "hpPct" | "mpPct">;

const NOTE =
  "{potionHp} / {potionMp} yuvasındaki iksiri içer (yuva boşsa en güçlü iksirini); iksir bekleme süresine uyar. Oto Av açıkken onun kendi ayarı geçerlidir.";
const OFF_TITLE =
  "Otomatik iksir kapalı. Ayar için tıkla: can ya da mana belirlediğin yüzdenin altına düşünce {potionHp} / {potionMp} yuvasındaki iksir kendiliğinden içilir.";

export class AutoPotionPanel {
  private readonly button: HTMLButtonElement;
  private readonly panel: HTMLElement;
  private readonly selects: Readonly<Record<PotionKind, HTMLSelectElement>>;
  private thresholds: PotionThresholds = { hpPct: 0, mpPct: 0 };
  private maxPct = 0;

  constructor(host: HTMLElement, onChange: (thresholds: PotionThresholds) => void) {
    this.button = appendEl("button", "quick-auto", host, "Oto");
    this.panel = appendEl("div", "autopot-panel", host);
    this.panel.hidden = true;
    appendEl("div", "autopot-title", this.panel, "Otomatik İksir");
    const change = () => {
      const { selects, thresholds } = this;
      onChange({ hpPct: percentIn(selects.hp, thresholds.hpPct), mpPct: percentIn(selects.mp, thresholds.mpPct) });
    };
    this.selects = {
      hp: appendRow(this.panel, "autopot-hp", "Can", change),
      mp: appendRow(this.panel, "autopot-mp", "Mana", change),
    };
    const note = appendEl("div", "autopot-note", this.panel);
    onPress(this.button, () => {
      this.panel.hidden = !this.panel.hidden;
    });
    this.set(this.thresholds, 90);
    onKeysChange(() => {
      note.textContent = withKeyNames(NOTE);
      this.showTitle();
    });
  }

  set(thresholds: PotionThresholds, maxPct: number): void {
    this.thresholds = thresholds;
    const { hp, mp } = this.selects;
    if (maxPct !== this.maxPct) {
      this.maxPct = maxPct;
      fillSelect(hp, maxPct);
      fillSelect(mp, maxPct);
    }
    hp.value = String(thresholds.hpPct);
    mp.value = String(thresholds.mpPct);
    this.showTitle();
  }

  /** False when it was closed already. */
  close(): boolean {
    const wasOpen = !this.panel.hidden;
    this.panel.hidden = true;
    return wasOpen;
  }

  private showTitle(): void {
    const { hpPct, mpPct } = this.thresholds;
    const parts = [hpPct > 0 ? `Can %${hpPct}` : "", mpPct > 0 ? `Mana %${mpPct}` : ""].filter(Boolean);
    this.button.classList.toggle("on", parts.length > 0);
    this.button.title =
      parts.length > 0 ? `Otomatik iksir açık (${parts.join(", ")}). Ayar için tıkla.` : withKeyNames(OFF_TITLE);
  }
}

function appendRow(host: HTMLElement, className: string, label: string, onChange: () => void): HTMLSelectElement {
  const row = appendEl("label", `autopot-row ${className}`, host);
  appendEl("span", null, row, label);
  const select = appendEl("select", null, row);
  appendEl("span", null, row, "altında otomatik iç");
  select.onchange = onChange;
  return select;
}

/** Off, then from 10 in steps of 5. */
function fillSelect(select: HTMLSelectElement, maxPct: number): void {
  select.replaceChildren();
  for (let percent = 0; percent <= maxPct; percent += 5) {
    if (percent === 5) continue;
    appendEl("option", null, select, percent === 0 ? "Kapalı" : `%${percent}`).value = String(percent);
  }
}

/** The field is empty when the server's value is not in its list: then that value is `kept`. */
function percentIn(select: HTMLSelectElement, kept: number): number {
  return select.value === "" ? kept : Number(select.value);
}
