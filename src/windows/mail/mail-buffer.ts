import type { WorldRoom } from "#platform/server/room-link";
import type { SelfView } from "#shared/protocol/self-view";
import type { MailView } from "#shared/protocol/social/mail";
import { MailController, type MailOptions } from "./mail-controller";

/** Keeps the server's mail messages while the world still loads. Create it before all other handlers of the room. */
export class MailMessageBuffer {
  private controller: MailController | null = null;
  private unread = 0;
  private texts: string[] = [];
  private view: MailView | null = null;
  private self: SelfView | null = null;

  constructor(room: Pick<WorldRoom, "onMessage">) {
    room.onMessage("mailNotice", ({ unread, text }) => {
      this.unread = unread;
      if (text) this.texts.push(text);
      this.flush();
    });
    room.onMessage("mail", (view) => {
      this.view = view;
      this.unread = view.unread;
      this.flush();
    });
    room.onMessage("self", (self) => {
      this.self = self;
      this.controller?.setSelf(self);
    });
  }

  attach(options: MailOptions): MailController {
    this.controller = new MailController(options);
    if (this.self) this.controller.setSelf(this.self);
    this.flush();
    return this.controller;
  }

  private flush(): void {
    const { controller, view, texts } = this;
    if (!controller) return;
    controller.setUnread(this.unread);
    this.texts = [];
    for (const text of texts) controller.announce(text);
    this.view = null;
    if (view) controller.setView(view);
  }
}
