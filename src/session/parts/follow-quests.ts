/** Connects the quest tracker with the world: a click on a line walks to the goal, and the maps show the goals. */

import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import type { Point } from "#shared/protocol/words";
import { questTarget } from "#windows/quests/quest-target";
import { trackerEntries } from "#windows/quests/tracker-lines";
import type { InterfaceParts } from "./build-interface";
import type { ViewParts } from "./build-views";

export interface QuestParts {
  /** Places of all current quest goals; computed once a second. */
  questGoals(): readonly Readonly<Point>[];
  /** Makes the tracker more compact beside a large party's frames. */
  fitPartySize(size: number): void;
}

const GOALS_EVERY_MS = 1000;
const LARGE_PARTY = 5;

export function followQuests(
  session: WorldSession,
  { map, settings }: LoadedWorld,
  { hud, ui }: ViewParts & InterfaceParts,
): QuestParts {
  const { questTracker } = ui;
  const goalOf = (id: string) => {
    const { self, position } = session;
    const chain = map.quests.find((quest) => quest.id === id);
    return chain && self && position ? questTarget(chain, self, map, position) : null;
  };
  questTracker.setCollapsed(settings.state.questCollapsed);
  questTracker.onCollapse = (questCollapsed) => settings.set({ questCollapsed });
  questTracker.onGo = (chain) => {
    const goal = session.ended || session.me()?.dead !== false ? null : goalOf(chain);
    if (!goal) return;
    if (typeof goal === "string") {
      hud.notice(goal, "info");
      return;
    }
    const { kind, label, x, z } = goal;
    hud.notice(`Yürünüyor: ${label}`, "info");
    session.parts?.travel({ kind, ref: label, x, z });
  };

  let goals: Point[] = [];
  let lookedAt = Number.NEGATIVE_INFINITY;
  const parts: QuestParts = {
    questGoals() {
      const now = performance.now();
      if (!session.self || now - lookedAt < GOALS_EVERY_MS) return goals;
      lookedAt = now;
      goals = trackerEntries(map.quests, map.id, session.self).flatMap(({ chain }) => {
        const goal = goalOf(chain);
        return goal && typeof goal !== "string" && goal.kind === "ground" ? [goal] : [];
      });
      return goals;
    },
    fitPartySize(size) {
      const dense = size >= LARGE_PARTY;
      questTracker.setDense(dense);
      hud.leftStack.classList.toggle("dense", dense);
    },
  };
  parts.fitPartySize(session.partySize);
  return parts;
}
