import { beforeEach, expect, test, vi } from "vitest";
import { PendingRequests } from "./pending-requests";

const ping = vi.fn((answered: () => void) => answered());
const changed = vi.fn();
let pending: PendingRequests;
beforeEach(() => {
  vi.clearAllMocks();
  pending = new PendingRequests(ping);
  pending.onChange(changed);
});

test("a request waits for its answer, or eight seconds", () => {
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

test("on a line that is dead without a word nothing is given up, and it is asked only now and then", () => {
  ping.mockImplementation(() => {});
  pending.begin("shopBuy", 0);
  for (let now = 0; now <= 60_000; now += 100) pending.expire(now);
  expect(pending.isPending("shopBuy")).toBe(true);
  expect(ping).toHaveBeenCalledTimes(53);
  ping.mock.lastCall![0]();
  expect(pending.isPending("shopBuy")).toBe(false);
});
