/** A tour of the game for browsers that go their own ways with focus, presses, sliders and pictures. */

import type { EventEmitter } from "node:events";
import { cpSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, inject, test } from "vitest";
import type { Point } from "#shared/protocol/words";
import { raiseLevel } from "../../dev/server/simulation/experience";
import { type GameServer, startServer } from "../../dev/server/start-server";
import { hashPassword } from "../../dev/server/store/passwords";
import { drawNothing, drawSeldom, stayInWindow, until } from "./enter-world";
import { expectLand, showLand } from "./land-picture";

type Button = { button?: "left" | "right" };

/** Real mouse and keys; `key` is a character, or "Tab", "Enter", "Escape". */
export interface TourBrowser {
  goto(url: string): Promise<unknown>;
  evaluate<Args extends unknown[], Result>(run: (...args: Args) => Result, ...args: Args): Promise<Awaited<Result>>;
  /** Mouse buttons that the browser's driver can press and release. */
  buttons: readonly ("left" | "right")[];
  mouse: {
    move(x: number, y: number): Promise<void>;
    down(by?: Button): Promise<void>;
    up(by?: Button): Promise<void>;
  };
  keyboard: { down(key: string): Promise<void>; up(key: string): Promise<void> };
  screenshot(): Promise<Buffer>;
  close(): Promise<void>;
}

const NAME = "Tilki";

/**
 * Call at the top of a test file. `asAtHome` runs in the page, and imitates what the browser does only at players'
 * homes.
 */
export function tour(launch: () => Promise<TourBrowser>, asAtHome = () => {}): void {
  let server: GameServer;
  let browser: TourBrowser;
  let asked: string[];
  const player = () => server.world.playerNamed(NAME)!;

  beforeAll(async () => {
    const folder = `${inject("page")}-${process.pid}`;
    preparePage(folder, asAtHome);
    server = await startServer({ port: 0, page: folder });
    browser = await launch();
  });
  beforeEach(() => {
    asked = [];
  });
  afterAll(async () => {
    await browser?.close();
    await server?.stop();
  });

  /** The middle of a visible element, or another place across it, once it rests: windows move while they open. */
  const placeOf = async (selector: string, part = 0.5) => {
    let last = "";
    const { x, y, width, height } = await until(async () => {
      const box = await browser.evaluate(shownBox, selector).catch(() => null); // a page that is being left throws
      const rests = JSON.stringify(box) === last;
      last = JSON.stringify(box);
      return rests && box;
    });
    return { x: x + width * part, y: y + height / 2 };
  };
  const isShown = async (selector: string) => (await browser.evaluate(shownBox, selector)) !== null;
  const click = async (selector: string) => {
    const { x, y } = await placeOf(selector);
    await browser.mouse.move(x, y);
    await browser.mouse.down();
    await browser.mouse.up();
  };
  const press = async (key: string) => {
    await browser.keyboard.down(key);
    await browser.keyboard.up(key);
  };
  const write = async (text: string) => {
    for (const letter of text) await press(letter);
  };
  const written = (selector: string) =>
    browser.evaluate((selector) => document.querySelector<HTMLInputElement>(selector)?.value, selector);
  const talk = async ({ x, z }: Readonly<Point>, opened: string) => {
    Object.assign(player().state, { x: x + 1, z: z + 1 });
    await until(async () => {
      await press("e");
      return isShown(opened);
    });
  };
  const inWorld = async () => {
    await placeOf(".hud:not([hidden]) .skillbar");
    await browser.evaluate(() => document.querySelector(".curtain")?.classList.add("lifting")); // it takes long to draw here
    player().protected = true;
  };

  test("whoever signs in stands in the world", async () => {
    const { accounts, characters } = server.world;
    const account = accounts.add("tilki", "tilki@example.org", await hashPassword("uzun-sifre"));
    characters.create(account, NAME, "warrior", "");
    await browser.goto(`${server.url}/?q=low`);
    await click("[name=username]");
    await write("tilki");
    await click("[name=password]");
    await write("uzun-sifre");
    await click("#btn-login");
    await click(".char-play");
    await inWorld();
  });

  test("the mouse strikes and turns the camera, and whoever presses Enter meanwhile writes", async () => {
    (player().client.ref as EventEmitter).on("message", (data: Buffer) => {
      if (data[0] === 13) asked.push(data.toString("utf8", 2, 2 + (data[1]! & 31)));
    });
    for (const button of browser.buttons) {
      await browser.mouse.move(480, 60);
      await browser.mouse.down({ button });
      if (button === "left") await until(() => player().attackHeld);
      await press("Enter");
      await write("ilk");
      await until(async () => (await written(".chat-input")) === "ilk");
      await browser.mouse.up({ button });
      await press("Enter");
      await until(() => asked.includes("chat"));
      await until(() => !player().attackHeld);
      asked = [];
    }
  });

  test("a wolf falls to keys", async () => {
    const { room, state } = player();
    const prey = [...room.monsters.values()].find(({ state }) => state.type === "wolf" && !state.dead)!;
    prey.state.hp = 1;
    await press("Tab");
    await browser.keyboard.down(" ");
    await until(() => {
      Object.assign(state, { x: prey.state.x, z: prey.state.z - 1.5 });
      return prey.state.dead;
    });
    await browser.keyboard.up(" ");
  });

  test("sliders are pulled, boxes ticked, and the next key is the game's", async () => {
    await click(".hud-gear");
    const slider = ".options-window input[type=range]";
    const start = await placeOf(slider, 0.2);
    await browser.mouse.move(start.x, start.y);
    await browser.mouse.down();
    await until(async () => {
      const end = await placeOf(slider, 0.9);
      await browser.mouse.move((start.x + end.x) / 2, end.y);
      await browser.mouse.move(end.x, end.y);
      return (await browser.evaluate(shareOf, slider)) > 0.8;
    });
    await browser.mouse.up();

    const box = ".options-window input[type=checkbox]";
    const isTicked = () => browser.evaluate((box) => document.querySelector<HTMLInputElement>(box)!.checked, box);
    const wasTicked = await isTicked();
    await click(box);
    expect(await isTicked()).toBe(!wasTicked);
    await browser.keyboard.down("w");
    await until(() => player().direction.z !== 0 || player().direction.x !== 0);
    await browser.keyboard.up("w");
    await until(() => player().direction.z === 0 && player().direction.x === 0);
    await press("Escape");
    await until(async () => !(await isShown(".options-window")));
  });

  test("an open list keeps the keys, and gives them back when it has closed", async () => {
    await talk(player().room.info.market!, ".market");
    const list = ".mk-category";
    await click(list);
    if (await browser.evaluate(() => CSS.supports("selector(:open)"))) {
      // Not in Safari, whose lists open outside the page.
      await until(() => browser.evaluate((list) => document.querySelector(`${list}:open`) !== null, list));
      await press("c");
      expect(await isShown(".points-panel.stats")).toBe(false);
    }
    await browser.evaluate((selector) => {
      const list = document.querySelector<HTMLElement>(selector)!;
      list.blur(); // closes it
      list.focus();
    }, list);
    await press("c");
    await placeOf(".points-panel.stats");
    expect(await written(list)).toBe("");
    await press("c");
    await press("Escape");
    await until(async () => !(await isShown(".market")));
  });

  test("gold counts as the game writes it, and the next amount takes the place of the last", async () => {
    player().character.gold = 2_000_000;
    player().refresh();
    await talk(player().room.info.storage!, ".storage-win");
    await click(".storage-win .gd-gold");
    await write("1.500.000");
    await click(".storage-win .gd-row .ok");
    await until(() => player().character.gold === 500_000);
    await click(".storage-win .gd-gold");
    await write("200.000");
    await click(".storage-win .gd-row .ok");
    await until(() => player().character.gold === 300_000);
    await press("Escape");
    await until(async () => !(await isShown(".storage-win")));
  });

  test("a pressed button looks so, and its click counts though news have come meanwhile", async () => {
    const friend = { id: 7, name: "Kurt", cls: "mage", level: 5, online: true, mapName: "" } as const;
    const view = { friends: [friend], blocked: [], requests: [], limit: 50 };
    await press("o");
    await until(() => asked.includes("social"));
    const remove = ".fr-row [data-act=remove]";
    await until(() => {
      player().send("social", view);
      return isShown(remove);
    });
    await new Promise((passed) => setTimeout(passed, 1_000)); // clicks on a row that has just appeared don't count
    const { x, y } = await placeOf(remove);
    await browser.mouse.move(x, y);
    const look = () =>
      browser.evaluate((remove) => getComputedStyle(document.querySelector(remove)!).transform, remove);
    const before = await look();
    await browser.mouse.down();
    await until(async () => (await look()) !== before);
    player().send("social", { ...view, friends: [{ ...friend, level: 6 }] });
    await new Promise((passed) => setTimeout(passed, 300));
    await browser.mouse.up();
    await until(() => asked.includes("friendRemove"));
    await press("Escape");
  });

  test("a gate leads to the next land", async () => {
    const gate = player().room.info.gates.find(({ targetName }) => targetName === "Fısıltı Vadisi")!;
    raiseLevel(player().character, 25);
    player().refresh();
    await until(() => {
      Object.assign(player().state, { x: gate.x, z: gate.z - 3.6 });
      return browser.evaluate(() =>
        Array.from(document.querySelectorAll(".gate-hint")).some((hint) => hint.textContent.includes("Geç")),
      );
    });
    await press("e");
    await until(() => server.world.playerNamed(NAME)?.room.map.id === "vadi");
    await inWorld();
  });

  test("when its room has closed, the keys lead back", async () => {
    const { room } = player();
    await room.disconnect();
    await placeOf(".overlay button");
    await press("Tab");
    await press("Enter");
    await until(() => ![undefined, room].includes(server.world.playerNamed(NAME)?.room));
    await inWorld();
  });

  // Has to be the last test: a busy machine draws so slowly that the server drops the player.
  test("the land can be seen", async () => {
    await until(() => browser.evaluate(() => !document.querySelector(".curtain")));
    await browser.evaluate(showLand);
    await expectLand(await browser.screenshot());
  });
}

/** Writes the scripts into the page itself: not every driver can run them before the page's own. */
function preparePage(folder: string, asAtHome: () => void): void {
  cpSync(inject("page"), folder, { recursive: true });
  const start = join(folder, "index.html");
  const scripts = [drawNothing, drawSeldom, stayInWindow, asAtHome].map((script) => `(${script})();`).join("");
  const html = readFileSync(start, "utf8");
  writeFileSync(
    start,
    html.replace("<head>", () => `<head><script>${scripts}</script>`),
  );
}

/** Runs in the page: how far a slider is pulled. */
function shareOf(selector: string): number {
  const { value, min, max } = document.querySelector<HTMLInputElement>(selector)!;
  return (Number(value) - Number(min)) / (Number(max) - Number(min));
}

/** Runs in the page. */
function shownBox(selector: string): { x: number; y: number; width: number; height: number } | null {
  for (const element of document.querySelectorAll(selector)) {
    const { x, y, width, height } = element.getBoundingClientRect();
    if (width > 0 && element.checkVisibility({ visibilityProperty: true })) return { x, y, width, height };
  }
  return null;
}
