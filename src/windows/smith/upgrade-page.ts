import { appendEl, makeElement } from "#platform/page/elements";
import { countItem } from "#shared/items/bag";
import { formatCount } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { SelfView } from "#shared/protocol/self-view";
import { ignoreClicksWhenMoved } from "#ui/frame/on-press";
import { payOnClick } from "#ui/frame/pay-on-click";
import { type SmithMaterial, type SmithState, smithMaterial, type UpgradeInfo, upgradeInfo } from "./smith-model";

interface Check {
  label: HTMLElement;
  box: HTMLInputElement;
  text: HTMLElement;
}

/** The next plus: its odds, its price, and what may be laid beside the anvil. */
export class UpgradePage {
  private readonly levels: HTMLElement;
  private readonly chance: HTMLElement;
  private readonly material: HTMLElement;
  private readonly gold: HTMLElement;
  private readonly blessing: Check;
  private readonly protection: Check;
  private readonly warning: HTMLElement;
  private readonly mitik: HTMLElement;
  private readonly go: HTMLButtonElement;
  private readonly blessings: SmithMaterial;
  private readonly protections: SmithMaterial;
  /**
   * Uids of the pieces that were shown with the tick for protection. It disappears while a piece that needs none is
   * selected, and returns only with these: another one would use up a charm unasked.
   */
  private readonly protectedUids = new Set<string>();

  constructor(
    private readonly page: HTMLElement,
    private readonly map: MapInfo,
    upgrade: (blessing: boolean, protection: boolean) => unknown,
    redraw: () => void,
  ) {
    this.blessings = smithMaterial(map, "blessing");
    this.protections = smithMaterial(map, "protection");
    this.levels = appendEl("div", "smith-levels", page);
    this.chance = appendEl("div", "smith-chance", page);
    const cost = appendEl("div", "smith-cost", page);
    this.material = appendEl("div", "smith-cost-row", cost);
    this.gold = appendEl("div", "smith-cost-row", cost);
    this.blessing = addCheck(page, "chk-blessing", redraw);
    this.protection = addCheck(page, "chk-protection", () => {
      if (!this.protection.box.checked) this.protectedUids.clear();
      redraw();
    });
    this.warning = appendEl("div", "smith-warn", page);
    this.mitik = appendEl("div", "smith-mitik-warn", page);
    this.go = appendEl("button", "primary smith-go", page, "Yükselt");
    payOnClick(this.go, () => upgrade(this.blessing.box.checked, this.protection.box.checked), redraw);
  }

  draw({ view, item, busy, isPending }: SmithState): void {
    ignoreClicksWhenMoved(this.page, String(busy), item?.uid); // impatient clicks during a reveal begin nothing after it
    const info = item && upgradeInfo(item, this.map, view.inventory, view.gold);
    this.drawChecks(info, view, busy);
    if (item && !this.protection.box.disabled) this.keepTick(item.uid);
    this.drawPrice(info);
    this.drawWarnings(info);
    this.go.disabled = !info || info.blocker !== null || busy || isPending("upgrade");
    this.go.title = info?.blocker ?? "";
  }

  private drawChecks(info: UpgradeInfo | null, { inventory }: SelfView, busy: boolean): void {
    const { blessing, protection, blessings, protections } = this;
    const { blessingBonusPercent, downgradeFrom } = this.map.rules;
    const blessed = countItem(inventory, blessings.itemId);
    const helps = !info || info.chanceWithBlessing > info.chance;
    setCheck(blessing, blessed > 0 && helps, busy);
    blessing.text.textContent = `${blessings.name} (+%${blessingBonusPercent} şans) — ${blessed} adet`;

    const owned = countItem(inventory, protections.itemId);
    const isAllowed = info?.protectionAllowed === true && !info.maxed;
    setCheck(protection, owned > 0 && isAllowed, busy);
    const later = owned > 0 && !isAllowed ? ` · +${downgradeFrom} ve üstünde kullanılır` : "";
    protection.text.textContent = `${protections.name} (düşmeyi önler) — ${owned} adet${later}`;
  }

  private keepTick(uid: string): void {
    const { protection, protectedUids } = this;
    if (protectedUids.has(uid)) protection.box.checked = true;
    else if (protection.box.checked) protectedUids.add(uid);
  }

  private drawPrice(info: UpgradeInfo | null): void {
    const { levels, chance, material, gold } = this;
    const isBlessed = info !== null && !info.maxed && this.blessing.box.checked && info.blessingOwned > 0;
    chance.classList.toggle("blessed", isBlessed);
    material.classList.toggle("lack", info !== null && info.materialHave < info.materialQty);
    gold.classList.toggle("lack", info !== null && info.goldHave < info.gold);
    if (!info || info.maxed) {
      levels.textContent = info ? `+${info.current}` : "";
      chance.textContent = info ? "En yüksek seviye" : "";
      material.textContent = "";
      gold.textContent = "";
      return;
    }
    levels.textContent = `+${info.current}  →  +${info.next}`;
    chance.textContent = `Başarı şansı: %${isBlessed ? info.chanceWithBlessing : info.chance}`;
    material.textContent = `${info.materialName}: ${info.materialQty} (sende ${info.materialHave})`;
    const price = `Altın: ${formatCount(info.gold)} · Sv.${info.itemLevel} eşya fiyatı`;
    gold.textContent = `${price} (sende ${formatCount(info.goldHave)})`;
  }

  private drawWarnings(info: UpgradeInfo | null): void {
    const { warning, mitik } = this;
    const isProtected = this.protection.box.checked;
    warning.textContent = info?.downgradeOnFail ? this.riskText(info, isProtected) : "";
    warning.hidden = !warning.textContent;
    warning.classList.toggle("safe", isProtected && !info?.mitik);

    const lives = info?.mitik;
    mitik.hidden = !lives;
    if (!lives) return;
    const isLast = lives.last && !info.maxed;
    const text = `Bu Mistik eşya ${lives.lives} başarısızlıkta yok olur — kalan hak: ${lives.left}`;
    mitik.textContent = isLast ? `${text} · SON DENEME!` : text;
    mitik.classList.toggle("last", isLast);
  }

  private riskText({ current, mitik }: UpgradeInfo, isProtected: boolean): string {
    if (!isProtected) return `Dikkat: başarısız olursa eşya +${current - 1} seviyesine düşer.`;
    const { name } = this.protections;
    return mitik
      ? `${name} seviyeyi korur ama Mistik eşyanın hakkını korumaz.`
      : `${name} başarısızlıkta seviyeyi korur.`;
  }
}

function addCheck(page: HTMLElement, className: string, redraw: () => void): Check {
  const box = makeElement("input", { type: "checkbox" });
  const text = appendEl("span");
  const label = makeElement("label", { className: `smith-check ${className}` }, box, text);
  page.append(label);
  box.onchange = redraw;
  return { label, box, text };
}

/** While the smith is busy, the box keeps its tick. */
function setCheck({ label, box }: Check, isPossible: boolean, busy: boolean): void {
  box.disabled = !isPossible || busy;
  if (!isPossible && !busy) box.checked = false;
  label.classList.toggle("off", box.disabled);
}
