import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import type { MailController } from "#windows/mail/mail-controller";
import type { InterfaceParts } from "./build-interface";
import type { ViewParts } from "./build-views";

export interface MailParts {
  mail: MailController;
}

export function buildMail(
  { mail, send, pending, pos }: WorldSession,
  { map, scene }: LoadedWorld,
  { hud, entities, ui }: ViewParts & InterfaceParts,
): MailParts {
  const controller = mail.attach({
    host: hud.root,
    labels: hud.labels,
    scene,
    map,
    tooltip: ui.tooltip,
    send,
    pending,
    pos,
    npcRange: map.rules.npcRange,
    town: !map.dungeon,
    notice: (text, kind) => hud.notice(text, kind),
    chat: (text) => ui.chat.addSystem(text),
    project: (x, height, z, out) => entities.project(x, height, z, out),
  });
  return { mail: controller };
}
