import { expect, test } from "vitest";
import { tradeRefusalText } from "./trade-rules";

test.each([
  ["far", "Ece çok uzakta. Ticaret için yanına git (en fazla 6 metre)."],
  ["send", ""],
  ["toString", ""],
])("the refusal %s reads %j", (code, text) => {
  expect(tradeRefusalText(code, "Ece")).toBe(text);
});
