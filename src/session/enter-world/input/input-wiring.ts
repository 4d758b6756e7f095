/** Connects keys, clicks and fingers with what they do in the world. */
import { gameCanvas } from "../../../boot/page/page";
import { closeConfirm } from "../../../ui/frame/dialogs";
import { escapeChain } from "../../../ui/shell/escape-chain";
import { groundHeight } from "../../../world/ground/ground-height";
import { pickGround } from "../../../world/ground/ground-picking";
import type { ActionId } from "../../input/key-bindings";
import { TouchControls } from "../../input/touch-controls";
import { Autopilot } from "../../travel/autopilot";
import { buildTravelGoal, type TravelMark } from "../../travel/travel-goal";
import type { LoadedWorld } from "../load-map";
import type { ControlParts } from "../parts/build-controls";
import type { ViewParts } from "../parts/build-views";
import type { WorldSession } from "../session-state";

export interface InputParts {
  autopilot: Autopilot;
  /** Does nothing without a living own character. */
  travel(mark: TravelMark): void;
  touch: TouchControls;
}

export function wireInput(session: WorldSession, world: LoadedWorld, parts: ViewParts & ControlParts): InputParts {
  const { input, grid, map, camera, scene, settings } = world;
  const { hud, movement, menu, options, diagnostics } = parts;
  const autopilot = new Autopilot({
    grid,
    bound: map.size / 2,
    attackRange: () => 2,
    target: () => null,
    notice: (text) => hud.notice(text, "error"),
  });

  const travel = (mark: TravelMark) => {
    const { position } = session;
    if (session.ended || !position || session.me()?.dead !== false) return;
    movement.setAutoRun(false, true);
    const goal = buildTravelGoal(
      mark,
      position,
      new Map(),
      () => null,
      () => [],
    );
    autopilot.travel(goal, performance.now());
  };
  const walkTo = (x: number, y: number) => {
    const { position } = session;
    const height = position ? groundHeight(position.x, position.z) : 0;
    const hit = pickGround(scene, camera.camera, x, y, height);
    if (hit) travel({ kind: "ground", ref: "", ...hit });
  };

  input.onChange = () => {
    if (session.ended) return;
    const { right, forward } = input.axes;
    if (right !== 0 || forward !== 0) {
      movement.cancelAutopilot();
      movement.setAutoRun(false, true);
    }
    movement.send(performance.now());
  };
  input.onBlur = () => movement.stop();
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) movement.stop();
  });
  input.deferAttack = () => settings.state.clickMove && !session.ended && session.position !== null && !menu.isOpen;
  input.onGroundClick = (x, y) => {
    if (!menu.isOpen) walkTo(x, y);
  };

  const actions: Partial<Record<ActionId, () => void>> = {
    autoRun() {
      if (session.me()?.dead !== false) return;
      if (!session.autoRun) movement.cancelAutopilot();
      movement.setAutoRun(!session.autoRun);
      movement.send(performance.now());
    },
    diagnostics: () => diagnostics.toggle(),
    menu() {
      if (autopilot.state !== "idle") movement.cancelAutopilot();
      else if (session.autoRun) movement.setAutoRun(false);
      else closeOne();
    },
  };
  const nothing = () => false;
  const closeOne = () =>
    escapeChain({
      dialog: closeConfirm,
      menu: () => menu.back(),
      questDialog: nothing,
      journal: nothing,
      options: () => options.close(),
      bigMap: nothing,
      trade: nothing,
      items: nothing,
      panels: nothing,
      clearTarget: nothing,
      openMenu: () => menu.open(),
    });
  input.onAction = (action) => {
    if (!session.ended && (action === "menu" || !menu.isOpen)) actions[action]?.();
  };

  const touch = new TouchControls({
    host: hud.root,
    canvas: gameCanvas,
    camera: camera.camera,
    input,
    onTap(x, y) {
      if (session.ended) return;
      movement.cancelAutopilot();
      walkTo(x, y);
    },
    canInteract: () => false,
    mounted: () => session.me()?.mounted ?? false,
    cls: () => session.self?.cls ?? "",
    camFeel: () => ({ sens: settings.state.camSens, invertY: settings.state.invertY }),
  });
  return { autopilot, travel, touch };
}
