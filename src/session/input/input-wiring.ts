/** Connects keys, clicks and touches with what they do in the world. */

import type { ActionId } from "#control/input/key-bindings";
import { nextTargetId } from "#control/input/target-cycling";
import { TouchControls } from "#control/input/touch-controls";
import { Autopilot } from "#control/travel/autopilot";
import { buildTravelGoal, type TravelMark, type TravelMonster } from "#control/travel/travel-goal";
import { gameCanvas } from "#platform/page/page";
import type { LoadedWorld } from "#session/load-map";
import type { AutoHuntParts } from "#session/parts/build-auto-hunt";
import type { CharacterParts } from "#session/parts/build-character";
import type { ControlParts } from "#session/parts/build-controls";
import type { DungeonParts } from "#session/parts/build-dungeon";
import type { InterfaceParts } from "#session/parts/build-interface";
import type { MailParts } from "#session/parts/build-mail";
import type { MapParts } from "#session/parts/build-maps";
import type { ObjectParts } from "#session/parts/build-objects";
import type { OverlayParts } from "#session/parts/build-overlays";
import type { TradeParts } from "#session/parts/build-trade";
import type { ViewParts } from "#session/parts/build-views";
import type { WorldSession } from "#session/session-state";
import { groundAction } from "#session/world-hints";
import { HORSE_LOCKED_TEXT } from "#shared/character/mounts";
import { clamp } from "#shared/clamp";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { EntityId } from "#shared/protocol/words";
import { HudButtonBar } from "#windows/menu/hud-buttons";
import { WINDOW_IDS, WINDOWS } from "#windows/window-list";
import { escapeChain } from "./escape-chain";
import { wirePointer } from "./pointer-actions";

export interface InputParts {
  autopilot: Autopilot;
  /** Does nothing while the own character is dead. */
  travel(mark: TravelMark): void;
  touch: TouchControls;
  buttons: HudButtonBar;
}

type Parts = ViewParts &
  ObjectParts &
  OverlayParts &
  CharacterParts &
  ControlParts &
  InterfaceParts &
  AutoHuntParts &
  TradeParts &
  MailParts &
  DungeonParts &
  MapParts;

/** Metres within which the key for the next target looks. */
const TARGET_RANGE = 25;

export function wireInput(session: WorldSession, world: LoadedWorld, parts: Parts): InputParts {
  const { input, camera, settings } = world;
  const { hud, combat, ui, trade } = parts;
  const autopilot = buildAutopilot(world, parts);
  const travel = travelWith(session, parts, autopilot, world.map.size / 2);
  wireMovement(session, world, parts);
  input.onAttackChange = () => {
    if (!session.ended) combat.syncAttack(performance.now());
  };
  const nearby = usables(session, parts);
  const actions = keyActions(session, parts, nearby);
  const act = (action: ActionId) => {
    if (!session.ended && (action === "menu" || !parts.menu.isOpen)) actions[action]?.();
  };
  input.onAction = act;
  const buttons = new HudButtonBar(hud.root, (id) => {
    if (id !== "menu") act(id);
    else if (!session.ended && !parts.menu.close()) parts.menu.open();
  });
  const onTap = wirePointer(session, world, parts, autopilot, travel);

  const touch = new TouchControls({
    host: hud.root,
    canvas: gameCanvas,
    camera: camera.camera,
    input,
    onTap,
    chatButtons: [trade.window.chat],
    canInteract: () => session.position !== null && nearby.some(({ isNear }) => isNear()),
    mounted: () => session.me()?.mounted ?? false,
    cls: () => session.self?.cls ?? "",
    camFeel: () => ({ sens: settings.state.camSens, invertY: settings.state.invertY }),
  });
  ui.chat.onWrite = () => touch.showChat();
  return { autopilot, travel, touch, buttons };
}

function buildAutopilot({ grid, map }: LoadedWorld, { hud, combat, entities }: Parts): Autopilot {
  return new Autopilot({
    grid,
    bound: map.size / 2,
    attackRange: () => combat.basicReach(),
    target(id) {
      const monster = entities.monsters.get(id);
      if (!monster) return null;
      const { avatar, state } = monster;
      return { x: avatar.x, z: avatar.z, dead: state.dead, r: entities.bodyRadius(state) };
    },
    notice: (text) => hud.notice(text, "error"),
  });
}

function travelWith(
  session: WorldSession,
  { movement, entities }: Parts,
  autopilot: Autopilot,
  bound: number,
): (mark: TravelMark) => void {
  const live = (id: EntityId): TravelMonster | null => {
    const monster = entities.monsters.get(id);
    return monster ? { x: monster.avatar.x, z: monster.avatar.z, dead: monster.state.dead } : null;
  };
  const all = () => [...entities.monsters.keys()].map((id) => live(id)!);
  return (mark) => {
    const { position } = session;
    if (session.ended || !position || session.me()?.dead !== false) return;
    movement.setAutoRun(false, true);
    const snapshot = new Map([...entities.monsters.keys()].map((id) => [id, live(id)!]));
    // The hills beyond the land's edge can be clicked, but not reached: the journey ends at the edge.
    const goal = { ...mark, x: clamp(mark.x, -bound, bound), z: clamp(mark.z, -bound, bound) };
    autopilot.travel(buildTravelGoal(goal, position, snapshot, live, all), performance.now());
  };
}

function wireMovement(session: WorldSession, { input }: LoadedWorld, { movement }: Parts): void {
  input.onChange = (released) => {
    if (session.ended) return;
    const { right, forward } = input.axes;
    if (!released && (right !== 0 || forward !== 0)) {
      movement.cancelAutopilot();
      movement.setAutoRun(false, true);
    }
    movement.send(performance.now());
  };
  input.onBlur = () => movement.stop();
  // While the browser's "Leave page?" dialog is open, the page gets no `keyup`.
  addEventListener("beforeunload", () => movement.stop());
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) movement.stop();
  });
}

interface Usable {
  /** Whether there is something to use; the touch controls then highlight their button. */
  isNear(): boolean;
  /** False: nothing was used, and the next one in the list gets the key. */
  use(): boolean;
}

/**
 * What the interact key uses, in order of precedence. Loot comes first, because the prompt on the screen offers it,
 * even if a gate or an NPC is near as well.
 */
function usables(session: WorldSession, { combat, gates, ui, dungeon, mail }: Parts): Usable[] {
  return [
    { isNear: () => combat.loot.lootInReach, use: () => combat.loot.takeOffered(performance.now()) },
    { isNear: () => dungeon.nearGate(), use: () => dungeon.interact() },
    {
      isNear: () => gates?.nearGate() ?? false,
      // Loot in reach blocks the gate: if the bag was full, the same press would leave the map without the loot.
      use: () => !combat.loot.lootInReach && (gates?.interact() ?? false),
    },
    { isNear: () => mail.canInteract(), use: () => mail.interact() },
    { isNear: () => ui.nearAnyNpc(), use: () => ui.interact() },
    {
      isNear: () => groundAction(session) !== null,
      use() {
        // Loot that the prompt offers has precedence over hidden spots and ore veins.
        const search = combat.loot.lootInReach ? null : groundAction(session);
        if (search) search();
        // During a search, a second press must not tell the player that there is no loot.
        else if (combat.loot.lootInReach || !session.parts?.travelCast.casting) combat.loot.pickup();
        return true;
      },
    },
  ];
}

function keyActions(
  session: WorldSession,
  parts: Parts,
  nearby: readonly Usable[],
): Partial<Record<ActionId, () => void>> {
  const { hud, combat, movement, diagnostics, ui, autoHunt } = parts;
  const useSkill = (slot: number) => () => combat.useSkill(slot, performance.now());
  const toggles = WINDOW_IDS.map((id) => [id, () => session.parts && WINDOWS[id].toggle(session.parts)]);
  return {
    ...Object.fromEntries(toggles),
    skill1: useSkill(0),
    skill2: useSkill(1),
    skill3: useSkill(2),
    skill4: useSkill(3),
    mount() {
      if (session.connection.isDown) return; // the presses would be queued and all be sent when the line is back
      if (session.self?.mount?.owned) session.send("mount", EMPTY_PAYLOAD);
      else hud.notice(`Atın yok: ${HORSE_LOCKED_TEXT}`, "info");
    },
    autoRun() {
      if (session.me()?.dead !== false || autoHunt.on) return;
      if (!session.autoRun) movement.cancelAutopilot();
      movement.setAutoRun(!session.autoRun);
      movement.send(performance.now());
    },
    potionHp: () => ui.useQuick("hp"),
    potionMp: () => ui.useQuick("mp"),
    quick1: () => ui.useExtra(0),
    quick2: () => ui.useExtra(1),
    quick3: () => ui.useExtra(2),
    quick4: () => ui.useExtra(3),
    autoHunt: () => autoHunt.toggle(),
    targetNext: () => selectNext(session, parts),
    interact: () => void nearby.some(({ use }) => use()),
    chat: () => ui.chat.focus(),
    diagnostics: () => diagnostics.toggle(),
    menu: () => session.parts && escapeChain(session.parts),
  };
}

function selectNext(session: WorldSession, { entities, target, hud }: Parts): void {
  const { position } = session;
  if (!position) return;
  const candidates = [...entities.monsters]
    .filter(([, { state }]) => !state.dead)
    .map(([id, { avatar }]) => ({ id, d: Math.hypot(avatar.x - position.x, avatar.z - position.z) }));
  const next = nextTargetId(candidates, target.targetId, TARGET_RANGE);
  if (next === null) hud.notice("Yakında hedef yok", "info");
  else {
    session.parts?.social.clearTarget();
    target.select(next);
  }
}
