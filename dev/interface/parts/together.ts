import { DuelController } from "#windows/duel/duel-controller";
import { OnboardingManager } from "#windows/onboarding/onboarding-manager";
import { buildRequestStack } from "#windows/social/request-cards";
import { buildDisplay, type Display, showAnswers } from "../display";
import type { Stage } from "../stage";
import { showDungeon } from "./play";
import { showTracker } from "./quests";
import { showSocial } from "./social";

/** A place with nobody around but a wolf. */
const PLACE = { x: 999, z: 999 };
const WOLF = {
  ...PLACE,
  type: "wolf",
  facing: 0,
  hp: 9,
  maxHp: 9,
  dead: false,
  elite: false,
  enraged: false,
  shielded: false,
};

/** A hint appears within this time. */
const HINT_MS = 800;
const untilHint = () => new Promise<void>((shown) => setTimeout(shown, HINT_MS));

const WAYS: Record<string, (display: Display, stage: Stage) => void | Promise<void>> = {
  duel(display, stage) {
    const duel = buildDuel(display, stage);
    duel.onEvent({ kind: "out", ms: 1e6 });
    duel.frame(performance.now());
  },
  "duel-over"(display, stage) {
    const duel = buildDuel(display, stage);
    duel.onEvent({ kind: "end", verdict: "win", banner: "Zafer!", text: "Bozkırlarınkızı1 yenildi" });
    duel.onView({ view: null });
  },
  hint(display, stage) {
    showTracker(display.hud, stage);
    showAnswers(display.hud);
    display.hud.setPrompt("[E] Al: Ejder Pulu");
    welcome(display, stage, ["move"]);
    return untilHint();
  },
  "hint-dungeon"(display, stage) {
    showDungeon(display.hud.root, false);
    welcome(display, stage, []);
    return untilHint();
  },
  emotes(display, stage) {
    welcome(display, stage, ["move", "help"]);
    document.querySelector<HTMLElement>(".onb-emote-btn")?.click();
  },
  help(display, stage) {
    welcome(display, stage, ["move"]);
    document.querySelector<HTMLElement>(".onb-help-btn")?.click();
  },
};

export const ways = Object.keys(WAYS);

export async function show(stage: Stage, way: string): Promise<void> {
  await WAYS[way]?.(buildDisplay(stage), stage);
}

/** Opens the other player's frame as well, because most challenges are sent from there and leave it open. */
function buildDuel(display: Display, stage: Stage): DuelController {
  const { hud, chat } = display;
  const { log } = stage;
  showSocial(display, stage).selectPlayer("b");
  const nothing = (): void => {};
  const duel = new DuelController({
    host: hud.root,
    promptsHost: buildRequestStack(hud.root),
    hud,
    chat,
    send: (type, payload) => log(type, payload),
    play: (key) => log("sound", key),
    setOpponent: nothing,
    ring: { show: nothing, hide: nothing, update: nothing },
    onBegin: nothing,
  });
  const centre = { x: 0, z: 0 };
  const view = {
    opponentId: "b",
    opponentName: "Bozkırlarınkızı1",
    centre,
    radius: 12,
    countdownMs: 1e6,
    durationMs: 1e6,
  };
  duel.onView({ view: { ...view, countdownMs: 2_900 } });
  return duel;
}

function welcome({ hud, chat, options }: Display, { map, self, log }: Stage, seen: string[]): void {
  const forget = (): void => onboarding.onHints({ seen: ["upgrade_material", "bag_full", ...seen] });
  const onboarding = new OnboardingManager({
    host: hud.root,
    map,
    send(type, payload) {
      log(type, payload);
      if (type === "hintSeen") forget(); // shows the hint again each time it is closed
    },
    chat,
    options: options.el,
    self: () => ({ ...self, level: 1, statPoints: 0, skillPoints: 0 }),
    me: () => ({ dead: false, mounted: false }),
    pos: () => PLACE,
    monsters: () => new Map([["wolf", { avatar: PLACE, state: WOLF }]]),
    drops: () => ({ forEach() {} }),
    inParty: () => true,
    inGuild: () => true,
    inDuel: () => false,
    emote: (id, { label }) => log("emote", id, label),
  });
  forget();
}
