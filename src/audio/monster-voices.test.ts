import { beforeEach, expect, test } from "vitest";
import { hoofSoundKey, StepTimer, stepSurface } from "./footsteps";
import { MonsterVoices, type VoicedMonster } from "./monster-voices";

let spoken: string[];
let voices: MonsterVoices;
const ME = { x: 0, z: 0 };
const KINDS = { wolf: "normal", stone_red: "stone", black_dragon: "boss", sand_bandit: "normal" } as const;

beforeEach(() => {
  spoken = [];
  voices = new MonsterVoices({
    play: (key, gain, rate) => {
      spoken.push(`${key} ${gain.toFixed(2)} ${rate}`);
      return true;
    },
    info: (type) => ({ model: type, kind: KINDS[type as keyof typeof KINDS] }),
    random: () => 0,
  });
});

function see(now: number, ...monsters: (Partial<VoicedMonster> & { type: string })[]): void {
  const still = { x: 0, z: 0, dead: false, hurt: false, speed: 0 };
  voices.update(now, ME, new Map(monsters.map((monster, at) => [`m${at}`, { ...still, ...monster }])));
}

test("a monster growls when it sets out towards the player, not away and not from afar", () => {
  see(0, { type: "wolf", x: 11 });
  see(20, { type: "wolf", x: 10.9, speed: 5 });
  expect(spoken).toEqual(["mon.beast.aggro 0.34 1"]);
  see(40, { type: "wolf", x: 10.9 });
  see(60, { type: "wolf", x: 10.8, speed: 5 });
  expect(spoken.length).toBe(1);

  see(20_000, { type: "wolf", x: 11 }, { type: "wolf", x: 13 });
  spoken = [];
  see(20_020, { type: "wolf", x: 11.1, speed: 5 }, { type: "wolf", x: 12.9, speed: 5 });
  expect(spoken).toEqual([]);
});

test("four monsters hit at once give one cry; stones give none", () => {
  see(0, { type: "wolf" }, { type: "wolf" }, { type: "wolf" }, { type: "stone_red" });
  for (const id of ["m0", "m1", "m2", "m3"]) voices.onHit("me", id, 100);
  expect(spoken).toEqual(["mon.beast.hurt 1.00 1"]);
  voices.onHit("me", "m3", 5000);
  expect(spoken.length).toBe(1);
});

test("bandits are silent while they stand around, wolves grumble", () => {
  see(0, { type: "sand_bandit", x: 5 }, { type: "wolf", x: 5 });
  see(4000, { type: "sand_bandit", x: 5 }, { type: "wolf", x: 5 });
  expect(spoken.map((line) => line.split(" ")[0])).toEqual(["mon.beast.idle"]);
  see(4020, { type: "wolf", dead: true });
  expect(spoken.length).toBe(1); // another monster has taken the id of the first
});

test("a boss fight begins near the boss and outlasts its pauses", () => {
  const boss = { type: "black_dragon", x: 40 };
  see(0, { ...boss, hurt: true });
  expect(voices.bossFight(0)).toBe(false);
  see(100, { ...boss, x: 30 });
  expect(voices.bossFight(100)).toBe(false);
  see(200, { ...boss, x: 47, hurt: true });
  expect(voices.bossFight(200)).toBe(true);
  see(8000, { ...boss, x: 47 });
  expect(voices.bossFight(8000)).toBe(true);
  expect(voices.bossFight(8200)).toBe(false);
  see(8300, { ...boss, x: 40, hurt: true });
  see(8400, { ...boss, x: 49, hurt: true });
  expect(voices.bossFight(8400)).toBe(false);
});

test("steps keep their rhythm and never come in bursts", () => {
  const steps = new StepTimer(400 / 1.5);
  const heard: number[] = [];
  for (let now = 0; now <= 1000; now += 10) if (steps.update(now, true)) heard.push(now);
  expect(heard).toEqual([120, 390, 660, 920]);
  expect(steps.update(1800, true)).toBe(true);
  expect(steps.update(1900, true)).toBe(false);
  expect(steps.update(1940, true)).toBe(true);
});

test.each([
  ["buz", "town", "snow"],
  ["ova", "town", "stone"],
  ["ova", "field", "grass"],
  ["ates", null, "stone"],
] as const)("on %s in %s the ground is %s", (biome, zone, surface) => {
  expect(stepSurface(biome, zone)).toBe(surface);
  expect(hoofSoundKey(surface)).toBe(surface === "stone" ? "hoof.hard" : "hoof.soft");
});
