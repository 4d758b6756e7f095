// @vitest-environment happy-dom
/**
 * A player on a phone's slow line presses one thing after another, faster than the answers arrive, and gets them all.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { RunningSession } from "#session/session-state";
import type { Player } from "../server/room/player";
import { dropItem } from "../server/simulation/loot";
import type { GameServer } from "../server/start-server";
import { newItem, putIntoBag } from "../server/store/bag";
import { Market } from "../server/store/market";
import { startTestServer } from "../server/test-player";
import { BadLine } from "./bad-line";
import { press, pressKey, seen } from "./page-hands";
import { pass } from "./virtual-time";
import { newcomer, playWholeClient } from "./whole-client";

const GEAR = ["sword", "armor", "shield", "helmet", "boots", "necklace", "earring", "bracelet", "ring"];

let server: GameServer;
let line: BadLine;
let session: RunningSession;
let player: Player;
beforeAll(async () => {
  server = await startTestServer();
  line = BadLine.to(server);
  const { character, token } = await newcomer(server, "Ayla");
  Object.assign(character, { level: 20, gold: 50_000, statPoints: 9 });
  ({ session } = await playWholeClient(line.url, token));
  player = server.world.playerNamed("Ayla")!;
  player.protected = true;
});
afterAll(async () => {
  line.close();
  await server.stop();
});

async function fillBag(...families: string[]): Promise<void> {
  const { character } = player;
  character.bag.fill(null);
  character.equipped = {};
  for (const family of families) putIntoBag(character, newItem(`${family}_l1`));
  player.refresh();
  session.parts.ui.inventory.open();
  await pass(200);
}
async function talkTo(role: "merchant" | "market"): Promise<void> {
  const { x, z } = player.room.info[role]!;
  Object.assign(player.state, { x: x + 1, z: z + 1 });
  await pass(500);
  session.parts.ui.interact();
  await pass(200);
}

const inBag = () => player.character.bag.filter((item) => item !== null);
const uidOf = new Map<string, string>();
const click = (family: string, about: MouseEventInit, type = "click") =>
  seen(`.inventory [data-uid="${uidOf.get(family)}"]`).dispatchEvent(new MouseEvent(type, { bubbles: true, ...about }));

interface Wish<T> {
  what: string;
  begin(): Promise<void>;
  things: readonly T[];
  press(thing: T): void;
  done(): number;
}
const wish = <T>(about: Wish<T>) => about as Wish<unknown>;

test.each([
  wish({
    what: "gear that is put on",
    begin: () => fillBag(...GEAR),
    things: GEAR,
    press(family) {
      click(family, { detail: 1 });
      click(family, { detail: 2 }, "dblclick");
    },
    done: () => GEAR.length - inBag().length,
  }),
  wish({
    what: "things that are locked",
    begin: () => fillBag(...GEAR),
    things: GEAR,
    press: (family) => click(family, { altKey: true }),
    done: () => inBag().filter(({ locked }) => locked).length,
  }),
  wish({
    what: "finds on the ground",
    async begin() {
      await fillBag();
      Object.assign(player.state, player.room.freePlace({ x: 0, z: -60 }));
      for (const family of GEAR) dropItem(player.room, player.state, newItem(`${family}_l1`), player);
      await pass(500);
    },
    things: GEAR,
    press: () => pressKey("KeyE"),
    done: () => inBag().length,
  }),
  wish({
    what: "wares of the merchant",
    async begin() {
      await fillBag();
      await talkTo("merchant");
    },
    things: [1, 2, 3, 4],
    press: (row) => press(`.shop-row:nth-child(${row}) .shop-buy`),
    done: () => inBag().length,
  }),
  wish({
    what: "what waits in the market's box",
    async begin() {
      await fillBag();
      for (const family of GEAR)
        server.world.part(Market).putIntoBox(player.character.id, { text: family, gold: 0, item: newItem("ring_l1") });
      await talkTo("market");
      press(".market .tab-box");
      await pass(200);
    },
    things: GEAR,
    press: (family) => seen(".mk-box-row", family).querySelector("button")!.click(),
    done: () => inBag().length,
  }),
  wish({
    what: "points for the attributes",
    async begin() {
      session.parts.character.toggle("stats");
    },
    things: [1, 2, 3, 4],
    press: (row) => press(`.points-panel.stats .pp-row:nth-child(${row}) .pp-add`),
    done: () => 9 - player.character.statPoints,
  }),
])("$what", async ({ begin, things, press, done }) => {
  Object.assign(line.delay, { up: 0, down: 0 });
  while (session.parts.ui.escape());
  await begin();
  for (const { itemId, uid } of inBag()) uidOf.set(itemId.replace("_l1", ""), uid);
  Object.assign(line.delay, { up: 150, down: 150 });
  for (const thing of things) {
    press(thing);
    await pass(250);
  }
  await pass(3000);
  expect(done()).toBe(things.length);
});
