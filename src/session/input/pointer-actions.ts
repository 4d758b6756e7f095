/** What a click or a tap on the world does: it selects a monster as the target, or starts a walk to that place. */

import type { ScreenPoint } from "#control/camera/screen-point";
import { isFinger } from "#control/input/finger";
import { onLeftButton } from "#control/input/left-button";
import type { Autopilot } from "#control/travel/autopilot";
import type { TravelMark } from "#control/travel/travel-goal";
import { gameCanvas } from "#platform/page/page";
import type { LoadedWorld } from "#session/load-map";
import type { AutoHuntParts } from "#session/parts/build-auto-hunt";
import type { ControlParts } from "#session/parts/build-controls";
import type { DungeonParts } from "#session/parts/build-dungeon";
import type { InterfaceParts } from "#session/parts/build-interface";
import type { MailParts } from "#session/parts/build-mail";
import type { ObjectParts } from "#session/parts/build-objects";
import type { OverlayParts } from "#session/parts/build-overlays";
import type { ViewParts } from "#session/parts/build-views";
import type { WorldSession } from "#session/session-state";
import { digAt } from "#session/world-hints";
import type { EntityId } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { pickGround } from "#world/ground/ground-picking";

type Parts = ViewParts &
  ObjectParts &
  OverlayParts &
  ControlParts &
  InterfaceParts &
  AutoHuntParts &
  MailParts &
  DungeonParts;

/** Returns the function that handles taps of the touch controls. */
export function wirePointer(
  session: WorldSession,
  { input, camera, scene, settings }: LoadedWorld,
  { entities, gates, target, movement, menu, ui, autoHunt, mail, dungeon }: Parts,
  autopilot: Autopilot,
  travel: (mark: TravelMark) => void,
): (x: number, y: number) => void {
  const isAlive = () => session.position !== null && session.me()?.dead === false;

  const useAt = (x: number, y: number) => {
    const within = entities.bodyDistance(x, y); // a click on a character must not use the gate behind it
    return (
      dungeon.worldClick(x, y) ||
      (gates?.worldClick(x, y, within) ?? false) ||
      mail.worldClick(x, y, within) ||
      ui.worldClick(x, y)
    );
  };
  const walkTo = (x: number, y: number) => {
    if (digAt(session, x, y)) return;
    const { position } = session;
    const hit = pickGround(scene, camera.camera, x, y, position ? groundHeight(position.x, position.z) : 0);
    if (hit) travel({ kind: "ground", ref: "", ...hit });
  };
  const attack = (monster: EntityId | null): boolean => {
    if (monster === null) return false;
    session.parts?.social.clearTarget();
    target.select(monster);
    if (isAlive()) {
      movement.setAutoRun(false, true);
      autopilot.start(monster, performance.now());
    }
    return true;
  };

  input.deferAttack = (x, y) =>
    settings.state.clickMove &&
    !session.ended &&
    session.position !== null &&
    !menu.isOpen &&
    !autoHunt.on &&
    entities.monsterAtScreen(x, y) === null &&
    entities.pickAtScreen(x, y) === null;
  input.onGroundClick = (x, y) => {
    const { right, forward } = input.axes;
    const isWalking = right !== 0 || forward !== 0; // by keys: a click that misses a monster must not turn him round
    if (!session.ended && !menu.isOpen && isAlive() && !isWalking) walkTo(x, y);
  };

  /** The monsters under the last press and under the one before. */
  let pressed: EntityId | null = null;
  let pressedBefore: EntityId | null = null;

  const screenPlace = (id: EntityId) => entities.monsterScreen(id) ?? entities.bodyScreen(id);
  /** Returns a function that gives this point as it has moved along with the body there; null without a body. */
  const followBody = (x: number, y: number): (() => ScreenPoint | null) => {
    const id = entities.pickAtScreen(x, y) ?? entities.monsterAtScreen(x, y);
    const from = id && screenPlace(id);
    return () => {
      const to = id && screenPlace(id);
      return from && to ? { x: x + to.x - from.x, y: y + to.y - from.y } : null;
    };
  };
  let touched: () => ScreenPoint | null = () => null;

  const onPress = (event: PointerEvent) => {
    if (event.target !== gameCanvas || session.ended) return;
    const { clientX: x, clientY: y } = event;
    if (isFinger(event)) {
      touched = followBody(x, y);
      return;
    }
    const monster = entities.monsterAtScreen(x, y);
    if (autopilot.state === "travelling" || monster !== autopilot.targetId) movement.cancelAutopilot();
    pressedBefore = pressed;
    pressed = monster;
    if (useAt(x, y)) {
      pressedBefore = null;
      event.stopPropagation();
      event.preventDefault();
    } else {
      session.parts?.social.clearTarget();
      if (monster !== null) target.select(monster);
    }
  };
  onLeftButton(window, (event, isDown) => isDown && onPress(event), true);

  gameCanvas.addEventListener("dblclick", ({ button, clientX, clientY }) => {
    const { right, forward } = input.axes;
    const isRetreating = forward < 0 || (forward === 0 && right !== 0); // by keys: quick clicks must not turn him round
    if (button !== 0 || session.ended || !isAlive() || isRetreating) return;
    // A walking monster may have left the pointer before the second press.
    const lives = pressedBefore !== null && entities.monsters.get(pressedBefore)?.state.dead === false;
    attack(entities.monsterAtScreen(clientX, clientY) ?? (lives ? pressedBefore : null));
  });

  return (liftedX, liftedY) => {
    if (session.ended) return;
    movement.cancelAutopilot();
    // While the player runs, the body under the finger moves away before the finger is lifted.
    const { x, y } = touched() ?? { x: liftedX, y: liftedY };
    if (useAt(x, y)) return;
    session.parts?.social.clearTarget();
    if (!attack(entities.monsterAtScreen(x, y))) walkTo(x, y);
  };
}
