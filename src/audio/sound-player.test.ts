import { beforeEach, expect, test, vi } from "vitest";
import { SettingsStore } from "#platform/settings/settings-store";
import { SoundPlayer } from "./sound-player";

interface FakeSource {
  file: string;
  rate: number;
  at: number;
  stopped: boolean;
  onended: (() => void) | null;
}
/** Connections of the volume and the compressor, which stay. */
const OUTPUT = 2;

let started: FakeSource[];
let master: { value: number };
let context: { currentTime: number; state: string };
let missing: Set<string>;
let now: number;
/** Number of connections between audio nodes. */
let connected: number;
let fades: { value: number; seconds: number }[];
let settings: SettingsStore;

beforeEach(() => {
  started = [];
  fades = [];
  missing = new Set();
  now = connected = 0;
  settings = new SettingsStore("", "", null);
});

/** A fake of the Web Audio API. It "decodes" a file to its name. */
function fakeContext(): AudioContext {
  const node = () => {
    const made = {
      gain: {
        value: 1,
        setValueAtTime() {},
        linearRampToValueAtTime(value: number, at: number) {
          fades.push({ value, seconds: at - context.currentTime });
        },
      },
      connect(next: unknown) {
        connected++;
        return next;
      },
      disconnect() {
        connected--;
      },
    };
    master ??= made.gain;
    return made;
  };
  const parameter = () => ({ value: 0 });
  const made = {
    currentTime: 10,
    state: "running",
    destination: {},
    async resume() {
      made.state = "running";
    },
    createGain: node,
    createDynamicsCompressor: () => ({
      ...node(),
      threshold: parameter(),
      knee: parameter(),
      ratio: parameter(),
      attack: parameter(),
      release: parameter(),
    }),
    decodeAudioData: async (bytes: unknown) => bytes,
    createBufferSource() {
      const rate = { value: 1 };
      const source: FakeSource = { file: "", rate: 0, at: 0, stopped: false, onended: null };
      return Object.assign(source, {
        buffer: "",
        playbackRate: rate,
        connect: (next: unknown) => next,
        start(this: FakeSource & { buffer: string }, at: number) {
          Object.assign(this, { file: this.buffer, rate: rate.value, at });
          started.push(this);
        },
        stop() {
          source.stopped = true;
          source.onended?.();
        },
      });
    },
  };
  context = made;
  return made as unknown as AudioContext;
}

function makePlayer(): SoundPlayer {
  master = undefined as never;
  const player = new SoundPlayer(settings, {
    createAudioContext: fakeContext,
    now: () => now,
    loadBytes: async (path) => {
      if (missing.has(path)) throw new Error("HTTP 404");
      return path as unknown as ArrayBuffer;
    },
  });
  player.unlock();
  return player;
}
const settle = () => new Promise((resolve) => setTimeout(resolve));

test("takes never repeat, and a key waits 60 ms for itself alone", async () => {
  const player = makePlayer();
  for (let time = 0; time < 20; time++, now += 60) {
    expect(player.play("swing.assassin")).toBe(true);
    await settle();
  }
  now -= 1;
  expect(player.play("swing.assassin")).toBe(false);
  expect(player.play("crit")).toBe(true);
  await settle();
  const takes = started.filter(({ file }) => file.includes("swing_dagger")).map(({ file }) => file);
  expect(takes.length).toBe(20);
  expect(takes.every((file, at) => file !== takes[at - 1])).toBe(true);
});

test("in a crowd nobody's faint blow keeps the own one silent", () => {
  const player = makePlayer();
  expect(player.play("hit.warrior", 0.2)).toBe(true);
  now += 10;
  expect(player.play("hit.warrior")).toBe(true);
  expect(player.play("hit.warrior", 0.2)).toBe(false);
});

test("however many hit a boss, his warning is heard to its end", async () => {
  const player = makePlayer();
  player.play("boss.cast");
  for (let blow = 0; blow < 20; blow++, now += 60) {
    player.play("hit.mage", 0.2, 1, "otherHit");
    await settle();
  }
  expect(started[0]!.stopped).toBe(false);
});

test("monsters share three voices; the thirteenth sound of all ends the oldest", async () => {
  const player = makePlayer();
  for (const kind of ["aggro", "attack", "hurt", "death"]) {
    const accepted = player.play(`mon.beast.${kind}`, 1, 1, "monster");
    await settle();
    expect(accepted).toBe(kind !== "death");
  }
  for (let time = 0; time < 10; time++, now += 100) {
    player.play("crit");
    await settle();
  }
  expect(started.map(({ stopped }) => stopped).indexOf(false)).toBe(1);
  started[1]!.onended?.();
  expect(player.play("mon.beast.death", 1, 1, "monster")).toBe(true);
  await settle();
  for (const { stopped, onended } of started.slice(2)) if (!stopped) onended?.();
  expect(connected).toBe(OUTPUT);
});

test("a blow that was planned is heard in any crowd, and whoever makes room fades", async () => {
  const player = makePlayer();
  const crowd = async (sounds: number) => {
    for (let time = 0; time < sounds; time++, now += 60, context.currentTime += 0.06) {
      player.play("crit");
      await settle();
    }
  };
  player.play("impact.warrior_slam", 1, 1, "sfx", 1.2);
  await settle();
  const [blow] = started;
  await crowd(20); // until the delayed sound begins
  await crowd(11);
  expect(blow!.stopped).toBe(false);
  await crowd(1);
  expect(blow!.stopped).toBe(true);
  expect(fades.length).toBe(21);
  for (const { value, seconds } of fades) expect([value, seconds]).toEqual([0, expect.closeTo(0.005)]);
});

test("a blow that was planned can be cancelled until it is heard", async () => {
  const player = makePlayer();
  for (const key of ["impact.warrior_slam", "impact.warrior_cleave"]) player.play(key, 1, 1, "sfx", 1.2);
  await settle();
  player.cancel(["impact.warrior_slam"]);
  context.currentTime += 1.3;
  player.cancel(["impact.warrior_cleave"]);
  expect(started.map(({ stopped }) => stopped)).toEqual([true, false]);
});

test("volume and mute act at once, the interface has a volume of its own", async () => {
  const player = makePlayer();
  settings.set({ volume: 0.5 });
  expect(master.value).toBe(0.5);
  settings.set({ muted: true });
  expect(master.value).toBe(0);
  settings.set({ uiVolume: 0 });
  expect(player.play("ui.click")).toBe(true);
  await settle();
  expect(started).toEqual([]);
});

test.each([
  { what: "at once", late: 200, at: 0 },
  { what: "too late", late: 2100, at: null },
  { what: "before its moment", delay: 0.5, late: 200, at: 10.3 },
  { what: "after its moment", delay: 0.5, late: 700, at: 0 },
  { what: "long after its moment", delay: 0.5, late: 2600, at: null },
  { what: "while the output sleeps", late: 10, state: "suspended", at: null },
])("a sound whose file is there $what", async ({ late, delay = 0, state = "running", at }) => {
  const player = makePlayer();
  player.play("levelUp", 1, 1, "sfx", delay);
  now += late;
  context.state = state;
  await settle();
  expect(started).toMatchObject(at === null ? [] : [{ rate: 1, at: expect.closeTo(at) }]);
});

test("after a call, which silences the page, the next press brings the sound back", async () => {
  const player = makePlayer();
  context.state = "interrupted";
  player.unlock();
  player.play("crit");
  await settle();
  expect(started).toHaveLength(1);
});

test("of blows that wait for the same file only the last is heard late", async () => {
  const player = makePlayer();
  for (let blow = 0; blow < 3; blow++, now += 400) player.play("crit");
  await settle();
  expect(started.length).toBe(1);
});

test("a missing file keeps silent, until it is tried again some seconds later", async () => {
  const told = vi.spyOn(console, "warn").mockReturnValue();
  missing.add("/sfx/owner-tones/level_up.ogg");
  const player = makePlayer();
  player.play("levelUp");
  await settle();
  missing.clear();
  now += 5000;
  expect(player.play("levelUp")).toBe(false);
  now += 5000;
  expect(player.play("levelUp")).toBe(true);
  await settle();
  expect(started.length).toBe(1);
  expect(player.play("constructor")).toBe(false);
  expect(player.play("boss.shield")).toBe(false);
  expect(told).toHaveBeenCalledOnce();
  told.mockRestore();
});

test("what will soon be heard is fetched with the first press", async () => {
  const asked: string[] = [];
  const player = new SoundPlayer(settings, {
    createAudioContext: fakeContext,
    now: () => now,
    async loadBytes(path) {
      asked.push(path);
      return new ArrayBuffer(0);
    },
  });
  player.preload(["levelUp"]);
  expect(asked).toEqual([]);
  player.unlock();
  player.preload(["levelUp", "enter.dungeon"]);
  expect(asked).toEqual(["/sfx/owner-tones/level_up.ogg", "/sfx/dungeon-crawl/dungeon_enter.ogg"]);
});
