// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { inTurn } from "./frame-parts";

test("a part that fails in every frame takes nothing else with it, and is reported once", () => {
  const told = vi.spyOn(console, "error").mockReturnValue();
  navigator.sendBeacon = () => true;
  const drawn = vi.fn();
  const frame = inTurn({
    spot() {
      throw new TypeError("no spot");
    },
    picture: drawn,
  });
  frame(16, 0.016);
  frame(32, 0.016);
  expect(drawn.mock.calls).toEqual([
    [16, 0.016],
    [32, 0.016],
  ]);
  expect(told).toHaveBeenCalledOnce();
});

test("a long frame that nobody sees goes on in the next one", () => {
  let time = 0;
  vi.spyOn(performance, "now").mockImplementation(() => time);
  const done: string[] = [];
  let isHidden = true;
  const part = (name: string) => () => {
    done.push(name);
    time += 20;
  };
  const frame = inTurn({ land: part("land"), people: part("people"), names: part("names") }, () => isHidden);
  frame(0, 0);
  expect(done).toEqual(["land", "people"]);
  frame(0, 0);
  expect(done).toEqual(["land", "people", "names"]);
  isHidden = false;
  frame(0, 0);
  expect(done).toHaveLength(6);
});
