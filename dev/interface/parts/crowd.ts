/** Evenings with many others: what fills the display most, with names as long as the game allows. */

import { TopBanner } from "#ui/hud/top-banner";
import { AchievementToast } from "#windows/progress/achievement-toast";
import { buildRequestStack, RequestCards } from "#windows/social/request-cards";
import { buildDisplay, type Display } from "../display";
import type { Stage } from "../stage";
import { showBattle } from "./guild";
import { fight, leaveTown, showArena, showDungeon, showEvents } from "./play";
import { showTracker } from "./quests";
import { showEffects } from "./services";
import { showParty, showSocial } from "./social";

const NAMES = [
  "Wwwwwwwwwwwwwwww",
  "Işıldakoğlu12345",
  "Gökbörühanbeyoğl",
  "Ümmügülsümşahin1",
  "Çağrıbeyoğulları",
  "Şahmeranoğlu1234",
  "Mmmmmmmmmmmmmmmm",
] as const;
const FOUR = NAMES.slice(0, 4);

const BUFFS = ["warrior_warcry", "xp_scroll", "item:tonic_oak", "item:tonic_wolf", "item:tonic_wind"];
const MORE_BUFFS = ["item:tonic_eagle", "item:hp_x", "item:mp_l"];

const ASKED = [
  ["friend-request", " arkadaş olmak istiyor"],
  ["party-invite", " seni gruba davet ediyor"],
  ["trade-request", " seninle ticaret yapmak istiyor"],
  ["duel-request", " sana meydan okuyor!"],
] as const;

const WAYS: Record<string, (display: Display, stage: Stage) => void> = {
  war(display, stage) {
    gather(display, stage, FOUR, BUFFS).selectPlayer("b");
    const [a, b, c, d, e] = NAMES;
    showBattle(stage.hud, [
      [a, b],
      [b, c],
      [c, a],
      [d, e],
      [e, d],
    ]);
    showEvents();
    display.hud.toast("Sersemledin! (2,5 sn)", "stun");
  },
  party(display, stage) {
    gather(display, stage, NAMES, BUFFS);
    fight(display, stage);
  },
  companions(display, stage) {
    gather(display, stage, NAMES.slice(0, 3), BUFFS);
    fight(display, stage);
  },
  dungeon(display, stage) {
    gather(display, stage, FOUR, BUFFS);
    fight(display, stage);
    display.hud.setBoss({ name: "Mezar Sultanı", hp: 141_200, maxHp: 300_000, cast: null, enraged: false });
    showDungeon(stage.hud, false);
  },
  arena(display, stage) {
    gather(display, stage, FOUR, BUFFS);
    fight(display, stage);
    showArena(stage.hud, stage, false);
  },
  /** A level that brings a title and an achievement, while the party fights a boss. */
  level(display, stage) {
    const { hud } = display;
    WAYS.dungeon!(display, stage);
    hud.toast("Seviye atladın! Sv. 85", "level");
    hud.notice("Yeni puanlar: C (nitelik) ve K (beceri)", "ok");
    const banner = new TopBanner(hud.root);
    banner.push("Yeni unvan: Bozkırın Yılmaz Bekçisi!", "medium", "title");
    banner.update(0);
    const achievement = { name: "Seksen Beşinci Seviye", points: 25, title: "Bozkırın Yılmaz Bekçisi", reward: true };
    new AchievementToast(hud.root).push(achievement);
  },
  effects(display, stage) {
    showTracker(display.hud, stage);
    showEffects(stage.hud, stage.map, [...BUFFS, ...MORE_BUFFS]);
    fight(display, stage);
  },
  player(display, stage) {
    const social = showSocial(display, stage);
    social.selectPlayer("b");
    social.onPartyEvent({ kind: "invite", id: 1, name: "Bozkırlarınkızı1", ms: 1e6 });
    social.onEvent({ kind: "request", id: 2, name: "UlakMetehanoğlu1" });
  },
  requests(display, stage) {
    fight(display, stage);
    leaveTown(display.hud);
    const stack = buildRequestStack(stage.hud);
    for (const [kind, text] of ASKED) {
      const cards = new RequestCards<string>(stack, kind, "Kabul", (id, accept) => stage.log("answer", id, accept));
      for (const name of NAMES.slice(0, 2)) cards.show(name, [{ bold: name }, text], 30_000);
    }
  },
};

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  WAYS[way]?.(buildDisplay(stage), stage);
}

function gather(display: Display, stage: Stage, others: readonly string[], buffs: readonly string[]) {
  const tracker = showTracker(display.hud, stage);
  showEffects(stage.hud, stage.map, buffs);
  const social = showSocial(display, stage);
  showParty(display, social, stage, others);
  tracker.setDense(display.hud.leftStack.matches(".dense"));
  return social;
}
