import { activeSkills } from "#control/combat/skill-slots";
import { appendEl, makeElement } from "#platform/page/elements";
import { LOOT_FILTER_LABELS } from "#shared/character/auto-hunt-defaults";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import type { ClassId } from "#shared/protocol/words";
import type { AutoHuntSettings, LootFilterLevel } from "#shared/protocol/world/auto-hunt";
import { thresholdText } from "./auto-hunt-texts";

type Switch = "gold" | "potions" | "materials" | "chests" | "skills" | "bosses" | "stopWhenFull";
type Threshold = "hpPct" | "mpPct";

const LOOT: Partial<Record<Switch, string>> = {
  gold: "Altın",
  potions: "İksirler",
  materials: "Malzemeler",
  chests: "Sandıklar",
};
const OPTIONS: Partial<Record<Switch, string>> = {
  bosses: "Boss'lara da saldır",
  stopWhenFull: "Çanta dolunca dur",
};
const POTIONS: Record<Threshold, string> = { hpPct: "Can iksiri", mpPct: "Mana iksiri" };

/** What the hunter does while nobody steers. Each change is told at once; `show` never disturbs a finger on a slider. */
export class AutoHuntForm {
  readonly el = appendEl("div", "ah-form");
  private readonly segments: HTMLElement;
  private readonly switches = new Map<Switch, HTMLInputElement>();
  private readonly equip = makeElement("select", { className: "ah-equip" });
  private readonly ranges = new Map<Threshold, { input: HTMLInputElement; out: HTMLElement }>();
  private readonly skillList: HTMLElement;
  private skillsOf: ClassId | null = null;
  private skillsOff: readonly string[] = [];

  constructor(
    private readonly skills: Readonly<Record<string, SkillDef>>,
    private readonly change: (change: Partial<AutoHuntSettings>) => void,
  ) {
    this.segments = appendEl("div", "ah-seg", this.addRow("Av alanı (başladığın yerin çevresi)"));
    const loot = this.addRow("Toplanacaklar");
    this.addSwitches(loot, LOOT);
    for (const [value, label] of Object.entries(LOOT_FILTER_LABELS))
      this.equip.append(makeElement("option", { value }, label));
    this.equip.onchange = () => change({ equip: this.equip.value as LootFilterLevel });
    loot.append(makeElement("label", { className: "ah-check" }, "Ekipman:", this.equip));
    const potions = this.addRow("Otomatik iksir (altına düşünce)");
    for (const [name, label] of Object.entries(POTIONS)) this.addRange(potions, name as Threshold, label);
    const skillRow = this.addRow("Beceriler");
    this.addSwitches(skillRow, { skills: "Becerileri kullan" });
    this.skillList = appendEl("div", "ah-checks ah-skills", skillRow);
    this.addSwitches(this.addRow("Seçenekler"), OPTIONS);
  }

  show(settings: AutoHuntSettings, radii: readonly number[], cls: ClassId | null): void {
    this.showRadii(radii, settings.radius);
    for (const [name, box] of this.switches) box.checked = settings[name];
    this.equip.value = settings.equip;
    for (const [name, { input, out }] of this.ranges) {
      input.value = String(settings[name]);
      out.textContent = thresholdText(settings[name]);
    }
    this.skillsOff = settings.skillsOff;
    this.skillList.classList.toggle("off", !settings.skills);
    if (cls !== this.skillsOf) this.listSkills(cls);
    for (const box of this.skillList.querySelectorAll("input")) box.checked = !this.skillsOff.includes(box.value);
  }

  private addRow(title: string): HTMLElement {
    const row = appendEl("div", "ah-row", this.el);
    appendEl("div", "ah-row-title", row, title);
    return row;
  }

  private addSwitches(row: HTMLElement, labels: Partial<Record<Switch, string>>): void {
    const checks = appendEl("div", "ah-checks", row);
    for (const [key, label] of Object.entries(labels)) {
      const name = key as Switch;
      const box = addCheck(checks, label);
      box.onchange = () => this.change({ [name]: box.checked });
      this.switches.set(name, box);
    }
  }

  private addRange(row: HTMLElement, name: Threshold, label: string): void {
    const input = makeElement("input", { type: "range", min: "0", max: "90", step: "5" });
    const out = appendEl("span", "ah-range-out");
    input.oninput = () => this.change({ [name]: Number(input.value) });
    this.ranges.set(name, { input, out });
    row.append(makeElement("label", { className: "ah-range" }, appendEl("span", null, null, label), input, out));
  }

  private showRadii(radii: readonly number[], chosen: number): void {
    if (this.segments.childElementCount !== radii.length) {
      this.segments.replaceChildren(...radii.map(() => appendEl("button", "ah-seg-btn")));
    }
    for (const [place, radius] of radii.entries()) {
      const button = this.segments.children[place] as HTMLButtonElement;
      button.textContent = `${radius} m`;
      button.classList.toggle("on", radius === chosen);
      button.onclick = () => this.change({ radius });
    }
  }

  private listSkills(cls: ClassId | null): void {
    this.skillsOf = cls;
    this.skillList.replaceChildren();
    for (const skill of cls ? activeSkills(this.skills, cls) : []) {
      const box = addCheck(this.skillList, skill.keySlot ? `${skill.keySlot}. ${skill.name}` : skill.name);
      box.value = skill.id;
      box.onchange = () => {
        const others = this.skillsOff.filter((id) => id !== skill.id);
        this.change({ skillsOff: box.checked ? others : [...others, skill.id] });
      };
    }
  }
}

function addCheck(parent: HTMLElement, label: string): HTMLInputElement {
  const box = makeElement("input", { type: "checkbox" });
  parent.append(makeElement("label", { className: "ah-check" }, box, label));
  return box;
}
