import { appendEl } from "#platform/page/elements";
import type { Send } from "#platform/server/room-link";
import { nameOfClass } from "#shared/character/classes";
import { formatCount } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { GuildMember, GuildView } from "#shared/protocol/social/guild";
import { GUILD_ROLE_LABELS } from "#shared/social/guild-rules";
import { makeFlagElement } from "#ui/chat/flag-elements";
import { confirmDialog } from "#ui/frame/dialogs";
import { ignoreClicksWhenMoved } from "#ui/frame/on-press";
import { addAnswers, addButton, addSection, nameField } from "./guild-rows";
import { GUILD_ACTION_LABELS, type GuildMemberAction, guildMemberActions } from "./guild-texts";

const FLAG_WIDTH = 16;
const LEAVE_NOTE = "Ayrılınca 24 saat başka bir loncaya giremezsin.";

export class MembersPage {
  private readonly invited = nameField("Karakter adı");
  private readonly people = appendEl("div", "gd-stack");
  /** Nobody else is in the guild: it ends when the player leaves. */
  private isLast = false;

  constructor(
    private readonly host: HTMLElement,
    private readonly send: Send,
  ) {}

  draw(page: HTMLElement, view: GuildView, selfName: string): void {
    const { send } = this;
    if (view.myRank !== "member") {
      const row = appendEl("div", "gd-row", page);
      row.append(this.invited);
      addButton(row, "Davet Et", () => this.invite(), "ok");
    }
    const { people } = this;
    page.append(people);
    people.replaceChildren();
    const places = [view.applications.map(({ id }) => id), view.members.map(({ id, rank }) => [id, rank])];
    ignoreClicksWhenMoved(people, places.join(), view.name);
    if (view.applications.length > 0) {
      const section = addSection(people, "Başvurular", "gd-apps");
      for (const { id, name, cls, level } of view.applications) {
        const row = appendEl("div", "gd-row", section);
        appendEl("span", "gd-grow", row, `${name} · ${nameOfClass(cls)} · Sv.${level}`);
        addAnswers(row, (accept) => send("guildDecide", { id, accept }));
      }
    }
    const list = appendEl("div", "gd-members", people);
    for (const member of view.members) this.addMember(list, view, member, member.name === selfName);

    this.isLast = view.members.length <= 1;
    const foot = appendEl("div", "gd-foot", page);
    addButton(foot, this.isLast ? "Loncayı Dağıt" : "Loncadan Ayrıl", () => void this.leave(view.name), "danger");
  }

  private addMember(list: HTMLElement, { myRank }: GuildView, member: GuildMember, isSelf: boolean): void {
    const { name, online, mapName, flag, level, cls, rank, contribution } = member;
    const row = appendEl("div", online ? "gd-member online" : "gd-member", list);
    appendEl("span", "gd-dot", row).title = online ? `Çevrimiçi · ${mapName}` : "Çevrimdışı";
    const who = appendEl("span", "gd-grow", row);
    who.append(makeFlagElement(flag, FLAG_WIDTH) ?? "", " ");
    appendEl("b", null, who, name);
    who.append(` Sv.${level} · ${nameOfClass(cls)}`);
    appendEl("span", `gd-rank r-${rank}`, row, ownEntry(GUILD_ROLE_LABELS, rank) ?? rank);
    appendEl("span", "gd-contrib", row, `${formatCount(contribution)} katkı`).title = "Kişisel katkı puanı";
    for (const action of guildMemberActions(myRank, rank, isSelf)) {
      const run = () => void this.act(action, member);
      addButton(row, GUILD_ACTION_LABELS[action], run, action === "kick" ? "small danger" : "small");
    }
  }

  private invite(): void {
    const name = this.invited.value.trim();
    this.invited.value = "";
    if (name) this.send("guildInvite", { name });
  }

  private async act(action: GuildMemberAction, { id, name }: GuildMember): Promise<void> {
    const { host, send } = this;
    if (action === "promote") send("guildSetRank", { id, rank: "officer" });
    else if (action === "demote") send("guildSetRank", { id, rank: "member" });
    else if (action === "lead") {
      const question = `Liderliği ${name} oyuncusuna devretmek istiyor musun?`;
      if (await confirmDialog(host, question)) send("guildLead", { id });
    } else if (await confirmDialog(host, `${name} loncadan çıkarılsın mı?`, [], "Çıkar")) {
      send("guildKick", { id });
    }
  }

  private async leave(name: string): Promise<void> {
    const { isLast } = this;
    const question = isLast ? `${name} loncası dağıtılsın mı?` : `${name} loncasından ayrılmak istiyor musun?`;
    const isSure = await confirmDialog(this.host, question, [LEAVE_NOTE]);
    if (!isSure) return;
    if (isLast !== this.isLast) return this.leave(name); // leaving means something else now: ask again
    this.send("guildLeave", EMPTY_PAYLOAD);
  }
}
