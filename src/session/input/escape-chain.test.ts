// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import type { WorldParts } from "#session/parts/world-parts";
import { confirmDialog, isConfirmOpen } from "#ui/frame/dialogs";
import { escapeChain, escapeKeepingWindows } from "./escape-chain";

test("Escape closes a question and lets the character run on", () => {
  const endJourney = vi.fn();
  void confirmDialog(document.body, "Emin misin?");
  escapeChain({ movement: { endJourney } } as unknown as WorldParts);
  expect([isConfirmOpen(), endJourney.mock.calls]).toEqual([false, []]);
});

test("Escape closes one thing a press, in a fixed order, and then opens the menu", () => {
  const open = new Set<string>();
  const closed: string[] = [];
  const thing = (name: string) => {
    open.add(name);
    return () => open.delete(name) && closed.push(name) > 0;
  };
  const isClosed = { close: () => false };
  const parts = {
    guild: { rankings: { close: thing("rankings") }, guild: { close: thing("guild") } },
    character: { close: thing("character") },
    calendar: { escape: thing("calendar") },
    season: { escape: thing("season") },
    progress: { escape: thing("achievements") },
    social: { closeWindow: thing("friends"), clearTarget: thing("player") },
    target: { targetId: null, select: () => {} },
    worldMap: { closeBig: thing("map") },
    movement: { endJourney: thing("journey") },
    ui: {
      endChoice: thing("choice of an item"),
      closeQuestDialog: thing("quest dialog"),
      escape: thing("town and bag"),
      windows: {
        journal: { close: thing("journal") },
        ...{ inventory: isClosed, pets: isClosed, shop: isClosed, recipes: isClosed },
      },
    },
    mail: { escape: thing("mail") },
    dungeon: { close: thing("dungeon gate") },
    autoHunt: { escape: thing("auto-hunt") },
    trade: { cancel: thing("trade") },
    options: { back: thing("options") },
    channels: { close: thing("channels") },
    touch: { escape: () => false },
    menu: { back: thing("menu"), open: () => closed.push("(menu opens)") },
  } as unknown as WorldParts;
  const things = open.size;
  for (let press = 1; press <= things + 1; press++) {
    escapeChain(parts);
    expect(closed).toHaveLength(press);
  }
  expect(closed).toEqual([
    "choice of an item",
    "journey",
    "menu",
    "channels",
    "quest dialog",
    "journal",
    "options",
    "map",
    "trade",
    "auto-hunt",
    "friends",
    "calendar",
    "season",
    "achievements",
    "dungeon gate",
    "mail",
    "town and bag",
    "guild",
    "rankings",
    "character",
    "player",
    "(menu opens)",
  ]);
});

test("the Escape that leaves full screen takes back a trade that the partner could accept, and nothing else", () => {
  const cancel = vi.fn(() => true);
  const leave = (isConfirmed: boolean) =>
    escapeKeepingWindows({ ui: { endChoice: () => false }, trade: { isConfirmed, cancel } } as unknown as WorldParts);
  leave(false);
  expect(cancel).not.toHaveBeenCalled();
  leave(true);
  expect(cancel).toHaveBeenCalledOnce();
});
