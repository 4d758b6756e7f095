/** Two players in one town: party, duel, gestures, friends and a guild. */
import { beforeAll, expect, test } from "vitest";
import { enter, type TestPlayer } from "../dev/server/test-player";
import { enterWorld, until, type Visitor } from "./support/enter-world";
import { playGame, screenshot } from "./support/game";

const game = playGame();

let hero: Visitor;
let friend: TestPlayer;
beforeAll(async () => {
  hero = await enterWorld(game, "Alp", {
    size: "laptop",
    prepare(character) {
      character.level = 12;
      character.gold = 5_000;
    },
  });
  friend = await enter(game.server, "Bora", "mage");
  const other = game.server.world.playerNamed("Bora")!;
  Object.assign(other.state, { x: hero.player().state.x + 2, z: hero.player().state.z });
  other.protected = true;
});

test("an invitation makes a party; its frame leads to a duel", async () => {
  const { page } = hero;
  friend.send("partyInvite", { name: "Alp" });
  await page.locator(".party-invite .primary").click();
  await page.locator('.pt-frame[data-name="Bora"][data-state="here"]').click();
  await screenshot(page, "party");
  await page.locator('.player-frame [data-act="duel"]').click();
  const request = await until(() => friend.last("duelEvent"));
  if (request.kind !== "request") throw new Error(request.kind);
  friend.send("duelRespond", { id: request.id, accept: true });
  await page.locator(".duel-status", { hasText: "/teslim" }).waitFor();
  friend.send("chat", { text: "/teslim" });
  await page.locator('.duel-result[data-verdict="win"]').waitFor();
});

test("what is typed as a gesture is seen by everybody", async () => {
  const { page } = hero;
  await page.locator(".chat-input").fill("/selam");
  await page.locator(".chat-input").press("Enter");
  await until(() => friend.last("emote")?.id === "selam");
  await page.locator(".chat-line", { hasText: "Alp selam veriyor." }).waitFor({ state: "attached" });
});

test("friends find each other by name", async () => {
  const { page } = hero;
  await page.locator('.hud-btn[data-btn="friends"]').click();
  await page.locator(".fr-add-input").fill("Bora");
  await page.locator(".fr-add-input").press("Enter");
  const request = await until(() => friend.last("socialEvent"));
  if (request.kind !== "request") throw new Error(request.kind);
  friend.send("friendRespond", { id: request.id, accept: true });
  await page.locator('.fr-row.online[data-name="Bora"]').waitFor();
  await page.locator(".friends .pp-close").click();
});

test("a guild is founded, and the first member invited", async () => {
  const { page } = hero;
  await page.locator('.hud-btn[data-btn="guild"]').click();
  await page.locator('.guild-win input[placeholder^="Lonca"]').fill("Kurtlar");
  await page.locator(".guild-win button", { hasText: "Kur (" }).click();
  await page.locator(".gd-title", { hasText: "Kurtlar" }).waitFor();
  await page.locator(".guild-win .gd-page input").fill("Bora");
  await page.locator(".guild-win button", { hasText: "Davet Et" }).click();
  const invite = await until(() => friend.last("guildEvent"));
  if (invite.kind !== "invite") throw new Error(invite.kind);
  friend.send("guildRespond", { guildId: invite.guildId, accept: true });
  await page.locator(".gd-member", { hasText: "Bora" }).waitFor();
  await screenshot(page, "guild");
  expect(hero.player().character.gold).toBe(4_000);
  await friend.room.leave();
});
