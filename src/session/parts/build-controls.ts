/** Builds the controls outside the world: options, game menu, counters. */

import { CombatController } from "#control/combat/combat-controller";
import { keyBindings } from "#control/input/key-bindings";
import { loadTouchMode, saveTouchMode, touchUiOn } from "#control/input/touch-mode";
import { facingFromCamera } from "#control/movement/angles";
import { ServerApi } from "#platform/server/server-api";
import { isTouchDevice, pointerCapabilities } from "#platform/settings/device-profile";
import { leaveWorld } from "#session/connection/leave-world";
import type { LoadedWorld } from "#session/load-map";
import { createMovement, type SessionMovement } from "#session/session-movement";
import type { WorldSession } from "#session/session-state";
import { confirmDialog } from "#ui/frame/dialogs";
import { enableWindowDragging } from "#ui/frame/window-drag";
import { hudPart } from "#ui/hud/lanes";
import { SkillBar } from "#ui/skill-bar/skill-bar";
import { DiagnosticsPanel } from "#windows/menu/diagnostics-panel";
import { GameMenu } from "#windows/menu/game-menu";
import { InterfaceOptionsPage } from "#windows/menu/interface-page";
import { KeyBindingsPage } from "#windows/menu/key-bindings-page";
import { OptionsWindow } from "#windows/menu/options-window";
import type { MapParts } from "./build-maps";
import type { OverlayParts } from "./build-overlays";
import type { ViewParts } from "./build-views";
import { type FpsMeter, followInterfaceSettings } from "./interface-settings";
import { leavePlaceActions } from "./leave-place";

export interface ControlParts {
  fps: FpsMeter;
  diagnostics: DiagnosticsPanel;
  options: OptionsWindow;
  /** Call it after a change of the touch mode, and once when everything is built. */
  applyTouchMode(): void;
  menu: GameMenu;
  movement: SessionMovement;
  combat: CombatController<SkillBar>;
}

export function buildControls(
  session: WorldSession,
  world: LoadedWorld,
  views: ViewParts & OverlayParts & MapParts,
): ControlParts {
  const { hud, channels } = views;
  const { map, engine, scene, settings } = world;
  const fps = followInterfaceSettings(session, world, views);
  const place = () => ({ map: map.name, channel: session.channel });
  const diagnostics = new DiagnosticsPanel(hud.root, { engine, scene, place });

  const options = new OptionsWindow(hud.root, settings, (text, kind) => hud.notice(text, kind));
  let touchMode = loadTouchMode();
  const applyTouchMode = () =>
    session.parts?.touch.setEnabled(touchUiOn(touchMode, isTouchDevice(pointerCapabilities())));
  new KeyBindingsPage(options, {
    keys: keyBindings(),
    touchPref: () => touchMode,
    setTouchPref(mode) {
      touchMode = mode;
      saveTouchMode(mode);
      applyTouchMode();
    },
  });
  const dragging = enableWindowDragging(hud.root);
  new InterfaceOptionsPage(options, settings).onReset = () => dragging.reset();

  const menu: GameMenu = new GameMenu(hud.root, {
    skills: map.skills,
    options: () => options.open(),
    channels: session.channel > 0 ? () => channels.open() : undefined,
    leave: (to) =>
      void leaveWorld(session, to, {
        confirm: (question, details, yes) => confirmDialog(hud.root, question, details, yes),
        refuse: (text) => menu.setMessage(text),
      }),
    ...leavePlaceActions(session, map, hud.root, () => menu),
  });
  ServerApi.adminMe(session.token).then(
    () => menu.showAdminLink(),
    () => {}, // only for administrators
  );

  const movement = createMovement(session, world);
  const combat = buildCombat(session, world, views, movement);
  views.entities.mayHaveTaken = (id) => combat.loot.isComing(id) || session.parts?.autoHunt.on === true;
  return { fps, diagnostics, options, applyTouchMode, menu, movement, combat };
}

function buildCombat(
  session: WorldSession,
  { map, input, camera }: LoadedWorld,
  { hud, entities, numbers, target }: ViewParts & OverlayParts,
  movement: SessionMovement,
): CombatController<SkillBar> {
  const pilot = () => session.parts?.autopilot;
  return new CombatController<SkillBar>(
    {
      map,
      hud,
      entities,
      numbers,
      selfId: session.selfId,
      send: session.send,
      me: session.me,
      self: () => session.self,
      pos: session.pos,
      isCutOff: () => session.connection.isDown,
      isSilent: () => session.connection.isSilent,
      serverNow: session.serverNow,
      cameraFacing: () => facingFromCamera(camera.camera.alpha),
      faceNow: (facing) => movement.face(facing),
      attackHeld: () => input.attackHeld || (pilot()?.wantsAttack ?? false),
      autoFacing: () => pilot()?.facing ?? null,
      targetId: () => target.targetId,
      skillTarget() {
        const { social, duel } = session.parts ?? {};
        // The chosen target goes first: the character may still be fighting another monster.
        return target.targetId ?? pilot()?.targetId ?? social?.frame.targetId ?? duel?.opponentId ?? null;
      },
      bossCast: (id, now) => session.bossCasts.get(id, now),
      makeSkillBar: (slots, cooldowns, use) => new SkillBar(hud.root, slots, cooldowns, use),
    },
    hudPart("own-cast", hud.root),
    session.self?.cls ?? session.me()?.cls ?? "warrior",
  );
}
