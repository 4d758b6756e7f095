import { expect, test } from "vitest";
import { MAIL_EXPIRING_TEXT, MAIL_GIFT_TEXT, mailExpiryText, mailPostage, mailRefusal } from "./mail-rules";

test("postage grows with the items", () => {
  const settings = { mail_postage_gold: 100, mail_postage_item_gold: 20 };
  expect(mailPostage(settings, 3)).toBe(160);
  expect(mailPostage(settings, -1)).toBe(100);
});

test("gifts and expiring items stay", () => {
  expect(mailRefusal({ bound: true, expiresAt: 1 })).toBe(MAIL_GIFT_TEXT);
  expect(mailRefusal({ expiresAt: 0 })).toBe(MAIL_EXPIRING_TEXT);
  expect(mailRefusal({})).toBeNull();
});

test.each([
  [-1, "1 saatten az"],
  [3_600_000, "1 saat"],
  [86_399_999, "23 saat"],
  [3 * 86_400_000, "3 gün"],
])("%d ms read %s", (ms, text) => {
  expect(mailExpiryText(ms)).toBe(text);
});
