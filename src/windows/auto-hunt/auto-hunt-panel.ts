import { keyBindings } from "#control/input/key-bindings";
import { onKeysChange } from "#control/input/key-placeholders";
import "./auto-hunt.css";
import { appendEl } from "#platform/page/elements";
import type { Notice } from "#platform/page/notice";
import type { Send } from "#platform/server/room-link";
import { defaultAutoHuntSettings } from "#shared/character/auto-hunt-defaults";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ActionResult } from "#shared/protocol/results";
import type { ClassId } from "#shared/protocol/words";
import type { AutoHuntSettings, AutoHuntView } from "#shared/protocol/world/auto-hunt";
import { GameWindow } from "#ui/frame/game-window";
import { onPress, REACTION_MS } from "#ui/frame/on-press";
import { AutoHuntForm } from "./auto-hunt-form";
import { autoHuntLeftMs, autoHuntResetText, autoHuntStatusText, autoHuntSummaryText } from "./auto-hunt-texts";
import { HuntBudget } from "./hunt-budget";

const AUTO_HUNT_SUMMARY_MS = 12_000;
/** A run that begins or ends this soon after a press surprises nobody: the next press counts at once. */
const PROMPT_MS = 300;
const AUTO_HUNT_SAVE_DELAY_MS = 350;
/**
 * For this long after a change, the server may still send the old settings: the delay of saving, and five seconds for
 * the answer on a slow line.
 */
const SAVED_WITHIN_MS = AUTO_HUNT_SAVE_DELAY_MS + 5_000;
/** Ms between updates of the texts, which only count minutes. */
const LOOK_MS = 250;
const RADII = [15, 25, 40];
const STARTED_TEXT = "Oto Av açıldı: sekme arka planda olsa da sürer. Hareket edince ya da saldırınca durur.";
const FOOT_TEXT =
  "Kasabada ve PvP alanında başlamaz; zindanlarda çalışmaz. Hareket edince, kendin saldırınca, ölünce ya da harita değişince durur; günlük süren bitince de durur ve 00:00'da (Türkiye saati) yenilenir.";

export interface AutoHuntOptions {
  host: HTMLElement;
  /** `SkillBar.root`. */
  bar: HTMLElement;
  skills: Readonly<Record<string, SkillDef>>;
  cls(): ClassId | null;
  /** Ends a walk or a chase that goes on by itself: its next step would end the run. */
  stopWalking(): void;
  send: Send;
  notice: Notice;
  system(text: string): void;
  openShop(): void;
}

/** The server plays the character: a button in the skill bar, a line that tells how it goes, and the settings. */
export class AutoHuntPanel {
  private readonly button: HTMLElement;
  private readonly key: HTMLElement;
  private readonly stateText: HTMLElement;
  private readonly status: HTMLElement;
  private readonly window: GameWindow;
  private readonly lock: HTMLElement;
  private readonly budget: HuntBudget;
  private readonly form: AutoHuntForm;
  private readonly go: HTMLButtonElement;
  private view: AutoHuntView | null = null;
  /** Server clock minus `Date.now()`. */
  private offset = 0;
  private settings = defaultAutoHuntSettings();
  private saveTimer: ReturnType<typeof setTimeout> | undefined;
  /** Page time until which the settings of the server are ignored. */
  private keepsOwnUntil = 0;
  private summary = "";
  /** When the last run ended. Page time. */
  private stoppedAt = Number.NEGATIVE_INFINITY;
  /** When the player asked for the start or stop that is still to come. Page time; null when none is. */
  private askedAt: number | null = null;
  /** When a run last began or ended by itself, or long after the press. Page time. */
  private turnedAt = Number.NEGATIVE_INFINITY;
  private lastNotice: string | undefined;
  private nextLook = 0;

  constructor(private readonly options: AutoHuntOptions) {
    const { host, bar, skills } = options;
    this.button = appendEl("div", "skill autohunt-btn", bar);
    this.key = appendEl("span", "skill-key", this.button);
    appendEl("span", "ah-glyph", this.button, "⚔");
    appendEl("span", "ah-label", this.button, "Oto Av");
    this.stateText = appendEl("span", "ah-state", this.button);
    const left = appendEl("span", "ah-left", this.button);
    const gear = appendEl("span", "ah-gear", this.button, "⚙");
    gear.title = "Oto Av ayarları";
    this.button.addEventListener("mousedown", (event) => event.preventDefault());
    onPress(this.button, () => this.toggle());
    onPress(gear, (event) => {
      event.stopPropagation(); // else it would start a run as well
      this.toggleWindow();
    });
    this.status = appendEl("div", "ah-status", bar);
    this.status.hidden = true;

    this.window = new GameWindow(host, "autohunt", "Oto Av", "autoHunt");
    const { el } = this.window;
    this.lock = appendEl("div", "ah-lock", el);
    this.budget = new HuntBudget(left);
    this.form = new AutoHuntForm(skills, (change) => this.changed(change));
    el.append(this.budget.el, this.form.el);
    this.go = appendEl("button", "ah-go", el);
    onPress(this.go, () => this.toggle());
    appendEl("div", "ah-foot", el, FOOT_TEXT);
    onKeysChange(() => this.fill());
  }

  get state(): AutoHuntView | null {
    return this.view;
  }

  get on(): boolean {
    return this.view?.on ?? false;
  }

  get isOpen(): boolean {
    return this.window.isOpen;
  }

  onView(view: AutoHuntView): void {
    const was = this.on;
    const { notice, system } = this.options;
    this.view = view;
    this.offset = view.now - Date.now();
    if (performance.now() >= this.keepsOwnUntil) this.settings = view.settings;
    if (was !== view.on) {
      const now = performance.now();
      if (this.askedAt === null || now - this.askedAt > PROMPT_MS) this.turnedAt = now;
      this.askedAt = null;
    }
    if (!was && view.on) {
      this.stoppedAt = Number.NEGATIVE_INFINITY;
      this.lastNotice = undefined;
      notice(STARTED_TEXT, "ok");
    }
    if (was && view.stopped) {
      this.summary = autoHuntSummaryText(view, view.now - view.startedAt);
      this.stoppedAt = performance.now();
      if (view.stopText) notice(view.stopText, "info");
      system(this.summary);
    }
    if (view.on && view.notice && view.notice !== this.lastNotice) notice(view.notice, "info");
    this.lastNotice = view.notice;
    this.fill();
  }

  onResult({ ok, message }: Pick<ActionResult, "ok" | "message">): void {
    this.askedAt = null;
    if (ok || !message) return;
    this.options.notice(message, "error");
    if (this.view && !this.view.allowed) this.showWindow(true);
  }

  /** Starts or stops a run. */
  toggle(): void {
    const { view } = this;
    const { send, notice } = this.options;
    if (!view) return;
    if (!view.allowed && !view.on) {
      if (view.lock) notice(view.lock, "info");
      this.showWindow(true);
      return;
    }
    const now = performance.now();
    if (now - this.turnedAt < REACTION_MS) return; // meant for what was before
    this.askedAt ??= now;
    this.flushSave();
    if (view.on) {
      send("autoHuntStop", EMPTY_PAYLOAD);
      return;
    }
    this.options.stopWalking();
    send("autoHuntStart", { settings: this.settings });
  }

  /** After a reconnect: the answer tells whether the run still goes on. */
  ask(): void {
    if (this.on) this.options.send("autoHuntSettings", { settings: this.settings });
  }

  toggleWindow(): void {
    this.showWindow(!this.isOpen);
  }

  showWindow(shown: boolean): void {
    this.window.show(shown);
    if (shown) this.fill();
  }

  escape(): boolean {
    return this.window.close();
  }

  /** @frame */
  frame(now: number): void {
    if (now < this.nextLook) return;
    this.nextLook = now + LOOK_MS;
    const time = this.serverTime();
    if (this.view?.exhausted && !this.on && time >= this.view.resetAt) {
      // A new day. The server may tell of it only with the next run.
      this.view = { ...this.view, exhausted: false, allowed: true, lock: "" };
      this.fill();
    }
    const { view, status } = this;
    const isSummary = !view?.on && now - this.stoppedAt < AUTO_HUNT_SUMMARY_MS;
    const text = view?.on ? autoHuntStatusText(view, autoHuntLeftMs(view, time)) : isSummary ? this.summary : "";
    if (status.textContent !== text) {
      status.textContent = text;
      status.hidden = text === "";
      this.options.bar.classList.toggle("hunting", !status.hidden);
      status.classList.toggle("summary", isSummary);
    }
    this.fillBudget();
  }

  private serverTime(): number {
    return Date.now() + this.offset;
  }

  private changed(change: Partial<AutoHuntSettings>): void {
    this.settings = { ...this.settings, ...change };
    this.keepsOwnUntil = performance.now() + SAVED_WITHIN_MS;
    clearTimeout(this.saveTimer);
    this.saveTimer = setTimeout(() => this.flushSave(), AUTO_HUNT_SAVE_DELAY_MS);
    this.showForm();
  }

  private flushSave(): void {
    if (this.saveTimer === undefined) return;
    clearTimeout(this.saveTimer);
    this.saveTimer = undefined;
    this.options.send("autoHuntSettings", { settings: this.settings });
  }

  private fill(): void {
    const { view, button, go } = this;
    const on = this.on;
    const locked = view !== null && !view.allowed && !on;
    const exhausted = view?.exhausted === true && !on;
    button.classList.toggle("active", on);
    button.classList.toggle("locked", locked);
    button.classList.toggle("exhausted", exhausted);
    this.stateText.textContent = on ? "AÇIK" : locked ? (exhausted ? "BİTTİ" : "VIP") : "KAPALI";
    const key = keyBindings().label("autoHunt");
    this.key.textContent = key;
    const reason = view?.lock ? ` — ${view.lock}` : "";
    button.title = view?.allowed
      ? `Oto Av (${key}): ${on ? "kapatmak" : "açmak"} için tıkla; ⚙ ayarlar`
      : `Oto Av (${key})${reason}`;
    this.showLock(locked, exhausted);
    this.showForm();
    go.textContent = on ? "Oto Avı Durdur" : "Oto Avı Başlat";
    go.className = on ? "ah-go danger stop" : "ah-go primary";
    go.disabled = locked;
    this.nextLook = 0;
    this.fillBudget();
  }

  private fillBudget(): void {
    this.budget.show(this.view, this.serverTime());
  }

  private showForm(): void {
    const radii = this.view?.radii;
    this.form.show(this.settings, radii && radii.length > 0 ? radii : RADII, this.options.cls());
  }

  private showLock(locked: boolean, exhausted: boolean): void {
    const { lock, view } = this;
    lock.hidden = !locked;
    if (!locked || !view) return;
    lock.replaceChildren(appendEl("span", "ah-lock-icon", null, "🔒"));
    appendEl("span", null, lock, view.lock || "Oto Av bir VIP özelliğidir.");
    if (exhausted) {
      appendEl("span", "ah-lock-reset", lock, autoHuntResetText(view, this.serverTime()));
      return;
    }
    appendEl("button", "ah-shop", lock, "Mağaza'yı aç (VIP 30 Gün)").onclick = () => {
      this.showWindow(false);
      this.options.openShop();
    };
  }
}
