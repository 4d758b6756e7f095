/** What can be done with a member of the own party. */
import type { PartyMember, PartyView } from "#shared/protocol/social/party";
import { isPartyLeader, memberChannelKey } from "#shared/social/party";

export type PartyMemberAction = "whisper" | "channel" | "kick" | "lead" | "leave";

export function partyMemberActions(
  party: PartyView,
  selfName: string,
  member: PartyMember,
  /** `channelKey` of the current map and channel. */
  currentKey: string,
): { id: PartyMemberAction; label: string }[] {
  const { online, channel, mapId } = member;
  const isNextDoor = mapId !== "" && mapId === currentKey.split("#")[0] && memberChannelKey(member) !== currentKey;
  const leads = isPartyLeader(party, selfName);
  const actions: { id: PartyMemberAction; label: string }[] = [];
  if (online) actions.push({ id: "whisper", label: "Fısılda" });
  if (online && channel && isNextDoor) actions.push({ id: "channel", label: `Kanalına Geç (Kanal ${channel})` });
  if (leads) actions.push({ id: "kick", label: "Gruptan At" });
  if (leads && online) actions.push({ id: "lead", label: "Lider Yap" });
  return [...actions, { id: "leave", label: "Gruptan Ayrıl" }];
}
