// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { WorldRoom } from "#platform/server/room-link";
import { EarlyMessages } from "./early-messages";

let arrive: (type: string, payload: unknown) => void;
let early: EarlyMessages;
const log: unknown[] = [];
const note = (name: string) => (payload: unknown) => void log.push([name, payload]);

vi.mock("#platform/page/error-reports"); // `open` reports each type without a handler
beforeEach(() => {
  log.length = 0;
  const room = new Map<string, (payload: unknown) => void>();
  early = new EarlyMessages({
    onMessage: (type: string, handler: (payload: unknown) => void) => room.set(type, handler),
  } as unknown as WorldRoom);
  arrive = (type, payload) => room.get(type)!(payload);
});

test("a late window gets the last view, and every event in the order of arrival", () => {
  arrive("guild", 1);
  arrive("calendar", 1);
  arrive("guildChat", 2);
  arrive("calendar", 2);
  arrive("guild", 3);
  arrive("trade", 1);
  early.route({ calendar: note("calendar"), trade: note("trade") });
  early.route({ guild: note("guild"), guildChat: note("chat") });
  arrive("trade", 2); // has a handler, but `open` was not called yet
  expect(log).toEqual([]);
  early.open();
  arrive("trade", 3);
  expect(log).toEqual([
    ["calendar", 2],
    ["trade", 2],
    ["guild", 1],
    ["chat", 2],
    ["guild", 3],
    ["trade", 3],
  ]);
});

test("answers to a friend request wait among the other news of the circle", () => {
  arrive("social", "view");
  early.receive("socialResult", { action: "social", ok: true });
  arrive("whisper", "psst");
  arrive("whisper", "hey");
  early.route({ social: note("social"), socialResult: note("result"), whisper: note("whisper") });
  early.open();
  expect(log.map((entry) => (entry as unknown[])[0])).toEqual(["social", "result", "whisper", "whisper"]);
});

test("a kept message still tells when it came", () => {
  const clock = vi.spyOn(performance, "now").mockReturnValue(1000);
  arrive("veins", "ore");
  clock.mockReturnValue(21_000);
  const set = vi.fn();
  early.route({ veins: set });
  early.open();
  expect(set).toHaveBeenCalledExactlyOnceWith("ore", 1000);
  clock.mockRestore();
});
