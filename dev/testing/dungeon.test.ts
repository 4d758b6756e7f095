// @vitest-environment happy-dom
/** The way through a dungeon, as the page shows it. */
import { expect, test, vi } from "vitest";
import { hasLineOfSight } from "#shared/collision/movement";
import { dungeonLayout } from "#shared/layout/dungeon-layout";
import { killMonster } from "../server/simulation/death";
import { startTestServer } from "../server/test-player";
import { press, pressKey } from "./page-hands";
import { pass, until } from "./virtual-time";
import { newcomer, playWholeClient } from "./whole-client";

test("whoever enters is heard to arrive, a won hall opens the way to the next, and the menu leads out", async () => {
  const server = await startTestServer();
  const { character, token } = await newcomer(server, "Derya");
  Object.assign(character, { level: 25, gold: 10_000, place: { mapId: "vadi", channel: 1, x: 5, z: 12 } });
  const outside = await playWholeClient(server.url, token);
  await pass(500);
  pressKey("KeyE");
  press(".dz-enter");
  await until(outside.wantsReload);

  const { gameEvents } = await import("#control/game-events");
  const told = vi.spyOn(gameEvents, "emit");
  const { session, wantsReload } = await playWholeClient(server.url, token);
  await until(() => told.mock.calls.some(([event]) => event === "teleportIn"));
  const { room } = server.world.playerNamed("Derya")!;
  const [first, second] = dungeonLayout().entrances;
  const isOpen = () => hasLineOfSight(session.world.grid, first!, second!, 0.4);
  const looksOpen = () => session.world.scene.getTransformNodeByName("dzDoor0")!.position.y > 0;
  expect([isOpen(), looksOpen()]).toEqual([false, false]);
  await until(() => {
    for (const monster of [...room.monsters.values()]) if (!monster.state.dead) killMonster(room, monster);
    return session.parts.dungeon.info.view?.doorsOpen;
  });
  expect(isOpen()).toBe(true);
  await until(looksOpen);

  pressKey("Escape");
  press("button", "Zindandan Çık");
  press(".dialog-yes");
  await until(wantsReload);
  await server.stop();
});
