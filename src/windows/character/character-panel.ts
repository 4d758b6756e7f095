/** Where points are spent: on one side the attributes, on the other the skills. */
import { appendEl } from "#platform/page/elements";
import { ItemPayload } from "#platform/server/item-payload";
import type { PendingRequests } from "#platform/server/pending-requests";
import type { Request } from "#platform/server/room-link";
import type { PowerData } from "#shared/protocol/catalogue/classes";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { MapRules } from "#shared/protocol/catalogue/map-rules";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { SelfView } from "#shared/protocol/self-view";
import { duelRecordText } from "#shared/social/duel-texts";
import { waitText } from "#shared/time-texts";
import { ignoreClicksWhenMoved } from "#ui/frame/on-press";
import {
  combatLines,
  INT_STAT_HINT,
  permanentText,
  type ResetQuote,
  resetQuote,
  STAT_ROWS,
  statResetQuote,
} from "./character-model";
import { appendPointRow, PointsFace } from "./points-face";
import { appendResetButton } from "./reset-button";
import { type SkillRow, skillListModel, skillResetQuote } from "./skill-list-model";
import { type RankBox, rankBox } from "./skill-rank-box";
import { skillRankInfo, skillRankMultipliers } from "./skill-rank-model";

export type CharacterFace = "stats" | "skills";

export type CharacterRules = MapRules & {
  classes: PowerData["classes"] | undefined;
  systemsMap: MapInfo;
  research: MapInfo["research"];
};

/** Ms between redraws, because the time until the next training counts down. */
const REFRESH_MS = 5000;
const RESET_HAS_RISEN_TEXT = "Seviye atladın: sıfırlamanın bedeli arttı";

export class CharacterPanel {
  private readonly faces: Record<CharacterFace, PointsFace>;
  private open: CharacterFace | null = null;
  private self: SelfView | null = null;
  /** When the last own view arrived, by the page's clock. */
  private selfAt = 0;

  constructor(
    private readonly host: HTMLElement,
    private readonly skills: Readonly<Record<string, SkillDef>>,
    private readonly send: Request,
    private readonly pending: PendingRequests,
    private readonly rules: CharacterRules,
  ) {
    const close = () => this.close();
    this.faces = {
      stats: new PointsFace(host, "stats", "Nitelikler", "character", close),
      skills: new PointsFace(host, "skills", "Beceriler", "skills", close),
    };
    pending.onChange(() => this.draw());
    setInterval(() => {
      if (this.open === "skills") this.draw();
    }, REFRESH_MS);
  }

  get isOpen(): CharacterFace | null {
    return this.open;
  }

  /** Takes the view that the display shows, which is held back while a result is revealed. */
  setSelf(view: SelfView): void {
    this.self = view;
    this.selfAt = performance.now();
    this.draw();
  }

  toggle(face: CharacterFace): void {
    this.show(this.open === face ? null : face);
  }

  close(): boolean {
    const wasOpen = this.open !== null;
    this.show(null);
    return wasOpen;
  }

  private show(face: CharacterFace | null): void {
    this.open = face;
    this.faces.stats.el.hidden = face !== "stats";
    this.faces.skills.el.hidden = face !== "skills";
    this.draw();
  }

  private draw(): void {
    if (!this.self) return;
    if (this.open === "stats") this.renderStats(this.self);
    else if (this.open === "skills") this.renderSkills(this.self);
  }

  private renderStats(self: SelfView): void {
    const { rules } = this;
    const rows = STAT_ROWS.map(({ key, label, hint }) => ({
      key,
      name: label,
      hint: key === "int" && self.cls === "mage" ? INT_STAT_HINT : hint,
      value: String(self.attrs[key]),
      canAdd: self.statPoints > 0,
    }));
    const lines = combatLines(self, rules, rules.systemsMap);
    const permanent = self.permanent?.length ? permanentText(self.permanent, rules.research) : null;
    const duel = duelRecordText(self.duel?.wins ?? 0, self.duel?.losses ?? 0);
    const price = rules.statResetGoldPerLevel;
    const quote = price === undefined ? null : statResetQuote(rules.classes?.[self.cls], self, price);
    const busy = this.pending.isPending("statReset");

    const face = this.faces.stats;
    face.draw(self.statPoints, [rows, lines, permanent, duel, quote, busy], () => {
      for (const row of rows) appendPointRow(face.rows, row, () => this.send("allocStat", { attr: row.key }));
      const table = appendEl("div", "pp-lines", face.extra);
      for (const [label, value] of lines) {
        const line = appendEl("div", "pp-line", table);
        appendEl("span", null, line, label);
        appendEl("b", null, line, value);
      }
      if (permanent) {
        appendEl("div", "pp-duel pp-permanent", face.extra, permanent).title =
          "Bilgin araştırmalarından kazanılan kalıcı ödüller (yukarıdaki değerlere dahil)";
      }
      appendEl("div", "pp-duel", face.extra, duel).title = "Kazanılan (G) ve kaybedilen (M) düellolar";
      if (quote) this.statResetButton(quote, busy);
    });
  }

  private statResetButton(quote: ResetQuote, busy: boolean): void {
    const offer = {
      className: "pp-reset pp-stat-reset",
      label: "Nitelikleri Sıfırla",
      quote,
      busy,
      nothing: "Sıfırlanacak nitelik puanı yok",
      tip: `${quote.refund} nitelik puanı geri verilir; nitelikler başlangıç değerine döner`,
      question: "Niteliklerin sıfırlansın mı?",
      lines: [
        `${quote.refund} nitelik puanı geri verilir; puanları yeniden dağıtabilirsin.`,
        "Güç, Çeviklik, Dayanıklılık ve Zeka sınıfının başlangıç değerine döner.",
      ],
    };
    appendResetButton(this.faces.stats.extra, this.host, offer, () => this.reset("statReset", quote));
  }

  /** The request names no price, which may have risen since the player agreed to it. */
  private reset(type: "statReset" | "skillReset", { cost }: ResetQuote): void {
    const goldPerLevel = this.rules[`${type}GoldPerLevel` as const] ?? 0;
    const hasRisen = () => this.self !== null && resetQuote(0, this.self, goldPerLevel).cost > cost;
    this.send(type, new ItemPayload([], () => (hasRisen() ? null : EMPTY_PAYLOAD), RESET_HAS_RISEN_TEXT));
  }

  private renderSkills(self: SelfView): void {
    const { skills, rules, pending } = this;
    const { actives, passives } = skillListModel(skills, self, skillRankMultipliers(self, rules.systemsMap));
    const ranks = Object.fromEntries([...actives, ...passives].map(({ id }) => [id, this.rankOf(self, id)]));
    const quote = skillResetQuote(skills, self, rules.skillResetGoldPerLevel ?? 0);
    const isTraining = pending.isPending("skillTrain");
    const isResetting = pending.isPending("skillReset");

    const face = this.faces.skills;
    const content = [actives, passives, ranks, quote, isTraining, isResetting];
    face.draw(self.skillPoints, content, () => {
      // Impatient clicks must not begin the next training. And a skill that reaches its last level gets a box for its
      // mastery, which pushes the others down: the point would go to a wrong skill.
      ignoreClicksWhenMoved(face.rows, JSON.stringify([isTraining, Object.values(ranks).map(Boolean)]));
      const addRow = (row: SkillRow) => this.addSkill(face.rows, row, ranks[row.id] ?? null);
      appendEl("div", "pp-section", face.rows, "Aktif");
      actives.forEach(addRow);
      if (passives.length > 0) appendEl("div", "pp-section", face.rows, "Pasif");
      passives.forEach(addRow);
      const hasRanks = Object.keys(self.sys?.ranks ?? {}).length > 0;
      const offer = {
        className: "pp-reset",
        label: "Becerileri Sıfırla",
        quote,
        busy: isResetting,
        nothing: "Sıfırlanacak beceri puanı yok",
        tip: `${quote.refund} beceri puanı geri verilir; ilk becerin 1. seviyede kalır`,
        question: "Becerilerin sıfırlansın mı?",
        lines: [
          `${quote.refund} beceri puanı geri verilir; puanları yeniden dağıtabilirsin.`,
          "İlk becerin 1. seviyede kalır.",
          ...(hasRanks ? [KEPT_RANKS_TEXT] : []),
        ],
      };
      const box = appendEl("div", "pp-reset-box", face.extra);
      appendResetButton(box, this.host, offer, () => this.reset("skillReset", quote));
    });
  }

  private addSkill(host: HTMLElement, skill: SkillRow, rank: RankBox | null): void {
    const { id, name, level, maxLevel, hint, effect, next, lock, canAdd } = skill;
    const about = { name, hint: lock || hint, value: `${level} / ${maxLevel}`, canAdd };
    const { row, label, small } = appendPointRow(host, about, () => this.send("allocSkill", { skillId: id }));
    row.dataset.skill = id;
    row.classList.toggle("locked", lock !== "");
    row.classList.toggle("unlearned", level < 1);
    row.title = lock ? `${hint} — ${lock}` : next;
    if (lock) small.className = "pp-lock";
    appendEl("small", "pp-fx", label, effect);
    if (!rank) return;
    row.classList.add("has-rank");
    const isTraining = this.pending.isPending("skillTrain");
    rankBox(row, rank, isTraining, (boost) =>
      this.send("skillTrain", boost ? { skillId: id, boost } : { skillId: id }),
    );
  }

  private rankOf(self: SelfView, skillId: string): RankBox | null {
    const info = skillRankInfo(self, skillId, this.rules.systemsMap, this.serverNow(self));
    if (!info || (!info.name && !info.next)) return null;
    const { waitMs, ...rank } = info;
    return { ...rank, wait: waitMs > 0 ? waitText(waitMs) : "" };
  }

  private serverNow({ sys }: SelfView): number {
    return sys?.now === undefined ? Date.now() : sys.now + performance.now() - this.selfAt;
  }
}

const KEPT_RANKS_TEXT = "Usta / Büyük Usta kademelerin silinmez: beceri yeniden son seviyeye gelince geri etkinleşir.";
