/** The entry point of the page. The order of the steps matters: each may need the ones before it. */

import "#ui/theme.css";
import "#ui/frame/frame.css";
import "#platform/page/screens.css";
import { gameEvents } from "#control/game-events";
import { keepPageSize } from "#control/input/page-size";
import { selectAmountOnPress } from "#control/input/select-amounts";
import { replaceTouchClicks } from "#control/input/touch-clicks";
import { IN_NATIVE_SHELL } from "#platform/native-bridge";
import { installAudioUnlock } from "#platform/page/audio-unlock";
import { mendCssZoom } from "#platform/page/css-zoom";
import { installErrorHooks, pageFacts } from "#platform/page/error-reports";
import { openGraphics } from "#platform/page/open-graphics";
import { gameCanvas, uiRoot } from "#platform/page/page";
import { yieldToBrowser } from "#platform/page/yield-to-browser";
import { lastMapStore, sessionTokenStore } from "#platform/server/session-stores";
import { deviceProfile } from "#platform/settings/device-profile";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import { installWindowFitting } from "#ui/frame/window-fit";
import { installTouchItems } from "#ui/items/touch/touch-items";
import { failWorldInit } from "./boot-error";
import { watchContextLoss } from "./context-loss";
import { connectLoop } from "./login/connect-loop";
import { unlockTitleMusic } from "./title-music";

const { mobile, safe } = deviceProfile();
Object.assign(pageFacts, { mobile, safe });
installErrorHooks();
watchContextLoss(gameCanvas);
mendCssZoom();
replaceTouchClicks();
selectAmountOnPress();
keepPageSize();
installWindowFitting(uiRoot);
installTouchItems(document, () => true);
uiRoot.addEventListener("click", (event) => {
  const pressed = event.target instanceof Element && event.target.closest("button, .slot, .item-slot, [data-click]");
  if (pressed) gameEvents.emit("uiClick", EMPTY_PAYLOAD);
});
installAudioUnlock(unlockTitleMusic);

/**
 * The map of new players, which is prepared if no other is known. If the server has no such map, nothing is prepared.
 */
const FIRST_MAP = "ova";

/**
 * Loads the scripts of the world while the player signs in. The engine is imported on its own: to evaluate all scripts
 * in one task would block the page for too long.
 */
const loadEntrance = () => {
  import("#world/scene/engine").catch(() => {}); // the second import fails as well, and its error is reported
  return import("./world-entrance");
};

start().catch(failWorldInit);

async function start(): Promise<void> {
  if (IN_NATIVE_SHELL) {
    try {
      const { startApp } = await import("./shell/app-boot");
      await startApp(uiRoot);
    } catch (failure) {
      console.warn("uygulama açılışı:", failure);
    }
  }
  if (document.readyState === "complete") void preloadWorld();
  else addEventListener("load", preloadWorld);
  await connectLoop(loadEntrance);
}

async function preloadWorld(): Promise<void> {
  try {
    const entrance = loadEntrance();
    openGraphics(gameCanvas, deviceProfile()); // while the scripts are loading
    const { prepareMap } = await entrance;
    await yieldToBrowser(); // evaluating the scripts has blocked the page, so let it react first
    if (!sessionTokenStore.get()) prepareMap(lastMapStore.get() ?? FIRST_MAP, false);
  } catch {
    // Entering the world will fail with the same error and report it.
  }
}
