import type { SocialView } from "#shared/protocol/social/friends";
import type { PartyView } from "#shared/protocol/social/party";
import { hasParty, isPartyLeader } from "#shared/social/party";
import { canGuildInvite, type GuildSummary } from "#windows/guild/guild-summary";

const LABELS = {
  whisper: "Fısılda",
  partyInvite: "Gruba Davet Et",
  partyKick: "Gruptan At",
  partyLead: "Lider Yap",
  guildInvite: "Loncaya Davet Et",
  trade: "Ticaret",
  duel: "Meydan Oku",
  friendAdd: "Arkadaş Ekle",
  friendRemove: "Arkadaşlıktan Çıkar",
  inspect: "Ekipmanına Bak",
  block: "Engelle",
  unblock: "Engeli Kaldır",
  report: "Şikâyet Et",
};

export type PlayerAction = keyof typeof LABELS;

export interface PlayerMenuItem {
  id: PlayerAction;
  label: string;
}

/** What can be done with another player. */
export function playerMenuItems(
  social: SocialView | null,
  name: string,
  party: { view: PartyView | null; selfName: string },
  /** `theirs`: the player's guild. */
  guild: { own: GuildSummary | null; theirs: string },
): PlayerMenuItem[] {
  const isNamed = (entry: { name: string }) => entry.name === name;
  const actions: PlayerAction[] = ["whisper", ...partyMenuActions(party.view, party.selfName, name)];
  if (canGuildInvite(guild.own, name, guild.theirs)) actions.push("guildInvite");
  actions.push("trade", "duel", social?.friends.some(isNamed) ? "friendRemove" : "friendAdd", "inspect");
  actions.push(social?.blocked.some(isNamed) ? "unblock" : "block", "report");
  return actions.map((id) => ({ id, label: LABELS[id] }));
}

function partyMenuActions(view: PartyView | null, selfName: string, name: string): PlayerAction[] {
  if (!view || !hasParty(view)) return ["partyInvite"];
  if (!isPartyLeader(view, selfName)) return [];
  if (view.members.some((member) => member.name === name)) return ["partyKick", "partyLead"];
  return view.members.length < view.max ? ["partyInvite"] : [];
}
