// @vitest-environment happy-dom
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { FakeShell } from "./fake-shell";
import { FakeSite } from "./fake-site";

const SERVER = "https://game.example";
const reload = vi.fn();
const root = document.createElement("div");
let site: FakeSite;
let shell: FakeShell;
/** Whether the app has let the game start. */
let started: boolean;

const eventually = (check: () => void) => vi.waitFor(check);

// Imported here, because the first import is slow and the tests measure time.
beforeAll(() => import("#boot/shell/app-boot"));
beforeEach(() => {
  vi.resetModules(); // each test loads the page anew
  localStorage.clear();
  sessionStorage.clear();
  reload.mockClear();
  document.body.replaceChildren(root);
  root.replaceChildren();
  site = new FakeSite({ "index.html": "<page>", "client/game.js": "play()" }, ["index.html", "client/game.js"]);
  shell = new FakeShell(SERVER, localStorage);
  started = false;
  vi.stubGlobal("fetch", site.fetch);
  vi.stubGlobal("ZevraNative", shell);
  vi.spyOn(console, "info").mockImplementation(() => {});
  vi.spyOn(location, "reload").mockImplementation(reload);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function loadPage(): Promise<void> {
  const { startApp } = await import("#boot/shell/app-boot");
  startApp(root).then(() => {
    started = true;
  });
}
const heading = () => document.body.querySelector("h1")?.textContent;
const timesAsked = (path: string) => site.asked.filter((asked) => asked === path).length;
const press = (label: string) =>
  [...document.querySelectorAll("button")].find((button) => button.textContent === label)?.click();

test("a new build is fetched, checked and opened; the page after it starts at once", async () => {
  await loadPage();
  await eventually(() => expect(reload).toHaveBeenCalled());
  expect(heading()).toBe("Oyun güncellendi");
  expect(started).toBe(false);

  vi.resetModules();
  await loadPage();
  await eventually(() => expect(started).toBe(true));
  expect(reload).toHaveBeenCalledOnce();
});

test.each<{ phone: string; change: () => Partial<FakeShell> }>([
  { phone: "changes its build only when it is started anew", change: () => ({ changesBuildAtOnce: false }) },
  {
    phone: "gets yesterday's build from a cache",
    change: () => ({ cached: { ...site.manifest, buildId: "0ld0ld0ld" } }),
  },
])("who has a phone that $phone gets into the game all the same", async ({ change }) => {
  Object.assign(shell, change());
  await loadPage();
  await eventually(() => expect(reload).toHaveBeenCalled());
  vi.resetModules();
  await loadPage();
  await eventually(() => expect(started).toBe(true));
  expect(reload).toHaveBeenCalledOnce();
});

test("whoever looks into the app while it updates does not start the update over", async () => {
  vi.spyOn(shell, "update").mockResolvedValue();
  await loadPage();
  await eventually(() => expect(heading()).toBe("Oyun güncelleniyor"));
  shell.post({ type: "background" });
  shell.post({ type: "foreground" });
  await new Promise((done) => setTimeout(done, 50));
  expect(timesAsked("app-build.json")).toBe(1);
  expect(reload).not.toHaveBeenCalled();
});

test("a file that is not the announced one stops the update until the player tries again", async () => {
  site.spoil("client/game.js");
  await loadPage();
  await eventually(() => expect(heading()).toBe("Güncelleme indirilemedi"));
  expect(root.textContent, "a full phone never gets past this screen").toContain("boş yeri");
  expect(JSON.parse(shell.info()).buildId).toBe("");
  press("Tekrar dene");
  await eventually(() => expect(timesAsked("client/game.js")).toBe(2));
  await eventually(() => expect(heading()).toBe("Güncelleme indirilemedi"));
  expect(reload).not.toHaveBeenCalled();
});

test("a build that did not start here comes again only when the player wants it", async () => {
  localStorage.setItem("fake-shell", JSON.stringify({ failed: [site.build.buildId] }));
  vi.stubGlobal("ZevraNative", new FakeShell(SERVER, localStorage));
  await loadPage();
  await eventually(() => expect(heading()).toBe("Yeni sürüm bu telefonda açılamadı"));
  expect(timesAsked("client/game.js")).toBe(0);
  press("Tekrar dene");
  await eventually(() => expect(reload).toHaveBeenCalled());
});

test("an old app is sent to the new one, but never to an unprotected address", async () => {
  const open = vi.spyOn(shell, "openExternal");
  Object.assign(site.build, { minShell: 2, apkUrl: "http://elsewhere.example/game.apk" });
  await loadPage();
  await eventually(() => expect(heading()).toBe("Uygulamanın yeni sürümü gerekli"));
  press("Yeni sürümü indir");
  await eventually(() => expect(open).toHaveBeenCalledWith(`${SERVER}/`));
  await eventually(() => expect(timesAsked("app-build.json")).toBe(2));
});

test("without the server the game starts, and a new build comes in once it answers", async () => {
  vi.useFakeTimers();
  site.status = 500;
  await loadPage();
  await vi.advanceTimersByTimeAsync(0);
  expect(started).toBe(true);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(reload).not.toHaveBeenCalled();
  site.status = 200;
  const name = root.appendChild(document.createElement("input"));
  name.value = "Ayşe";
  await vi.advanceTimersByTimeAsync(40_000);
  expect(reload, "while somebody fills in a form").not.toHaveBeenCalled();
  name.value = "";
  await vi.advanceTimersByTimeAsync(20_000);
  expect(reload).toHaveBeenCalledOnce();
});

test("the back button asks before it closes the app, and closes windows in the world", async () => {
  site.build.buildId = "none";
  await loadPage();
  await eventually(() => expect(started).toBe(true));
  shell.post({ type: "back" });
  expect(heading()).toBe("Oyundan çık");
  shell.post({ type: "back" });
  expect(heading()).toBeUndefined();

  const { openLegalTexts } = await import("#windows/documents/legal-texts");
  openLegalTexts("sartlar");
  shell.post({ type: "back" });
  expect(document.querySelector<HTMLElement>(".onb-legal")!.hidden).toBe(true);
  expect(heading()).toBeUndefined();

  const { worldPresence } = await import("#platform/server/room-link");
  worldPresence.isPlaying = () => true;
  const keys: string[] = [];
  for (const type of ["keydown", "keyup"] as const)
    document.addEventListener(type, (event) => keys.push(`${type} ${event.code}`));
  shell.post({ type: "back" });
  expect(keys).toEqual(["keydown Escape", "keyup Escape"]);
  expect(heading()).toBeUndefined();
});

test("the phone's bars keep their room, whatever the shell sends", async () => {
  shell.insets = { top: 24, right: -3, bottom: Number.NaN, left: 0 };
  site.build.buildId = "none";
  await loadPage();
  await eventually(() => expect(started).toBe(true));
  const side = (name: string) => document.documentElement.style.getPropertyValue(`--safe-${name}`);
  expect(["top", "right", "bottom"].map(side).map((value) => value.split(", ").at(-1))).toEqual([
    "24px)",
    "0px)",
    "0px)",
  ]);
});

test("a token that the phone can't store any more wins over the one that it still gives out", async () => {
  vi.stubGlobal("ZevraSession", shell.session);
  const { deviceSessionStore } = await import("#platform/server/session-stores");
  const [old, next] = ["a".repeat(64), "b".repeat(64)];
  deviceSessionStore.set(old);
  shell.keepsTokens = false;
  deviceSessionStore.set(next);
  expect(deviceSessionStore.get()).toBe(next);
  shell.keepsTokens = true;
  deviceSessionStore.set(old);
  expect(deviceSessionStore.get()).toBe(old);
});

test("no music begins while the phone is in a pocket", async () => {
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  const play = vi.spyOn(HTMLMediaElement.prototype, "play").mockResolvedValue();
  site.build.buildId = "none";
  await loadPage();
  await eventually(() => expect(started).toBe(true));
  await new window.Audio().play();
  expect(play).not.toHaveBeenCalled();
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event("visibilitychange"));
  expect(play).toHaveBeenCalledOnce();
});
