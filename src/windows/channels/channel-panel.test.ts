// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { holdPress } from "#testing/hold-press";
import { ChannelPanel } from "./channel-panel";
import { bossesOnChannel } from "./channel-rows";

let panel: ChannelPanel;
const actions = { switchTo: vi.fn(), refresh: vi.fn() };
const find = <E extends HTMLElement>(selector: string) => document.querySelector<E>(selector)!;

beforeEach(() => {
  vi.clearAllMocks();
  document.body.replaceChildren();
  panel = new ChannelPanel(document.body, document.body, actions);
});

test("a map without channels shows nothing and opens nothing", () => {
  panel.apply({ channel: 0, list: [] });
  panel.open();
  expect(find(".channel-badge").hidden).toBe(true);
  expect(panel.close()).toBe(false);
  expect(actions.refresh).not.toHaveBeenCalled();
});

test("only another channel that is not full can be chosen", () => {
  panel.apply({
    channel: 1,
    list: [
      { channel: 1, status: "normal" },
      { channel: 2, status: "full" },
      { channel: 3, status: "empty" },
    ],
  });
  const rows = [...document.querySelectorAll<HTMLButtonElement>(".ch-row")];
  expect(rows.map((row) => [row.textContent, row.disabled])).toEqual([
    ["Kanal 1 · Normal (buradasın)", true],
    ["Kanal 2 · Dolu", true],
    ["Kanal 3 · Boş", false],
  ]);
  for (const row of rows) row.click();
  expect(actions.switchTo).toHaveBeenCalledExactlyOnceWith(3);
});

test("a channel that is being pressed stays until it is let go", async () => {
  const list = [{ channel: 2, status: "normal" as const }];
  panel.apply({ channel: 1, list });
  const row = find(".ch-row");
  const letGo = holdPress(row);
  panel.apply({ channel: 1, list: [{ channel: 2, status: "full" }] });
  expect(row.isConnected).toBe(true);
  letGo();
  await vi.waitFor(() => expect(find(".ch-row").textContent).toBe("Kanal 2 · Dolu"));
});

test("the change shows its bar until the server ends it", () => {
  panel.apply({ channel: 1, list: [] });
  panel.open();
  expect(panel.onCast({ kind: "start", ms: 5000, channel: 3 }, 0)).toBeNull();
  expect(panel.close()).toBe(false);
  panel.frame(9000);
  expect(find(".cast-bar").hidden).toBe(false);
  expect(find(".cast-fill").style.width).toBe("100.0%");
  expect(panel.onCast({ kind: "end", reason: "Savaştasın" }, 9100)).toBe("Savaştasın");
  panel.frame(9200);
  expect(find(".cast-bar").hidden).toBe(true);
});

test("its bar goes by itself when the end got lost with the line", () => {
  panel.onCast({ kind: "start", ms: 5000, channel: 3 }, 0);
  panel.frame(11_000);
  expect([panel.casting, find(".cast-bar").hidden]).toEqual([false, true]);
});

test("bosses of other channels are left out", () => {
  const rows = [{ id: 1 }, { id: 2, channel: 1 }, { id: 3, channel: 2 }] as never[];
  expect(bossesOnChannel(rows, 0)).toHaveLength(2);
  expect(bossesOnChannel(rows, 2)).toEqual([rows[0], rows[2]]);
});
