/** The phone's back button. In the world it closes the topmost window; elsewhere it asks whether to leave the app. */

import { pressEscape } from "#control/input/key-focus";
import { nativeBridge } from "#platform/native-bridge";
import { appendEl } from "#platform/page/elements";
import { buildScreen } from "#platform/page/screen";
import { worldPresence } from "#platform/server/room-link";
import { closeTopWindow } from "#windows/documents/document-window";

let exitDialog: HTMLElement | null = null;

export function onBackButton(): void {
  if (!exitDialog && closeTopWindow()) return;
  if (exitDialog || !worldPresence.isPlaying()) toggleExitDialog();
  else pressEscape();
}

function toggleExitDialog(): void {
  if (exitDialog) {
    exitDialog.remove();
    exitDialog = null;
    return;
  }
  const { container, card } = buildScreen("Oyundan çık", "Zevra Online kapatılsın mı?");
  container.classList.add("overlay", "app-exit");
  const row = appendEl("div", "row app-notice-actions", card);
  appendEl("button", "primary", row, "Vazgeç").onclick = toggleExitDialog;
  appendEl("button", null, row, "Çık").onclick = () => nativeBridge?.exitApp();
  document.body.append(container);
  exitDialog = container;
}
