/** The own character in the open: what keys and clicks do to it on the server. */
import type { Page } from "playwright-core";
import { expect, test, vi } from "vitest";
import type { Player } from "../dev/server/room/player";
import { hashPassword } from "../dev/server/store/passwords";
import { playGame } from "./support/game";

const game = playGame();
const PATIENCE = { timeout: 90_000 };
vi.setConfig({ testTimeout: 300_000 });

/** Signs a new warrior in and waits until he stands in the world. */
async function enter(name: string): Promise<{ page: Page; player: Player }> {
  const { world } = game.server;
  const account = world.accounts.add(name, `${name}@example.org`, await hashPassword("long enough"));
  account.current = world.characters.create(account, name, "warrior", "");
  const token = world.sessions.open({ account, device: null });
  const page = await game.open("laptop", "?q=low");
  await page.setViewportSize({ width: 960, height: 540 });
  await page.evaluate((value) => sessionStorage.setItem("mmo_token", value), token);
  // A few frames a second are enough to play by, and many more would keep a machine without a graphics card busy.
  await page.addInitScript(() => {
    window.requestAnimationFrame = (draw) => window.setTimeout(() => draw(performance.now()), 150);
  });
  await page.reload();
  await page.waitForSelector(".skillbar", PATIENCE);
  return { page, player: world.playerNamed(name)! };
}

const until = (reached: () => boolean) => vi.waitUntil(reached, PATIENCE);

test("keys walk, clicks lead to a place, and each stops the other", async () => {
  const { page, player } = await enter("Yaya");
  const { state, direction } = player;
  const start = { x: state.x, z: state.z };
  await page.keyboard.down("KeyS");
  await until(() => Math.hypot(state.x - start.x, state.z - start.z) > 3);
  await page.keyboard.up("KeyS");
  await until(() => direction.x === 0 && direction.z === 0);

  const before = state.x;
  await page.mouse.click(760, 300, { delay: 20 });
  await until(() => Math.abs(state.x - before) > 1);
  await page.keyboard.press("KeyW", { delay: 300 });
  await until(() => direction.x === 0 && direction.z === 0);
  await page.close(); // two worlds drawn in software slow each other down
});

test("a held attack fells what comes near, and its loot can be picked up", async () => {
  const { page, player } = await enter("Avcı");
  const { state, character, room } = player;
  player.protected = true;
  const prey = [...room.monsters.values()].find((monster) => monster.state.type === "wolf" && !monster.state.dead)!;
  state.x = prey.state.x + 1.5;
  state.z = prey.state.z;
  await page.waitForSelector(".nametag.monster", { ...PATIENCE, state: "attached" });
  await page.mouse.move(480, 150);
  await page.mouse.down();
  await until(() => character.xp > 0 && [...room.drops.values()].length > 0);
  await page.mouse.up();

  const { gold } = character;
  const things = () => character.bag.filter(Boolean).length;
  const owned = things();
  await until(() => {
    const [drop] = room.drops.values();
    if (drop) {
      state.x = drop.state.x;
      state.z = drop.state.z;
    }
    void page.keyboard.press("KeyE");
    return character.gold > gold || things() > owned;
  });
  expect(state.dead).toBe(false);
});
