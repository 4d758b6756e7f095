/** Two guilds meet on the battlefield: from the declaration to the way home. */
import { beforeAll, expect, test } from "vitest";
import { GuildWars } from "../dev/server/store/guild-wars";
import { Guilds } from "../dev/server/store/guilds";
import { enter, type TestPlayer } from "../dev/server/test-player";
import { arrive, enterWorld, until, type Visitor } from "./support/enter-world";
import { playGame, screenshot } from "./support/game";

const game = playGame();

let hero: Visitor;
let rival: TestPlayer;
beforeAll(async () => {
  hero = await enterWorld(game, "Alp", { size: "laptop" });
  rival = await enter(game.server, "Bora", "mage");
  const guilds = game.server.world.part(Guilds);
  for (const [name, leader] of [
    ["Kurtlar", "Alp"],
    ["Kuzgunlar", "Bora"],
  ] as const) {
    guilds.found(name, game.server.world.characters.byName(leader)!.id).gold = 9_000;
  }
  hero.player().refresh();
});

test("a declared war is accepted, fought and won", async () => {
  const { page } = hero;
  rival.send("guildWarDeclare", { name: "kurtlar", wager: 5_000 });
  await page.locator(".guild-war-card .primary").click();
  // Before the window opens: in an open one, a button that has just appeared ignores clicks.
  await page.locator(".chat-line", { hasText: "Savaş başlıyor!" }).waitFor({ state: "attached" });
  await page.locator('.hud-btn[data-btn="guild"]').click();
  await page.locator(".guild-win .gw-tab", { hasText: "Savaş" }).click();
  await page.locator(".gw-join").click();
  await arrive(hero, "savas");
  await page.locator('.hud-btn[data-btn="guild"]').click();
  await page.locator(".guild-win .gw-tab", { hasText: "Savaş" }).click();
  expect(await page.locator(".gw-live").textContent()).not.toMatch(/Savaşa Katıl|hazırlanıyor/);
  await page.keyboard.press("Escape");
  await rival.change(() => rival.send("guildWarJoin", {}));

  const { world } = game.server;
  const [war] = world.part(GuildWars).wars;
  war!.fightAt = 0;
  await page.locator(".war-timer", { hasText: "Kalan süre" }).waitFor();
  const [fighter, victim] = ["Alp", "Bora"].map((name) => world.playerNamed(name)!) as [
    ReturnType<Visitor["player"]>,
    ReturnType<Visitor["player"]>,
  ];
  fighter.character.attrs.str = 5_000;
  fighter.refresh();
  await page.keyboard.down("Space");
  await until(() => {
    if (war!.score[1] === 0) Object.assign(victim.state, { x: fighter.state.x + 1.5, z: fighter.state.z });
    return war!.score[1];
  });
  await page.keyboard.up("Space");
  await page.locator(".war-score.mine", { hasText: "1" }).waitFor();
  await screenshot(page, "guild-war");
  expect(await page.locator(".war-kill.ours").textContent()).toBe("Alp ⚔ Bora");
});
