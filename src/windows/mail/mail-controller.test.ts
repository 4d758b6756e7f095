// @vitest-environment happy-dom
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { WorldRoom } from "#platform/server/room-link";
import { testRequests } from "#platform/server/test-requests";
import type { SelfView } from "#shared/protocol/self-view";
import type { MailEntry, MailView } from "#shared/protocol/social/mail";
import { holdPress } from "#testing/hold-press";
import { TEST_MAP, testItem } from "#testing/test-items";
import { closeConfirm } from "#ui/frame/dialogs";
import { ItemTooltip } from "#ui/items/item-tooltip";
import { MailMessageBuffer } from "./mail-buffer";
import type { MailController } from "./mail-controller";
import { attachableItems } from "./mail-model";

const letter = (id: number, change: Partial<MailEntry> = {}): MailEntry => ({
  id,
  kind: "player",
  from: "Şirin",
  subject: `Konu ${id}`,
  body: "",
  sentAt: 0,
  leftMs: 90_000_000,
  read: false,
  gold: 0,
  items: [],
  ...change,
});
const inbox = (...mails: MailEntry[]): MailView => ({
  mails,
  unread: 120,
  inboxMax: 50,
  expiryDays: 7,
  maxItems: 2,
  postageGold: 50,
  postageItemGold: 20,
});

const engine = new NullEngine();
const [first, second, third, gift] = [{}, {}, {}, { bound: true }].map((about) => testItem("hp_s", about));
const bagOf = (...inventory: unknown[]) => ({ gold: 9_000, inventory }) as unknown as SelfView;

/** The town's box stands 10 m from the middle. */
function start(at = { x: 9, z: 0 }) {
  const handlers: Record<string, ((payload: unknown) => void)[]> = {};
  const room = {
    onMessage(type: string, handler: (payload: unknown) => void) {
      handlers[type] = [...(handlers[type] ?? []), handler];
    },
  } as unknown as WorldRoom;
  const say = (type: string, payload: unknown) => {
    for (const handler of handlers[type] ?? []) handler(payload);
  };
  const calls = { send: vi.fn(), notice: vi.fn(), chat: vi.fn() };
  const requests = testRequests(calls.send);
  const buffer = new MailMessageBuffer(room);
  const attach = () =>
    buffer.attach({
      ...calls,
      ...requests,
      host: document.body,
      labels: document.body,
      scene: new Scene(engine),
      map: { ...TEST_MAP, mailbox: { x: 10, z: 0 } },
      tooltip: new ItemTooltip(document.body, TEST_MAP),
      pos: () => at,
      npcRange: 4,
      town: true,
      project: () => false,
    });
  /** Answers the oldest request. */
  const answer = (mail: MailController, ok: boolean, message?: string) => {
    mail.onResult({ action: "mail", ok, message }, requests.pending.resolve("mail", ok));
  };
  return { ...calls, say, attach, answer };
}
const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
const press = (text: string) =>
  all("button")
    .findLast((button) => button.textContent === text)!
    .click();
const type = (placeholder: string, value: string) => {
  document.querySelector<HTMLInputElement>(`[placeholder="${placeholder}"]`)!.value = value;
};

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  closeConfirm();
  document.body.replaceChildren();
  vi.useRealTimers();
});

test("news that came while the world loaded is told once, and a read letter no longer counts", () => {
  const { say, attach, chat, send } = start();
  say("mailNotice", { unread: 119, text: "Yeni posta: a" });
  say("mailNotice", { unread: 120, text: "Yeni posta: b\nHesabın askıda" });
  say("mail", inbox(letter(1), letter(2, { kind: "returned", gold: 500 })));
  const mail = attach();
  say("mailNotice", { unread: 120 });
  expect(chat.mock.calls.flat()).toEqual(["Yeni posta: a", "Yeni posta: b Hesabın askıda"]);
  expect(all(".mail-hud")[0]?.dataset.badge).toBe("99+");
  mail.toggle();
  all(".ml-row")[0]?.click(); // at once, before the server has answered the opening of the window
  expect(send).toHaveBeenLastCalledWith("mailRead", { id: 1 });
  expect(all(".gw-tab")[0]?.textContent).toBe("Gelen Kutusu (119)");
  expect(all(".ml-from")[1]?.textContent).toBe("Şirin (iade)");
});

test("a letter goes out once, with what is still in the bag, and is kept when it is refused", async () => {
  const { say, attach, answer, send, notice } = start();
  const mail = attach();
  say("self", bagOf(first, gift, second, third));
  mail.toggle("send");
  answer(mail, true);
  say("mail", inbox());
  type("Alıcının adı", " Tuğrul ");
  press("Gönder");
  expect(all(".dialog")).toHaveLength(0);
  type("Konu", "Selam");
  type("Altın", "12.7");
  expect(all(".ml-pickgrid > *")).toHaveLength(3);
  all(".ml-pickgrid > *")[0]?.click();
  all(".ml-pickgrid > *")[0]?.click();
  expect(all(".ml-pickgrid")).toHaveLength(0);
  say("self", bagOf(gift, second, third));
  expect(all(".ml-actions .gd-note")[0]?.textContent).toBe("Posta ücreti: 70 altın");

  press("Gönder");
  press("Gönder");
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(2));
  const draft = { to: "Tuğrul", subject: "Selam", body: "", gold: 12, items: [second!.uid] };
  expect(send).toHaveBeenLastCalledWith("mailSend", draft);
  press("Gönder");
  expect(all(".dialog")).toHaveLength(0);

  const subject = () => document.querySelector<HTMLInputElement>('[placeholder="Konu"]')?.value;
  answer(mail, false, "Bu isimde bir oyuncu yok");
  expect(notice).toHaveBeenLastCalledWith("Bu isimde bir oyuncu yok", "error");
  expect(subject()).toBe("Selam");
  press("Gönder");
  press("Gönder");
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(3));
  answer(mail, true, "Posta gönderildi");
  expect(notice).toHaveBeenLastCalledWith("Posta gönderildi", "ok");
  const fields = [...document.querySelectorAll<HTMLInputElement>(".ml-form input")].map(({ value }) => value);
  expect(fields).toEqual([" Tuğrul ", "", ""]); // neither the subject nor the gold
});

test("attachments change hands only near the postbox, which opens from closer by", () => {
  const far = start({ x: 0, z: 0 });
  const mail = far.attach();
  mail.toggle();
  far.say("mail", inbox(letter(1, { items: [first!] })));
  far.answer(mail, true);
  all(".ml-row")[0]?.click();
  all(".ml-att > .item-slot")[0]?.click();
  press("Ekleri Al");
  expect(far.send.mock.calls.map(([name]) => name)).toEqual(["mailOpen", "mailRead"]);
  document.body.replaceChildren();

  const between = start({ x: 7, z: 0 });
  const near = between.attach();
  expect([near.nearBox(), near.interact(), near.isOpen]).toEqual([true, false, false]);
  expect(start().attach().interact()).toBe(true);
});

test("gifts, locked and expiring pieces stay at home", () => {
  const bag = [first!, gift!, testItem("hp_s", { locked: true }), testItem("hp_s", { expiresAt: 5 }), null, second!];
  expect(attachableItems(bag, [second!.uid]).map(({ index }) => index)).toEqual([0]);
});

test("two attachments that are quickly taken back both stay at home", () => {
  const { attach, say } = start();
  const mail = attach();
  mail.setSelf(bagOf(first, second));
  mail.toggle("send");
  say("mail", inbox());
  for (const slot of all(".ml-pickgrid > .item-slot")) slot.click();
  all(".ml-pickgrid > .item-slot")[0]?.click();
  const slots = all(".ml-slots > .item-slot.filled");
  expect(slots).toHaveLength(2);
  const letGo = holdPress(document.querySelector(".ml-parcel")!);
  for (const slot of slots) slot.click();
  letGo();
  mail.toggle();
  mail.toggle("send");
  return vi.waitFor(() => expect(all(".ml-slots > .item-slot.filled")).toHaveLength(0));
});

test("a quick hand takes all that lies in a letter, each from where it lies by then", () => {
  const { attach, say, send, answer } = start();
  const mail = attach();
  const parcel = letter(1, { items: [first!, second!, third!] });
  mail.toggle();
  say("mail", inbox(parcel));
  all(".ml-row")[0]?.click();
  answer(mail, true);
  answer(mail, true);
  for (let time = 0; time < 2; time++) {
    press("Ekleri Al");
    answer(mail, false, "Çantan dolu");
  }
  for (const slot of all(".ml-att > .item-slot")) slot.click();
  for (const left of [[second!, third!], [third!]]) {
    say("mail", inbox({ ...parcel, items: left }));
    answer(mail, true);
  }
  const [takeAll, take] = [{}, { index: 0 }].map((what) => ["mailTake", { id: 1, ...what }]);
  expect(send.mock.calls.slice(2)).toEqual([takeAll, takeAll, take, take, take]);
});

test("another answer does not empty the form of a letter that is under way", async () => {
  const { attach, say, answer } = start();
  const mail = attach();
  say("self", bagOf());
  mail.toggle("send");
  say("mail", inbox());
  type("Alıcının adı", "Tuğrul");
  type("Konu", "Selam");
  press("Gönder");
  press("Gönder");
  await vi.advanceTimersByTimeAsync(0);
  const subject = () => document.querySelector<HTMLInputElement>('[placeholder="Konu"]')?.value;
  answer(mail, true);
  expect(subject()).toBe("Selam");
  answer(mail, true, "Posta gönderildi");
  expect(subject()).toBe("");
});

test("the next letter, begun before the answer is there, is not wiped", async () => {
  const { attach, say, answer } = start();
  const mail = attach();
  say("self", bagOf());
  mail.toggle("send");
  say("mail", inbox());
  type("Alıcının adı", "Tuğrul");
  type("Konu", "Selam");
  press("Gönder");
  press("Gönder");
  await vi.advanceTimersByTimeAsync(0);
  type("Konu", "Bir şey daha");
  answer(mail, true);
  answer(mail, true, "Posta gönderildi");
  expect(document.querySelector<HTMLInputElement>('[placeholder="Konu"]')?.value).toBe("Bir şey daha");
});
