import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import { potionCooldownKey } from "#ui/skill-bar/quick-slot-store";
import { AutoHuntPanel } from "#windows/auto-hunt/auto-hunt-panel";
import type { ControlParts } from "./build-controls";
import type { InterfaceParts } from "./build-interface";
import type { ViewParts } from "./build-views";

export interface AutoHuntParts {
  autoHunt: AutoHuntPanel;
}

export function buildAutoHunt(
  session: WorldSession,
  { map, moves }: LoadedWorld,
  { hud, ui, combat, movement }: ViewParts & ControlParts & InterfaceParts,
): AutoHuntParts {
  const { skillBar } = combat;
  const autoHunt = new AutoHuntPanel({
    host: hud.root,
    bar: skillBar.root,
    skills: map.skills,
    cls: () => session.self?.cls ?? null,
    stopWalking() {
      movement.setAutoRun(false, true);
      movement.cancelAutopilot();
    },
    send: session.send,
    notice: (text, kind) => hud.notice(text, kind),
    system: (text) => ui.chat.addSystem(text),
    openShop: () => ui.shop.open(),
  });
  session.messages.route({
    autoHunt(view) {
      const was = autoHunt.on;
      autoHunt.onView(view);
      if (!was && view.on) movement.cancelAutopilot();
      if (was && !view.on) {
        moves.reset(); // the server has forgotten which keys are held: send `move` again
        combat.syncAttack(performance.now(), true);
      }
      if (!view.potion) return;
      ui.potionCooldowns.start(potionCooldownKey(view.potion), performance.now(), map.rules.potionCooldownMs);
      skillBar.flashQuick(view.potion);
    },
  });
  return { autoHunt };
}
