/** What the frame of a party member says about him. */
import { nameOfClass } from "#shared/character/classes";
import { ownEntry } from "#shared/own-entry";
import type { PartyMember } from "#shared/protocol/social/party";
import { memberChannelKey } from "#shared/social/party";

const CLASS_GLYPHS = { warrior: "⚔", assassin: "🗡", mage: "🔮" };

/** Stands for the face until there is a picture. */
export function classGlyph(cls: string): string {
  return ownEntry(CLASS_GLYPHS, cls) ?? "•";
}

/** "" for somebody who is here and alive; `currentKey` is the `channelKey` of map and channel. */
export function memberWhereText(
  member: Pick<PartyMember, "online" | "mapId" | "channel" | "mapName">,
  dead: boolean,
  currentKey: string,
): string {
  if (!member.online) return "Çevrimdışı";
  if (memberChannelKey(member) !== currentKey) return member.mapName || "Başka harita";
  return dead ? "Öldü" : "";
}

export function memberSubtitle(
  member: Pick<PartyMember, "online" | "mapId" | "channel" | "mapName" | "cls">,
  level: number,
  dead: boolean,
  currentKey: string,
): string {
  const where = memberWhereText(member, dead, currentKey);
  return `Sv.${level} · ${where || nameOfClass(member.cls)}`;
}
