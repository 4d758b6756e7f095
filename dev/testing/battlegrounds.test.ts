// @vitest-environment happy-dom
/** On the maps of guild wars and arena bosses, the page shows the fight, and its menu leads home. */
import { afterAll, beforeAll, expect, test } from "vitest";
import { mapOf } from "../server/content/maps/maps";
import type { GameServer } from "../server/start-server";
import { GuildWars } from "../server/store/guild-wars";
import { type Guild, Guilds } from "../server/store/guilds";
import { startTestServer } from "../server/test-player";
import { isSeen, press, pressKey } from "./page-hands";
import { pass, until } from "./virtual-time";
import { newcomer, playWholeClient } from "./whole-client";

let server: GameServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

test.each([
  { mapId: "arena", way: "Meydandan Çık" },
  { mapId: "savas", way: "Savaştan Çık" },
])("$mapId has no channels, and a way out: $way", async ({ mapId, way }) => {
  const { character, token } = await newcomer(server, `Derya ${mapId}`);
  const { character: rival } = await newcomer(server, `Bora ${mapId}`);
  const guilds = server.world.part(Guilds);
  const [from, to] = [character, rival].map(({ id, name }) => guilds.found(name, id)) as [Guild, Guild];
  const war = server.world.part(GuildWars).begin({ from, to, wager: 0, expiresAt: 0 });
  character.place = { mapId, channel: mapId === "savas" ? war.id : 0, ...mapOf(mapId).start };

  const { wantsReload } = await playWholeClient(server.url, token);
  await pass(1_500); // the server reports the fight once a second
  expect(document.body.textContent).not.toContain("Av Bölgesi");
  expect(document.body.textContent).not.toMatch(/\d{3}:\d\d/); // a countdown of days would mean a wrong time
  pressKey("Escape");
  expect(isSeen("button", "Kanal Değiştir")).toBe(false);
  press("button", way);
  press(".dialog-yes");
  await until(wantsReload);
  expect(character.place.mapId).toBe("ova");
});
