// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import { BuffBar } from "./buff-bar";

const CRY = {
  name: "Nara",
  kind: "buff",
  effects: [{ stat: "attack_pct", base: 10, perLevel: 5 }],
  durationMs: 8000,
} as unknown as SkillDef;
const WELL = { dead: false, stunned: false, status: "" };

let bar: BuffBar;
const text = (part: string) => document.querySelector(`.buff-${part}`)?.textContent;

beforeEach(() => {
  document.body.replaceChildren();
  bar = new BuffBar(document.body, { warrior_warcry: CRY });
});

test("a buff counts down from its message and goes with the server's list", () => {
  bar.onBuff("warrior_warcry", 8000, 3, 0);
  bar.update(100, "", WELL);
  expect(text("secs")).toBe("8");
  expect(document.querySelector<HTMLElement>(".buff-warcry")?.title).toContain("20");
  bar.update(2000, "", WELL);
  expect(bar.shown).toEqual([]);

  bar.onBuff("warrior_warcry", 8000, 3, 3000);
  bar.update(3100, "warrior_warcry", WELL);
  bar.onBuff("warrior_warcry", 8000, 3, 5000); // once more, while it works
  bar.update(9500, "warrior_warcry", WELL);
  expect(text("secs")).toBe("4");
  bar.update(9600, "", WELL);
  expect(bar.shown).toEqual([]);
});

test("poison piles up; death heals what ails, but leaves the scroll", () => {
  bar.onBuff("xp_scroll", 125_000, 1, 0);
  bar.onDebuff("poison", 5000, 0, 2);
  bar.onDebuff("stun", 3000, 0);
  const listed = { ...WELL, stunned: true, status: "poison:2" };
  bar.update(0, "xp_scroll", listed);
  expect([text("secs"), text("stacks")]).toEqual(["3dk", "×2"]);
  bar.onDebuff("poison", 5000, 100, 3);
  bar.update(100, "xp_scroll", { ...listed, stunned: false });
  expect([bar.shown, text("stacks")]).toEqual([["xp_scroll", "poison"], "×3"]);
  bar.update(200, "xp_scroll", { ...listed, dead: true });
  expect(bar.shown).toEqual(["xp_scroll"]);
});
