import { expect, test, vi } from "vitest";
import { RecyclingPool } from "./recycling-pool";

test("the oldest in use starts anew when none is free", () => {
  const recycled = vi.fn();
  const pool = new RecyclingPool(3, (index) => `item ${index}`, recycled);
  expect([pool.acquire(), pool.acquire(), pool.acquire()]).toEqual(["item 0", "item 1", "item 2"]);
  pool.releaseWhere((item) => item === "item 1");
  expect(pool.active).toEqual(["item 0", "item 2"]);
  expect(pool.acquire()).toBe("item 1");
  expect(recycled).not.toHaveBeenCalled();
  expect(pool.acquire()).toBe("item 0");
  expect(recycled).toHaveBeenCalledExactlyOnceWith("item 0");
  expect(pool.active).toEqual(["item 2", "item 1", "item 0"]);
});
