import { expect, test, vi } from "vitest";
import { PendingRequests } from "./pending-requests";

test("a request waits for its answer, or eight seconds", () => {
  const pending = new PendingRequests();
  const changed = vi.fn();
  pending.onChange(changed);
  expect(pending.begin("shopBuy", 1000)).toBe(true);
  expect(pending.begin("shopBuy", 5000)).toBe(false);
  pending.resolve("upgrade");
  pending.expire(8999);
  expect(pending.isPending("shopBuy")).toBe(true);
  expect(changed).toHaveBeenCalledTimes(1);
  pending.expire(9000);
  expect(pending.isPending("shopBuy")).toBe(false);
  expect(changed).toHaveBeenCalledTimes(2);
});

test("a purchase that is queued while the connection is down cannot be repeated", () => {
  const pending = new PendingRequests();
  pending.begin("shopBuy", 0);
  pending.hold();
  pending.expire(20_000);
  expect(pending.begin("shopBuy", 20_000)).toBe(false);
  pending.resume(25_000);
  pending.expire(32_999);
  expect(pending.isPending("shopBuy")).toBe(true);
  pending.expire(33_000);
  expect(pending.begin("shopBuy", 33_000)).toBe(true);
});
