import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { SettingsStore } from "#platform/settings/settings-store";
import { ambienceTrackFor, MUSIC_CONFIG, type MusicPlace, musicFadeMs, musicTrackFor } from "./music-tracks";
import { pauseWhileHidden, TrackFader } from "./track-fader";

class FakeAudio {
  static made: FakeAudio[] = [];
  static refuses = false;
  /** While true, every load fails and leaves its error on the element. */
  static breaks = false;
  src = "";
  volume = 1;
  paused = true;
  error: string | null = null;
  loads = 0;
  constructor() {
    FakeAudio.made.push(this);
  }
  async play(): Promise<void> {
    if (FakeAudio.refuses) throw new Error("no press yet");
    this.paused = false;
    if (FakeAudio.breaks) this.error = "network";
    if (this.error) throw new Error(this.error);
  }
  load(): void {
    this.loads++;
    this.error = null;
    this.paused = true;
  }
  pause(): void {
    this.paused = true;
  }
}
const track = (name: string) => FakeAudio.made.find((audio) => audio.src.includes(`/${name}.ogg`))!;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("Audio", FakeAudio);
  FakeAudio.made = [];
  FakeAudio.refuses = FakeAudio.breaks = false;
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("one track fades into the next, at the volume that the player chose", async () => {
  const settings = new SettingsStore("", "", null);
  const fader = new TrackFader(settings, MUSIC_CONFIG);
  fader.unlock();
  fader.setTrack("town");
  await vi.advanceTimersByTimeAsync(2600);
  expect(track("town").volume).toBeCloseTo(0.176, 3); // 0.4 x 0.55 x 0.8
  settings.set({ muted: true });
  expect(track("town").volume).toBe(0);
  settings.set({ muted: false });

  fader.setTrack("boss_fight");
  await vi.advanceTimersByTimeAsync(250);
  expect(track("boss").volume).toBeCloseTo(0.22 * Math.SQRT1_2, 2);
  fader.setTrack("boss_fight");
  await vi.advanceTimersByTimeAsync(300);
  expect(track("town").paused).toBe(true);
  expect(track("boss").volume).toBeCloseTo(0.22, 3);
});

test("a refused track begins its fade with the next press", async () => {
  FakeAudio.refuses = true;
  const fader = new TrackFader(new SettingsStore("", "", null), MUSIC_CONFIG);
  fader.setTrack("title");
  fader.unlock();
  await vi.advanceTimersByTimeAsync(5000);
  expect(track("title").volume).toBe(0);
  FakeAudio.refuses = false;
  fader.unlock();
  await vi.advanceTimersByTimeAsync(1000);
  expect(track("title").volume).toBeGreaterThan(0.05);
  fader.fadeOut(100);
  await vi.advanceTimersByTimeAsync(200);
  expect(track("title").paused).toBe(true);
});

test("a track that the system has paused goes on with the next press", async () => {
  const fader = new TrackFader(new SettingsStore("", "", null), MUSIC_CONFIG);
  fader.unlock();
  fader.setTrack("town");
  track("town").pause(); // as when the headphones are pulled out
  fader.unlock();
  expect(track("town").paused).toBe(false);
});

test("a track whose file did not come is tried again with a later press, but not with each", async () => {
  FakeAudio.breaks = true;
  const fader = new TrackFader(new SettingsStore("", "", null), MUSIC_CONFIG);
  fader.unlock();
  fader.setTrack("town");
  for (let press = 0; press < 5; press++) {
    await vi.advanceTimersByTimeAsync(100);
    fader.unlock();
  }
  expect(track("town").loads).toBe(1);
  FakeAudio.breaks = false;
  await vi.advanceTimersByTimeAsync(10_000);
  fader.unlock();
  await vi.advanceTimersByTimeAsync(2600);
  expect(track("town").volume).toBeCloseTo(0.176, 3);
});

test("on a busy page a fade takes its time, and does not break off when the page stands still", async () => {
  let clock = 0;
  const now = vi.spyOn(performance, "now").mockImplementation(() => clock);
  /** Lets time pass in steps of these lengths in ms, with one tick of the timer after each. */
  const pass = async (...blocks: number[]) => {
    for (const ms of blocks) {
      clock += ms;
      await vi.advanceTimersByTimeAsync(50);
    }
  };
  const fader = new TrackFader(new SettingsStore("", "", null), MUSIC_CONFIG);
  fader.unlock();
  fader.setTrack("title");
  await pass(...Array(10).fill(250));
  expect(track("title").volume).toBeCloseTo(0.22, 3);
  fader.end(3000);
  await pass(200, 150, 250, 200, 250, 200, 250);
  expect(track("title").volume).toBeCloseTo(0.22 * Math.SQRT1_2, 3);
  await pass(60_000);
  expect(track("title").volume).toBeGreaterThan(0.1);
  await pass(...Array(4).fill(250));
  expect([track("title").paused, vi.getTimerCount()]).toEqual([true, 0]);
  now.mockRestore();
});

test("a phone plays no music while another app is open, unless the automatic hunt needs the page awake", () => {
  const page = Object.assign(new EventTarget(), { hidden: false });
  const turn = (hidden: boolean) => {
    page.hidden = hidden;
    page.dispatchEvent(new Event("visibilitychange"));
    return track("town").paused;
  };
  vi.stubGlobal("document", page);
  vi.stubGlobal("matchMedia", (query: string) => ({ matches: query === "(pointer: coarse)" }));
  let isHunting = false;
  const fader = new TrackFader(new SettingsStore("", "", null), MUSIC_CONFIG);
  pauseWhileHidden([fader], () => isHunting);
  fader.setTrack("town");
  expect([turn(true), turn(false)]).toEqual([true, true]); // no press yet
  fader.unlock();
  expect([turn(true), turn(false)]).toEqual([true, false]);
  isHunting = true;
  expect(turn(true)).toBe(false);
});

test("what nobody came to hear is stopped", async () => {
  const fader = new TrackFader(new SettingsStore("", "", null), MUSIC_CONFIG);
  fader.unlock();
  fader.setTrack("town");
  fader.setTrack("meadow");
  await vi.advanceTimersByTimeAsync(50);
  expect([track("town").paused, track("meadow").paused]).toEqual([true, false]);
});

const field: MusicPlace = { props: "ova", dungeon: null, bossArena: false, guildWar: false, zone: "field" };

test.each([
  { place: {}, music: "meadow", ambience: "meadow" },
  { place: { zone: "town" }, music: "town", ambience: "town" },
  { place: { zone: "town", props: "buz" }, music: "camp", ambience: "camp" },
  { place: { zone: "arena" }, music: "duel", ambience: null },
  { place: { props: "buz" }, music: "ice", ambience: "snow" },
  { place: { props: "constructor" }, music: "meadow", ambience: null },
  { place: { dungeon: "yeni", zone: null }, music: "crypt", ambience: "crypt" },
  { place: { dungeon: "buzul" }, music: "ice_cavern", ambience: "ice_cave" },
  { place: { guildWar: true, zone: "town" }, music: "war", ambience: null },
  { place: { bossArena: true }, music: "boss_arena", ambience: null },
] as const)("$place plays $music over $ambience", ({ place, music, ambience }) => {
  expect(musicTrackFor({ ...field, ...place }, false)).toBe(music);
  expect(ambienceTrackFor({ ...field, ...place })).toBe(ambience);
  expect(musicTrackFor({ ...field, ...place }, true)).toBe("boss_fight");
});

test("fights begin fast and end slowly", () => {
  expect(musicFadeMs("boss_fight", null)).toBe(500);
  expect(musicFadeMs("duel", null)).toBeNull();
  expect(musicFadeMs("duel", "meadow")).toBe(500);
  expect(musicFadeMs("meadow", "boss_fight")).toBe(3500);
  expect(musicFadeMs("town", "meadow")).toBeNull();
});
