import { mailPostage, mailRefusal } from "#shared/economy/mail-rules";
import type { ItemInstance } from "#shared/protocol/items";
import type { MailDraft } from "#shared/protocol/social/mail";
import type { CharId } from "#shared/protocol/words";
import { id, list, nothing, number, optional, record, text } from "../checks";
import { done, refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { exchange, newItem } from "../store/bag";
import { Friendships } from "../store/friendships";
import { GAME_SENDER, INBOX_MAX, KEPT_DAYS, type Mail, Mails, type NewMail } from "../store/mails";
import type { World } from "../store/world";
import { leaveInBox } from "./market";

const FAR = "Bunun için bir Posta Kutusuna git (her şehirde Pazarcının yanında).";
const GONE = "Bu posta artık yok";
const MOST_ITEMS = 5;
const POSTAGE = { mail_postage_gold: 50, mail_postage_item_gold: 20 };
const CHECK_EVERY_MS = 10_000;

const mailId = record({ id: number });

/** Sends mail to a character, who may be offline. */
function sendMail(world: World, to: CharId, letter: NewMail): void {
  world.part(Mails).put(to, letter);
  tellChange(world, to, `Yeni posta: ${letter.subject} (${letter.from})`);
}

/** Tells the owner that the mail has changed, and sends the new list in case the window is open. */
function tellChange(world: World, owner: CharId, text?: string): void {
  const player = world.online.get(owner);
  if (!player) return;
  player.send("mailNotice", { unread: world.part(Mails).unread(owner), ...(text && { text }) });
  showBox(player);
}

/** Puts items into the bag, or mails them when it is full. Returns whether they were mailed. */
export function deliver({ world, character }: Player, items: ItemInstance[], subject: string): boolean {
  if (exchange(character, [], items)) return false;
  sendNews(world, character.id, subject, "Çantan dolu olduğu için postayla geldi.", items);
  return true;
}

/** Sends mail in the game's own name. */
export function sendNews(world: World, to: CharId, subject: string, body: string, items: ItemInstance[] = []): void {
  sendMail(world, to, { kind: "system", from: GAME_SENDER, senderId: null, subject, body, gold: 0, items });
}

on("mailOpen", nothing, (player) => {
  showBox(player);
  return done();
});

on("mailRead", mailId, (player, request) => {
  const mail = find(player, request.id);
  if (!mail) return refused(GONE);
  mail.read = true;
  showBox(player);
  return done();
});

on("mailTake", record({ id: number, index: optional(number) }), (player, request) => {
  const { character } = player;
  const mail = find(player, request.id);
  if (!isHere(player)) return refused(FAR);
  if (!mail) return refused(GONE);
  const wanted = request.index === undefined ? mail.items : mail.items.slice(request.index, request.index + 1);
  const isAll = request.index === undefined;
  if (wanted.length === 0 && !(isAll && mail.gold > 0)) return refused("Bu postada alınacak bir şey yok");
  if (!exchange(character, [], wanted)) return refused("Çantan dolu");
  mail.items = mail.items.filter((item) => !wanted.includes(item));
  if (isAll) {
    character.gold += mail.gold;
    mail.gold = 0;
  }
  mail.read = true;
  showBox(player);
  return done({ message: "Ekler çantanda" });
});

on("mailDelete", mailId, (player, request) => {
  const mail = find(player, request.id);
  if (!mail) return refused(GONE);
  if (mail.gold > 0 || mail.items.length > 0) return refused("Önce ekleri al");
  player.world.part(Mails).remove(player.character.id, mail);
  showBox(player);
  return done();
});

on("mailReturn", mailId, (player, request) => {
  const { world, character } = player;
  const mail = find(player, request.id);
  if (!mail) return refused(GONE);
  if (mail.kind !== "player" || !giveBack(world, character.id, mail)) return refused("Bu posta geri gönderilemez");
  world.part(Mails).remove(character.id, mail);
  showBox(player);
  return done({ message: "Posta geri gönderildi" });
});

on(
  "mailSend",
  record<MailDraft>({
    to: text(40),
    subject: text(40),
    body: text(500),
    gold: optional(number),
    items: optional(list(id, MOST_ITEMS)),
  }),
  (player, { to, subject: typed, body, gold = 0, items: uids = [] }) => {
    const { world, character } = player;
    const subject = typed.trim();
    const receiver = world.characters.byName(to.trim());
    if (!isHere(player)) return refused(FAR);
    if (!receiver) return refused("Bu isimde bir oyuncu yok");
    if (receiver === character) return refused("Kendine posta gönderemezsin");
    if (world.part(Friendships).blockedBy(receiver.id).has(character.id))
      return refused("Bu oyuncuya posta gönderemezsin"); // the subject would appear in the receiver's chat
    if (!subject) return refused("Postaya bir konu yaz");
    if (world.part(Mails).of(receiver.id).length >= INBOX_MAX)
      return refused(`${receiver.name} adlı oyuncunun kutusu dolu`);
    const slots = [...new Set(uids)].map((uid) => character.bag.findIndex((item) => item?.uid === uid));
    if (slots.includes(-1)) return refused("Eklerden biri artık çantanda değil");
    const items = slots.map((slot) => character.bag[slot]!);
    const refusal = items.map(mailRefusal).find((reason) => reason !== null);
    if (refusal) return refused(refusal);
    const price = gold + mailPostage(POSTAGE, items.length);
    if (character.gold < price) return refused("Altın ve posta ücreti için yeterli altının yok");
    character.gold -= price;
    for (const slot of slots) character.bag[slot] = null;
    const letter = { kind: "player", from: character.name, senderId: character.id } as const;
    sendMail(world, receiver.id, { ...letter, subject, body, gold, items });
    return done({ message: `Posta yola çıktı: ${receiver.name}` });
  },
);

when("joined", (player) => {
  const { world, character } = player;
  if (character.level === 1 && character.xp === 0) welcome(player);
  player.send("mailNotice", { unread: world.part(Mails).unread(character.id) });
});

const welcomed = new WeakSet<object>();

function welcome({ world, character }: Player): void {
  if (welcomed.has(character)) return;
  welcomed.add(character);
  world.part(Mails).put(character.id, {
    kind: "system",
    from: GAME_SENDER,
    senderId: null,
    subject: "Hoş geldin!",
    body: "Yolun uzun, heyben boş kalmasın. Ekteki parşömen tecrübeni bir saat boyunca artırır.",
    gold: 0,
    items: [newItem("xp_scroll", 1, { bound: true })],
  });
}

let nextCheckAt = 0;

/** Players get back what nobody took; the rest waits in the market's box. */
when("second", ({ world }, now) => {
  if (now < nextCheckAt) return;
  nextCheckAt = now + CHECK_EVERY_MS;
  for (const { owner, mail } of world.part(Mails).takeExpired(now)) {
    tellChange(world, owner);
    if (mail.gold === 0 && mail.items.length === 0) continue;
    if (mail.kind === "player" && giveBack(world, owner, mail)) continue;
    const caption = `Süresi dolan posta: ${mail.subject}`;
    const entries = mail.items.map((item) => ({ text: caption, item, gold: 0 }));
    const gold = mail.gold > 0 ? [{ text: caption, gold: mail.gold }] : [];
    leaveInBox(world, owner, [...entries, ...gold], `${caption}. İçindekiler Pazar Kutunda bekliyor`);
  }
});

function giveBack(world: World, holder: CharId, { senderId, subject, body, gold, items }: Mail): boolean {
  const from = world.characters.byNumber(holder)?.name ?? "";
  if (senderId === null || !world.characters.byNumber(senderId)) return false;
  sendMail(world, senderId, { kind: "returned", from, senderId: holder, subject, body, gold, items });
  return true;
}

function find({ world, character }: Player, wanted: number): Mail | undefined {
  return world
    .part(Mails)
    .of(character.id)
    .find((mail) => mail.id === wanted);
}

function isHere(player: Player): boolean {
  return player.isNear(player.room.info.mailbox);
}

function showBox(player: Player): void {
  const mails = player.world.part(Mails);
  const owner = player.character.id;
  const now = Date.now();
  player.show("mail", {
    mails: mails.of(owner).map(({ senderId: _, endsAt, ...mail }) => ({ ...mail, leftMs: Math.max(0, endsAt - now) })),
    unread: mails.unread(owner),
    inboxMax: INBOX_MAX,
    expiryDays: KEPT_DAYS,
    maxItems: MOST_ITEMS,
    postageGold: POSTAGE.mail_postage_gold,
    postageItemGold: POSTAGE.mail_postage_item_gold,
  });
}
