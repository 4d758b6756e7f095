/**
 * The real server may leave out what the development server always sends: the game shows everything else all the same.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import type { ServerMessages } from "#shared/protocol/messages";
import { ClientErrors } from "../dev/server/http/client-errors";
import type { Player } from "../dev/server/room/player";
import { DropEntry, MonsterEntry, PlayerEntry } from "../dev/server/room/room-schema";
import { withoutEmpty } from "../dev/server/without-empty";
import { enterWorld, until, type Visitor } from "./support/enter-world";
import { playGame } from "./support/game";
import { Optional, SAMPLES, SHOWN } from "./support/whole-samples";

type Incomplete = keyof typeof SAMPLES;

/** Keys of the windows that only draw while they are open. */
const OPENED_BY: { readonly [T in Incomplete]?: string } = {
  season: "KeyY",
  achievements: "KeyB",
  guild: "KeyG",
  rankings: "KeyR",
  calendar: "KeyJ",
};

const game = playGame();
const failures: string[] = [];
let hero: Visitor;
let say: Player["send"];
let sent = 0;

beforeAll(async () => {
  hero = await enterWorld(game, "Eksikli");
  const player = hero.player();
  say = (type, payload) => player.client.send(type, payload); // `player.send` is switched off below
  player.send = () => {}; // else a view that the server sends by itself could replace the test's
  hero.page.on("pageerror", (error) => failures.push(error.message));
  hero.page.on("console", (line) => {
    if (/^(message|frame): /.test(line.text())) failures.push(line.text());
  });
});

test.each(Object.keys(SAMPLES) as Incomplete[])("%s: each optional field may be absent or null", async (type) => {
  const { page } = hero;
  const key = OPENED_BY[type];
  if (key) await page.keyboard.press(key);
  for (const sample of SAMPLES[type]) {
    await show(page, type, sample, null, undefined);
    for (const field of optionalFields(sample)) {
      await show(page, type, sample, field, undefined);
      await show(page, type, sample, field, null);
    }
  }
  if (key) await page.keyboard.press(key);
});

test("what makes no sense at all stops neither rendering nor the other windows", async () => {
  const { page } = hero;
  say("trade", { view: { rev: 1, partnerName: "Ayla" } } as ServerMessages["trade"]);
  say("hiddenSpot", {} as ServerMessages["hiddenSpot"]);
  say("travelCast", { kind: "start", ms: 60_000, label: "Yürüyen çubuk" }); // appears only if frames are still drawn
  await page.locator("text=Yürüyen çubuk").waitFor();
  const { state } = hero.player();
  const { x } = state;
  await page.keyboard.press("KeyD", { delay: 400 });
  await until(() => state.x !== x);
  expect(failures.splice(0).map((told) => told.split(" TypeError")[0])).toEqual(["message: trade", "frame: trade"]);
  const { reports } = game.server.world.part(ClientErrors);
  await until(() => reports.length === 2);
  reports.length = 0;
});

test("whoever and whatever is there may lack any field that the room has not set yet", async () => {
  const { page } = hero;
  const { room, state } = hero.player();
  const { players, monsters, drops } = room.state;
  const person = { x: state.x + 2, z: state.z + 2, name: "Yarım" };
  const wolf = { ...person, type: "wolf", hp: 5, maxHp: 10 };
  const silk = { ...person, itemId: "spider_silk" };
  for (const field in PlayerEntry.prototype) players.set(`p-${field}`, without(field, new PlayerEntry(), person));
  for (const field in MonsterEntry.prototype) monsters.set(`m-${field}`, without(field, new MonsterEntry(), wolf));
  for (const field in DropEntry.prototype) drops.set(`d-${field}`, without(field, new DropEntry(), silk));
  await until(async () => (await page.locator(".nametag", { hasText: "Yarım" }).count()) >= 30);
  await page.waitForTimeout(1_000); // some frames with all of them
  expect(failures.splice(0)).toEqual([]);
});

function without<T extends object>(field: string, entry: T, about: object): T {
  return Object.assign(entry, about, { [field]: undefined });
}

async function show(
  page: Page,
  type: Incomplete,
  sample: unknown,
  left: Optional | null,
  as: null | undefined,
): Promise<void> {
  const word = `Söz${++sent}`;
  const told = withField(sample, left, as);
  const payload = JSON.stringify(as === null ? told : withoutEmpty(told)).replaceAll(`"${SHOWN}"`, `"${word}"`);
  const message = `${type} ${payload}`;
  say(type, JSON.parse(payload) as ServerMessages[Incomplete]);
  say("chat", { from: "Ayla", text: `son ${sent}`, flag: "", vip: 0, frame: "" });
  const expected = payload.includes(word) ? [word, `son ${sent}`] : [`son ${sent}`];
  await page
    .waitForFunction((words) => words.every((one) => document.body.textContent.includes(one)), expected)
    .catch(() => expect.fail(`Not shown: ${message}`));
  const text = await page.evaluate(() => document.body.textContent);
  expect(/.{0,40}\b(NaN|undefined|null|Infinity)\b.{0,20}/.exec(text)?.[0], message).toBeUndefined();
  expect(failures.splice(0), message).toEqual([]);
}

/** The sample with all its fields, except that `left` becomes `as`. */
function withField(value: unknown, left: Optional | null, as: null | undefined): unknown {
  if (value instanceof Optional) return value === left ? as : withField(value.value, left, as);
  if (Array.isArray(value)) return value.map((entry) => withField(entry, left, as));
  if (typeof value !== "object" || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, withField(field, left, as)]));
}

function optionalFields(value: unknown, found = new Set<Optional>()): Set<Optional> {
  if (value instanceof Optional) {
    found.add(value);
    optionalFields(value.value, found);
  } else if (typeof value === "object" && value !== null) {
    for (const field of Object.values(value)) optionalFields(field, found);
  }
  return found;
}
