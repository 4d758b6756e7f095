import { afterEach, expect, test, vi } from "vitest";
import { AudioTracker } from "./shell-audio";

class FakeContext {
  state = "running";
  async suspend(): Promise<void> {
    this.state = "suspended";
  }
  async resume(): Promise<void> {
    this.state = "running";
  }
}
class FakeAudio {
  paused = true;
  async play(): Promise<void> {
    this.paused = false;
  }
  pause(): void {
    this.paused = true;
  }
}
afterEach(() => vi.unstubAllGlobals());

test("in the background nothing starts; on the return all sounds that is still wanted", () => {
  const page = { AudioContext: FakeContext, Audio: FakeAudio };
  vi.stubGlobal("window", page);
  const tracker = new AudioTracker();
  const early = { effects: new page.AudioContext(), music: new page.Audio(), silent: new page.Audio() };
  void early.music.play();
  tracker.pause();
  const late = { effects: new page.AudioContext(), music: new page.Audio(), over: new page.Audio() };
  void late.effects.resume();
  void late.music.play();
  void late.over.play();
  late.over.pause();
  void early.effects.resume();
  expect([early.effects.state, late.effects.state]).toEqual(["suspended", "suspended"]);
  expect([early.music.paused, late.music.paused]).toEqual([true, true]);
  tracker.resume();
  expect([early.effects.state, late.effects.state]).toEqual(["running", "running"]);
  expect([early.music, late.music, early.silent, late.over].map(({ paused }) => paused)).toEqual([
    false,
    false,
    true,
    true,
  ]);
});
