/**
 * What is always there while one plays: the own character, the zone, big and small words, the boss, death. All windows
 * of the world stand in its root. What is set every frame touches the page only when it has changed.
 */
import { appendEl } from "#platform/page/elements";
import type { NoticeKind } from "#platform/page/notice";
import { ZONE_LABELS } from "#shared/layout/zones";
import type { ZoneKind } from "#shared/protocol/catalogue/map-info";
import type { SelfView } from "#shared/protocol/self-view";
import { BossBar, type BossBarInfo } from "./boss-bar";
import { DeathScreen } from "./death-screen";
import { DomWriter } from "./dom-writer";
import { hudPart } from "./lanes";
import { LargeWords } from "./large-words";
import { Notices } from "./notices";
import { OwnFrame } from "./own-frame";
import { type Toast, type ToastKind, ZoneBanners } from "./zone-banners";
import "./hud.css";
import "./lanes.css";
import "./left-stack.css";
import "./hidden-when-crowded.css";
import "./touch/touch.css";

const TOAST_MS = 3000;

/** Layer of the name tags. It can be made before the display: the townsfolk's names need it earlier. */
export function labelLayer(): HTMLElement {
  return appendEl("div", "labels");
}

export class GameHud {
  /** Host of every window, panel and dialog of the world. */
  readonly root: HTMLElement;
  /** Column of the quest tracker and the party frames. */
  readonly leftStack: HTMLElement;
  lowHpPercent = 25;

  private readonly dom = new DomWriter();
  private readonly frame: OwnFrame;
  private readonly zoneLabel: HTMLElement;
  private readonly bossBar: BossBar;
  private readonly words: LargeWords;
  private readonly notices: Notices;
  private readonly prompt: HTMLElement;
  private readonly death: DeathScreen;

  private readonly banners = new ZoneBanners();
  private zone: ZoneKind | null | undefined;
  /** The large word about this zone, if it has one. */
  private zoneName: Toast | null = null;
  private lowHp = false;
  private promptLocked = false;

  /** `host`: the emptied element `ui`. `labels`: layer of the name tags. */
  constructor(
    host: HTMLElement,
    readonly labels = labelLayer(),
  ) {
    this.root = appendEl("div", "hud", host);
    this.root.append(labels);
    this.frame = new OwnFrame(this.root, this.dom);
    this.leftStack = hudPart("left-stack", this.root);
    this.zoneLabel = hudPart("zone", this.root);
    this.bossBar = new BossBar(this.root, this.dom);
    this.words = new LargeWords(this.root);
    this.notices = new Notices(this.root);
    this.prompt = hudPart("prompt", this.root);
    this.prompt.hidden = true;
    appendEl("div", "low-hp-vignette", this.root);
    this.death = new DeathScreen(this.root, this.dom);
  }

  /** Where the player comes back to life: "şehirde" until it is set. */
  set respawnWhere(place: string) {
    this.death.where = place;
  }

  /** Stands in place of the countdown to the respawn. */
  set deathOverride(text: string | null) {
    this.death.override = text;
  }

  setSelf(view: SelfView): void {
    this.frame.setSelf(view);
  }

  /** @frame */
  setVitals(hp: number, maxHp: number, mp: number, maxMp: number): void {
    this.frame.setVitals(hp, maxHp, mp, maxMp);
    const isLow = isLowHp(hp, maxHp, this.lowHpPercent);
    if (isLow === this.lowHp) return;
    this.lowHp = isLow;
    this.root.classList.toggle("low-hp", isLow);
  }

  /** @frame Null between the zones and in dungeons. */
  setZone(kind: ZoneKind | null): void {
    if (kind === this.zone) return;
    this.zone = kind;
    this.zoneLabel.textContent = kind ? ZONE_LABELS[kind] : "";
    this.zoneLabel.dataset.kind = kind ?? "";
    const now = performance.now();
    const name = this.banners.enter(kind, now);
    if (name) this.words.show(name, now);
    else if (this.zoneName) this.words.withdraw(this.zoneName);
    this.zoneName = name;
  }

  /** Shows a large word; a new one replaces the last. */
  toast(text: string, kind: ToastKind = "", ms = TOAST_MS): void {
    this.words.show({ text, kind, ms }, performance.now());
  }

  /** @frame */
  update(now: number): void {
    this.words.update(now);
  }

  /** An error also emits `denied`; an empty text does nothing. */
  notice(text: string, kind: NoticeKind = "info", ms?: number): void {
    this.notices.show(text, kind, ms);
  }

  /** @frame Called by the combat controller. */
  setBoss(boss: Readonly<BossBarInfo> | null): void {
    this.bossBar.set(boss);
  }

  /** @frame Called by the combat controller. `seconds`: whole seconds to the respawn; null while alive. */
  setDeath(seconds: number | null, now = performance.now()): void {
    this.death.set(seconds, now);
  }

  /** @frame Called by the combat controller. */
  setPrompt(text: string | null, locked = false): void {
    if (this.prompt.hidden !== (text === null)) this.prompt.hidden = text === null;
    if (text === null) return;
    this.dom.setText(this.prompt, text);
    if (locked === this.promptLocked) return;
    this.promptLocked = locked;
    this.prompt.classList.toggle("locked", locked);
  }

  dispose(): void {
    this.root.remove();
  }

  noteXpLoss(amount: number, now: number): void {
    this.death.noteXpLoss(amount, now);
  }
}

export function isLowHp(hp: number, maxHp: number, percent: number): boolean {
  return percent > 0 && maxHp > 0 && hp > 0 && (hp / maxHp) * 100 < percent;
}
