import type { Stage } from "../stage";
import { show as showBag } from "./inventory";
import { show as showQuest } from "./quests";
import { show as showPage } from "./shell";
import { show as showNewcomer } from "./together";

/** Things that stay open while a window is opened: the window has to lie on top of them. */
const LEFT_OPEN: Record<string, (stage: Stage) => void> = {
  emotes: (stage) => showNewcomer(stage, "emotes"),
  speech: (stage) => showQuest(stage, "offer"),
  potions: (stage) => showPage(stage, "potions"),
};

export const ways = Object.keys(LEFT_OPEN);

export async function show(stage: Stage, way: string): Promise<void> {
  LEFT_OPEN[way]?.(stage);
  await new Promise(requestAnimationFrame);
  showBag(stage, "");
}
