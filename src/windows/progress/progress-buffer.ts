import type { WorldRoom } from "#platform/server/room-link";
import type { ProgressController } from "./progress-controller";

type Deliver = (controller: ProgressController) => void;

/** Keeps what the server says about the player's progress until the controller that shows it exists. */
export class ProgressMessageBuffer {
  private controller: ProgressController | null = null;
  private readonly views = new Map<"daily" | "achievements" | "leaderboards", Deliver>();
  private readonly unlocks: Deliver[] = [];
  private readonly notices: Deliver[] = [];

  constructor(room: Pick<WorldRoom, "onMessage">) {
    const keep = (name: "daily" | "achievements" | "leaderboards", deliver: Deliver) => {
      if (this.controller) deliver(this.controller);
      else this.views.set(name, deliver);
    };
    const queue = (list: Deliver[], deliver: Deliver) => {
      if (this.controller) deliver(this.controller);
      else list.push(deliver);
    };
    room.onMessage("daily", (view) => keep("daily", (controller) => controller.onDaily(view)));
    room.onMessage("achievements", (view) => keep("achievements", (controller) => controller.onAchievements(view)));
    room.onMessage("leaderboards", (view) => keep("leaderboards", (controller) => controller.onLeaderboards(view)));
    room.onMessage("achievementUnlocked", (unlocked) =>
      queue(this.unlocks, (controller) => controller.onUnlock(unlocked)),
    );
    room.onMessage("progressNotice", ({ text }) => queue(this.notices, (controller) => controller.onNotice(text)));
    room.onMessage("progressResult", (result) => this.controller?.onResult(result));
  }

  attach(controller: ProgressController): void {
    this.controller = controller;
    const { daily, achievements, leaderboards } = Object.fromEntries(this.views);
    for (const deliver of [daily, achievements, leaderboards, ...this.unlocks, ...this.notices]) deliver?.(controller);
    this.views.clear();
    this.unlocks.length = this.notices.length = 0;
  }
}
