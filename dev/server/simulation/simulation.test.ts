import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { dungeonLayout } from "#shared/layout/dungeon-layout";
import type { ItemInstance } from "#shared/protocol/items";
import type { ClassId } from "#shared/protocol/words";
import { CLASSES } from "../content/classes";
import { ITEMS } from "../content/items/catalogue";
import { SKILLS } from "../content/skills";
import type { Player } from "../room/player";
import type { GameServer } from "../start-server";
import { newItem } from "../store/bag";
import { Parties } from "../store/parties";
import { enter, goToGate, pass, startTestServer, type TestPlayer, until } from "../test-player";
import { afflict, stun } from "./ailments";
import { playerBlow, strike } from "./damage";
import { raiseLevel } from "./experience";
import { distance } from "./geometry";
import { dropGold, dropItem } from "./loot";
import { Monster } from "./monster";

let server: GameServer;

beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());
/** The map waits a while for whoever has left it: nothing in the clearing shall meet the next test. */
afterEach(() => {
  for (const room of rooms)
    for (const monster of room.monsters.values())
      if (distance(monster.state, CLEARING) < 30) room.removeMonster(monster);
});

const hero = ({ name }: TestPlayer): Player => server.world.playerNamed(name)!;

/** Out of town, away from all camps. */
const CLEARING = { x: 36, z: 24 };

const rooms = new Set<Player["room"]>();

function summon(player: Player, type: string, gap = 1.5): Monster {
  const { room, state } = player;
  rooms.add(room);
  const place = room.freePlace({ x: state.x + gap, z: state.z });
  const monster = new Monster(type, { ...place, radius: 1 }, place);
  room.addMonster(monster);
  return monster;
}

function slay(player: Player, monster: Monster): void {
  monster.state.shielded = false;
  strike(player.room, player, monster, { amount: monster.state.hp });
}

function die(player: Player): void {
  const [monster] = player.room.monsters.values();
  strike(player.room, monster!, player, { amount: 1e9 });
}

test.each(["warrior", "assassin", "mage"] as ClassId[])("every active skill of the %s does its work", async (cls) => {
  const player = await enter(server, `Usta${cls}`, cls);
  const own = hero(player);
  Object.assign(own.state, CLEARING);
  const active = Object.entries(SKILLS).filter(([, skill]) => skill.cls === cls && skill.kind !== "passive");
  server.world.change(player.name, (character) => {
    raiseLevel(character, 30);
    for (const [id] of active) character.skills[id] = 1;
  });
  const bear = summon(own, "ice_golem");
  for (const [id, skill] of active) {
    own.state.hp = own.state.maxHp;
    own.state.mp = own.state.maxMp;
    own.castingUntil = 0;
    own.state.facing = Math.atan2(bear.state.z - own.state.z, bear.state.x - own.state.x);
    player.send("skill", { skillId: id, targetId: bear.id });
    expect(await player.next("result"), id).toEqual({ action: "skill", ok: true });
    if (skill.kind === "buff") await until(() => player.me.buffs?.includes(id));
    else await until(() => player.heard.damage?.some((hit) => hit.skillId === id && hit.targetId === bear.id), 5_000);
    if (skill.spell && skill.kind === "damage")
      await until(() => player.heard.spell?.some((hit) => hit.skillId === id));
    player.send("skill", { skillId: id, targetId: bear.id });
    expect((await player.next("result")).ok, `${id} again at once`).toBe(false);
  }
  own.room.removeMonster(bear);
  await player.room.leave();
});

test("enchantments strengthen a blow by what they say, and special weapons have one", async () => {
  const player = await enter(server, "Efsunlu");
  const own = hero(player);
  const bear = summon(own, "bear");
  const blows = (special: ItemInstance["special"]): number[] => {
    own.character.equipped.weapon = newItem("sword_special_l20", 1, { special });
    own.refresh();
    return [playerBlow(own, bear).amount, playerBlow(own, bear, 1, "warrior_cleave").amount];
  };
  expect(ITEMS.sword_special_l20!.specialBonuses).toContain(newItem("sword_special_l20").special?.[0]?.id);
  vi.spyOn(Math, "random").mockReturnValue(0.9);
  const [plain, swept] = blows([]) as [number, number];
  const [stronger, widest] = blows([
    { id: "avg_damage", value: 20 },
    { id: "aoe_damage", value: 20 },
  ]);
  expect(stronger).toBeCloseTo(plain * 1.2);
  expect(widest).toBeCloseTo(swept * 1.2 * 1.2);
  vi.mocked(Math.random).mockRestore();
  await player.room.leave();
});

test("a stone calls a wave with each quarter that it loses, and stands in the way", async () => {
  const player = await enter(server, "Taskiran");
  const own = hero(player);
  Object.assign(own.state, CLEARING);
  const stone = summon(own, "stone_ova", 3);
  const wolves = () => [...own.room.monsters.values()].filter(({ target }) => target === own).length - 1;
  strike(own.room, own, stone, { amount: stone.state.maxHp * 0.2 });
  expect(wolves()).toBe(0);
  strike(own.room, own, stone, { amount: stone.state.maxHp * 0.1 });
  expect(wolves()).toBe(3);
  player.send("move", { dx: 1, dz: 0, facing: 0 });
  await pass(800);
  expect(Math.hypot(own.state.x - stone.state.x, own.state.z - stone.state.z)).toBeGreaterThan(1.4);
  await player.room.leave();
});

test("a boss announces its attack, hits whoever stays in the marked place, and leaves a chest for each fighter", async () => {
  const player = await enter(server, "Kahraman");
  const own = hero(player);
  Object.assign(own.state, CLEARING);
  server.world.change(player.name, (character) => raiseLevel(character, 60));
  own.state.hp = own.state.maxHp;
  const boss = summon(own, "old_claw", 3);
  boss.target = own;
  const cast = await player.next("bossCast");
  expect(cast).toMatchObject({ bossId: boss.id, type: "slam", theme: "nature" });
  const before = player.heard.damage?.length ?? 0;
  const end = await player.next("bossCastEnd");
  expect(end).toEqual({ bossId: boss.id, skillId: cast.skillId, landed: true });
  await until(() => player.heard.damage!.slice(before).some(({ targetId }) => targetId === player.room.sessionId));

  boss.state.hp = boss.state.maxHp / 2;
  const call = () => player.heard.bossCast!.find(({ type }) => type === "summon");
  await until(() => {
    own.state.hp = own.state.maxHp;
    return call() !== undefined;
  }, 40_000);
  expect(call()!.shapes).toHaveLength(1); // it is seen, though it strikes nobody

  const endings = player.heard.bossCastEnd!.length;
  slay(own, boss);
  await pass(200);
  expect(player.heard.bossCastEnd!.slice(endings), "nobody runs from the dead").toMatchObject([{ landed: false }]);
  const chest = [...own.room.drops.values()].find(({ state }) => state.isChest)!;
  expect(chest.state).toMatchObject({ itemId: "chest_old_claw", ownerId: own.id });
  await player.room.leave();
});

test("a boss that was lured too far away goes home unharmed, whoever strikes it on the way", async () => {
  const player = await enter(server, "Cekici");
  const own = hero(player);
  Object.assign(own.state, CLEARING);
  const boss = summon(own, "old_claw", 3);
  const home = { ...boss.home };
  boss.target = own;
  boss.state.x = home.x - 40;
  own.state.x = home.x - 43;
  await until(() => {
    strike(own.room, own, boss, { amount: 50 });
    return Math.hypot(boss.state.x - home.x, boss.state.z - home.z) < 25;
  });
  await until(() => boss.state.hp === boss.state.maxHp && boss.target === null);
  own.room.removeMonster(boss);
  await player.room.leave();
});

test("a wound that is torn open again bleeds longer, not faster", async () => {
  const player = await enter(server, "Yarali");
  const own = hero(player);
  const bandit = summon(own, "forest_bandit", 30);
  const drops = () => player.heard.damage?.filter(({ dot }) => dot === "bleed").length;
  afflict(bandit, own, "bleed");
  await pass(2_500);
  expect(drops()).toBe(2);
  for (let blow = 0; blow < 4; blow++) afflict(bandit, own, "bleed");
  await pass(10_000);
  expect(drops()).toBe(8);
  own.room.removeMonster(bandit);
  await player.room.leave();
});

test("whoever is slowed walks and strikes at the same slower pace", async () => {
  const player = await enter(server, "Agir");
  const own = hero(player);
  own.attackHeld = true;
  const perMinute = async (): Promise<number> => {
    player.heard.cast = [];
    await pass(60_000);
    return player.heard.cast.length;
  };
  const [blows, speed] = [await perMinute(), own.moveSpeed];
  afflict(summon(own, "forest_bandit", 30), own, "slow", 70_000);
  expect((await perMinute()) / blows).toBeCloseTo(own.moveSpeed / speed, 1);
  await player.room.leave();
});

test("of two foes the one that the player faces is struck, though the other is nearer, and this one a step out of reach", async () => {
  const player = await enter(server, "Secici");
  const own = hero(player);
  Object.assign(own.state, CLEARING);
  const near = summon(own, "old_claw", 2.2);
  const chosen = summon(own, "stone_ova", 0);
  for (const monster of [near, chosen]) monster.frozenUntil = Number.POSITIVE_INFINITY;
  const away = CLASSES.warrior.attackRange + 0.4 + chosen.radius;
  Object.assign(chosen.state, { x: own.state.x + away * Math.cos(0.9), z: own.state.z + away * Math.sin(0.9) });
  player.send("move", { dx: 0, dz: 0, facing: 0.9 });
  player.send("attack", { held: true });
  player.send("attack", { held: false }); // the shortest press is a blow
  await until(() => player.heard.damage?.some(({ sourceId }) => sourceId === own.id));
  expect(player.heard.damage?.find(({ sourceId }) => sourceId === own.id)?.targetId).toBe(chosen.id);
  own.room.removeMonster(near);
  own.room.removeMonster(chosen);
  await player.room.leave();
});

test("after a kill the next blow leaves the client the time to end the attack", async () => {
  const player = await enter(server, "Barisci", "mage");
  const own = hero(player);
  Object.assign(own.state, CLEARING);
  const [prey, neighbour] = [summon(own, "wolf", 8), summon(own, "wolf", 8.5)] as const;
  for (const wolf of [prey, neighbour]) wolf.frozenUntil = Number.POSITIVE_INFINITY;
  for (const wolf of [prey, neighbour]) wolf.state.hp = 1;
  player.send("move", { dx: 0, dz: 0, facing: 0 });
  player.send("attack", { held: true });
  await until(() => prey.state.dead || neighbour.state.dead);
  await pass(200);
  player.send("attack", { held: false });
  await pass(1_000);
  expect([prey, neighbour].filter(({ state }) => state.dead)).toHaveLength(1);
  for (const wolf of [prey, neighbour]) own.room.removeMonster(wolf);
  await player.room.leave();
});

test("loot belongs to its owner first, gold to the whole party, and a full bag leaves things lying", async () => {
  const [finder, friend, stranger] = await Promise.all([
    enter(server, "Bulan"),
    enter(server, "Dost"),
    enter(server, "Yabanci"),
  ]);
  const own = hero(finder);
  Object.assign(hero(stranger).state, { x: own.state.x, z: own.state.z });
  server.world.part(Parties).add(own.character.id, hero(friend).character.id);
  const item = dropItem(own.room, own.state, newItem("wolf_pelt", 3), own);
  const gold = dropGold(own.room, own.state, 101, own);

  stranger.send("pickup", { dropId: item.id });
  expect((await stranger.next("result")).ok).toBe(false);
  const before = own.character.gold;
  finder.send("pickup", { dropId: gold.id });
  expect(await friend.next("result")).toEqual({ action: "partyGold", ok: true, gold: 50 });
  expect(own.character.gold).toBe(before + 51);
  finder.send("pickup", { dropId: item.id });
  await until(() => finder.last("self")?.inventory.some((slot) => slot?.itemId === "wolf_pelt"));

  const forgotten = dropItem(own.room, own.state, newItem("old_bone"), own);
  await pass(forgotten.state.lockUntil - Date.now());
  expect((await stranger.ask("pickup", { dropId: forgotten.id })).ok).toBe(true);

  own.character.bag.fill(newItem("pickaxe", 1, { bound: true }));
  const last = dropItem(own.room, own.state, newItem("wolf_pelt"), own);
  finder.send("pickup", { dropId: last.id });
  expect(await finder.next("result")).toEqual({ action: "pickup", ok: false, message: "Çantan dolu" });
  expect(own.room.drops.has(last.id)).toBe(true);
  for (const player of [finder, friend, stranger]) await player.room.leave();
});

test("whoever walks into a pack fights no more of it at once than whoever strikes first", async () => {
  const player = await enter(server, "Dalan", "mage");
  const own = hero(player);
  Object.assign(own.state, CLEARING);
  server.world.change(player.name, (character) => raiseLevel(character, 12));
  const pack = Array.from({ length: 5 }, (_, index) => summon(own, "forest_bandit", 1 + index * 0.3));
  player.send("move", { dx: 0.01, dz: 0, facing: 0 });
  await until(() => pack.some(({ target }) => target));
  await pass(1_000);
  expect(pack.filter(({ target }) => target === own)).toHaveLength(2);
  for (const monster of pack) own.room.removeMonster(monster);
  await player.room.leave();
});

test("whom the first hunt leads to the middle of a camp has the wolves close by", async () => {
  const player = await enter(server, "Avci");
  await pass(60_000, 1_000); // all have strolled about
  const wolves = [...hero(player).room.monsters.values()].filter(({ type }) => type === "wolf");
  expect(wolves.length).toBeGreaterThan(0);
  for (const { state, home } of wolves) expect(Math.hypot(state.x - home.x, state.z - home.z)).toBeLessThan(9.1);
  await player.room.leave();
});

test("whom a quest leads to the middle of a camp nothing attacks there", async () => {
  const player = await enter(server, "Gorevli");
  server.world.change(player.name, (character) => raiseLevel(character, 12));
  await player.change(() => hero(player).travel({ mapId: "sonbahar", channel: 1, x: 0, z: 0 }));
  await pass(60_000, 1_000); // all have strolled about
  const own = hero(player);
  for (const camp of own.room.map.camps.filter(({ monsterId }) => monsterId === "forest_bandit")) {
    Object.assign(own.state, { x: camp.x, z: camp.z });
    player.send("move", { dx: 0, dz: 0, facing: 0 });
    await pass(2_000);
    expect([...own.room.monsters.values()].filter(({ target }) => target === own)).toEqual([]);
  }
  await player.room.leave();
});

test("during a rain of stones they come back twice as fast", async () => {
  const player = await enter(server, "Yagmurda");
  const { room } = hero(player);
  const camp = room.map.camps.find(({ monsterId }) => monsterId === "stone_ova")!;
  const returnMs = async (now: string): Promise<number> => {
    vi.setSystemTime(new Date(now));
    await pass(100); // the room first handles everything that is due by the new time
    const before = new Set(room.monsters.values());
    slay(hero(player), [...before].find(({ home, state }) => home === camp && !state.dead)!);
    const fellAt = Date.now();
    const isBack = () => [...room.monsters.values()].some((monster) => monster.home === camp && !before.has(monster));
    for (let waited = 0; !isBack() && waited < 120; waited++) await pass(1_000, 1_000);
    return Date.now() - fellAt;
  };
  expect(await returnMs("2027-01-01T03:10:00Z")).toBeGreaterThan(70_000);
  expect(await returnMs("2027-01-01T03:42:00Z")).toBeLessThan(56_000);
  await player.room.leave();
});

test("after a party's boss everybody's own chest is the nearest, and outlasts the time of its owner", async () => {
  const party = await Promise.all(["Bey", "Eri", "Kizi"].map((name) => enter(server, name)));
  const { room } = hero(party[0]!);
  const boss = summon(hero(party[0]!), "old_claw");
  for (const [index, player] of party.entries()) {
    Object.assign(hero(player).state, { x: CLEARING.x + index * 0.5, z: CLEARING.z });
    boss.wounds.set(hero(player), boss.state.maxHp / 3);
  }
  slay(hero(party[0]!), boss);
  const owners = party.map((player) => hero(player).id);
  const chests = [...room.drops.values()].filter(({ state }) => state.isChest && owners.includes(state.ownerId));
  for (const player of party) {
    const own = chests.find(({ state }) => state.ownerId === hero(player).id)!;
    const others = [...room.drops.values()].filter(({ state }) => state.ownerId !== own.state.ownerId);
    expect(distance(own.state, hero(player).state)).toBeLessThan(6);
    for (const other of others) expect(distance(other.state, own.state)).toBeGreaterThan(1.5);
  }
  await pass(chests[0]!.state.lockUntil - Date.now() + 60_000, 1_000);
  expect(await party[0]!.ask("pickup", { dropId: chests[0]!.id })).toMatchObject({ ok: true });
  for (const player of party) await player.room.leave();
});

test("whoever brings a stronger friend still finds what a quest asks for", async () => {
  const [strong, weak] = await Promise.all([enter(server, "Guclu"), enter(server, "Zayif")]);
  const own = hero(strong);
  const letters = () => [...own.room.drops.values()].filter(({ state }) => state.itemId === "lost_letter");
  const defeat = () => {
    const bandit = summon(own, "forest_bandit");
    bandit.wounds.set(hero(weak), 1);
    bandit.wounds.set(own, 2);
    slay(own, bandit);
  };
  for (const player of [strong, weak]) Object.assign(hero(player).state, CLEARING);
  hero(weak).character.quests.sonbahar_ana = { step: 2, active: true, count: 0 };
  vi.spyOn(Math, "random").mockReturnValue(0);
  defeat();
  expect(letters()).toEqual([]);
  server.world.part(Parties).add(own.character.id, hero(weak).character.id);
  defeat();
  expect(letters().map(({ state }) => state.ownerId)).toEqual([hero(weak).id]);
  vi.restoreAllMocks();
  for (const player of [strong, weak]) await player.room.leave();
});

test("players hurt each other in the arena only; the fallen one rises in town", async () => {
  const [attacker, victim] = await Promise.all([enter(server, "Savas", "assassin"), enter(server, "Kurban", "mage")]);
  const own = hero(attacker);
  const other = hero(victim);
  const meetAt = (x: number, z: number): void => {
    Object.assign(own.state, { x, z });
    Object.assign(other.state, { x: x + 1, z });
    for (const player of [attacker, victim]) player.send("move", { dx: 0, dz: 0.01, facing: 0 });
  };
  meetAt(CLEARING.x, CLEARING.z);
  attacker.send("attack", { held: true });
  await attacker.next("cast");
  await pass(700);
  expect(other.state.hp).toBe(other.state.maxHp);

  meetAt(65, 0);
  other.state.hp = 5;
  await until(() => victim.me.dead);
  await until(() => !victim.me.dead, 9_000);
  expect(distance(victim.me, other.room.map.start)).toBeLessThan(6);
  expect(victim.me.hp).toBeGreaterThan(5);
  await until(() => !victim.me.inArena); // else no horse comes before the first step
  for (const player of [attacker, victim]) await player.room.leave();
});

test("the horse comes to the whistle, carries faster, and cannot come while one walks", async () => {
  const player = await enter(server, "Suvari");
  server.world.change("Suvari", ({ mount }) => {
    mount.owned = true;
  });
  const onFoot = player.last("self")!.stats.moveSpeed;
  player.send("mount", {});
  await player.next("mount");
  player.send("move", { dx: 1, dz: 0, facing: 0 });
  expect(await player.next("mount")).toMatchObject({ kind: "off", reason: "move" });
  player.send("move", { dx: 0, dz: 0, facing: 0 });
  player.send("mount", {});
  await until(() => player.me.mounted);
  await until(() => player.last("self")!.stats.moveSpeed > onFoot * 1.5);
  player.send("skill", { skillId: "warrior_cleave" });
  expect((await player.next("result")).ok).toBe(false);
  player.send("mount", {});
  await until(() => !player.me.mounted);
  await player.room.leave();
});

test("whoever holds the attack strikes on after a stun, and in the saddle", async () => {
  const player = await enter(server, "Yilmaz");
  const own = hero(player);
  Object.assign(own.state, CLEARING);
  own.protected = true;
  own.character.mount.owned = true;
  const golem = summon(own, "ice_golem");
  const blows = () => player.heard.damage?.filter(({ targetId }) => targetId === golem.id).length ?? 0;
  player.send("attack", { held: true });
  for (const interrupt of [() => stun(own, 500), () => player.send("mount", {})]) {
    await until(() => blows() > 0);
    interrupt();
    await pass(3_000);
    const before = blows();
    await until(() => blows() > before);
  }
  expect(player.me.mounted).toBe(true);
  own.room.removeMonster(golem);
  await player.room.leave();
});

test("a dungeon opens room by room, counts lives, and leads home", async () => {
  const player = await enter(server, "Kasif");
  await goToGate(server, player, "buz", 50);
  const gate = hero(player).room.info.dungeonGate!;
  const inside = await player.change(() => {
    for (let press = 0; press < 2; press++) player.send("dungeonEnter", { dungeonId: "buzul" });
  });
  expect(inside.dungeon?.mapId).toBe("buzul");
  const own = hero(player);
  expect(own.character.gold).toBe(10_000 - gate.entryFee);
  expect(player.me.z).toBeCloseTo(dungeonLayout().entrances[0]!.z, 0);
  expect(player.last("dungeon")).toMatchObject({ stage: 1, wave: 1, doorsOpen: 0, livesLeft: 3 });

  die(own);
  await until(() => player.last("dungeon")!.livesLeft === 2);
  for (let fights = 0; !player.last("dungeon")!.cleared; fights++) {
    expect(fights).toBeLessThan(30);
    for (const monster of own.room.monsters.values()) if (!monster.state.dead) slay(own, monster);
    await pass(60);
  }
  expect(player.last("dungeon")).toMatchObject({ stage: 4, doorsOpen: 3 });
  expect(player.heard.result?.filter(({ action }) => action === "dungeonReward")).toHaveLength(2);
  const chests = own.character.bag.filter((item) => item && ITEMS[item.itemId]?.materialKind === "chest");
  expect(chests).toHaveLength(2);

  const home = await player.change(() => player.send("dungeonLeave", {}));
  expect(home).toMatchObject({ mapId: "buz" });
  expect(home.dungeon).toBeUndefined();
  expect(distance(player.me, gate)).toBeLessThan(gate.entryRange);
  player.send("dungeonEnter", { dungeonId: "buzul" });
  expect((await player.next("result")).message).toContain("dakika");
  await player.room.leave();
});

test("whoever has lost the last life in a dungeon earns nothing more there", async () => {
  const player = await enter(server, "Talihsiz");
  await goToGate(server, player, "vadi", 25);
  await player.change(() => player.send("dungeonEnter", { dungeonId: "mahzen" }));
  const own = hero(player);
  for (let lives = 2; lives >= 0; lives--) {
    await until(() => !own.state.dead);
    die(own);
    await until(() => player.last("dungeon")!.livesLeft === lives);
  }
  while (!player.last("dungeon")!.cleared) {
    for (const monster of own.room.monsters.values()) if (!monster.state.dead) slay(own, monster);
    await pass(60);
  }
  expect(player.heard.result?.filter(({ action }) => action === "dungeonReward") ?? []).toEqual([]);
  expect((await player.change(() => {})).mapId).toBe("vadi");
  await player.room.leave();
});

test("a party that is too large for a dungeon stays outside", async () => {
  const leader = await enter(server, "Kervanci");
  await goToGate(server, leader, "vadi", 25);
  const { id } = hero(leader).character;
  for (const name of ["YolcuA", "YolcuB", "YolcuC", "YolcuD", "YolcuE"]) {
    const follower = await enter(server, name);
    expect(server.world.part(Parties).add(id, hero(follower).character.id)).toBe(true);
  }
  expect((await leader.ask("dungeonEnter", { dungeonId: "mahzen" })).message).toContain("en çok 5");
});

test("three bears that follow somebody all reach him, and none stands in another", async () => {
  const player = await enter(server, "Balci");
  const own = hero(player);
  Object.assign(own.state, CLEARING);
  const bears = [8, 10, 12].map((gap) => summon(own, "bear", gap));
  for (const bear of bears) bear.target = own;
  for (let seconds = 0; seconds < 8; seconds++) {
    own.state.hp = own.state.maxHp;
    await pass(1_000);
  }
  for (const bear of bears) {
    expect(distance(bear.state, own.state)).toBeLessThan(3);
    for (const other of bears)
      if (other !== bear) expect(distance(bear.state, other.state)).toBeGreaterThan(0.9 * (bear.radius + other.radius));
  }
  await player.room.leave();
});

test("who appears at the same place stands beside the others", async () => {
  const players = [];
  for (const name of ["YanA", "YanB", "YanC"]) players.push(await enter(server, name));
  const [a, b, c] = players.map(hero) as [Player, Player, Player];
  die(a);
  await until(() => !a.state.dead, 20_000);
  for (const [one, other] of [
    [a, b],
    [b, c],
    [c, a],
  ] as const)
    expect(distance(one.state, other.state)).toBeGreaterThan(1);
  for (const player of players) await player.room.leave();
});

test("a leader hears who comes along into a dungeon, and pays nothing when nobody does", async () => {
  const [leader, friend] = [await enter(server, "Onder"), await enter(server, "Kararsiz")];
  for (const player of [leader, friend]) await goToGate(server, player, "vadi", 25);
  server.world.part(Parties).add(hero(leader).character.id, hero(friend).character.id);
  leader.send("dungeonEnter", { dungeonId: "mahzen" });
  await until(() => friend.last("dungeonPrompt"));
  friend.send("dungeonAnswer", { accept: false });
  expect(await leader.next("result")).toMatchObject({ action: "dungeon", ok: false });
  expect(leader.heard.partyEvent).toContainEqual({ kind: "notice", text: "Kararsiz gelmiyor" });
  expect(hero(leader).character).toMatchObject({ gold: 10_000, dungeon: null });

  leader.send("dungeonEnter", { dungeonId: "mahzen" });
  await until(() => friend.heard.dungeonPrompt?.length === 2);
  await friend.room.leave();
  await pass(4_000);
  await friend.join(); // by a new page
  friend.send("hintsView", {});
  await until(() => friend.last("dungeonPrompt"));
  expect(friend.last("dungeonPrompt")!.ms).toBeLessThanOrEqual(11_000);
  hero(friend).character.level = 1; // too weak for it by now
  friend.send("dungeonAnswer", { accept: true });
  expect(await leader.next("result")).toMatchObject({ action: "dungeon", ok: false });
  expect(hero(leader).character).toMatchObject({ gold: 10_000, dungeon: null });
  for (const player of [leader, friend]) await player.room.leave();
});

test("monsters leave a newcomer alone until the first step", async () => {
  const player = await enter(server, "Acemi");
  const own = hero(player);
  Object.assign(own.state, CLEARING);
  const bear = summon(own, "ice_golem");
  await pass(500);
  expect(bear.target).toBeNull();
  player.send("move", { dx: 0.1, dz: 0, facing: 0 });
  await until(() => bear.target === own);
  await player.room.leave();
});
