/** Connects keys and clicks with what they do in the world. */
import { groundHeight } from "../../../world/ground/ground-height";
import { pickGround } from "../../../world/ground/ground-picking";
import { Autopilot } from "../../travel/autopilot";
import { buildTravelGoal, type TravelMark } from "../../travel/travel-goal";
import type { LoadedWorld } from "../load-map";
import type { SessionMovement } from "../session-movement";
import type { WorldSession } from "../session-state";

export interface InputParts {
  autopilot: Autopilot;
  /** Does nothing without a living own character. */
  travel(mark: TravelMark): void;
}

export function wireInput(session: WorldSession, world: LoadedWorld, movement: SessionMovement): InputParts {
  const { input, grid, map, camera, scene, settings } = world;
  const autopilot = new Autopilot({
    grid,
    bound: map.size / 2,
    attackRange: () => 2,
    target: () => null,
    notice: (text) => console.info(text),
  });
  const travel = (mark: TravelMark) => {
    const { position } = session;
    if (session.ended || !position || session.me()?.dead !== false) return;
    movement.setAutoRun(false);
    const nobody = new Map<string, never>();
    const goal = buildTravelGoal(
      mark,
      position,
      nobody,
      () => null,
      () => [],
    );
    autopilot.travel(goal, performance.now());
  };

  input.onChange = () => {
    if (session.ended) return;
    const { right, forward } = input.axes;
    if (right !== 0 || forward !== 0) {
      movement.cancelAutopilot();
      movement.setAutoRun(false);
    }
    movement.send(performance.now());
  };
  input.onBlur = () => movement.stop();
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) movement.stop();
  });
  input.onAction = (action) => {
    if (session.ended || action !== "autoRun") return;
    movement.cancelAutopilot();
    movement.setAutoRun(!session.autoRun);
    movement.send(performance.now());
  };
  input.deferAttack = () => settings.state.clickMove && !session.ended && session.position !== null;
  input.onGroundClick = (x, y) => {
    const { position } = session;
    if (!position) return;
    const hit = pickGround(scene, camera.camera, x, y, groundHeight(position.x, position.z));
    if (hit) travel({ kind: "ground", ref: "", ...hit });
  };
  return { autopilot, travel };
}
