import { testRequests } from "#platform/server/test-requests";
import type { GuildMember, GuildView } from "#shared/protocol/social/guild";
import type { GuildWarResult } from "#shared/protocol/social/guild-war";
import { GuildController } from "#windows/guild/guild-controller";
import { GuildWarHud } from "#windows/guild-war/guild-war-hud";
import { LEADERBOARDS, LeaderboardsView } from "#windows/progress/leaderboards-view";
import { buildRequestStack } from "#windows/social/request-cards";
import { buildDisplay, type Display } from "../display";
import { BAG } from "../sample-items";
import type { Stage } from "../stage";

const NOW = Date.now();
const MINUTE = 60_000;

const WAYS: Record<string, (display: Display, stage: Stage) => void> = {
  none(display, stage) {
    const guild = buildGuild(display, stage);
    const invites = [{ guildId: 1, guildName: "Bozkıratlıları12", from: "Tuğrulhanzadeler" }];
    const terms = { now: 0, cooldownUntil: 61 * MINUTE, createLevel: 5, createGold: 1_000 };
    guild.onState({ view: null, invites, ...terms });
    guild.guild.open();
  },
  members: (display, stage) => showTab(display, stage, "Üyeler"),
  bank: (display, stage) => showTab(display, stage, "Kasa"),
  quests: (display, stage) => showTab(display, stage, "Görevler"),
  war: (display, stage) => showTab(display, stage, "Savaş"),
  log: (display, stage) => showTab(display, stage, "Kayıt"),
  battle({ hud }) {
    showBattle(hud.root, [
      ["Tuğrulhanzadeler", "KaraHanoğulları1"],
      ["KaraHanoğulları1", "Gülbaharhanımkız"],
    ]);
  },
  "battle-over"({ hud }) {
    const names = ["Tuğrulhanzadeler", "KaraHanoğulları1", "Gülbaharhanımkız", "Bozkırlarınkızı1", "KaraŞahinBeyoğlu"];
    showBattle(hud.root, [], {
      reason: "end",
      winner: 0,
      top: names.map((name, at) => ({ name, side: at % 2 ? 1 : 0, kills: 12 - at, deaths: 10 })),
      lines: ["Kazanan 2.000, kaybeden 500 lonca tecrübesi aldı.", "Kazananın kasasına 1.899.999.998 altın girdi."],
    });
  },
  rankings(display, stage) {
    const { rankings } = buildGuild(display, stage);
    rankings.open();
    const names = [
      "Tuğrulhanzadeler",
      "Bozkırlarınkızı1",
      "KaraŞahinBeyoğlu",
      "Gülbaharhanımkız",
      "Şirinhanımefendi",
      "Alparslanbeyoğlu",
      "İlbey",
      "UlakMetehanoğlu1",
    ];
    const power = names.map((name, index) => ({
      rank: index + 1,
      charId: index,
      name,
      flag: index % 3 === 2 ? "de" : "tr",
      cls: "warrior" as const,
      level: 99 - index * 4,
      guild: index % 2 ? "" : "Bozkıratlıları12",
      power: index === 2 ? null : 184_500 - index * 9_130,
    }));
    const me = { rank: 6, power: 138_850 };
    const { weapon, armor } = stage.self.equipped;
    const worn = { weaponId: weapon?.itemId ?? "", weaponPlus: 9, armorId: armor?.itemId ?? "" };
    const firstLook = { cls: "warrior" as const, ...worn, costumeId: "", weaponLookId: "", shieldId: "" };
    rankings.set({ power, guilds: [], me, myGuild: null, firstLook, highlightTop: 3, nextAt: 300_000 }, 0);
  },
};

for (const { id, label, ofGuilds } of LEADERBOARDS) {
  WAYS[`rankings-${id}`] = (display, stage) => {
    const { rankings } = buildGuild(display, stage);
    const boards = new LeaderboardsView((id, name) => stage.log("inspect", id, name));
    rankings.addTab(id, label, boards.pages.get(id)!, null);
    rankings.open();
    rankings.setTab(id);
    const guild = "Bozkıratlıları12";
    const value = { level: 99, achievements: 9_999, worldBoss: 9_999_999, guildWar: 1_234 }[id];
    const best = { value, level: 99, sub: 245_517, members: 40, losses: 1_234, guild };
    const names = ofGuilds ? [guild, "Karakuzgunoğlu12"] : ["Tuğrulhanzadeler", "KaraŞahinBeyoğlu"];
    const rows = names.map((name, index) => ({ ...best, name, id: index, rank: index + 1 }));
    boards.set({ boards: [{ id, rows, me: rows[1]! }] });
  };
}

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  WAYS[way]?.(buildDisplay(stage), stage);
}

function buildGuild({ hud, chat, options }: Display, { map, self, tooltip, log }: Stage): GuildController {
  const guild = new GuildController({
    host: hud.root,
    promptsHost: buildRequestStack(hud.root),
    map,
    tooltip,
    ...testRequests(log),
    chat,
    hud,
    onGuildChange: () => log("guild changed"),
    options,
    serverNow: Date.now,
    inspectRanked: (id, name) => log("inspect", id, name),
  });
  guild.setSelf(self);
  return guild;
}

function showTab(display: Display, stage: Stage, label: string): void {
  const guild = buildGuild(display, stage);
  const member = (id: number, name: string, change: Partial<GuildMember>): GuildMember => ({
    id,
    name,
    cls: "warrior",
    level: 60 + id,
    flag: "tr",
    rank: "member",
    contribution: 12_400 - id * 900,
    online: id % 2 === 0,
    mapName: "Başlangıç Ovası",
    ...change,
  });
  const quest = { period: "daily" as const, progress: 94, target: 150, done: false, rewardXp: 400, rewardGold: 1_500 };
  const view: GuildView = {
    name: "Bozkıratlıları12",
    badge: 2,
    ranking: 2,
    level: 7,
    xp: 31_200,
    levelXp: 28_000,
    nextXp: 36_000,
    xpBonusPercent: 3.5,
    members: [
      member(0, stage.self.name, { rank: "leader" }),
      member(1, "KaraŞahinBeyoğlu", { rank: "officer", flag: "de" }),
      member(2, "Bozkırlarınkızı1", { cls: "mage" }),
      member(3, "Tuğrulhanzadeler", { cls: "assassin", flag: "" }),
    ],
    memberCap: 24,
    myRank: "leader",
    applications: [{ id: 9, name: "UlakMetehanoğlu1", cls: "warrior", level: 28 }],
    bankGold: 999_999_999,
    bank: BAG.flatMap((item, id) => (item && id < 9 ? [{ id, item }] : [])),
    bankSlots: 40,
    dailyLeft: null,
    quests: [
      { ...quest, name: "Sürek avı: 150 canavar" },
      { ...quest, name: "10 boss kesin", period: "weekly", done: true, progress: 10, target: 10 },
    ],
    log: [
      { at: NOW, action: "deposit", name: "Tuğrulhanzadeler", gold: 999_999_999, item: "" },
      { at: NOW - 90 * MINUTE, action: "war_win", name: "Karakuzgunoğlu12", gold: 999_999_999, item: "" },
    ],
  };
  guild.onState({ view, invites: [], now: 0, cooldownUntil: 0, createLevel: 5, createGold: 1_000 });
  guild.onWar({
    now: NOW,
    inGuild: true,
    canDeclare: true,
    rules: {
      killTarget: 30,
      minutes: 15,
      minOnline: 3,
      feePercent: 5,
      winXp: 2_000,
      loseXp: 500,
      cooldownMinutes: 60,
    },
    record: { wins: 12, losses: 4, draws: 1 },
    war: null,
    incoming: [{ fromGuildId: 3, fromName: "Karakuzgunoğlu12", wager: 999_999_999, expiresAt: NOW + 2 * MINUTE }],
    outgoing: null,
    cooldownUntil: 0,
    history: [
      { verdict: "win", enemy: "Karakuzgunoğlu12", score: [30, 22] },
      { verdict: "lose", enemy: "Demir Pençe", score: [11, 30] },
    ],
  });
  guild.guild.open();
  const tabs = [...document.querySelectorAll<HTMLElement>(".guild-win .gw-tab")];
  tabs.find((tab) => tab.textContent?.startsWith(label))?.click();
}

/** `kills`: the two guilds alternate. */
export function showBattle(
  host: HTMLElement,
  kills: readonly (readonly [killer: string, victim: string])[],
  result: GuildWarResult | null = null,
): void {
  new GuildWarHud(host).set({
    now: NOW,
    phase: "fight",
    fightAt: NOW,
    endsAt: NOW + 9 * MINUTE,
    protectedUntil: NOW + MINUTE,
    mySide: 0,
    names: ["Bozkıratlıları12", "Karakuzgunoğlu12"],
    present: [5, 6],
    score: [14, 9],
    killTarget: 30,
    me: { kills: 4, deaths: 1 },
    feed: kills.map(([killer, victim], at) => ({ at, killer, victim, side: at % 2 ? 1 : 0 })),
    result,
  });
}
