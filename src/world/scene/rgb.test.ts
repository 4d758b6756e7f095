import { expect, test, vi } from "vitest";
import { parseHexColor } from "./rgb";

test("a wrong colour shows in magenta and is reported once", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  expect(parseHexColor(" #FF8000 ")).toEqual([1, 128 / 255, 0]);
  expect(parseHexColor("red")).toEqual([1, 0, 1]);
  expect(parseHexColor("#12345")).toEqual([1, 0, 1]);
  expect(warn).toHaveBeenCalledTimes(1);
  warn.mockRestore();
});
