// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { NameTag } from "./name-tag";

let tag: NameTag;
const texts = (): string[] => [...tag.element.children].map((child) => `${child.className}:${child.textContent}`);

beforeEach(() => {
  document.body.replaceChildren();
  tag = new NameTag(document.body, "player");
});

test("crown, title and name stand in this order, whatever came first", () => {
  tag.setName("Ayşe", 12);
  tag.setTitle({ minLevel: 10, title: "Akıncı", color: "#00ff00" }, true);
  tag.setVip(11, true);
  expect(texts()).toEqual([
    "nametag-crown sparkle:11",
    "nametag-title top:Akıncı",
    "nametag-name:Ayşe  Sv.12",
    "nametag-hp:",
  ]);
  tag.setVip(0, false);
  tag.setTitle(null);
  expect(texts()).toEqual(["nametag-name:Ayşe  Sv.12", "nametag-hp:"]);
});

test.each([
  { rule: "a healthy player has no bar", hp: 100, max: 100, always: false, width: null },
  { rule: "a hurt one has", hp: 99, max: 100, always: false, width: "99.0%" },
  { rule: "a monster always has", hp: 100, max: 100, always: true, width: "100.0%" },
  { rule: "nobody has at 0", hp: 0, max: 100, always: true, width: null },
  { rule: "nobody has without a maximum", hp: 5, max: 0, always: true, width: null },
])("$rule", ({ hp, max, always, width }) => {
  tag.setHp(hp, max, always);
  const bar = tag.element.querySelector<HTMLElement>(".nametag-hp > div")!;
  expect(tag.element.classList.contains("show-hp")).toBe(width !== null);
  if (width) expect([bar.style.width, tag.element.title]).toEqual([width, `${hp} / ${max}`]);
});

test("a frame shows by its id, and none for what is no plain word", () => {
  tag.setFrame("gold");
  expect(tag.element.querySelector(".name-frame[data-frame=gold]")).not.toBeNull();
  for (const frame of ["Gold", "a-b", "x y", ""]) {
    tag.setFrame(frame);
    expect(tag.element.querySelector(".nametag-name")!.className, frame).toBe("nametag-name");
  }
});

test("an unchanged tag never touches the document", async () => {
  const write = (): void => {
    tag.setName("Ayşe", 12);
    tag.setFrame("gold");
    tag.setVip(3, true);
    tag.setHp(50, 100);
  };
  write();
  const changed = vi.fn();
  const observer = new MutationObserver(changed);
  observer.observe(tag.element, { subtree: true, childList: true, attributes: true, characterData: true });
  write();
  await Promise.resolve();
  expect(changed).not.toHaveBeenCalled();
});
