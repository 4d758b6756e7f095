import "./onboarding.css";
import { appendEl } from "#platform/page/elements";
import { localStoreOrNull } from "#platform/page/page";
import type { Send } from "#platform/server/room-link";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ServerMessages } from "#shared/protocol/messages";
import type { DropState, PlayerState, StateMap } from "#shared/protocol/room-state";
import type { SelfView } from "#shared/protocol/self-view";
import type { EntityId, Point } from "#shared/protocol/words";
import type { Emote } from "#shared/social/emotes";
import { onPress } from "#ui/frame/on-press";
import { openCredits } from "#windows/documents/credits";
import { openLegalTexts } from "#windows/documents/legal-texts";
import { placeableSlots } from "#windows/inventory/bag-rows";
import type { MapContent } from "#windows/maps/map-symbols";
import { appendCheck } from "#windows/menu/setting-rows";
import { firstUnseenHint, type HintSnapshot, hintNpcs, isInstance } from "./due-hints";
import { EmoteMenu, type EmoteMenuOptions } from "./emote-menu";
import { HelpWindow } from "./help-window";
import { HintBubble } from "./hint-bubble";

const HINT_CHECK_MS = 700;
const HINT_MONSTER_RANGE = 14;
const HINT_LOOT_RANGE = 8;
/** Hints about townsfolk appear this many metres before the player can talk to them. */
const NPC_MARGIN = 2;
const OFF_KEY = "mmo.hints.off";

export interface OnboardingOptions {
  host: HTMLElement;
  map: MapInfo;
  send: Send;
  chat: EmoteMenuOptions["chat"];
  /** `OptionsWindow.el`. */
  options: HTMLElement;
  self(): SelfView | null;
  me(): Pick<PlayerState, "dead" | "mounted"> | null;
  pos(): Readonly<Point> | null;
  monsters(): Pick<MapContent["monsters"], "forEach">;
  drops(): Pick<StateMap<DropState>, "forEach">;
  inParty(): boolean;
  inGuild(): boolean;
  inDuel(): boolean;
  emote(playerId: EntityId, emote: Emote): void;
}

/** Helps new players along: hints when they matter, help pages, gestures. */
export class OnboardingManager {
  private readonly bubble: HintBubble;
  private readonly help = new HelpWindow();
  private readonly emotes: EmoteMenu;
  private readonly offBox: HTMLInputElement;
  private readonly npcs: ReturnType<typeof hintNpcs>;
  /** Null until the server has told. */
  private seen: Set<string> | null = null;
  private off = readOff();

  constructor(private readonly options: OnboardingOptions) {
    const { host, map, chat, send } = options;
    this.npcs = hintNpcs(map);
    const helpButton = appendEl("button", "onb-help-btn", host, "?");
    helpButton.title = "Yardım (F1)";
    onPress(helpButton, () => this.help.toggle());
    this.bubble = new HintBubble(
      host,
      (id) => this.markSeen(id),
      () => this.setOff(true),
    );
    this.emotes = new EmoteMenu({
      host,
      chat,
      send: (id) => send("emote", { id }),
      blocked: () => whyNoEmote(options.me()),
      play: (id, emote) => options.emote(id, emote),
    });
    addEventListener("keydown", (event) => this.onKey(event), true);
    this.offBox = this.addOptions(options.options);
    setInterval(() => this.check(), HINT_CHECK_MS);
    send("hintsView", EMPTY_PAYLOAD);
  }

  onHints({ seen }: ServerMessages["hints"]): void {
    this.seen = new Set(Array.isArray(seen) ? seen.filter((id) => typeof id === "string") : []);
    if (this.bubble.current !== null && this.seen.has(this.bubble.current)) this.bubble.hide();
  }

  onEmote(message: ServerMessages["emote"]): void {
    this.emotes.onEmote(message);
  }

  private check(): void {
    if (document.body.classList.contains("tc-menu-open") || this.options.inDuel()) {
      this.bubble.hide(); // the hint comes again later
      return;
    }
    // Another hint would cover the countdown to the respawn. It comes again later.
    if (this.options.me()?.dead && this.bubble.current !== "death") this.bubble.hide();
    const now = performance.now();
    this.bubble.frame(now);
    const { seen } = this;
    if (this.off || !seen || this.bubble.current !== null) return;
    const hint = firstUnseenHint(this.snapshot(), seen);
    if (hint) this.bubble.show(hint, now);
  }

  private snapshot(): HintSnapshot {
    const { map, inGuild, inParty } = this.options;
    const self = this.options.self();
    const me = this.options.me();
    const pos = this.options.pos();
    const near = (place: Readonly<Point>, range: number) =>
      pos !== null && Math.hypot(place.x - pos.x, place.z - pos.z) <= range;
    const bag = self?.inventory ?? [];
    const isPrey = (type: string) => ownEntry(map.monsters, type)?.kind === "normal";
    let monsterNear = false;
    this.options.monsters().forEach(({ avatar, state }) => {
      monsterNear ||= !state.dead && near(avatar, HINT_MONSTER_RANGE) && isPrey(state.type);
    });
    let lootNear = false;
    this.options.drops().forEach((drop) => {
      lootNear ||= near(drop, HINT_LOOT_RANGE);
    });
    return {
      ready: self !== null && me !== null && pos !== null,
      level: self?.level ?? 0,
      statPoints: self?.statPoints ?? 0,
      skillPoints: self?.skillPoints ?? 0,
      bagFree: self && pos ? bag.slice(0, placeableSlots(self)).filter((item) => item === null).length : 1,
      hasUpgradeMaterial: bag.some((item) => item && ownEntry(map.items, item.itemId)?.materialKind === "upgrade"),
      dead: me?.dead ?? false,
      monsterNear,
      lootNear,
      npcNear: this.npcs.find(({ place }) => near(place, (map.rules.npcRange ?? 4) + NPC_MARGIN))?.kind ?? null,
      inGuild: inGuild(),
      inParty: inParty(),
      hasHorse: self?.mount?.owned ?? false,
      instance: isInstance(map),
    };
  }

  private markSeen(id: string): void {
    this.seen?.add(id);
    this.options.send("hintSeen", { id });
  }

  private setOff(off: boolean): void {
    this.off = off;
    this.offBox.checked = off;
    if (off) this.bubble.hide();
    try {
      localStoreOrNull()?.setItem(OFF_KEY, off ? "1" : "0");
    } catch {
      // Without storage, the choice is lost when the page closes.
    }
  }

  private addOptions(page: HTMLElement): HTMLInputElement {
    const title = "Yeni başlayanlar için çıkan küçük ipucu baloncukları";
    const box = appendCheck(page, "İpuçlarını kapat", title, (off) => this.setOff(off));
    box.classList.add("opt-hints-off");
    box.checked = this.off;
    const row = appendEl("div", "opt-row onb-opt-buttons", page);
    appendEl("button", null, row, "İpuçlarını sıfırla").onclick = () => {
      this.setOff(false);
      this.bubble.hide();
      this.options.send("hintsReset", EMPTY_PAYLOAD);
    };
    appendEl("button", null, row, "Yardım (F1)").onclick = () => this.help.open();
    appendEl("button", null, row, "Emeği Geçenler").onclick = () => openCredits();
    appendEl("button", null, row, "Yasal Metinler").onclick = () => openLegalTexts();
    return box;
  }

  /** Runs before all other key handlers, so that F1 never opens the browser's own help. */
  private onKey(event: KeyboardEvent): void {
    if (event.key === "F1") {
      if (!event.repeat) this.help.toggle();
    } else if (event.key !== "Escape" || !this.emotes.close()) {
      return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
  }
}

function whyNoEmote(me: Pick<PlayerState, "dead" | "mounted"> | null): string | null {
  if (!me) return "Şu an hareket yapamazsın.";
  if (me.dead) return "Ölüyken hareket yapamazsın.";
  return me.mounted ? "At üstünde hareket yapamazsın." : null;
}

function readOff(): boolean {
  try {
    return localStoreOrNull()?.getItem(OFF_KEY) === "1";
  } catch {
    return false;
  }
}
