import { appendEl } from "#platform/page/elements";
import {
  bigPrizeChance,
  percentText,
  WHEEL_TIER_LABELS,
  WHEEL_TIER_RARITY,
  wheelOdds,
  wheelPityText,
} from "#shared/economy/wheel-odds";
import { formatCount, formatDecimal } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { WheelDef, WheelPrize, WheelSpinResult } from "#shared/protocol/economy/wheel";
import type { ClassId } from "#shared/protocol/words";
import { CALM_MS } from "#ui/frame/on-press";
import { makeCoin, makePrizeIcon } from "./prize-icon";

/** Lies over the wheel: what was won, or all chances. */
export class WheelOverlay {
  private readonly el: HTMLElement;
  /** Where the button was that has closed this; null once the player has seen that it is gone. */
  private closedFrom: DOMRect | null = null;

  constructor(
    host: HTMLElement,
    private readonly map: MapInfo,
    private readonly wheel: WheelDef,
    private readonly onClose: () => void,
  ) {
    this.el = appendEl("div", "wh-overlay", host);
    this.el.hidden = true;
    this.el.dataset.part = ""; // on phones, the button that closes it lies above those that pay for a spin
  }

  /** On a slow phone, "Tamam" may be tapped again before the player sees the buttons that lie below it. */
  isForClose({ clientX: x, clientY: y }: MouseEvent): boolean {
    const from = this.closedFrom;
    return from !== null && x >= from.left && x < from.right && y >= from.top && y < from.bottom;
  }

  close(): void {
    this.el.hidden = true;
    this.el.replaceChildren();
  }

  showPrizes(results: readonly WheelSpinResult[], best: WheelPrize | undefined, cls: ClassId): void {
    const isMany = results.length > 1;
    this.open(`wh-reveal t-${best?.tier ?? "siradan"}${isMany ? " many" : ""}`);
    const single = best?.tier === "buyuk" ? "BÜYÜK ÖDÜL!" : "Kazandın!";
    const title = isMany ? `${results.length} çeviriş — kazandıkların` : single;
    appendEl("div", "wh-reveal-title", this.el, title);
    const parent = isMany ? appendEl("div", "wh-grid", this.el) : this.el;
    for (const result of results) this.addCard(parent, result, !isMany, cls);
    this.addClose("Tamam");
  }

  showOdds(cls: ClassId): void {
    const { prizes, cost, x10Cost, pitySpins, freeCountsPity, duplicatePercent } = this.wheel;
    this.open("wh-odds");
    appendEl("div", "wh-reveal-title", this.el, "Oranlar");
    const page = appendEl("div", "wh-odds-scroll", this.el);
    const about =
      "Her çevirişte her ödülün çıkma olasılığı aşağıdadır (toplam %100). Çarktaki dilimlerin genişliği eşittir; şansı " +
      `bu liste belirler. Tek çeviriş ${cost} EP, 10× çeviriş ${x10Cost} EP; ücretsiz ve biletli çevirişlerde oranlar aynıdır.`;
    appendEl("p", null, page, about);
    const list = appendEl("div", "wh-odds-list", page);
    for (const [index, { percent }] of wheelOdds(prizes).entries()) {
      const prize = prizes[index]!;
      const row = appendEl("div", `wh-odds-row t-${prize.tier}`, list);
      row.dataset.prize = prize.id;
      appendEl("span", "wh-icon", row).append(makePrizeIcon(this.map, prize, cls));
      appendEl("span", "wh-odds-name", row, prize.name);
      appendEl("span", "wh-tier", row, WHEEL_TIER_LABELS[prize.tier]);
      appendEl("b", null, row, percentText(percent));
    }
    const rules = appendEl("div", "wh-rules", page);
    for (const rule of [
      `"${WHEEL_TIER_LABELS.buyuk}" kademesinin toplam şansı: ${percentText(bigPrizeChance(prizes))}.`,
      wheelPityText({ wheel_pity_spins: pitySpins, wheel_free_counts_pity: freeCountsPity }),
      "Hesabında zaten bulunan bir görünüm (halka, parlama, skill efekti, isim çerçevesi, ünvan, at görünüşü) çıkarsa " +
        `eşya yerine Mağaza fiyatının %${formatDecimal(duplicatePercent)} kadarı Ejder Parası verilir.`,
      '"Kendi sınıfın" yazan ödüller çeviren karakterin sınıfına göre verilir (her sınıfın karşılığı vardır).',
      "Çarktan çıkan bütün eşyalar hediyedir: satılamaz, takas edilemez, pazara konamaz. Envanter doluysa ödül postana " +
        "gönderilir.",
    ]) {
      appendEl("p", null, rules, rule);
    }
    this.addClose("Kapat");
  }

  private open(className: string): void {
    this.el.replaceChildren();
    this.el.className = `wh-overlay ${className}`;
    this.el.hidden = false;
  }

  private addCard(
    parent: HTMLElement,
    { prizeId, refund, mailed, pity }: WheelSpinResult,
    isBig: boolean,
    cls: ClassId,
  ): void {
    const prize = this.wheel.prizes.find(({ id }) => id === prizeId);
    const tier = prize?.tier ?? "siradan";
    const card = appendEl("div", `wh-card t-${tier} r-${WHEEL_TIER_RARITY[tier]}${isBig ? " big" : ""}`, parent);
    if (isBig) appendEl("div", "wh-tier", card, WHEEL_TIER_LABELS[tier]);
    const icon = refund > 0 || !prize ? makeCoin() : makePrizeIcon(this.map, prize, cls);
    appendEl("span", "wh-icon", card).append(icon);
    appendEl("div", "wh-card-name", card, prize?.name ?? prizeId);
    const note =
      (refund > 0 && `Zaten sende var → ${formatCount(refund)} EP`) ||
      (mailed && "Envanter dolu → postanda") ||
      (pity && "Garanti çevirişi");
    if (note) appendEl("div", "wh-card-note", card, note);
  }

  private addClose(label: string): void {
    const button = appendEl("button", "primary wh-ok", this.el, label);
    button.onclick = () => {
      this.closedFrom = button.getBoundingClientRect();
      // The inner timer begins when the change is drawn.
      setTimeout(() => setTimeout(() => (this.closedFrom = null), CALM_MS));
      this.close();
      this.onClose();
    };
  }
}
