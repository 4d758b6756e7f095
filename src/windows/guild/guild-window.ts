import "./guild.css";
import { guildBadge } from "#entities/view/nametag-guild";
import { appendEl, writeEachSecond } from "#platform/page/elements";
import type { Send } from "#platform/server/room-link";
import { formatCount, goldAmountText } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { SelfView } from "#shared/protocol/self-view";
import type { GuildQuest, GuildState, GuildView } from "#shared/protocol/social/guild";
import type { GuildWarInfo } from "#shared/protocol/social/guild-war";
import { GUILD_ROLE_LABELS, guildRoleAllows } from "#shared/social/guild-rules";
import { GameWindow } from "#ui/frame/game-window";
import { ignoreClicksWhenMoved } from "#ui/frame/on-press";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { GuildWarPage } from "#windows/guild-war/guild-war-page";
import { BankPage } from "./bank-page";
import { GUILD } from "./guild-entry";
import { addAnswers, addButton, addSection, nameField } from "./guild-rows";
import {
  formatTurkeyDayTime,
  guildLogText,
  guildQuestProgressText,
  guildRejoinLockText,
  guildXpFraction,
  guildXpText,
} from "./guild-texts";
import { MembersPage } from "./members-page";

const GUILD_TABS = { members: "Üyeler", bank: "Kasa", quests: "Görevler", war: "Savaş", log: "Kayıt" };

type Tab = keyof typeof GUILD_TABS;

const QUESTS_NOTE =
  "Üyelerin kestiği her canavar loncaya küçük bir tecrübe payı da verir. Günlük görevler 00:00, haftalık görevler " +
  "pazartesi 00:00 (TR) yenilenir.";

export class GuildWindow extends GameWindow {
  private readonly body: HTMLElement;
  private readonly head = appendEl("div", "gd-head");
  private readonly founded = nameField("Lonca adı (3-16 harf)");
  private readonly applied = nameField("Başvurulacak loncanın adı");
  private readonly members: MembersPage;
  private readonly bank: BankPage;
  private readonly war: GuildWarPage;
  private state: GuildState | null = null;
  private self: SelfView | null = null;
  private tab: Tab = "members";
  /** Page clock: when the player may join a guild again. */
  private freeAt = 0;

  constructor(
    host: HTMLElement,
    map: MapInfo,
    private readonly tooltip: ItemTooltip,
    private readonly send: Send,
  ) {
    super(host, "guild-win", GUILD.name, "guild");
    this.body = appendEl("div", "gd-body", this.root);
    this.members = new MembersPage(host, send);
    this.bank = new BankPage(host, map, tooltip, send);
    this.war = new GuildWarPage(host, map.guildWar !== undefined, send);
  }

  setState(state: GuildState): void {
    const { view } = state;
    const hasJoined = this.state?.view === null && view !== null;
    // The server also tells members who can't answer them.
    const hidesApplications = view !== null && !guildRoleAllows(view.myRank, "decide");
    this.state = hidesApplications ? { ...state, view: { ...view, applications: [] } } : state;
    this.freeAt = performance.now() + state.cooldownUntil - state.now;
    this.draw();
    if (hasJoined && this.isOpen) this.send("guildWarView", EMPTY_PAYLOAD);
  }

  setWar(info: GuildWarInfo): void {
    this.war.set(info);
    if (this.state?.view) this.draw();
  }

  setSelf(self: SelfView): void {
    this.self = self;
    if (this.tab === "bank") this.draw();
  }

  override ask(): void {
    this.send("guild", EMPTY_PAYLOAD);
    this.send("guildWarView", EMPTY_PAYLOAD);
  }

  protected override closed(): void {
    this.tooltip.hide();
    this.bank.closed();
  }

  protected override draw(): void {
    const { state, body } = this;
    if (!this.isOpen) return;
    if (state?.view) this.drawHead(state.view);
    this.drawChanges(state?.view ? this.shownOf(state.view) : [state, this.busy], () => {
      const scrolled = body.querySelector(".gd-page")?.scrollTop ?? 0;
      body.replaceChildren();
      if (!state) appendEl("div", "gd-note", body, "Yükleniyor…");
      else if (state.view) this.drawGuild(state.view);
      else this.drawOutside(state);
      const page = body.querySelector(".gd-page");
      if (page) page.scrollTop = scrolled;
    });
  }

  /** All that is shown below the head. The head is drawn apart, because it changes with every kill of a member. */
  private shownOf({
    members,
    myRank,
    applications,
    bankGold,
    bank,
    bankSlots,
    dailyLeft,
    quests,
    log,
  }: GuildView): unknown {
    const { tab, self, war } = this;
    const pages: Record<Tab, unknown> = {
      members: [members, myRank, self?.name],
      bank: [bankGold, bank, bankSlots, dailyLeft, self?.inventory],
      quests,
      war: war.info,
      log,
    };
    return [tab, applications, war.active, war.waiting, pages[tab]];
  }

  private drawOutside({ invites, createLevel, createGold }: GuildState): void {
    const { body, send } = this;
    ignoreClicksWhenMoved(body, invites.map(({ guildId }) => guildId).join());
    const lock = appendEl("div", "gd-warn", body);
    writeEachSecond(lock, () => guildRejoinLockText(this.freeAt - performance.now()) ?? "");
    if (invites.length > 0) {
      const section = addSection(body, "Davetler");
      for (const { guildId, guildName, from } of invites) {
        const row = appendEl("div", "gd-row", section);
        appendEl("span", "gd-grow", row, `${guildName} (${from} davet etti)`);
        addAnswers(row, (accept) => send("guildRespond", { guildId, accept }));
      }
    }
    const found = addSection(body, "Lonca Kur");
    const price = goldAmountText(createGold);
    appendEl("div", "gd-note", found, `En az ${createLevel}. seviye ve ${price} gerekir.`);
    this.addNameRow(found, this.founded, "guildCreate", `Kur (${price})`, "ok");
    const apply = addSection(body, "Bir Loncaya Başvur");
    appendEl("div", "gd-note", apply, "Lider ya da yardımcılar onaylayınca katılırsın.");
    this.addNameRow(apply, this.applied, "guildApply", "Başvur");
  }

  private addNameRow(
    parent: HTMLElement,
    field: HTMLInputElement,
    type: "guildCreate" | "guildApply",
    label: string,
    kind = "",
  ): void {
    const row = appendEl("div", "gd-row", parent);
    row.append(field);
    const ask = () => {
      const name = field.value.trim();
      if (name) this.send(type, { name });
    };
    addButton(row, label, ask, kind).disabled = this.busy;
  }

  private drawGuild(view: GuildView): void {
    this.body.append(this.head);
    const tabs = appendEl("div", "gw-tabs", this.body);
    for (const tab of Object.keys(GUILD_TABS) as Tab[]) {
      const button = appendEl("button", tab === this.tab ? "gw-tab active" : "gw-tab", tabs, GUILD_TABS[tab]);
      const badge = this.badgeOf(tab, view);
      if (badge) appendEl("span", "mk-badge", button, badge);
      button.onclick = () => {
        this.tab = tab;
        this.body.querySelector(".gd-page")?.scrollTo(0, 0);
        this.draw();
      };
    }
    const page = appendEl("div", "gd-page", this.body);
    if (this.tab === "members") this.members.draw(page, view, this.self?.name ?? "");
    else if (this.tab === "bank") this.bank.draw(page, view, this.self);
    else if (this.tab === "quests") drawQuests(page, view.quests);
    else if (this.tab === "war") this.war.draw(page);
    else drawLog(page, view);
  }

  private badgeOf(tab: Tab, { applications }: GuildView): string {
    if (tab === "members" && applications.length > 0) return String(applications.length);
    return tab === "war" && (this.war.active || this.war.waiting) ? "!" : "";
  }

  private drawHead(view: GuildView): void {
    const { head } = this;
    head.replaceChildren();
    const title = appendEl("div", "gd-title", head);
    title.append(guildBadge(view.badge ?? 0) ?? "", view.name);
    appendEl("span", "gd-level", title, `Sv. ${view.level}`);
    addProgress(head, guildXpFraction(view), guildXpText(view));
    const facts = [
      `Üyeler ${view.members.length}/${view.memberCap}`,
      `Tecrübe bonusu +%${String(view.xpBonusPercent).replace(".", ",")}`,
      `Rütben: ${GUILD_ROLE_LABELS[view.myRank]}`,
    ];
    if (view.ranking) facts.push(`Sıralama: ${view.ranking}.`);
    appendEl("div", "gd-facts", head, facts.join(" · "));
  }
}

function addProgress(parent: HTMLElement, share: number, text: string): void {
  const bar = appendEl("div", "gd-xp", parent);
  appendEl("div", "gd-xp-fill", bar).style.width = `${(share * 100).toFixed(1)}%`;
  appendEl("div", "gd-xp-text", bar, text);
}

function drawQuests(page: HTMLElement, quests: readonly GuildQuest[]): void {
  for (const quest of quests) {
    const { name, done, progress, target, rewardXp, rewardGold } = quest;
    const block = appendEl("div", done ? "gd-quest done" : "gd-quest", page);
    appendEl("div", "gd-quest-name", block, name);
    addProgress(block, target > 0 ? Math.min(1, progress / target) : 0, guildQuestProgressText(quest));
    const reward = `${formatCount(rewardXp)} lonca tecrübesi, kasaya ${goldAmountText(rewardGold)}`;
    appendEl("div", "gd-note", block, `Ödül: ${reward}, katılanlara katkı puanı`);
  }
  appendEl("div", "gd-note", page, QUESTS_NOTE);
}

function drawLog(page: HTMLElement, { log }: GuildView): void {
  const list = appendEl("div", "gd-log", page);
  if (log.length === 0) appendEl("div", "gd-note", list, "Henüz kayıt yok.");
  for (const entry of log) {
    const row = appendEl("div", "gd-log-row", list);
    appendEl("span", "gd-log-time", row, formatTurkeyDayTime(entry.at));
    row.append(guildLogText(entry));
  }
}
