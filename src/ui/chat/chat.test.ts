// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { PartyMember, PartyView } from "#shared/protocol/social/party";
import { ChatPanel } from "./chat-panel";
import { sanitizeChatText } from "./chat-text";
import { parseItemLink } from "./link-elements";
import { partyMemberActions } from "./party-menu";

let chat: ChatPanel;
const send = vi.fn(() => true);
const lines = () => [...document.querySelectorAll<HTMLElement>(".chat-line")];
const words = (line: HTMLElement) => (line.textContent ?? "").replace(/^\d\d:\d\d /, "");
const tab = (id: string) => document.querySelector<HTMLElement>(`.chat-tab[data-tab="${id}"]`)!;
const pill = () => document.querySelector<HTMLElement>(".chat-pill")!;
const enter = (text: string) => {
  chat.input.value = text;
  chat.input.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
};

beforeEach(() => {
  localStorage.clear();
  send.mockClear();
  document.body.replaceChildren();
  chat = new ChatPanel(document.body, send);
});

test("every kind of line reads as it should", () => {
  chat.addPlayer("Ayşe", " selam\nherkese ", "", 3, "gold");
  chat.addPlayer("Ali", "​ ", "", 0, "");
  chat.addWhisper("in", "Can", "gizli");
  chat.addWhisper("out", "Can", "tamam");
  chat.addGuild("Ece", "lonca", "");
  chat.addParty("Efe", "grup");
  chat.addAnnounce("Kılıç +9 oldu", "no such kind" as never);
  chat.addSystem("iki\nsatır");
  expect(lines().map(words)).toEqual([
    "Ayşe: selam herkese",
    "[Fısıltı] Can: gizli",
    "[Fısıltı → Can]: tamam",
    "[Lonca] Ece: lonca",
    "[Grup] Efe: grup",
    "★ Kılıç +9 oldu",
    "iki\nsatır",
  ]);
  expect(lines()[0]!.querySelector(".vip-name > .chat-frame[data-frame=gold]")?.textContent).toBe("Ayşe");
});

test("markup stays text", () => {
  chat.addPlayer("<b>x</b>", "<img src=x onerror=alert(1)>", "", 0, "Bad Frame");
  expect(document.querySelector(".chat-log img, .chat-log b b")).toBeNull();
  expect(words(lines()[0]!)).toBe("<b>x</b>: <img src=x onerror=alert(1)>");
});

test("a whisper marks its tab while another is shown; errors mark none", () => {
  chat.setTab("party");
  chat.addWhisper("in", "Can", "gizli");
  chat.addSystem("olmadı", "error");
  expect([tab("whisper"), tab("system")].map((el) => el.classList.contains("unread"))).toEqual([true, false]);
  expect(pill().hidden).toBe(true);
  chat.setTab("whisper");
  expect(tab("whisper").classList.contains("unread")).toBe(false);
  expect(new ChatPanel(document.body, send).root.querySelector<HTMLElement>(".chat-log")?.dataset.tab).toBe("whisper");
});

test("who reads further up is told of new lines", () => {
  const log = document.querySelector<HTMLElement>(".chat-log")!;
  Object.defineProperties(log, { scrollHeight: { value: 900 }, clientHeight: { value: 100 } });
  log.scrollTop = 300;
  log.dispatchEvent(new Event("scroll"));
  for (const text of ["a", "b", "c"]) chat.addSystem(text);
  expect([pill().hidden, pill().textContent]).toEqual([false, "3 yeni mesaj ↓"]);
  log.scrollTop = 780;
  log.dispatchEvent(new Event("scroll"));
  expect(pill().hidden).toBe(true);
});

test("only links that still stand in the text are sent", () => {
  expect(chat.insertLink("[Kılıç]", "a", 2)).toBe(true);
  expect(chat.insertLink("[Zırh +3]", "b", 2)).toBe(true);
  expect(chat.insertLink("[Yüzük]", "c", 2)).toBe(false);
  enter("bak: [Zırh +3]");
  expect(send).toHaveBeenCalledExactlyOnceWith("bak: [Zırh +3]", ["b"]);
  chat.input.value = "bak: [Zırh +3]";
  expect(chat.insertLink("[Yüzük]", "c", 2)).toBe(true);
  expect(chat.insertLink(`[${"x".repeat(200)}]`, "d", 2)).toBe(false);
  enter("   ");
  expect(send).toHaveBeenCalledTimes(1);
});

test.each([
  { deleted: "first", caret: 6, kept: ["b"] },
  { deleted: "second", caret: 14, kept: ["a"] },
])("of two items with the same name, the one whose link was not deleted is shown: without the $deleted", (edit) => {
  chat.insertLink("[Kılıç]", "a", 3);
  chat.insertLink("[Kılıç]", "b", 3);
  const { input } = chat;
  for (let { caret } = edit; caret >= edit.caret - 6; caret--) {
    input.value = input.value.slice(0, caret) + input.value.slice(caret + 1);
    input.setSelectionRange(caret, caret);
    input.dispatchEvent(new Event("input"));
  }
  enter(input.value);
  expect(send).toHaveBeenCalledExactlyOnceWith("[Kılıç]", edit.kept);
});

test("an Enter that is held since it opened the chat sends no half-written message", () => {
  chat.input.value = "/f Can yarın";
  chat.focus();
  chat.input.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", repeat: true }));
  expect([send.mock.calls.length, chat.input.value, chat.typing]).toEqual([0, "/f Can yarın", true]);
});

test("Tab takes the keys from nobody who is writing", () => {
  chat.focus();
  expect(chat.input.dispatchEvent(new KeyboardEvent("keydown", { key: "Tab", cancelable: true }))).toBe(false);
});

test("news wait for the end of a reveal", () => {
  chat.hold(true);
  chat.addAnnounce("bir", "rare");
  chat.addSystem("hemen");
  chat.addAnnounce("iki", "rare");
  chat.hold(false);
  expect(lines().map(words)).toEqual(["hemen", "★ bir", "★ iki"]);
});

test("the log forgets its oldest lines", () => {
  for (let i = 0; i <= 300; i++) chat.addSystem(`${i}`);
  expect([lines().length, words(lines()[0]!)]).toEqual([300, "1"]);
});

test("texts that turn the direction of reading lose their marks", () => {
  expect(sanitizeChatText("a\u202eb\u200b\tc\r\nd")).toBe("ab c d");
  expect(sanitizeChatText("a\r\nb", true)).toBe("a\nb");
  expect(sanitizeChatText("x".repeat(601))).toBe(`${"x".repeat(600)}…`);
  expect(sanitizeChatText({})).toBe("");
});

test.each([
  { raw: { itemId: "constructor" }, item: null },
  { raw: "sword", item: null },
  {
    raw: { itemId: "sword", plus: 99, rarity: "divine", bonuses: [{ id: "str" }], bound: 1 },
    item: { plus: 0, rarity: null, bonuses: [] },
  },
  {
    raw: { itemId: "sword", plus: 9, rarity: "epic", bonuses: [{ id: "str", value: 3, x: 1 }] },
    item: { plus: 9, rarity: "epic", bonuses: [{ id: "str", value: 3 }] },
  },
])("a linked item $raw", ({ raw, item }) => {
  const map = { items: { sword: { name: "Kılıç" } } } as unknown as MapInfo;
  if (item) expect(parseItemLink(map, raw)).toMatchObject({ itemId: "sword", qty: 1, ...item });
  else expect(parseItemLink(map, raw)).toBeNull();
});

test("one can follow a party member to another channel, not to another map", () => {
  const member = (more: Partial<PartyMember>) =>
    ({ id: 2, name: "Ali", online: true, mapId: "ova", channel: 2, ...more }) as PartyMember;
  const party = { members: [{ id: 1, name: "Ayşe" }, member({})], leaderId: 1 } as unknown as PartyView;
  const ids = (more: Partial<PartyMember>, name = "Ali") =>
    partyMemberActions(party, name, member(more), "ova#1").map(({ id }) => id);
  expect(ids({})).toEqual(["whisper", "channel", "leave"]);
  expect(ids({ mapId: "col" })).toEqual(["whisper", "leave"]);
  expect(ids({ online: false }, "Ayşe")).toEqual(["kick", "leave"]);
});

test("what cannot be said now stays in the input, with its links", () => {
  chat.insertLink("[Kılıç]", "a", 2);
  send.mockReturnValueOnce(false);
  enter("bak: [Kılıç]");
  expect(chat.input.value).toBe("bak: [Kılıç]");
  enter(chat.input.value);
  expect(send).toHaveBeenLastCalledWith("bak: [Kılıç]", ["a"]);
  expect(chat.input.value).toBe("");
});

test("what the server refuses comes back to be corrected, but only after other words", () => {
  enter("/f Burka akşam zindana gel");
  enter("buradayım");
  chat.takeBack("/f Burka akşam zindana gel");
  expect(chat.input.value).toBe("/f Burka akşam zindana gel");
  chat.takeBack("buradayım");
  expect(chat.input.value).toBe("/f Burka akşam zindana gel");
  enter("/f Burak akşam zindana gel");
  expect(chat.input.value).toBe("buradayım");
  enter("buradayım");
  expect(chat.input.value).toBe("");
});

test("a command doesn't follow words that were left in the input, but other words do", () => {
  const type = (text: string) => {
    chat.input.blur();
    chat.focus();
    for (const letter of text) {
      chat.input.value += letter;
      chat.input.dispatchEvent(new Event("input"));
    }
  };
  type("satılık 5");
  type("/5 kılıç");
  expect(chat.input.value).toBe("satılık 5/5 kılıç");
  type("/f Can gel");
  expect(chat.input.value).toBe("/f Can gel");
  type("/sikayet Can hile yapıyor");
  expect(chat.input.value).toBe("/sikayet Can hile yapıyor");
});

test("a quick answer names its receiver at once, whoever whispers next", () => {
  const type = (text: string) => {
    chat.input.value = text;
    chat.input.dispatchEvent(new Event("input"));
  };
  type("/r ");
  expect(chat.input.value).toBe("/r ");
  chat.addWhisper("in", "Burak", "şifre ne?");
  type("/r ");
  chat.addWhisper("in", "Ceren", "selam");
  expect(chat.input.value).toBe("/f Burak ");
});
