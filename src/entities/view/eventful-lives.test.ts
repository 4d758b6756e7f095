// @vitest-environment happy-dom
/** Random events happen to players. After a moment without events, each has to look as the room's state says. */
import { expect, test } from "vitest";
import type { Avatar } from "#entities/avatar/avatar";
import { armorLook } from "#entities/gear/looks/body-looks";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { PlayerState } from "#shared/protocol/room-state";
import type { ClassId } from "#shared/protocol/words";
import { mulberry32 } from "#shared/random/rng";
import { openTestRoom } from "#testing/test-room";

const WEAPONS = ["", "sword_l1", "dagger_l1", "staff_l20", "sword_special_l20", "constructor"];
const CLOTHES = ["", "armor_l1", "armor_l20", "cloak_l20", "robe_l20", "costume_gece"];
const COATS = ["brown", "black", "kor", ""];
const LOOKS = ["", "fire|kor|buz||", "|kor||", "||altin||", "constructor|Kor"];
const CLASSES: readonly ClassId[] = ["warrior", "assassin", "mage"];
const IDS = ["me", "a", "b", "c", "d", "e", "f", "g"];
const FRAME = 50;
const CALM = 1000;

const MAP = {
  items: Object.fromEntries([...WEAPONS, ...CLOTHES].map((id) => [id, { name: id, model: id, slot: "" }])),
  monsters: {},
  classes: {},
  rules: {},
} as unknown as MapInfo;

const random = mulberry32(7);
function pick<T>(list: readonly T[]): T {
  return list[Math.floor(random() * list.length)]!;
}

function newcomer(name: string): PlayerState {
  const at = { x: 8 * random(), z: 8 * random(), facing: 6 * random() };
  return { name, cls: pick(CLASSES), level: 9, hp: 5, maxHp: 9, cosFx: "", ...at } as PlayerState;
}

test("eight players for half a minute", async () => {
  const { view, players, pass, scene } = await openTestRoom(MAP);
  const changes: ((player: PlayerState, id: string) => void)[] = [
    (_, id) => players.delete(id),
    (player) => Object.assign(player, { armorId: pick(CLOTHES), armorPlus: pick([0, 5, 9]) }),
    (player) => Object.assign(player, { weaponId: pick(WEAPONS), weaponPlus: pick([0, 5, 9]) }),
    (player) => Object.assign(player, { cosFx: pick(LOOKS) }),
    (player) => Object.assign(player, { mounted: !player.mounted, mountCoat: pick(COATS) }),
    (player) => Object.assign(player, { dead: !player.dead }),
    (player) => Object.assign(player, { x: player.x + 3 * random() }),
    (_, id) => view.onCast({ sourceId: id, ride: { targetId: pick(IDS), flyMs: 200 } }, performance.now()),
    (_, id) => view.onMountEvent({ playerId: id, kind: pick(["cast", "arrive", "off"]), ms: 700 }, 0, () => true),
    (_, id) => view.emote(id, ["Emote_Dance"], true),
  ];
  const changedAt = new Map<string, number>();
  let checked = 0;
  for (let now = 0; now < 30_000; now += FRAME) {
    if (random() < 0.4) {
      const id = pick(IDS);
      const player = players.get(id);
      changedAt.set(id, now);
      if (player) pick(changes)(player, id);
      else players.set(id, newcomer(id));
    }
    await pass(FRAME / 1000, FRAME);

    for (const [other, state] of players) {
      if (now - changedAt.get(other)! < CALM) continue;
      const avatar = view.players.get(other)!.avatar as Avatar;
      expect(avatar.bodyLook.body).toBe(armorLook(state.armorId ?? "", state.cls).body);
      expect(avatar.mounted).toBe(state.mounted === true && !state.dead);
      expect(new Set(avatar.weapons.map(({ material }) => material?.name)).size).toBeLessThan(2);
      expect(avatar.rig!.position.y).toBeCloseTo(avatar.mounted ? 1.06 : 0, 1);
      checked++;
    }
  }
  expect(checked).toBeGreaterThan(100);
  for (const kind of ["arrive", "off"] as const)
    for (const playerId of players.keys()) view.onMountEvent({ playerId, kind, ms: 700 }, 0, () => true);
  await pass(1);
  expect(view.callInfo("me").calls).toBe(0); // horses whose call has ended are removed
  players.clear();
  await pass(2);
  expect(scene.skeletons).toEqual([]);
});
