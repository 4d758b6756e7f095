// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { CharacterList } from "#shared/protocol/http";
import { showCharacterSelect } from "./character-select";

test("after the first choice nothing else can be pressed, and it is the one that counts", async () => {
  const about = { cls: "mage", level: 1, mapId: "ova", mapName: "Ova", channel: 1 };
  const characters = [
    { ...about, id: 1, name: "Ada" },
    { ...about, id: 2, name: "Can", channel: 2 },
  ];
  const channels = { ova: [1, 2].map((channel) => ({ channel, status: "normal" })) };
  const choice = showCharacterSelect(document.body, { characters, max: 4, channels } as unknown as CharacterList);
  const buttons = [...document.querySelectorAll("button")];
  expect(buttons.some(({ disabled }) => disabled)).toBe(false);
  expect([...document.querySelectorAll("select")].map(({ value }) => value)).toEqual(["1", "2"]);
  for (const button of buttons) button.click();
  expect(buttons.every(({ disabled }) => disabled)).toBe(true);
  expect(await choice).toEqual({ kind: "play", id: 1, channel: 1 });
});
