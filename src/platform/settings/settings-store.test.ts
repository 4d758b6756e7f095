import { expect, test, vi } from "vitest";
import { guessQuality, type SettingsState, SettingsStore } from "./settings-store";

function memoryStorage(entries: Record<string, string> = {}): Storage {
  const map = new Map(Object.entries(entries));
  return {
    getItem: (key: string) => map.get(key) ?? null,
    setItem: (key: string, value: string) => void map.set(key, value),
    removeItem: (key: string) => void map.delete(key),
    clear: () => map.clear(),
    key: () => null,
    get length() {
      return map.size;
    },
  };
}

const SOFTWARE = "Google SwiftShader";

test.each<{
  device: string;
  renderer?: string;
  query?: string;
  stored?: Record<string, string>;
  touch?: boolean;
  safe?: boolean;
  starts: Partial<SettingsState>;
}>([
  {
    device: "weak desktop",
    renderer: SOFTWARE,
    starts: { quality: "low", viewDistance: "far", fpsGuard: false, gameMode: true, questCollapsed: false },
  },
  {
    device: "phone",
    touch: true,
    starts: { quality: "low", viewDistance: "near", fpsGuard: true, gameMode: false, questCollapsed: true },
  },
  {
    device: "asked for ultra",
    query: "?q=ultra",
    stored: { "mmo.gfx.quality": "low" },
    safe: true,
    starts: { quality: "ultra", viewDistance: "max" },
  },
  {
    device: "asked for nonsense",
    query: "?q=best",
    stored: { "mmo.gfx.quality": "ultra" },
    starts: { quality: "ultra" },
  },
  { device: "safe graphics", stored: { "mmo.gfx.quality": "high" }, safe: true, starts: { quality: "low" } },
  {
    device: "broken storage texts",
    stored: {
      "mmo.sfx.volume": "loud",
      "mmo.music.volume": " ",
      "mmo.hud.scale": "2",
      "mmo.cam.maxzoom": "",
      "mmo.gfx.view": "everywhere",
      "mmo.sfx.ui": "-3",
    },
    renderer: SOFTWARE,
    starts: { volume: 0.6, musicVolume: 0.4, uiScale: 1.3, maxZoom: 15, viewDistance: "far", uiVolume: 0 },
  },
  {
    device: "stored flags",
    stored: { "mmo.sfx.volume": "1.7", "mmo.cam.shake": "0", "mmo.hud.fps": "1", "mmo.hud.names": "yes" },
    starts: { volume: 1, shake: false, showFps: true, showNames: true },
  },
])("$device", ({ renderer = "GPU", query = "", stored, touch = false, safe = false, starts }) => {
  expect(new SettingsStore(renderer, query, memoryStorage(stored), touch, safe).state).toMatchObject(starts);
});

test("the view distance follows the quality until the player picks one", () => {
  const storage = memoryStorage();
  const settings = new SettingsStore("GPU", "?q=high", storage, false, false);
  settings.set({ quality: "low" });
  expect(settings.state.viewDistance).toBe("far");
  expect(storage.getItem("mmo.gfx.view")).toBeNull();
  settings.set({ viewDistance: "mid" });
  settings.set({ quality: "ultra" });
  expect(settings.state.viewDistance).toBe("mid");
  expect(storage.getItem("mmo.gfx.view")).toBe("mid");
});

test("what the player chooses outlasts a reload, also over the address and over safe graphics", () => {
  vi.stubGlobal("sessionStorage", memoryStorage({ "mmo.gfx.safe": "1" }));
  const show = (address: string) => vi.stubGlobal("location", new URL(address, "http://localhost"));
  vi.stubGlobal("history", { replaceState: (_: unknown, __: string, address: string) => show(address) });
  show("/?q=low");
  const storage = memoryStorage();
  const open = () => new SettingsStore("GPU", location.search, storage, false);
  open().set({ quality: "high" });
  expect(open().state.quality).toBe("high");
  vi.unstubAllGlobals();
});

test("each switch is there again on the next visit, and moves no other", () => {
  const open = (storage: Storage) => new SettingsStore("GPU", "", storage, false, false);
  const { state } = open(memoryStorage());
  const switches = Object.entries(state).filter(([, value]) => typeof value === "boolean");
  const changes = switches.map(([name, value]) => ({ [name]: !value }));
  for (const change of [...changes, Object.assign({}, ...changes)]) {
    const storage = memoryStorage();
    open(storage).set(change);
    expect(open(storage).state).toEqual({ ...state, ...change });
  }
});

test("listeners hear only of real changes, and one that fails stops nobody", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const settings = new SettingsStore("GPU", "?q=high", memoryStorage(), false, false);
  const heard = vi.fn();
  const before = settings.state;
  settings.onChange(() => {
    throw new Error("broken");
  });
  const leave = settings.onChange(heard);
  settings.set({ volume: 0.6, uiScale: 1, quality: "best" as never });
  expect(heard).not.toHaveBeenCalled();
  settings.set({ uiScale: 9, muted: true });
  expect(heard).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ uiScale: 1.3 }), ["muted", "uiScale"]);
  expect(before.muted).toBe(false);
  leave();
  settings.set({ muted: false });
  expect(heard).toHaveBeenCalledTimes(1);
  warn.mockRestore();
});

test("a storage that throws leaves the options usable", () => {
  const broken = {
    getItem() {
      throw new Error("denied");
    },
    setItem() {
      throw new Error("full");
    },
  } as unknown as Storage;
  const settings = new SettingsStore("GPU", "?q=high", broken, false, false);
  settings.set({ volume: 0.2 });
  expect(settings.state.volume).toBe(0.2);
});

test("unknown hardware counts as strong enough", () => {
  expect(guessQuality("GPU", {})).toBe("high");
  expect(guessQuality("GPU", { cores: 2 })).toBe("low");
  expect(guessQuality("GPU", { cores: 8, memoryGb: 2 })).toBe("low");
});
