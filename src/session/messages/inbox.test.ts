// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import type { WorldRoom } from "#platform/server/room-link";
import { Inbox } from "./inbox";

test("a handler that fails does not keep the message from the next one", () => {
  const told = vi.spyOn(console, "error").mockReturnValue();
  navigator.sendBeacon = () => true;
  const room = new Map<string, (payload: unknown) => void>();
  const inbox = new Inbox({ onMessage: room.set.bind(room) } as unknown as WorldRoom);
  const shown = vi.fn();
  inbox.onMessage("kicked", () => {
    throw new TypeError("no window");
  });
  inbox.onMessage("kicked", shown);
  for (const reason of ["ilk", "son"]) room.get("kicked")!({ reason });
  expect(shown.mock.calls).toEqual([[{ reason: "ilk" }], [{ reason: "son" }]]);
  expect(told).toHaveBeenCalledOnce();
});
