/** Updates the app to the newest web build before the game starts. */

import { isTextField } from "#control/input/key-focus";
import { nativeBridge, onNative, readShellInfo } from "#platform/native-bridge";
import { appendEl } from "#platform/page/elements";
import { reloadPage } from "#platform/page/reload-page";
import { showOverlay } from "#platform/page/screen";
import { sessionValue } from "#platform/page/session-value";
import { worldPresence } from "#platform/server/room-link";
import { serverUrl } from "#platform/server/server-address";
import type { BuildDescriptor, ShellInfo, ShellUpdateEvent } from "#shared/protocol/shell-bridge";
import { decideUpdate, packageAddress, parseBuildDescriptor, type UpdateDecision } from "./build-descriptor";

const START_TIMEOUT_MS = 5000;
const QUIET_TIMEOUT_MS = 8000;
const QUIET_RETRY_MS = 20_000;
/** If a download makes no progress for this long, the player can start it again. */
const SILENT_DOWNLOAD_MS = 60_000;
/** Storage key of the build that the server offered when the shell last reported an installed update. */
const INSTALLED_KEY = "mmo.update";
const BYTES_PER_MB = 1_048_576;
const GET_APP_LABEL = "Yeni sürümü indir";
const RETRY_LABEL = "Tekrar dene";

/** Resolves when the game may start. Never resolves if a new build is about to load. */
export async function runUpdateCheck(root: HTMLElement): Promise<void> {
  for (;;) {
    const info = readShellInfo();
    if (!info) return;
    const offered = await fetchBuildDescriptor(info.updateBase, START_TIMEOUT_MS);
    if (offered === "offline") scheduleQuietCheck();
    if (offered === "offline" || offered === "none") return;
    const openPackage = () =>
      nativeBridge?.openExternal(packageAddress(offered.apkUrl, info.updateBase) ?? serverUrl("/"));

    const decision = decideOnce(info, offered);
    if (decision === "current") return;
    if (decision === "needApk") {
      await offerNewApp(root);
      openPackage();
      continue;
    }
    if (decision === "failedBefore") {
      const text =
        "Oyun güncellendi; yeni sürüm indirildi ama bu telefonda başlamadı. Tekrar deneyebilir ya da uygulamanın yeni sürümünü indirebilirsin.";
      const labels = [RETRY_LABEL, GET_APP_LABEL];
      if ((await showShellChoice(root, "Yeni sürüm bu telefonda açılamadı", text, labels)) === 1) {
        openPackage();
        continue;
      }
      nativeBridge?.clearFailed();
    }

    const outcome = await showUpdateProgress(root);
    if (outcome === "done") {
      sessionValue(INSTALLED_KEY, offered.buildId);
      showOverlay(root, "Oyun güncellendi", "Yeni sürüm açılıyor…");
      reloadPage();
      return new Promise(() => {});
    }
    if (outcome === "shell") {
      await offerNewApp(root);
      openPackage();
    } else {
      const text =
        "Sunucudaki oyun yenilendi ama yeni sürüm indirilemedi. İnternet bağlantını ve telefonundaki boş yeri kontrol edip tekrar dene.";
      await showShellChoice(root, "Güncelleme indirilemedi", text, [RETRY_LABEL]);
    }
  }
}

/**
 * Prevents an endless loop of updates. After an installation, the running build may still differ from the offered one:
 * a cache may have sent the shell an older build, and some shells use the new one only after their next start. So each
 * build is installed only once.
 */
function decideOnce(info: ShellInfo, offered: BuildDescriptor): UpdateDecision {
  const decision = decideUpdate(info, offered);
  return decision === "update" && sessionValue(INSTALLED_KEY) === offered.buildId ? "current" : decision;
}

function offerNewApp(root: HTMLElement): Promise<number> {
  const text =
    "Oyun güncellendi ve telefonundaki uygulama artık eski. Yeni uygulamayı indirip kur; hesabın ve karakterlerin sunucuda durur, hiçbir şey kaybolmaz.";
  return showShellChoice(root, "Uygulamanın yeni sürümü gerekli", text, [GET_APP_LABEL]);
}

/** "none" if the server offers no build. */
async function fetchBuildDescriptor(base: string, timeoutMs: number): Promise<BuildDescriptor | "none" | "offline"> {
  const abort = new AbortController();
  const timer = setTimeout(() => abort.abort(), timeoutMs);
  try {
    const address = `${base}/app-build.json?t=${Date.now()}`;
    const response = await fetch(address, { cache: "no-store", signal: abort.signal });
    if (response.status === 404) return "none";
    return response.ok ? (parseBuildDescriptor(await response.text()) ?? "none") : "offline";
  } catch {
    return "offline";
  } finally {
    clearTimeout(timer);
  }
}

function showUpdateProgress(root: HTMLElement): Promise<"done" | "shell" | "error"> {
  const screen = showOverlay(root, "Oyun güncelleniyor", "Yeni sürüm indiriliyor…");
  const fill = appendEl("div", null, appendEl("div", "app-progress loading-bar", screen.querySelector(".panel")));
  const subtitle = screen.querySelector(".subtitle") as HTMLElement;
  fill.style.width = "0%";
  return new Promise((resolve) => {
    let silence: ReturnType<typeof setTimeout> | undefined;
    const end = (outcome: "done" | "shell" | "error") => {
      clearTimeout(silence);
      remove();
      resolve(outcome);
    };
    const listen = () => {
      clearTimeout(silence);
      silence = setTimeout(() => end("error"), SILENT_DOWNLOAD_MS);
    };
    const remove = onNative((event) => {
      if (event.type !== "update") return;
      if (event.state === "progress") {
        const { percent, text } = updateProgress(event);
        fill.style.width = `${percent}%`;
        subtitle.textContent = text;
        listen();
      } else end(event.state === "done" ? "done" : event.reason === "shell" ? "shell" : "error");
    });
    listen();
    nativeBridge?.update();
  });
}

export function updateProgress({ done = 0, total = 0 }: ShellUpdateEvent): { percent: number; text: string } {
  if (total <= 0) return { percent: 100, text: "Yeni sürüm hazırlanıyor…" };
  const percent = Math.min(100, Math.round((done / total) * 100));
  const [doneMb, totalMb] = [done, total].map((bytes) => (bytes / BYTES_PER_MB).toFixed(1).replace(".", ","));
  return { percent, text: `Yeni sürüm indiriliyor… %${percent} (${doneMb} / ${totalMb} MB)` };
}

/** Resolves with the index of the pressed button. */
function showShellChoice(root: HTMLElement, title: string, text: string, labels: readonly string[]): Promise<number> {
  const screen = showOverlay(root, title, text);
  const row = appendEl("div", "row app-notice-actions", screen.querySelector(".panel"));
  return new Promise((resolve) => {
    for (const [index, label] of labels.entries()) {
      appendEl("button", index === 0 ? "primary" : null, row, label).onclick = () => resolve(index);
    }
  });
}

/**
 * Reloads for a new build if the player isn't in the world or filling in a form. The full check follows after the
 * reload. Returns false if the check has to be repeated later.
 */
export async function quietUpdateCheck(): Promise<boolean> {
  const info = readShellInfo();
  if (!info) return true;
  const offered = await fetchBuildDescriptor(info.updateBase, QUIET_TIMEOUT_MS);
  if (offered === "offline") return false;
  if (offered === "none" || decideOnce(info, offered) === "current" || worldPresence.inWorld) return true;
  if (isFormBegun()) return false;
  reloadPage();
  return true;
}

function isFormBegun(): boolean {
  return [...document.querySelectorAll("input")].some((field) => isTextField(field) && field.value !== "");
}

let quietCheckArmed = false;

function scheduleQuietCheck(): void {
  if (quietCheckArmed) return;
  quietCheckArmed = true;
  setTimeout(async () => {
    quietCheckArmed = false;
    if (!(await quietUpdateCheck())) scheduleQuietCheck();
  }, QUIET_RETRY_MS);
}
