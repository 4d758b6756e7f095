// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { buildRequestStack, RequestCards } from "./request-cards";

test("the newest request is the last, but for those that stay for minutes: small screens show only the last", () => {
  const stack = buildRequestStack(document.body);
  const cards = new RequestCards<string>(stack, "", "Kabul", () => {});
  cards.show("party", ["party"], 30_000);
  cards.show("trade", ["trade"], 30_000);
  cards.show("guild", ["guild"], 600_000);
  expect([...stack.querySelectorAll(".fp-text")].map((text) => text.textContent)).toEqual(["guild", "party", "trade"]);
});
