/** Questions about the player's party that several windows ask. The view is null until the server has sent it. */

import type { PartyMember, PartyView } from "#shared/protocol/social/party";
import type { EntityId } from "#shared/protocol/words";
import { channelKey } from "./channels";

export function hasParty(view: PartyView | null): boolean {
  return view !== null && view.members.length > 0;
}

export function isPartyLeader(view: PartyView | null, name: string): boolean {
  return view?.members.some((member) => member.name === name && member.id === view.leaderId) ?? false;
}

export function otherPartyMembers(view: PartyView | null, name: string): PartyMember[] {
  return view?.members.filter((member) => member.name !== name) ?? [];
}

export function memberChannelKey(member: Pick<PartyMember, "mapId" | "channel">): string {
  return channelKey(member.mapId, member.channel);
}

/** Session ids of the others on the same map and channel. */
export function partyMatesHere(view: PartyView | null, ownName: string, currentKey: string): Set<EntityId> {
  const mates = new Set<EntityId>();
  for (const member of otherPartyMembers(view, ownName)) {
    if (member.online && member.sessionId && memberChannelKey(member) === currentKey) mates.add(member.sessionId);
  }
  return mates;
}

export function partyCountText(view: PartyView): string {
  return `Grup ${view.members.length}/${view.max}`;
}
