import { expect, test } from "vitest";
import { countryList, countryName, flagCell, flagSprite } from "./flags";

test("the cells follow the atlas", () => {
  expect(flagCell("ad")).toEqual({ col: 0, row: 0 });
  expect(flagCell("tr")).toEqual({ col: 24, row: 8 });
  expect(flagCell("xk")).toEqual({ col: 24, row: 9 });
  expect(flagCell("TR")).toBeNull();
  expect(flagSprite("tr", 16)).toEqual({ size: "400px 120px", position: "-384px -96px" });
  expect(flagSprite("", 16)).toBeNull();
});

test("countries have Turkish names in Turkish order, the own one first", () => {
  const names = countryList().map(({ name }) => name);
  expect(names).toHaveLength(250);
  expect(names[0]).toBe("Türkiye");
  expect(names.indexOf("Çin")).toBeLessThan(names.indexOf("Danimarka"));
  expect(countryName("no code")).toBe("NO CODE");
});
