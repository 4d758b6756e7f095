/** Builds what is shown over the world: target, damage numbers, announcements, arena and events. */

import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import { formatCount } from "#shared/number-texts";
import { AnnounceStrip } from "#ui/hud/announce-strip";
import { ArenaHud } from "#ui/hud/arena-hud";
import { DamageNumbers } from "#ui/hud/damage-numbers";
import { EventBadge } from "#ui/hud/event-badge";
import { TargetFrame } from "#ui/hud/target-frame";
import type { ViewParts } from "./build-views";

export interface OverlayParts {
  target: TargetFrame;
  numbers: DamageNumbers;
  floatXp(gain: number): void;
  announce: AnnounceStrip;
  arena: ArenaHud;
}

export function buildOverlays(session: WorldSession, world: LoadedWorld, { hud, entities }: ViewParts): OverlayParts {
  const { map, settings } = world;
  const target = new TargetFrame(hud.root, {
    map,
    monsters: entities.monsters,
    pos: session.pos,
    cast: (id) => session.bossCasts.get(id, performance.now()),
  });
  const numbers = new DamageNumbers(hud.root);
  const announce = new AnnounceStrip(hud.root);
  const arena = new ArenaHud(hud.root, (itemId) => map.items[itemId]?.name ?? itemId);
  const events = new EventBadge(hud.root, (text) => hud.notice(text));

  const apply = () => {
    numbers.showHits = settings.state.showDamage;
    entities.cosRings.enabled = settings.state.showRings;
    announce.hidden = settings.state.hideAnnounce;
    if (announce.hidden) announce.clear();
  };
  apply();
  settings.onChange(apply);

  session.messages.route({
    events: (message, arrivedAt) => events.set(message, arrivedAt),
    playerAnnounce(message) {
      if ("clear" in message) announce.clear();
      else announce.show(message.name, message.text, message.vip, message.seconds);
    },
  });
  return {
    target,
    numbers,
    floatXp(gain) {
      const { position } = session;
      if (!position || !settings.state.xpFloat) return;
      numbers.spawnText(position.x, 2.7, position.z, `+${formatCount(gain)} XP`, "xp", performance.now());
    },
    announce,
    arena,
  };
}
