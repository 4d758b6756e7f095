import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { testRequests } from "#platform/server/test-requests";
import type { MailEntry } from "#shared/protocol/social/mail";
import { MailController } from "#windows/mail/mail-controller";
import { buildDisplay } from "../display";
import { BAG } from "../sample-items";
import type { Stage } from "../stage";

export const ways = ["inbox", "send"];

const HOUR = 3_600_000;
const [first, second, third] = BAG.flatMap((item) => item ?? []);

const letter = (id: number, from: string, subject: string, change: Partial<MailEntry> = {}): MailEntry => ({
  id,
  kind: "player",
  from,
  subject,
  body: "",
  sentAt: Date.now() - id * HOUR,
  leftMs: (170 - id * 9) * HOUR,
  read: true,
  gold: 0,
  items: [],
  ...change,
});

export function show(stage: Stage, way: string): void {
  const { map, self, tooltip, log } = stage;
  const { hud, chat } = buildDisplay(stage);
  document.querySelector(".mail-hud")?.remove(); // the mail controller adds its own
  const { mailbox } = map;
  const mail = new MailController({
    host: hud.root,
    labels: hud.labels,
    scene: new Scene(new NullEngine()),
    map,
    tooltip,
    ...testRequests(log),
    pos: () => mailbox ?? null,
    npcRange: 4,
    town: true,
    notice: (text, kind) => hud.notice(text, kind),
    chat: (text) => chat.addSystem(text),
    project: () => false,
  });
  mail.setSelf(self);
  mail.setUnread(2);
  mail.toggle(way === "send" ? "send" : "inbox");
  mail.setView({
    mails: [
      letter(1, "Şirinhanımefendi", "Kılıcın parası ve küçük bir teşekkür", {
        body: "Selam! Kılıç harika çıktı, dün gece Ayaz Ata'yı onunla indirdik.\n\nİksirler de benden.",
        gold: 999_999_999,
        items: [first!, second!, third!],
        read: false,
      }),
      letter(2, "Zevra Online", "Hoş geldin!", { kind: "system", read: false, gold: 500 }),
      letter(3, "Tuğrulhanzadeler", "Yarın zindan?"),
      letter(4, "Gülbaharhanımkız", "İpek", { kind: "returned", items: [third!] }),
    ],
    unread: 2,
    inboxMax: 50,
    expiryDays: 7,
    maxItems: 5,
    postageGold: 50,
    postageItemGold: 20,
  });
  document.querySelector<HTMLElement>(way === "send" ? ".ml-pickgrid > *" : ".ml-row")?.click();
}
