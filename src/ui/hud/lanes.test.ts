// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { type HudPart, hudPart } from "./lanes";

test("the lightest wait where the front lane is too low for all, and come back when there is room", () => {
  let resized = () => {};
  vi.stubGlobal(
    "ResizeObserver",
    class {
      constructor(told: () => void) {
        resized = told;
      }
      observe() {}
    },
  );
  const heights = { "boss-bar": 60, "target-frame": 70, toast: 90, banner: 40 } satisfies Partial<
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
  expect(shownIn(170)).toEqual(["boss-bar", "target-frame", "banner"]);
  expect(shownIn(100)).toEqual(["boss-bar", "banner"]);
  expect(shownIn(260)).toEqual(names);

  lane.querySelector<HTMLElement>(".boss-bar")!.style.position = "fixed"; // placed outside of its lane
  expect(shownIn(75)).toEqual(["boss-bar", "target-frame"]);
  expect(shownIn(10)).toEqual(["boss-bar"]);
});
