/**
 * Keeps the browser out of the game on desktops: full screen with the first click or key, no menus, drags and shortcuts
 * of the browser, and a question before the page is left.
 */
import { leaveFullscreen, wasEndedByGame } from "#control/input/full-screen";
import { isTextField, pressEscape } from "#control/input/key-focus";
import { IN_NATIVE_SHELL } from "#platform/native-bridge";
import { appendEl } from "#platform/page/elements";
import { isLeaveAllowed, shouldWarnOnLeave } from "#platform/page/leave-guard";
import type { SettingsStore } from "#platform/settings/settings-store";

export interface GameModeOptions {
  canvas: HTMLCanvasElement;
  settings: SettingsStore;
  mobile: boolean;
  isEnded(): boolean;
  /** For the Escape that leaves full screen, if no field, drag or wait for a key uses it. Windows stay open. */
  onFullScreenEscape(): void;
}

const FULLSCREEN_MAX_FAILURES = 3;
const GAME_MODE_NOTE_MS = 10_000;
/** Save, print, source, find, open, bookmark, search again. Like browsers, compares the letter, not the key's place. */
const BROWSER_KEYS: ReadonlySet<string> = new Set(["s", "p", "u", "f", "o", "d", "g"]);

/** Call it before the world is built. On mobile devices it only handles "back". */
export function installGameMode(options: GameModeOptions): void {
  passOnEscape(options);
  if (options.mobile) {
    if (!IN_NATIVE_SHELL) holdBack(options.isEnded, pressEscape); // the app's shell reports "back" itself
    return;
  }
  document.body.classList.add("game-world");
  silenceBrowser(options.canvas);
  holdBack(options.isEnded, () => {});
  addEventListener("beforeunload", (event) => {
    const page = { allowed: isLeaveAllowed(), ended: options.isEnded(), automated: navigator.webdriver };
    if (shouldWarnOnLeave(page)) event.preventDefault();
  });
  if (document.fullscreenEnabled) new FullScreenMode(options);
}

function silenceBrowser(canvas: HTMLCanvasElement): void {
  document.addEventListener("contextmenu", (event) => {
    const inChat = event.target instanceof Element && event.target.closest(".chat-log");
    if (!inChat && !isTextField(event.target)) event.preventDefault();
  });
  document.addEventListener("dragstart", (event) => {
    const isMeant = event.target instanceof Element && event.target.closest('[draggable="true"]');
    if (!isMeant && !isTextField(event.target)) event.preventDefault();
  });
  addEventListener(
    "keydown",
    (event) => {
      const isShortcut = (event.ctrlKey || event.metaKey) && !event.altKey;
      if (isShortcut && BROWSER_KEYS.has(event.key.toLowerCase())) event.preventDefault();
    },
    true,
  );
  const noAutoScroll = (event: MouseEvent) => {
    if (event.button === 1) event.preventDefault();
  };
  canvas.addEventListener("mousedown", noAutoScroll);
  addEventListener("auxclick", noAutoScroll);
}

/**
 * Keeps "back" from leaving the game: a phone's button, a swipe from the edge, where the thumb steers, or a mouse
 * button, for which Firefox on Linux sends no event. The game adds an entry to the history, so that "back" only leads
 * to the entry before it, and `popstate` goes forward again. Browsers skip entries that were added without a user
 * gesture, and Escape does not count as one.
 */
function holdBack(isEnded: () => boolean, onBack: () => void): void {
  // Where browsers send an event for the mouse button, it is cancelled: in a slow frame, a second press would come
  // before `history.forward` has worked.
  const stay = (event: MouseEvent) => {
    if (event.button > 2) event.preventDefault();
  };
  for (const release of ["pointerup", "mouseup"] as const) addEventListener(release, stay, true);
  const addEntry = () => {
    const { state } = history;
    if (state?.inWorld || navigator.userActivation?.hasBeenActive === false) return;
    history.replaceState(null, ""); // moves the page's state to the new entry: a copy here would survive a logout
    history.pushState({ ...state, inWorld: true }, "");
  };
  addEventListener("pointerdown", addEntry, true);
  addEventListener("keydown", addEntry, true);
  addEventListener("popstate", () => {
    if (isEnded() || history.state?.inWorld) return;
    history.forward();
    onBack();
  });
}

/**
 * Browsers leave full screen with Escape, phones with "back", and the page gets no `keydown` for either. So it gets one
 * here, unless the game itself ends full screen, or the player goes to another tab. A field that doesn't use the Escape
 * keeps the focus: its window stays open, and the next digits of a letter would use up what lies in the quick slots.
 */
function passOnEscape({ isEnded, onFullScreenEscape }: GameModeOptions): void {
  /** Chromium reports the end of full screen only when the player is back in the tab. */
  let isAway = false;
  document.addEventListener("visibilitychange", () => {
    isAway = !document.fullscreenElement;
  });
  const onUnused = (event: KeyboardEvent) => {
    event.stopPropagation(); // else it would close windows, or open the menu
    onFullScreenEscape();
  };
  document.addEventListener("fullscreenchange", () => {
    const wasHere = !isAway && document.hasFocus();
    isAway = false;
    if (document.fullscreenElement || isEnded() || wasEndedByGame() || !wasHere) return;
    document.addEventListener("keydown", onUnused);
    pressEscape();
    document.removeEventListener("keydown", onUnused);
  });
}

class FullScreenMode {
  private readonly note: HTMLElement;
  private noteTimer: ReturnType<typeof setTimeout> | undefined;
  private entered = false;
  /** The player has left full screen with Escape: only a click returns to it. */
  private left = false;
  private failures = 0;
  private pending = false;

  constructor(private readonly options: GameModeOptions) {
    this.note = appendEl("div", "gm-note", document.body);
    this.note.hidden = true;
    appendEl("b", null, this.note, "Oyun moduna dönmek için oyuna tıkla");
    appendEl("div", null, this.note, "Ayarlar → Arayüz → Oyun modu ile kapatabilirsin");
    this.note.onclick = () => this.enter();
    options.canvas.addEventListener("pointerdown", (event) => {
      if (event.pointerType !== "touch") void this.enter();
    });
    addEventListener("keydown", (event) => this.onKey(event), true);
    document.addEventListener("fullscreenchange", () => this.onChange());
    options.settings.onChange((state, changed) => {
      if (changed.includes("gameMode")) this.onSwitch(state.gameMode);
    });
  }

  private get isWanted(): boolean {
    const { settings, isEnded } = this.options;
    return settings.state.gameMode && !isEnded() && this.failures < FULLSCREEN_MAX_FAILURES;
  }

  private async enter(): Promise<void> {
    if (this.pending || document.fullscreenElement || !this.isWanted) return;
    this.pending = true;
    try {
      await document.documentElement.requestFullscreen({ navigationUI: "hide" });
      this.failures = 0;
      this.entered = true;
      this.left = false;
      this.hideNote();
    } catch {
      this.failures++;
    } finally {
      this.pending = false;
    }
  }

  private onKey(event: KeyboardEvent): void {
    if (event.key === "Escape") {
      // This Escape makes the browser leave full screen. It must not also open the game's menu.
      if (this.entered && document.fullscreenElement) event.stopPropagation();
      return;
    }
    const isPlain = !event.repeat && !event.ctrlKey && !event.metaKey && !event.altKey && !/^F\d+$/.test(event.key);
    if (isPlain && !this.left && !isTextField(event.target)) void this.enter();
  }

  private onChange(): void {
    if (document.fullscreenElement || !this.entered) return;
    this.entered = false;
    if (!this.options.settings.state.gameMode || this.options.isEnded()) return;
    this.left = true;
    this.note.hidden = false;
    clearTimeout(this.noteTimer);
    this.noteTimer = setTimeout(() => this.hideNote(), GAME_MODE_NOTE_MS);
  }

  private onSwitch(on: boolean): void {
    if (on) {
      this.failures = 0;
      this.left = false;
      return;
    }
    this.hideNote();
    if (this.entered && document.fullscreenElement) void leaveFullscreen();
  }

  private hideNote(): void {
    clearTimeout(this.noteTimer);
    this.note.hidden = true;
  }
}
