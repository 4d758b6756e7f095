/** Plays the sounds of game events, and of windows that open and close. */

import { bindEventSounds, castSoundKeys, type EventSoundContext } from "#audio/event-sounds";
import { stepSurface } from "#audio/footsteps";
import { distanceGain } from "#audio/hearing";
import { soonHeard } from "#audio/sound-table";
import { gameEvents } from "#control/game-events";
import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import type { EntityId } from "#shared/protocol/words";
import type { ViewParts } from "./build-views";

/** Events farther from the camera target than this are silent, metres. */
const HEARD_WITHIN = 30;
const WINDOWS = ".game-window, .points-panel";

export function bindSounds(session: WorldSession, { map, sound }: LoadedWorld, views: ViewParts): void {
  const { entities, hearingDistance } = views;
  const { players, monsters } = entities;
  const distance = (id: EntityId) => {
    const avatar = (players.get(id) ?? monsters.get(id))?.avatar;
    return avatar ? hearingDistance(avatar.x, avatar.z) : Number.POSITIVE_INFINITY;
  };
  bindEventSounds(gameEvents, sound, {
    selfId: session.selfId,
    classOf: (id) => players.get(id)?.state.cls ?? null,
    isStone: (id) => map.monsters[monsters.get(id)?.state.type ?? ""]?.kind === "stone",
    near: (id) => distance(id) <= HEARD_WITHIN,
    nearPoint: (x, z) => hearingDistance(x, z) <= HEARD_WITHIN,
    gainAt: (id) => distanceGain(distance(id)),
  } satisfies Required<EventSoundContext>);
  gameEvents.on("castRefused", ({ skillId }) => sound.cancel(castSoundKeys(skillId)));
  watchWindows(session, views.hud.root);
  // After the first frame, else the sounds would slow down the loading of the world. First in the queue, because the
  // first sounds are needed soon.
  session.afterFirstFrame.unshift(() => {
    const surfaces = ([null, "town"] as const).map((zone) => stepSurface(map.theme.props, zone));
    sound.preload(soonHeard(session.me()?.cls, surfaces));
  });
  session.afterFirstFrame.push(() => sound.prepare());
}

function watchWindows({ payloads }: WorldSession, root: HTMLElement): void {
  const observer = new MutationObserver((changes) => {
    for (const { target, oldValue } of changes) {
      if (!(target instanceof HTMLElement) || !target.matches(WINDOWS)) continue;
      const wasOpen = oldValue === null;
      if (wasOpen === !target.hidden) continue;
      payloads.window.open = !target.hidden;
      gameEvents.emit("window", payloads.window);
    }
  });
  observer.observe(root, { subtree: true, attributes: true, attributeFilter: ["hidden"], attributeOldValue: true });
}
