import { expect, test } from "vitest";
import type { ZoneKind } from "#shared/protocol/catalogue/map-info";
import { ZoneBanners } from "./zone-banners";

test.each<{ way: [ZoneKind | null, number][]; said: (string | null)[] }>([
  {
    way: [
      ["town", 0],
      ["field", 1],
    ],
    said: ["town", "danger"],
  },
  {
    way: [
      [null, 0],
      ["field", 1],
      ["town", 2],
    ],
    said: [null, null, "safe"],
  },
  {
    way: [
      ["field", 0],
      ["boss", 1],
      ["field", 2],
      ["boss", 3],
      ["town", 4],
    ],
    said: ["field", "boss", null, "boss", "safe"],
  },
  {
    way: [
      ["town", 0],
      ["field", 1000],
      ["town", 2000],
      ["field", 15_999],
      ["town", 17_000],
      ["field", 18_000],
    ],
    said: ["town", "danger", "safe", null, "safe", "danger"],
  },
])("$way", ({ way, said }) => {
  const banners = new ZoneBanners();
  expect(way.map(([kind, now]) => banners.enter(kind, now)?.kind ?? null)).toEqual(said);
});
