import { expect, test } from "vitest";
import { EMOTES, emoteById, emoteFromChat, emoteText } from "./emotes";

test.each([
  [" /ALKIŞ ", "alkis"],
  ["/Selam", "selam"],
  ["/HAYIR", "hayir"],
  ["/selam Ali", undefined],
  ["selam", undefined],
  ["/", undefined],
  ["/constructor", undefined],
])("the chat line %j is the emote %s", (line, id) => {
  expect(emoteFromChat(line)?.id).toBe(id);
});

test("a name is taken as it is", () => {
  expect(emoteText(EMOTES[0]!, "$& {ad}")).toBe("$& {ad} selam veriyor.");
});

test("only ids are found by id", () => {
  expect(emoteById("zafer")?.icon).toBe("🏆");
  expect(emoteById("merhaba")).toBeNull();
  expect(emoteById(undefined)).toBeNull();
});
