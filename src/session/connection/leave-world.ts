/**
 * The ways out of the world. Each sets `ended` first: from then on nothing is sent, input is ignored, and calls to the
 * other ways out do nothing.
 */

import { gameEvents } from "#control/game-events";
import { gameCanvas, uiRoot } from "#platform/page/page";
import { showReloadOverlay } from "#platform/page/reload-button";
import { reloadPage } from "#platform/page/reload-page";
import { showOverlay } from "#platform/page/screen";
import type { WorldRoom } from "#platform/server/room-link";
import { serverAnswers } from "#platform/server/server-answers";
import { ServerApi } from "#platform/server/server-api";
import {
  deviceSessionStore,
  returnScreenStore,
  sessionTokenStore,
  teleportTargetStore,
} from "#platform/server/session-stores";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import { combatLogoutCheck } from "./combat-logout";

/** The part of the session record that the functions below use. */
export interface LeavingSession {
  /** Without `onMessage`: messages are received through the session's inbox. */
  readonly room: Omit<WorldRoom, "onMessage">;
  /** Login token, used if `sessionTokenStore` is empty. */
  readonly token: string;
  ended: boolean;
  teleporting: boolean;
  /** Name of the next map, "" before a `teleport` message. */
  teleportTarget: string;
  lastOwnHitAt: number | null;
  /** Fades out music and ambience, if they exist yet. */
  fadeOut(ms: number): void;
  /** Stops the character, releases all keys, and tells the server. */
  stopInput(): void;
}

const TELEPORT_FADE_MS = 450;
const LEAVE_FADE_MS = 300;
const WAIT_MS = 3000;

/** Title and text of the dialog. */
export const LINE_LOST = ["Bağlantı koptu", "Sunucuyla bağlantı kesildi. Sunucu kapanmış olabilir."] as const;

export function showDisconnect(session: LeavingSession, title: string, text: string): void {
  if (session.ended) return;
  session.ended = true;
  offerWayBack(title, text);
}

/**
 * The character is probably played on another device by now. Browsers discard background tabs and reload them later:
 * such a reload must not join with this character again, so it opens the character selection. Only the button rejoins.
 */
export function showReplaced(session: LeavingSession, reason: string): void {
  if (session.ended) return;
  showDisconnect(session, "Bağlantı kesildi", reason);
  returnScreenStore.set("characters");
  uiRoot.querySelector("button")?.addEventListener("click", () => returnScreenStore.take());
}

function offerWayBack(title: string, text: string): void {
  showReloadOverlay(uiRoot, title, text, "Yeniden bağlan").classList.add("over-world");
}

/** Reloads only if the server answers: without a network the browser would show its own error page. */
async function loadAnew(isServerThere: Promise<boolean>): Promise<void> {
  if (await isServerThere) reloadPage();
  else offerWayBack(...LINE_LOST);
}

/** For the `teleport` message and close code 4101. */
export function changeMap(session: LeavingSession): void {
  if (session.ended) return;
  session.ended = true;
  session.teleporting = true;
  const target = session.teleportTarget || "yeni harita";
  teleportTargetStore.set(target);
  gameEvents.emit("teleportOut", EMPTY_PAYLOAD);
  session.fadeOut(TELEPORT_FADE_MS);
  for (const el of [gameCanvas, ...(uiRoot.children as HTMLCollectionOf<HTMLElement>)]) {
    el.style.transition = `opacity ${TELEPORT_FADE_MS}ms ease-in`;
    el.style.opacity = "0";
  }
  // Asked during the fade, so that the player doesn't wait for it.
  const isServerThere = serverAnswers({ mayRefuse: true });
  setTimeout(() => {
    showOverlay(uiRoot, "Işınlanıyor…", target);
    void loadAnew(isServerThere);
  }, TELEPORT_FADE_MS);
}

const LEAVE_TEXTS = {
  characters: {
    question: "Karakter seçimine dönülsün mü?",
    detail: "Karakterin kaydedilir ve dünyadan ayrılırsın.",
    yes: "Evet, dön",
    title: "Karakter seçimine dönülüyor…",
  },
  login: {
    question: "Çıkış yapılsın mı?",
    detail: "Karakterin kaydedilir. Tekrar girmek için şifreni yazman gerekir.",
    yes: "Evet, çık",
    title: "Çıkış yapılıyor…",
  },
};

export interface LeaveQuestions {
  confirm(question: string, details: string[], yes: string): Promise<boolean>;
  /** `setMessage` of the game menu. */
  refuse(text: string): void;
}

/** `leave` of the game menu. */
export async function leaveWorld(
  session: LeavingSession,
  to: keyof typeof LEAVE_TEXTS,
  ask: LeaveQuestions,
): Promise<void> {
  const texts = LEAVE_TEXTS[to];
  const isFree = () => {
    const check = combatLogoutCheck(performance.now(), session.lastOwnHitAt);
    if (!check.ok) ask.refuse(check.message);
    return check.ok;
  };
  if (session.ended || !isFree()) return;
  const isSure = await ask.confirm(texts.question, [texts.detail], texts.yes);
  if (!isSure || session.ended || !isFree()) return; // the player may have been hit while the dialog was open

  session.stopInput();
  session.ended = true;
  session.fadeOut(LEAVE_FADE_MS);
  showOverlay(uiRoot, texts.title, "Karakterin kaydediliyor");
  if (to === "characters") returnScreenStore.set("characters");
  // Changing the password has replaced the token that the session began with.
  const token = sessionTokenStore.get() ?? session.token;
  const device = deviceSessionStore.get();
  if (to === "login") {
    // Before any waiting: if the player closes the browser now, the next user of the device must not be signed in.
    sessionTokenStore.clear();
    deviceSessionStore.clear();
  }
  await atMost(WAIT_MS, session.room.leave(true));
  if (to === "login") await atMost(WAIT_MS, ServerApi.logout(token, device));
  await loadAnew(serverAnswers({ mayRefuse: true }));
}

/** Waits for the work, but no longer than this. A failure counts as done. */
async function atMost(ms: number, work: Promise<unknown>): Promise<void> {
  const timeout = new Promise((resolve) => setTimeout(resolve, ms));
  await Promise.race([work.catch(() => {}), timeout]);
}
