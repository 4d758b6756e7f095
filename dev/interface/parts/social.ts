import { testRequests } from "#platform/server/test-requests";
import type { PlayerState } from "#shared/protocol/room-state";
import type { PartyMember } from "#shared/protocol/social/party";
import { buildRequestStack } from "#windows/social/request-cards";
import { SocialController } from "#windows/social/social-controller";
import { buildDisplay, type Display } from "../display";
import type { Stage } from "../stage";

const WAYS: Record<string, (display: Display, stage: Stage) => void> = {
  party(display, stage) {
    const social = showSocial(display, stage);
    showParty(display, social, stage, ["Bozkırlarınkızı1", "KaraŞahinBeyoğlu", "Tuğrulhanzadeler", "Gülbaharhanımkız"]);
    document.querySelector<HTMLElement>(".pt-more")?.click();
  },
  friends(display, stage) {
    showSocial(display, stage).toggleFriends();
  },
};

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  WAYS[way]?.(buildDisplay(stage), stage);
}

function player(name: string, change: Partial<PlayerState>): { state: PlayerState; avatar: { x: number; z: number } } {
  const state = { name, cls: "mage", level: 61, hp: 2_140, maxHp: 3_900, mp: 800, maxMp: 1_000 } as PlayerState;
  const worn = { armorId: "robe_l60", costumeId: "", guild: "", stunned: true, status: "poison:3,slow" };
  return { state: Object.assign(state, worn, { buffs: "warrior_warcry,xp_scroll" }, change), avatar: { x: 3, z: 0 } };
}

export function showSocial({ hud, chat }: Display, { map, self, log }: Stage): SocialController {
  const social = new SocialController({
    host: hud.root,
    partyHost: hud.leftStack,
    promptsHost: buildRequestStack(hud.root),
    titles: map.titles ?? [],
    hud,
    chat,
    ...testRequests(log),
    players: new Map([["b", player("Bozkırlarınkızı1", {})]]),
    pos: () => null,
    inspect: (id) => log("inspect", id),
    trade: (name) => log("trade", name),
    duel: (name) => log("duel", name),
    onPending: (count) => log("pending", count),
    guild: () => ({ name: "Bozkurtoğulları1", rank: "leader", members: new Set() }),
    mapId: "ova#1",
    buffName: (id) => map.skills[id]?.name ?? id,
    selfName: () => self.name,
    onPartyMembers: (ids) => log("members", ids),
  });
  social.onView({
    friends: [
      { id: 1, name: "Bozkırlarınkızı1", cls: "mage", level: 61, online: true, mapName: "Başlangıç Ovası" },
      { id: 2, name: "KaraŞahinBeyoğlu", cls: "warrior", level: 99, online: true, mapName: "" },
      { id: 3, name: "Tuğrulhanzadeler", cls: "assassin", level: 34, online: false, mapName: "" },
      { id: 4, name: "Gülbaharhanımkız", cls: "mage", level: 12, online: false, mapName: "" },
    ],
    blocked: [{ id: 9, name: "Yankesici" }],
    requests: [{ id: 5, name: "UlakMetehanoğlu1", cls: "warrior", level: 28 }],
    limit: 50,
  });
  return social;
}

/** The members include one nearby, one in another channel, one who is dead and one who is offline. */
export function showParty(
  { hud }: Display,
  social: SocialController,
  { self }: Stage,
  others: readonly string[],
): void {
  const changes: Partial<PartyMember>[] = [
    { cls: "mage", sessionId: "b", vip: 2 },
    { channel: 2 },
    { cls: "assassin", dead: true },
    { online: false },
  ];
  const members = [self.name, ...others].map(
    (name, id): PartyMember => ({
      id,
      name,
      cls: "warrior",
      level: 60,
      hp: 800,
      maxHp: 1_000,
      mp: 200,
      maxMp: 400,
      dead: false,
      online: true,
      mapId: "ova",
      mapName: "Başlangıç Ovası",
      channel: 1,
      vip: 0,
      ...changes[id - 1],
    }),
  );
  social.onParty({ members, leaderId: 0, max: 8 });
  hud.leftStack.classList.toggle("dense", members.length >= 5); // the session sets this class, too, to make room for the quests
  social.frameUpdate();
}
