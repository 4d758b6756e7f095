import { testRequests } from "#platform/server/test-requests";
import { type CharacterFace, CharacterPanel } from "#windows/character/character-panel";
import { buildDisplay } from "../display";
import type { Stage } from "../stage";
import { offerUndo } from "./economy";

/** With "undo", a transfer of enchantments can still be undone. */
export const ways = ["stats", "skills", "skills-undo", "closed-undo"];

export function show(stage: Stage, way: string): void {
  const display = buildDisplay(stage);
  const { hud } = display;
  const [face = "", undo] = way.split("-");
  if (undo) offerUndo(display, stage);
  const { map, self, log } = stage;
  const { send, pending } = testRequests(log);
  const { powerData, research } = map;
  const rules = { ...map.rules, classes: powerData?.classes, systemsMap: map, research };
  const panel = new CharacterPanel(hud.root, map.skills, send, pending, rules);
  const now = Date.now();
  panel.setSelf({
    ...self,
    permanent: research.slice(0, 2).map(({ bonus }) => bonus),
    sys: { now, ranks: { warrior_cleave: 1 }, readAt: { warrior_cleave: now + 3_725_000 }, miningXp: 240 },
  });
  if (face !== "closed") panel.toggle(face as CharacterFace);
}
