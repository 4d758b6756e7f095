import type { Scene } from "@babylonjs/core/scene";
import type { Project } from "#control/camera/screen-point";
import { appendEl } from "#platform/page/elements";
import type { Notice } from "#platform/page/notice";
import { placeLabel } from "#platform/page/place-label";
import { ItemPayload } from "#platform/server/item-payload";
import type { PendingRequests, SentRequest } from "#platform/server/pending-requests";
import type { Request } from "#platform/server/room-link";
import { groundDistance } from "#shared/ground-distance";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ItemInstance } from "#shared/protocol/items";
import type { ClientMessages } from "#shared/protocol/messages";
import type { ActionResult } from "#shared/protocol/results";
import type { SelfView } from "#shared/protocol/self-view";
import type { MailView } from "#shared/protocol/social/mail";
import type { Point } from "#shared/protocol/words";
import { sanitizeChatText } from "#ui/chat/chat-text";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { clickedMesh } from "#world/objects/clicked-mesh";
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
  send: Request;
  pending: PendingRequests;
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

  constructor(private readonly options: MailOptions) {
    const { host, map, tooltip, scene, town, send, pending } = options;
    this.window = new MailWindow(host, map, tooltip, {
      ask: () => send("mailOpen", EMPTY_PAYLOAD),
      read: (id) => send("mailRead", { id }),
      send: (draft) => send("mailSend", draft),
      takeAll: (id) => send("mailTake", { id }),
      take: (id, item) => send("mailTake", this.attachment(id, item)),
      remove: (id) => send("mailDelete", { id }),
      giveBack: (id) => send("mailReturn", { id }),
      nearBox: () => this.nearBox(),
    });
    pending.onChange(() => this.window.setBusy(pending.isPending("mail")));
    this.button = new MailButton(host, () => this.toggle());
    if (!map.mailbox || !town) return;
    this.postbox = buildPostbox(scene, map.mailbox.x, map.mailbox.z).meshes;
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
    const line = sanitizeChatText(text); // it quotes the sender, who could else write lines in the game's name
    this.options.chat(line);
    this.options.notice(line, "info");
  }

  onResult({ ok, message }: ActionResult, request: SentRequest | null): void {
    if (message) this.options.notice(message, ok ? "ok" : "error");
    if (ok && message) this.options.chat(message);
    if (ok && request?.type === "mailSend") this.window.sent(request.payload);
  }

  nearBox(): boolean {
    return this.options.town && this.distance() <= this.options.npcRange;
  }

  canInteract(): boolean {
    return this.postbox !== null && this.distance() <= POSTBOX_RANGE;
  }

  /** True when the key press was for the mailbox. */
  interact(): boolean {
    if (!this.canInteract()) return false;
    this.toggle("inbox");
    return true;
  }

  /** Page pixels; false leaves the click to others. `within`: metres along the ground from the camera. */
  worldClick(x: number, y: number, within: number): boolean {
    const { postbox } = this;
    const { scene, notice } = this.options;
    if (!postbox) return false;
    if (!clickedMesh(scene, x, y, within, (mesh) => postbox.has(mesh))) return false;
    if (this.nearBox()) this.window.show(true, "inbox");
    else notice("Posta Kutusuna yaklaş", "info");
    return true;
  }

  escape(): boolean {
    return this.window.close();
  }

  /** The server wants an attachment's index, which changes whenever another one is taken. */
  private attachment(id: number, item: ItemInstance): ItemPayload<ClientMessages["mailTake"]> {
    const locate = () => {
      const index = this.window.attachments(id).findIndex(({ uid }) => uid === item.uid);
      return index < 0 ? null : { id, index };
    };
    return new ItemPayload([item], locate, "Bu ek artık postada değil");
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
        this.window.draw();
      }
      const shown = this.distance() <= TAG_RANGE && project(x, POSTBOX_TOP, z, point);
      if (tag.hidden === shown) tag.hidden = !shown;
      if (shown) placeLabel(tag, point);
    });
  }
}
