import { defaultAutoHuntSettings } from "#shared/character/auto-hunt-defaults";
import { AutoHuntPanel } from "#windows/auto-hunt/auto-hunt-panel";
import { buildDisplay, showAnswers } from "../display";
import type { Stage } from "../stage";

export const ways = ["settings", "running"];

const HOUR = 3_600_000;

export function show(stage: Stage, way: string): void {
  const { map, self, log } = stage;
  const { hud, chat, skillBar } = buildDisplay(stage);
  const panel = new AutoHuntPanel({
    host: hud.root,
    bar: skillBar.root,
    skills: map.skills,
    cls: () => self.cls,
    stopWalking() {},
    send: log,
    notice: (text, kind) => hud.notice(text, kind),
    system: (text) => chat.addSystem(text),
    openShop: () => log("shop"),
  });
  const now = Date.now();
  panel.onView({
    on: way === "running",
    allowed: true,
    exhausted: false,
    lock: "",
    settings: defaultAutoHuntSettings(),
    now,
    startedAt: now - HOUR,
    kills: 1_240,
    items: 31,
    gold: 84_300,
    usedMs: 2.4 * HOUR,
    budgetMs: 4 * HOUR,
    resetAt: now + 7 * HOUR,
    vipLevel: 0,
    hoursTable: [4, 5, 5, 6].map((hours, level) => ({ level, hours })),
  });
  panel.frame(performance.now());
  if (way === "settings") {
    panel.showWindow(true);
    return;
  }
  hud.setPrompt("[E] Al: Ejder Pulu");
  showAnswers(hud);
}
