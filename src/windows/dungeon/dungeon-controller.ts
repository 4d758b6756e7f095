/** Dungeons as the player deals with them: the gate keeper in town, the leader's question, the progress inside. */
import "./dungeon.css";
import type { Send } from "#platform/server/room-link";
import type { ActionResult } from "#shared/protocol/results";
import type { SelfView } from "#shared/protocol/self-view";
import type { Point } from "#shared/protocol/words";
import type { DungeonGateInfo, DungeonPrompt, DungeonRun } from "#shared/protocol/world/dungeon";
import { DUNGEON_OVERLEVEL_TEXT } from "#shared/quests/dungeon-texts";
import { askUnprompted } from "#ui/frame/dialogs";
import { promptTexts, stageName } from "./dungeon-texts";
import { GateWindow } from "./gate-window";
import { ProgressStrip, type StripTexts } from "./progress-strip";

export interface DungeonControllerOptions {
  host: HTMLElement;
  gate: DungeonGateInfo | null;
  /** Name of the dungeon that the player is in; null outside. */
  inside: string | null;
  overLevel: number | null;
  /** Metres within which NPCs talk. */
  npcRange: number;
  /** The key for talking goes to the nearest NPC. */
  otherNpcs: readonly Point[];
  send: Send;
  pos(): Readonly<Point> | null;
  self(): Pick<SelfView, "level" | "gold"> | null;
  isBagFull(): boolean;
  notice(text: string, kind: "info" | "ok" | "error"): void;
  chat(text: string): void;
  banner(text: string): void;
  party(): { size: number; leader: boolean };
  /** Id of the NPC or player under a point of the page. */
  pickAt(x: number, y: number): string | null;
}

/** The gate keeper's id among the NPCs. */
const KEEPER_ID = "dungeon";

export class DungeonController {
  private readonly window: GateWindow | null;
  private readonly strip: ProgressStrip | null;
  private run: DungeonRun | null = null;
  /** The page's clock minus the server's. */
  private clockOffset = 0;
  /** Withdraws the leader's question. */
  private prompt: AbortController | null = null;
  private levelChecked = false;
  /** False for helpers, who get no chests, and if a full bag has sent them elsewhere. */
  private hasChestsInBag = true;

  constructor(private readonly options: DungeonControllerOptions) {
    const { host, gate, inside } = options;
    this.window = gate && new GateWindow(host, gate, () => this.enter(gate));
    this.strip = inside === null ? null : new ProgressStrip(host, inside);
  }

  /** What the player sees. */
  get info(): Partial<StripTexts> & { gateOpen: boolean; view: DungeonRun | null } {
    return { gateOpen: this.window?.isOpen ?? false, view: this.run, ...this.strip?.texts };
  }

  async onPrompt(prompt: DungeonPrompt): Promise<void> {
    this.prompt?.abort();
    const own = new AbortController();
    this.prompt = own;
    const timer = setTimeout(() => own.abort(), prompt.ms);
    const until = performance.now() + prompt.ms;
    const texts = () => promptTexts({ ...prompt, ms: until - performance.now() });
    const accept = await askUnprompted(this.options.host, texts, own.signal);
    clearTimeout(timer);
    if (this.prompt !== own) return; // a newer question has replaced this one
    this.prompt = null;
    this.options.send("dungeonAnswer", { accept });
  }

  /** The leader's question is no longer valid. */
  onPromptEnd(): void {
    this.prompt?.abort();
  }

  /** `now`: page ms at which the message came. */
  onView(run: DungeonRun, now: number): void {
    const before = this.run;
    this.run = run;
    this.clockOffset = now - run.now;
    this.strip?.show(run);
    if (run.cleared && !before?.cleared && this.options.isBagFull()) this.hasChestsInBag = false;
    if (!before) return;
    if (run.cleared && !before.cleared) this.options.banner(`${run.name} tamamlandı!`);
    else if (!run.cleared && run.stage > before.stage) {
      this.options.banner(`Bölüm ${run.stage}: ${stageName(run.stage)}`);
    }
  }

  onResult({ action, ok, message }: ActionResult): void {
    if (!message) return;
    const reward = action === "dungeonReward";
    this.options.notice(message, ok ? (reward ? "ok" : "info") : "error");
    this.options.chat(message);
    if (reward || message.startsWith(DUNGEON_OVERLEVEL_TEXT)) this.options.banner(message);
  }

  nearGate(): boolean {
    return this.gateDistance() <= this.options.npcRange;
  }

  /** True when the key press was for the gate's keeper. */
  interact(): boolean {
    const distance = this.gateDistance();
    const own = this.options.pos();
    if (!this.window || !own || distance > this.options.npcRange) return false;
    if (this.options.otherNpcs.some(({ x, z }) => Math.hypot(x - own.x, z - own.z) < distance)) return false;
    if (!this.window.close()) this.open(this.window);
    return true;
  }

  worldClick(x: number, y: number): boolean {
    const { gate, pickAt, notice } = this.options;
    if (!this.window || !gate || pickAt(x, y) !== KEEPER_ID) return false;
    if (this.nearGate()) this.open(this.window);
    else notice(`${gate.npcName} yanına yaklaş`, "info");
    return true;
  }

  /** False when no window was open. */
  close(): boolean {
    return this.window?.close() ?? false;
  }

  /** The player's gold or party has changed. */
  refresh(): void {
    if (this.window?.isOpen) this.write(this.window);
  }

  /** @frame Page ms. */
  frame(now: number): void {
    if (this.window?.isOpen && !this.nearGate()) this.window.close();
    if (!this.levelChecked) this.checkLevel();
    if (this.run) this.strip?.frame(this.run, now - this.clockOffset, this.hasChestsInBag);
  }

  /** Tells a player who is too strong, once, that there is nothing to gain here. */
  private checkLevel(): void {
    const { inside, overLevel, self, notice, chat, banner } = this.options;
    const own = self();
    if (!own) return;
    this.levelChecked = true;
    if (inside === null || overLevel === null || own.level < overLevel) return;
    this.hasChestsInBag = false;
    notice(DUNGEON_OVERLEVEL_TEXT, "error");
    chat(DUNGEON_OVERLEVEL_TEXT);
    banner(DUNGEON_OVERLEVEL_TEXT);
  }

  private open(window: GateWindow): void {
    this.write(window);
    window.open();
  }

  private write(window: GateWindow): void {
    const { self, party } = this.options;
    const own = self();
    window.write(own?.level ?? 1, own?.gold ?? 0, party());
  }

  private enter({ dungeonId, minLevel }: DungeonGateInfo): void {
    const { self, notice, send } = this.options;
    if ((self()?.level ?? 1) < minLevel) {
      notice(`Bu zindan için en az Sv. ${minLevel} olmalısın`, "error");
      return;
    }
    send("dungeonEnter", { dungeonId });
    this.close();
  }

  private gateDistance(): number {
    const { gate, pos } = this.options;
    const own = pos();
    return gate && own ? Math.hypot(gate.x - own.x, gate.z - own.z) : Number.POSITIVE_INFINITY;
  }
}
