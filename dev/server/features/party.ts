import type { PartyEvent, PartyMember, PartyView, PartyVitals } from "#shared/protocol/social/party";
import type { CharId } from "#shared/protocol/words";
import { flag, nothing, number, record, text } from "../checks";
import { mapOf } from "../content/maps/maps";
import { type Answer, done, refused } from "../room/answers";
import { command } from "../room/chat-commands";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { REQUEST_MS, Requests } from "../room/requests";
import type { Character } from "../store/character";
import { statsOf } from "../store/character-stats";
import { PARTY_SIZE, Parties, type Party } from "../store/parties";
import { vipOf } from "../store/vip";
import type { World } from "../store/world";
import { hears } from "./chatting";

/** Reloading a page can take this long. If the leader stays away for longer, a member who is there becomes leader. */
const GONE_AFTER_MS = 120_000;
const leftAt = new Map<CharId, number>();

const invitations = new Requests(
  ({ id, to }) => {
    if (!to.leaving) to.send("partyEvent", { kind: "inviteEnd", id });
  },
  ({ from, to }) => notify(from, `${to.character.name} davete cevap vermedi`),
);

on("partyInvite", record({ name: text(40) }), (player, { name }) => invite(player, name));

command(["davet"], invite);
command(["ayril", "ayrıl"], (player) => leave(player));
command(["g", "p"], (player, words) => {
  const members = partyOf(player);
  if (members.length === 0) return refused("Bir grupta değilsin");
  if (words)
    tellAll(player.world, members, (member) => {
      if (hears(member, player)) member.send("partyChat", { from: player.character.name, text: words });
    });
  return undefined;
});

on("partyRespond", record({ id: number, accept: flag }), (player, { id, accept }) => {
  const request = invitations.take(id, player);
  if (!request) return refused("Davetin süresi doldu");
  const { from } = request;
  const { world, character } = player;
  if (!accept) {
    notify(from, `${character.name} daveti reddetti`);
    return done();
  }
  const parties = world.part(Parties);
  if (parties.of(character.id)) return refused("Zaten bir gruptasın");
  if (!parties.add(from.character.id, character.id)) return refused("Bu gruba artık katılamazsın");
  invitations.settle(request);
  showParty(player);
  tellOf(world, character.id, partyOf(player), "Gruba katıldın", "gruba katıldı");
  return done();
});

on("partyKick", record({ id: number }), (player, { id }) => {
  const { world, character } = player;
  const party = world.part(Parties).of(character.id);
  if (party?.leader !== character.id || id === character.id || !party.members.includes(id))
    return refused("Bunu yalnız grup lideri yapabilir");
  remove(world, id, "Gruptan çıkarıldın", "gruptan çıkarıldı");
  return done();
});

on("partyLead", record({ id: number }), (player, { id }) => {
  const { world, character } = player;
  const party = world.part(Parties).of(character.id);
  if (party?.leader !== character.id || !party.members.includes(id))
    return refused("Bunu yalnız grup lideri yapabilir");
  lead(world, party, id);
  return done();
});

on("partyLeave", nothing, leave);

when("joined", showParty);
when("returned", (player) => player.send("party", viewOf(player)));
when("left", ({ world, character }) => {
  leftAt.set(character.id, Date.now());
  showTo(world, membersOf(world, character.id));
});
when("levelled", showParty);

when("deleted", (world, { id }) => remove(world, id, "", "gruptan ayrıldı"));

when("second", ({ world, players }, now) => {
  for (const player of players.values()) {
    const party = world.part(Parties).of(player.character.id);
    if (!party) continue;
    const isLed = world.online.has(party.leader) || now < (leftAt.get(party.leader) ?? 0) + GONE_AFTER_MS;
    if (!isLed) lead(world, party, party.members.find((id) => world.online.has(id))!);
    player.send(
      "partyVitals",
      partyOf(player).map((member) => vitalsOf(world, member)),
    );
  }
});

function invite(player: Player, name: string): Answer {
  const { world, character } = player;
  const other = world.playerNamed(name.trim());
  if (!other) return refused("Bu isimde çevrimiçi bir oyuncu yok");
  if (other === player) return refused("Kendini davet edemezsin");
  if (!hears(other, player)) return refused("Bu oyuncuyu davet edemezsin");
  const parties = world.part(Parties);
  const party = parties.of(character.id);
  if (party && party.leader !== character.id) return refused("Gruba yalnız lider davet edebilir");
  if (party && party.members.length >= PARTY_SIZE) return refused("Grup dolu");
  if (parties.of(other.character.id)) return refused(`${other.character.name} zaten bir grupta`);
  const request = invitations.ask(player, other);
  if (!request) return refused("Davetin cevap bekliyor");
  other.send("partyEvent", { kind: "invite", id: request.id, name: character.name, ms: REQUEST_MS });
  return done({ message: `${other.character.name} gruba davet edildi` });
}

function lead(world: World, party: Party, id: CharId): void {
  party.leader = id;
  const members = membersOf(world, id);
  showTo(world, members);
  tellOf(world, id, members, "Artık grup lideri sensin", "artık grup lideri");
}

function leave({ world, character }: Player): Answer {
  if (!world.part(Parties).of(character.id)) return refused("Bir grupta değilsin");
  remove(world, character.id, "Gruptan ayrıldın", "gruptan ayrıldı");
  return done();
}

function remove(world: World, id: number, toSelf: string, toOthers: string): void {
  const members = membersOf(world, id);
  world.part(Parties).remove(id);
  showTo(world, members);
  tellOf(world, id, members, toSelf, toOthers);
}

/** Tells all members what happened to one of them, who gets a text without the name. */
function tellOf(world: World, id: number, members: Character[], toSelf: string, toOthers: string): void {
  const name = world.characters.byNumber(id)?.name ?? "";
  tellAll(world, members, (member) => notify(member, member.character.id === id ? toSelf : `${name} ${toOthers}`));
}

function notify(player: Player, notice: string): void {
  const event: PartyEvent = { kind: "notice", text: notice };
  if (!player.leaving) player.send("partyEvent", event);
}

/** Sends the party's view to all its members, or to the player alone when there is no party. */
function showParty(player: Player): void {
  const members = partyOf(player);
  if (members.length === 0) player.send("party", viewOf(player));
  showTo(player.world, members);
}

function showTo(world: World, members: Character[]): void {
  tellAll(world, members, (member) => member.send("party", viewOf(member)));
}

function tellAll(world: World, members: Character[], tell: (member: Player) => void): void {
  for (const { id } of members) {
    const member = world.online.get(id);
    if (member) tell(member);
  }
}

function partyOf({ world, character }: Player): Character[] {
  return membersOf(world, character.id);
}

/** All members of the party that the character belongs to; none outside a party. */
function membersOf(world: World, id: CharId): Character[] {
  return (world.part(Parties).of(id)?.members ?? []).flatMap((member) => world.characters.byNumber(member) ?? []);
}

function viewOf(player: Player): PartyView {
  const { world, character } = player;
  const members = partyOf(player).map((member) => memberView(world, member));
  return { members, leaderId: world.part(Parties).of(character.id)?.leader ?? 0, max: PARTY_SIZE };
}

function memberView(world: World, character: Character): PartyMember {
  const player = world.online.get(character.id);
  const mapId = character.dungeon?.mapId ?? character.place.mapId;
  return {
    ...vitalsOf(world, character),
    name: character.name,
    cls: character.cls,
    online: player !== undefined,
    sessionId: player?.id,
    mapId,
    mapName: mapOf(mapId).name,
    channel: (player?.room.channel ?? character.place.channel) || undefined,
    vip: vipOf(character.account).level,
  };
}

function vitalsOf(world: World, character: Character): PartyVitals {
  const { id, level } = character;
  const state = world.online.get(id)?.state;
  if (state) {
    const { hp, maxHp, mp, maxMp, dead } = state;
    return { id, level, hp, maxHp, mp, maxMp, dead };
  }
  const stats = statsOf(character);
  const [maxHp, maxMp] = [Math.round(stats.maxHp), Math.round(stats.maxMp)];
  return { id, level, hp: Math.min(character.hp, maxHp), maxHp, mp: Math.min(character.mp, maxMp), maxMp, dead: false };
}
