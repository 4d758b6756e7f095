import { expect, test, vi } from "vitest";
import { GameEventBus } from "./game-events";

test("a listener that leaves during an emit does not cut off those after it", () => {
  const bus = new GameEventBus();
  const calls: string[] = [];
  const leave = bus.on("levelUp", () => {
    calls.push("first");
    leave();
    bus.on("levelUp", () => calls.push("late"));
  });
  bus.on("levelUp", () => calls.push("second"));
  bus.emit("levelUp", { level: 2 });
  expect(calls).toEqual(["first", "second"]);
  bus.emit("levelUp", { level: 3 });
  expect(calls).toEqual(["first", "second", "second", "late"]);
});

test("a failing listener stops nobody and is reported once", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const bus = new GameEventBus();
  const heard = vi.fn();
  bus.on("pickup", () => {
    throw new Error("broken");
  });
  bus.on("pickup", heard);
  bus.emit("pickup", { gold: true });
  bus.emit("pickup", { gold: false });
  expect(heard).toHaveBeenCalledTimes(2);
  expect(warn).toHaveBeenCalledTimes(1);
  warn.mockRestore();
});
