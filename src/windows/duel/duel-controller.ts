import type { Send } from "#platform/server/room-link";
import type { ServerMessages } from "#shared/protocol/messages";
import type { ActionResult } from "#shared/protocol/results";
import type { DuelEvent } from "#shared/protocol/social/duel";
import type { EntityId, RequestId } from "#shared/protocol/words";
import type { ChatPanel } from "#ui/chat/chat-panel";
import type { GameHud } from "#ui/hud/game-hud";
import { RequestCards } from "#windows/social/request-cards";
import type { DuelRing } from "#world/objects/duel-ring";
import { DuelOverlay } from "./duel-overlay";

export interface DuelOptions {
  host: HTMLElement;
  /** The common stack of request cards. */
  promptsHost: HTMLElement;
  hud: Pick<GameHud, "notice">;
  chat: Pick<ChatPanel, "addSystem">;
  send: Send;
  play(sound: string): void;
  setOpponent(id: EntityId | null): void;
  ring: Pick<DuelRing, "show" | "hide" | "update">;
  /** Not called when the server only repeats its message after a reconnect. */
  onBegin(): void;
}

const NO_DUEL: ServerMessages["duel"] = { view: null };
const VERDICT_SOUNDS = { win: "duel.win", lose: "duel.lose", draw: "duel.tick" };

/** Two players fight inside a ring; the server judges. */
export class DuelController {
  private readonly overlay: DuelOverlay;
  private readonly requests: RequestCards<RequestId>;
  private opponent: EntityId | null = null;

  constructor(private readonly options: DuelOptions) {
    const { host, promptsHost, send, play } = options;
    this.overlay = new DuelOverlay(host, (isCall) => play(isCall ? "duel.start" : "duel.tick"));
    this.requests = new RequestCards(
      promptsHost,
      "duel-request",
      "Kabul",
      (id, accept) => send("duelRespond", { id, accept }),
      "duelAct",
    );
  }

  get opponentId(): EntityId | null {
    return this.opponent;
  }

  /** Name of a player. */
  challenge(name: string): void {
    this.options.send("duelRequest", { name });
  }

  onView({ view }: ServerMessages["duel"]): void {
    const { ring, setOpponent, onBegin, chat } = this.options;
    const goesOn = view !== null && view.opponentId === this.opponent; // repeated after a reconnect
    this.opponent = view?.opponentId ?? null;
    setOpponent(this.opponent);
    if (!view) {
      this.overlay.stop();
      ring.hide();
      return;
    }
    ring.show(view.centre.x, view.centre.z, view.radius);
    this.overlay.start(view, performance.now());
    if (goesOn) return;
    this.requests.clear();
    onBegin();
    chat.addSystem(`${view.opponentName} ile düello başlıyor! Can ve mana yenilendi. Halkanın dışına çıkma.`);
  }

  onEvent(event: DuelEvent): void {
    const { chat, play, hud } = this.options;
    const now = performance.now();
    switch (event.kind) {
      case "request":
        chat.addSystem(`${event.name} sana meydan okuyor!`);
        this.requests.show(event.id, [{ bold: event.name }, " sana meydan okuyor!"], event.ms);
        play("duel.tick");
        return;
      case "requestEnd":
        this.requests.remove(event.id);
        return;
      case "out":
        this.overlay.setOut(event.ms, now);
        return;
      case "in":
        this.overlay.setOut(null, now);
        return;
      case "end":
        this.overlay.showResult(event, now);
        chat.addSystem(`Düello bitti: ${event.banner} ${event.text}`);
        play(VERDICT_SOUNDS[event.verdict] ?? VERDICT_SOUNDS.draw);
        return;
      default:
        chat.addSystem(event.text, event.error ? "error" : "system");
        if (event.error) hud.notice(event.text, "error");
    }
  }

  onResult({ ok, message }: ActionResult): void {
    if (!message) return;
    this.options.hud.notice(message, ok ? "ok" : "error");
    this.options.chat.addSystem(message, ok ? "system" : "error");
  }

  /** @frame */
  frame(now: number): void {
    this.overlay.frame(now);
    if (this.overlay.isOver(now)) this.onView(NO_DUEL);
    if (this.opponent !== null) this.options.ring.update(now);
  }
}
