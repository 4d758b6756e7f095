// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { type HudPart, hudPart } from "./lanes";

let resized = () => {};
beforeEach(() => {
  document.body.replaceChildren();
  vi.stubGlobal(
    "ResizeObserver",
    class {
      constructor(told: () => void) {
        resized = told;
      }
      observe() {}
    },
  );
});

test("the lightest wait where the front lane is too low for all, and come back when there is room", () => {
  const heights = { "boss-bar": 60, "target-frame": 70, "dl-chip": 40, toast: 90 } satisfies Partial<
    Record<HudPart, number>
  >;
  const names = Object.keys(heights) as (keyof typeof heights)[];
  const parts = names.toReversed().map((name) => hudPart(name, document.body));
  for (const part of parts) {
    vi.spyOn(part, "offsetHeight", "get").mockReturnValue(heights[part.className as keyof typeof heights]);
  }
  const lane = parts[0]!.parentElement!;
  const room = vi.spyOn(lane, "clientHeight", "get");
  const shownIn = (height: number) => {
    room.mockReturnValue(height);
    resized();
    return [...lane.children].filter((part) => !part.matches(".waits")).map(({ classList }) => classList[0]);
  };
  expect(shownIn(260)).toEqual(names);
  expect(shownIn(170)).toEqual(["boss-bar", "target-frame", "dl-chip"]);
  expect(shownIn(100)).toEqual(["boss-bar", "dl-chip"]);
  expect(shownIn(260)).toEqual(names);

  const boss = lane.querySelector<HTMLElement>(".boss-bar")!;
  boss.style.position = "fixed"; // placed outside of its lane
  expect(shownIn(75)).toEqual(["boss-bar", "target-frame"]);
  expect(shownIn(10)).toEqual(["boss-bar"]);
});

test("news show one after the other, and what is being read stays for them", () => {
  const shown = new Set<HudPart>();
  const parts = (["toast", "banner", "ach-toast"] satisfies HudPart[]).map((name) => {
    const part = hudPart(name, document.body);
    vi.spyOn(part, "offsetHeight", "get").mockImplementation(() => (shown.has(name) ? 50 : 0));
    return part;
  });
  vi.spyOn(parts[0]!.parentElement!, "clientHeight", "get").mockReturnValue(900);
  const seenAfter = (change: () => unknown) => {
    change();
    resized();
    return parts.filter((part) => part.offsetHeight > 0 && !part.matches(".waits")).map(({ className }) => className);
  };
  expect(seenAfter(() => shown.add("ach-toast"))).toEqual(["ach-toast is-read"]);
  expect(seenAfter(() => shown.add("banner"))).toEqual(["ach-toast is-read"]);
  expect(seenAfter(() => shown.add("toast"))).toEqual(["toast is-read"]); // the player's own
  expect(seenAfter(() => shown.delete("toast"))).toEqual(["banner is-read"]);
  expect(seenAfter(() => shown.delete("banner"))).toEqual(["ach-toast is-read"]);
});

test("messages are told how much stands above them, so that they stay where they are", () => {
  const boss = hudPart("boss-bar", document.body);
  const height = vi.spyOn(boss, "offsetHeight", "get");
  vi.spyOn(hudPart("toast", document.body), "offsetHeight", "get").mockReturnValue(50);
  vi.spyOn(boss.parentElement!, "clientHeight", "get").mockReturnValue(300);
  const aboveMessages = (bossHeight: number) => {
    height.mockReturnValue(bossHeight);
    resized();
    return boss.parentElement!.style.getPropertyValue("--above");
  };
  expect([0, 60, 0].map(aboveMessages)).toEqual(["0px", "60px", "0px"]);
});

test("what waited in front is seen in the lane where it stands once the phone is turned", () => {
  const onItsSide = Object.assign(new EventTarget(), { matches: false });
  vi.stubGlobal("matchMedia", () => onItsSide);
  const strip = hudPart("dz-strip", document.body);
  vi.spyOn(strip, "offsetHeight", "get").mockReturnValue(42);
  resized();
  expect(strip.matches(".lane-front > .waits")).toBe(true);

  onItsSide.matches = true;
  onItsSide.dispatchEvent(new Event("change"));
  expect(strip.matches(".lane-self > :not(.waits)")).toBe(true);
});
