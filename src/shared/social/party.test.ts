import { expect, test } from "vitest";
import type { PartyMember, PartyView } from "#shared/protocol/social/party";
import { hasParty, isPartyLeader, partyMatesHere } from "./party";

const member = (id: number, name: string, change: Partial<PartyMember> = {}): PartyMember => ({
  id,
  name,
  cls: "mage",
  level: 1,
  hp: 1,
  maxHp: 1,
  mp: 1,
  maxMp: 1,
  dead: false,
  online: true,
  sessionId: `s${id}`,
  mapId: "ova",
  mapName: "Ova",
  channel: 2,
  vip: 0,
  ...change,
});

const party: PartyView = {
  leaderId: 2,
  max: 5,
  members: [
    member(1, "Ali"),
    member(2, "Ece"),
    member(3, "Can", { channel: 1 }),
    member(4, "Su", { online: false }),
    member(5, "Efe", { mapId: "vadi" }),
  ],
};

test("mates are the others who can be met here", () => {
  expect([...partyMatesHere(party, "Ali", "ova#2")]).toEqual(["s2"]);
  expect(partyMatesHere(null, "Ali", "ova#2").size).toBe(0);
});

test("nobody leads an empty party", () => {
  expect(isPartyLeader(party, "Ece")).toBe(true);
  expect(isPartyLeader(party, "Ali")).toBe(false);
  const empty = { leaderId: 0, max: 5, members: [] };
  expect(hasParty(empty)).toBe(false);
  expect(isPartyLeader(empty, "Ali")).toBe(false);
});
