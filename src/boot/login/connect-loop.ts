/**
 * Leads the player from the loaded page into the world. Each failure and each "back" returns to the right earlier step.
 */

import { startTitleMusic, stopTitleMusic } from "#boot/title-music";
import { setBootStage } from "#platform/page/error-reports";
import { uiRoot } from "#platform/page/page";
import { showReloadOverlay } from "#platform/page/reload-button";
import { showOverlay } from "#platform/page/screen";
import { takeResetToken } from "#platform/page/url-params";
import { ServerApi } from "#platform/server/server-api";
import {
  deviceSessionStore,
  returnScreenStore,
  sessionTokenStore,
  teleportTargetStore,
} from "#platform/server/session-stores";
import { deletionGate } from "#windows/account/account-deletion";
import { chooseCharacter } from "./choose-character";
import { resumeWithRetry } from "./device-session";
import { JOIN_FAILED_TEXT, joinWorld, WorldConnectError, type WorldEntrance, type WorldJoin } from "./join-world";
import { runLogin, showNewPassword } from "./login-screens";
import { offerOtherWay, RESUME_UI } from "./notices";

const SCRIPTS_WITHIN_MS = 30_000;
const ENDED_NOTICE = "Oturumun sona ermiş, tekrar giriş yap.";

/**
 * Resolves when the world runs. `loadEntrance` loads the scripts of the world, which the sign-in doesn't need. They
 * have to be loaded before the join: the room sends its first messages at once, and they would be lost.
 */
export async function connectLoop(loadEntrance: () => Promise<WorldEntrance>): Promise<void> {
  let teleportTarget = teleportTargetStore.take();
  let token = sessionTokenStore.get();
  let notice: string | null = null;
  let choose = returnScreenStore.take() === "characters";
  /** Why the last character couldn't enter the world. Shown on the character selection. */
  let joinRefusal = "";
  let gatedToken: string | null = null;
  /** How many sessions in a row the server refused before it sent the list of characters. */
  let refusals = 0;

  const endSession = (reason: string | null) => {
    sessionTokenStore.clear();
    token = null;
    notice = reason;
  };
  const logOut = (sessionToken: string) => {
    ServerApi.logout(sessionToken).catch(() => {});
    endSession(null);
  };

  const resetToken = takeResetToken();
  if (resetToken) {
    startTitleMusic();
    notice = await showNewPassword(uiRoot, resetToken);
  }
  // A new password ends all earlier sessions, including the one that this device remembers.
  let isChanged = notice !== null;
  if (isChanged) token = null;

  const prepareMap = (mapId: string | null, isAwaited = false) => {
    loadEntrance()
      .then((entrance) => entrance.prepareMap(mapId, isAwaited))
      .catch(() => {}); // ignored here: entering the world will fail with the same error and report it
  };

  for (;;) {
    if (!token) {
      const session = isChanged ? {} : await resumeWithRetry(deviceSessionStore, ServerApi.resume, RESUME_UI);
      isChanged = false;
      notice = session.notice ?? notice;
      if (!session.token) startTitleMusic();
      token = session.token ?? (await runLogin(uiRoot, notice, resetToken === null)).token;
      notice = null;
      sessionTokenStore.set(token);
      choose = true;
    }

    if (choose) returnScreenStore.set("characters"); // until a character is chosen, a reload has to return here
    if (token !== gatedToken) {
      gatedToken = token;
      const answer = await deletionGate(uiRoot, token);
      if (answer === "logout") logOut(token);
      if (answer === "auth") endSession(ENDED_NOTICE);
      if (answer !== "ok") continue;
    }

    if (choose) {
      startTitleMusic();
      const choice = await chooseCharacter(token, prepareMap, joinRefusal);
      joinRefusal = "";
      refusals = choice === "refused" ? refusals + 1 : 0;
      if (refusals > 1) deviceSessionStore.clear(); // else the same session would be resumed and refused for ever
      if (choice !== "ok") {
        prepareMap(null);
        if (choice === "logout") logOut(token);
        else endSession(ENDED_NOTICE);
        continue;
      }
      returnScreenStore.take();
      teleportTarget = null; // forgets the map change: the chosen character may be on another map
      choose = false;
    }

    setBootStage("bağlantı");
    const showConnecting = () => {
      if (teleportTarget) showOverlay(uiRoot, `Işınlanıyor: ${teleportTarget}`, "Yeni haritaya giriş yapılıyor");
      else showOverlay(uiRoot, "Bağlanılıyor…", "Dünyaya giriş yapılıyor");
    };
    showConnecting();
    const late = setTimeout(offerReload, SCRIPTS_WITHIN_MS);
    const entrance = await loadEntrance().finally(() => clearTimeout(late));
    showConnecting();
    let join: WorldJoin;
    try {
      join = await joinWorld(token, entrance.client, (mapId) => prepareMap(mapId, true));
    } catch (failure) {
      const { kind, message } =
        failure instanceof WorldConnectError ? failure : new WorldConnectError(JOIN_FAILED_TEXT, "other");
      if (kind === "auth") {
        endSession(ENDED_NOTICE);
      } else if (kind === "no_character") {
        choose = true;
        joinRefusal = message;
      } else {
        // This character's map or channel may stay closed or full for long, so offers the others.
        choose = await offerOtherWay(message, "btn-other-character", "Karakter seçimine dön");
      }
      continue;
    }
    stopTitleMusic();
    await entrance.enterWorld(join.room, join.mapId, token, teleportTarget !== null, join.channel);
    return;
  }
}

/**
 * Offers a reload if the scripts take very long: browsers wait for a script for ever, and only a new page requests it
 * again. Meanwhile it may still arrive.
 */
function offerReload(): void {
  const text = "Yükleme uzun sürüyor: bağlantın yavaş olabilir. Beklemeye devam et ya da tekrar dene.";
  showReloadOverlay(uiRoot, "Bağlanılıyor…", text, "Tekrar dene");
}
