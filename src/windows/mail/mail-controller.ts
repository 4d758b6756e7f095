import type { Scene } from "@babylonjs/core/scene";
import type { Project } from "#control/camera/screen-point";
import { placeLabel } from "#entities/view/place-label";
import { appendEl } from "#platform/page/elements";
import type { Notice } from "#platform/page/notice";
import type { Send } from "#platform/server/room-link";
import { groundDistance } from "#shared/ground-distance";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ClientMessages } from "#shared/protocol/messages";
import type { ActionResult } from "#shared/protocol/results";
import type { SelfView } from "#shared/protocol/self-view";
import type { MailView } from "#shared/protocol/social/mail";
import type { Point } from "#shared/protocol/words";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { AnswerWait } from "#windows/answer-wait";
import { buildPostbox, POSTBOX_TOP } from "#world/objects/postbox";
import { MailButton } from "./mail-button";
import { type MailTab, MailWindow } from "./mail-window";

/** Metres within which the key for using things opens the box. */
const POSTBOX_RANGE = 2.2;
const TAG_RANGE = 30;

export interface MailOptions {
  host: HTMLElement;
  /** `GameHud.labels`. */
  labels: HTMLElement;
  scene: Scene;
  map: MapInfo;
  tooltip: ItemTooltip;
  send: Send;
  pos(): Readonly<Point> | null;
  npcRange: number;
  /** False in dungeons. */
  town: boolean;
  notice: Notice;
  /** A system line. */
  chat(text: string): void;
  project: Project;
}

/** Letters can be read anywhere; gold and items change hands at the postbox in town. */
export class MailController {
  private readonly window: MailWindow;
  private readonly button: MailButton;
  /** None where no postbox stands. */
  private readonly postbox: ReadonlySet<unknown> | null = null;
  /** For each request that is out, in order, whether it sent a letter: answers do not say what they answer. */
  private readonly letters: boolean[] = [];
  private readonly waiting = new AnswerWait(() => {
    if (this.waiting.busy) return;
    this.letters.length = 0;
    this.window.setSending(false);
  });

  constructor(private readonly options: MailOptions) {
    const { host, map, tooltip, scene, town } = options;
    this.window = new MailWindow(host, map, tooltip, {
      open: () => this.ask("mailOpen", EMPTY_PAYLOAD),
      read: (id) => this.ask("mailRead", { id }),
      send: (draft) => this.ask("mailSend", draft),
      take: (id, index) => this.ask("mailTake", index === undefined ? { id } : { id, index }),
      remove: (id) => this.ask("mailDelete", { id }),
      giveBack: (id) => this.ask("mailReturn", { id }),
      nearBox: () => this.nearBox(),
    });
    this.button = new MailButton(host, () => this.toggle());
    if (!map.mailbox || !town) return;
    this.postbox = buildPostbox(scene, map.mailbox.x, map.mailbox.z);
    this.followPostbox(map.mailbox);
  }

  get isOpen(): boolean {
    return this.window.isOpen;
  }

  toggle(tab?: MailTab): void {
    this.window.show(!this.isOpen, tab);
  }

  setSelf(self: SelfView): void {
    this.window.setSelf(self);
  }

  setView(view: MailView): void {
    this.window.setView(view);
  }

  setUnread(count: number): void {
    this.button.setUnread(count);
  }

  announce(text: string): void {
    this.options.chat(text);
    this.options.notice(text, "info");
  }

  /** A refusal reaches the player like that of any other request. */
  onResult({ ok, message }: Pick<ActionResult, "ok" | "message">): void {
    const wasLetter = this.letters.shift() ?? false;
    if (this.letters.length === 0) this.waiting.end();
    if (ok && message) {
      this.options.notice(message, "ok");
      this.options.chat(message);
    }
    if (ok && wasLetter) this.window.sent();
    this.window.setSending(this.letters.includes(true));
  }

  nearBox(): boolean {
    return this.options.town && this.distance() <= this.options.npcRange;
  }

  /** False leaves the key to others. */
  interact(): boolean {
    if (!this.postbox || this.distance() > POSTBOX_RANGE) return false;
    this.toggle("inbox");
    return true;
  }

  /** Page pixels; false leaves the click to others. */
  worldClick(x: number, y: number): boolean {
    const { postbox } = this;
    const { scene, notice } = this.options;
    if (!postbox) return false;
    const corner = scene.getEngine().getRenderingCanvas()!.getBoundingClientRect();
    if (!scene.pick(x - corner.left, y - corner.top, (mesh) => postbox.has(mesh)).hit) return false;
    if (this.nearBox()) this.window.show(true, "inbox");
    else notice("Posta Kutusuna yaklaş", "info");
    return true;
  }

  escape(): boolean {
    return this.window.close();
  }

  private ask<T extends keyof ClientMessages>(type: T, payload: ClientMessages[T]): void {
    this.letters.push(type === "mailSend");
    this.waiting.begin();
    if (type === "mailSend") this.window.setSending(true);
    this.options.send(type, payload);
  }

  private distance(): number {
    const { pos, map } = this.options;
    const own = pos();
    return own && map.mailbox ? groundDistance(map.mailbox.x - own.x, map.mailbox.z - own.z) : Number.POSITIVE_INFINITY;
  }

  private followPostbox({ x, z }: Point): void {
    const { labels, scene, project } = this.options;
    const tag = appendEl("div", "nametag npc mail-tag", labels);
    appendEl("span", "nametag-name", tag, "Posta Kutusu");
    tag.hidden = true;
    const point = { x: 0, y: 0 };
    let wasNear = false;
    scene.onBeforeRenderObservable.add(() => {
      const near = this.nearBox();
      if (near !== wasNear) {
        wasNear = near;
        this.window.refresh();
      }
      const shown = this.distance() <= TAG_RANGE && project(x, POSTBOX_TOP, z, point);
      if (tag.hidden === shown) tag.hidden = !shown;
      if (shown) placeLabel(tag, point);
    });
  }
}
