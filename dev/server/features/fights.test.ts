import { afterAll, beforeAll, expect, test } from "vitest";
import { defaultAutoHuntSettings } from "#shared/character/auto-hunt-defaults";
import type { ClassId } from "#shared/protocol/words";
import type { DungeonRun } from "#shared/protocol/world/dungeon";
import { wealthOf } from "#testing/wealth";
import type { Player } from "../room/player";
import { strike } from "../simulation/damage";
import type { GameServer } from "../start-server";
import { newItem, putIntoBag } from "../store/bag";
import { GuildWars } from "../store/guild-wars";
import { Guilds } from "../store/guilds";
import { Parties } from "../store/parties";
import { enter, goToGate, pass, startTestServer, type TestPlayer, until } from "../test-player";

let server: GameServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

const hero = ({ name }: TestPlayer): Player => server.world.playerNamed(name)!;
const leave = (...players: TestPlayer[]) => Promise.all(players.map(({ room }) => room.leave()));

/** Side by side in the town, away from the monsters. */
async function meet(names: [string, ClassId][]): Promise<TestPlayer[]> {
  const players = await Promise.all(names.map(([name, cls]) => enter(server, name, cls)));
  players.forEach((player, index) => {
    const { character, state } = hero(player);
    Object.assign(character, { level: 30, skills: { mage_fire: 10, mage_ice: 10, warrior_cleave: 10 } });
    character.mount.owned = true;
    hero(player).refresh();
    Object.assign(state, { x: 10 + index * 2, z: 14 });
  });
  return players;
}

async function duel(a: TestPlayer, b: TestPlayer): Promise<void> {
  a.heard.duel = [];
  b.heard.duelEvent = [];
  a.send("duelRequest", { name: b.name });
  await until(() => b.last("duelEvent")?.kind === "request");
  b.send("duelRespond", { id: (b.last("duelEvent") as { id: number }).id, accept: true });
  await until(() => a.last("duel")?.view);
  await pass(a.last("duel")!.view!.countdownMs + 50);
}

test("a mage's fire and ice work in a duel, and neither outlasts it", async () => {
  const [mage, warrior] = (await meet([
    ["Alevci", "mage"],
    ["Kalkan", "warrior"],
  ])) as [TestPlayer, TestPlayer];
  const [caster, target] = [hero(mage), hero(warrior)];
  const cast = async (skillId: string): Promise<void> => {
    const { hp } = target.state;
    expect(await mage.ask("skill", { skillId, targetId: target.id })).toMatchObject({ ok: true });
    await until(() => target.state.hp < hp);
  };
  await duel(mage, warrior);
  expect(await warrior.ask("mount", {})).toMatchObject({ ok: false, message: "Düelloda ata binilmez" });
  await cast("mage_ice");
  expect([target.state.stunned, target.state.status]).toEqual([true, "slow"]);
  await pass(1_600);
  await cast("mage_fire");
  const { hp } = target.state;
  await pass(4_100);
  const burned = mage.heard.damage!.filter(({ dot }) => dot === "burn");
  expect(burned).toHaveLength(4);
  expect(target.state.hp).toBe(hp - burned.reduce((sum, { amount }) => sum + amount, 0));

  caster.readyAt.clear();
  await cast("mage_fire");
  warrior.send("chat", { text: "/teslim" });
  await until(() => mage.last("duel")!.view === null);
  const { hp: left } = target.state;
  await pass(4_500);
  expect(target.state.hp).toBe(left);

  await duel(mage, warrior);
  target.state.hp = 1;
  expect(await mage.ask("skill", { skillId: "mage_ice", targetId: target.id })).toMatchObject({ ok: true });
  await until(() => mage.last("duel")!.view === null);
  await pass(100);
  expect(target.state).toMatchObject({ hp: 1, dead: false, stunned: false, status: "" });
  await leave(mage, warrior);
});

test("whoever accepts a duel during the automatic hunt stays in the ring", async () => {
  const [hunter, rival] = (await meet([
    ["Avci", "warrior"],
    ["Bekleyen", "mage"],
  ])) as [TestPlayer, TestPlayer];
  for (const player of [hunter, rival]) Object.assign(hero(player).state, { x: 36, z: 24 });
  hunter.send("autoHuntStart", { settings: { ...defaultAutoHuntSettings(), radius: 40 } });
  await until(() => hunter.last("autoHunt")?.on);
  await duel(rival, hunter);
  expect(hunter.last("autoHunt")).toMatchObject({ on: false, stopped: true });
  await pass(6_000);
  expect(hunter.last("duel")!.view).not.toBeNull();
  await leave(hunter, rival);
});

test("a war ends with the blow that wins it, pays out, and tells also those who come later", async () => {
  const players = await meet([
    ["Kizil", "warrior"],
    ["KizilUyuyan", "mage"],
    ["Mavi", "warrior"],
    ["MaviEr", "mage"],
    ["Acemi", "mage"],
  ]);
  const [red, sleeper, blue, mate, recruit] = players as [TestPlayer, TestPlayer, TestPlayer, TestPlayer, TestPlayer];
  const guilds = server.world.part(Guilds);
  const [reds, blues] = [red, blue].map(({ name }) => guilds.found(name, hero({ name } as TestPlayer).character.id));
  guilds.join(reds!, hero(sleeper).character.id);
  guilds.join(blues!, hero(mate).character.id);
  for (const guild of [reds!, blues!]) guild.gold = 1_000;
  const { gold } = wealthOf(server.world);

  const signIn = async (player: TestPlayer): Promise<void> => {
    await player.join();
    player.send("hintsView", {});
  };
  const told = ({ heard }: TestPlayer) => heard.guildWarEvent?.map((event) => JSON.stringify(event)).join() ?? "";
  await leave(sleeper, blue);
  expect(await red.ask("guildWarDeclare", { name: "Mavi", wager: 400 })).toMatchObject({ ok: true });
  await pass(10_000);
  await signIn(blue);
  await until(() => blue.last("guildWarEvent")?.kind === "request");
  expect(await blue.ask("guildWarRespond", { fromGuildId: reds!.id, accept: true })).toMatchObject({ ok: true });
  expect(wealthOf(server.world).gold).toBe(gold - 800);
  guilds.join(reds!, hero(recruit).character.id);
  await until(() => recruit.last("guildWarEvent")?.kind === "start");

  const fighters = [red, blue, mate];
  for (const player of fighters) await player.change(() => player.send("guildWarJoin", {}));
  const [war] = server.world.part(GuildWars).wars;
  war!.fightAt = 0;
  war!.score = [14, 0];
  const [attacker, ...victims] = fighters.map(hero) as [Player, Player, Player];
  await until(() => !victims.some((victim) => victim.protected));
  for (const { state } of victims) Object.assign(state, { x: attacker.state.x + 1, z: attacker.state.z, hp: 1 });
  await red.ask("skill", { skillId: "warrior_cleave" });
  await until(() => war!.phase === "ended");
  await pass(1_000);
  expect(victims.filter(({ state }) => state.dead)).toHaveLength(1);
  expect(wealthOf(server.world).gold).toBe(gold - 40);
  expect([reds!.gold, blues!.gold]).toEqual([1_360, 600]);
  expect(told(mate)).toContain("Kizil loncasıyla savaş kaybedildi: 0 – 15.");

  await signIn(sleeper);
  await until(() => told(sleeper).includes("Mavi loncasıyla savaş kazanıldı: 15 – 0. Kasaya 760 altın girdi."));
  await leave(sleeper, recruit, ...fighters);
});

test("potions heal no more in a war while the enemy lies dead", async () => {
  const [one, other] = (await meet([
    ["Tas", "warrior"],
    ["Demir", "warrior"],
  ])) as [TestPlayer, TestPlayer];
  const [from, to] = [one, other].map(({ name }) =>
    server.world.part(Guilds).found(name, hero({ name } as TestPlayer).character.id),
  );
  const war = server.world.part(GuildWars).begin({ from: from!, to: to!, wager: 0, expiresAt: 0 });
  for (const player of [one, other]) await player.change(() => player.send("guildWarJoin", {}));
  war.fightAt = 0;
  await until(() => war.phase === "fight");
  hero(other).state.dead = true;
  hero(one).state.hp = 1;
  putIntoBag(hero(one).character, newItem("hp_s"));
  expect(await one.ask("usePotion", { itemId: "hp_s" })).toMatchObject({ ok: true, cooldownMs: 4_000 });
  await leave(one, other);
});

test("a party keeps a leader who is between two maps, and gets another when nobody leads it for long", async () => {
  const [leader, friend] = (await meet([
    ["Reis", "warrior"],
    ["Naip", "mage"],
  ])) as [TestPlayer, TestPlayer];
  const [{ id }, other] = [hero(leader).character, hero(friend).character];
  const parties = server.world.part(Parties);
  parties.add(id, other.id);
  await leave(friend);
  await friend.join();
  await pass(118_000, 500);
  await leave(leader);
  await pass(5_000, 500);
  expect(parties.of(id)!.leader).toBe(id);
  await leader.join();
  await leave(leader);
  await pass(122_000, 500);
  expect(parties.of(id)!.leader).toBe(other.id);
  expect(friend.last("party")!.leaderId).toBe(other.id);
  await leave(friend);
});

test("five go through a dungeon, and each gets what its keeper promises", async () => {
  const group = await meet(["Bir", "Iki", "Uc", "Dort", "Bes"].map((name) => [`Zindan${name}`, "warrior"]));
  for (const player of group) await goToGate(server, player, "buz", 50);
  const [leader, fallen, late, reloading, outcast] = group as [
    TestPlayer,
    TestPlayer,
    TestPlayer,
    TestPlayer,
    TestPlayer,
  ];
  const characters = group.map((player) => hero(player).character);
  for (const { id } of characters.slice(1)) server.world.part(Parties).add(characters[0]!.id, id);
  const { gold } = wealthOf(server.world);
  const { entryFee } = hero(leader).room.info.dungeonGate!;

  leader.send("dungeonEnter", { dungeonId: "buzul" });
  await until(() => group.slice(1).every((player) => player.last("dungeonPrompt")));
  for (const player of group.slice(1)) player.send("dungeonAnswer", { accept: true });
  await until(() => group.every(({ closeCode }) => closeCode > 0));
  for (const player of [leader, fallen, reloading, outcast]) await player.join();
  const { room } = hero(leader);
  const clearUntil = async (isReached: (run: DungeonRun) => boolean): Promise<void> => {
    while (!isReached(leader.last("dungeon")!)) {
      for (const monster of [...room.monsters.values()])
        if (!monster.state.dead) strike(room, hero(leader), monster, { amount: 1e9 });
      await pass(60);
    }
  };
  await outcast.ask("partyLeave", {});
  await clearUntil(({ stage }) => stage === 3);
  await late.join();
  hero(fallen).state.dead = true;
  await leave(reloading);
  for (const character of characters) Object.assign(character, { level: 50, xp: 0 });
  await clearUntil(({ cleared }) => cleared);
  for (const { level, xp, bag } of characters) {
    expect([level, xp]).toEqual([characters[0]!.level, characters[0]!.xp]);
    expect(bag.filter((item) => item?.itemId.includes("chest"))).toHaveLength(2);
  }
  expect(wealthOf(server.world).gold).toBe(gold - 5 * entryFee);

  await pass(61_000, 500);
  await reloading.join();
  await until(() => group.every(({ closeCode }) => closeCode > 0));
  for (const player of group) await player.join();
  expect(characters.map(({ dungeon, place }) => dungeon ?? place.mapId)).toEqual(Array(5).fill("buz"));
  await leave(...group);
});
