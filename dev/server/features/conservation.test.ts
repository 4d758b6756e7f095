import { afterAll, beforeAll, expect, test } from "vitest";
import type { ClientMessages } from "#shared/protocol/messages";
import { mulberry32 } from "#shared/random/rng";
import { wealthOf } from "#testing/wealth";
import { dispatch } from "../room/messages";
import type { Player } from "../room/player";
import type { GameServer } from "../start-server";
import { newItem } from "../store/bag";
import { Guilds } from "../store/guilds";
import { Mails } from "../store/mails";
import { Market } from "../store/market";
import { enter, startTestServer, type TestPlayer } from "../test-player";

let server: GameServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

/** Only these cost something. */
const FEES = ["marketList", "marketBuy", "mailSend"];

test("whatever two players do with their things, none appears or vanishes", async () => {
  const clients: TestPlayer[] = await Promise.all([enter(server, "Birinci"), enter(server, "Ikinci")]);
  const players = clients.map(({ name }) => server.world.playerNamed(name)!);
  const [first, second] = players.map(({ character }) => character);
  const guilds = server.world.part(Guilds);
  guilds.join(guilds.found("Sandık", first!.id), second!.id);
  for (const { character } of players) {
    character.gold = 100_000;
    for (const [slot, itemId] of ["hp_s", "hp_s", "iron_ore", "sword_l1", "ring_l10", "wolf_pelt"].entries())
      character.bag[slot + 4] = newItem(itemId, itemId.includes("_l") ? 1 : 30);
  }

  const rng = mulberry32(7);
  const upTo = (max: number) => Math.floor(rng() * max);
  const maybe = <T>(value: T): T | undefined => (rng() < 0.5 ? value : undefined);
  const requests = (own: Player, other: Player): { [T in keyof ClientMessages]?: () => ClientMessages[T] } => {
    const { bag, id } = own.character;
    const uid = () => [...bag, ...other.character.bag].filter((item) => item !== null)[upTo(12)]?.uid ?? "";
    const market = server.world.part(Market);
    const mail = () => server.world.part(Mails).of(id)[upTo(3)]?.id ?? 1;
    return {
      moveItem: () => ({ from: { invIndex: upTo(14) }, to: { invIndex: upTo(14) }, qty: maybe(1 + upTo(20)) }),
      splitStack: () => ({ invIndex: upTo(14), qty: 1 + upTo(20) }),
      bagSort: () => ({}),
      storagePut: () => ({ invIndex: upTo(14), slot: maybe(upTo(8)), qty: maybe(1 + upTo(20)) }),
      storageTake: () => ({ slot: upTo(8), invIndex: maybe(upTo(14)), qty: maybe(1 + upTo(20)) }),
      storageMove: () => ({ from: upTo(8), to: upTo(8) }),
      storageSort: () => ({}),
      storageGold: () => (rng() < 0.5 ? { deposit: upTo(60_000) } : { withdraw: upTo(60_000) }),
      marketList: () => ({ uid: uid(), price: 1 + upTo(9_000) }),
      marketBuy: () => ({ id: [...market.of(id), ...market.of(other.character.id)][upTo(6)]?.id ?? 0 }),
      marketCancel: () => ({ id: market.of(id)[0]?.id ?? 0 }),
      marketCollect: () => ({}),
      mailSend: () => ({ to: other.character.name, subject: "x", body: "", gold: upTo(500), items: [uid(), uid()] }),
      mailTake: () => ({ id: mail(), index: maybe(upTo(2)) }),
      mailReturn: () => ({ id: mail() }),
      mailDelete: () => ({ id: mail() }),
      guildDeposit: () => (rng() < 0.5 ? { gold: 1 + upTo(9_000) } : { uid: uid() }),
      guildWithdraw: () => {
        const bank = guilds.of(id)!.bank;
        return rng() < 0.5 ? { gold: 1 + upTo(9_000) } : { id: bank[upTo(4)]?.id ?? 0 };
      },
      tradeRequest: () => ({ name: other.character.name }),
      petUnequip: () => ({ uid: uid(), slot: "weapon" }),
    };
  };

  let before = wealthOf(server.world);
  expect(before.doubled).toBe(0);
  for (let step = 0; step < 6_000; step++) {
    const turn = upTo(2);
    const [own, other] = [players[turn]!, players[1 - turn]!];
    for (const player of players) Object.assign(player.state, { x: 9, z: -5.5 });
    const choices = Object.entries(requests(own, other));
    const [type, payload] = choices[upTo(choices.length)]!;
    const request = payload();
    dispatch(own, type, request);
    const after = wealthOf(server.world);
    const what = `${step}: ${type} ${JSON.stringify(request)}`;
    expect(after.items, what).toEqual(before.items);
    expect(after.doubled, what).toBe(0);
    if (FEES.includes(type)) expect(after.gold, what).toBeLessThanOrEqual(before.gold);
    else expect(after.gold, what).toBe(before.gold);
    before = after;
  }
  expect(before.gold).toBeGreaterThan(0);
  for (const { room } of clients) await room.leave();
});
