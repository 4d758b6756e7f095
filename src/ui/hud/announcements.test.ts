// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { closeBagDialog } from "#ui/frame/dialogs";
import { askAnnouncement } from "./announce-dialog";
import { AnnounceStrip } from "./announce-strip";
import { BannerQueue } from "./banner-queue";
import { GameHud } from "./game-hud";
import { TopBanner } from "./top-banner";

beforeEach(() => document.body.replaceChildren());

test("banners come one after another, and lesser ones give way", () => {
  const queue = new BannerQueue();
  for (const text of ["a", "b"]) queue.push(text, "big", "title");
  for (const text of ["c", "d"]) queue.push(text, "medium", "title");
  queue.push("small", "small", "title");
  for (const text of ["e", "f"]) queue.push(text, "big", "title");
  const shown: [string, number][] = [];
  for (let now = 0; now < 30_000; now += 50) {
    const banner = queue.next(now);
    if (banner) shown.push([banner.text, now]);
  }
  expect(shown).toEqual([
    ["a", 0],
    ["b", 4250],
    ["d", 8500],
    ["e", 11_750],
    ["f", 16_000],
  ]);
  queue.push("held", "big", "title");
  queue.hold(true);
  expect(queue.next(40_000)).toBeNull();
  queue.hold(false);
  expect(queue.next(40_000)?.text).toBe("held");
});

test("a player's words last as long as they were paid for", () => {
  const strip = new AnnounceStrip(document.body);
  const isShown = () => document.querySelector(".player-announce.show") !== null;
  strip.show("Ayşe", "Kılıç satılık", 2, 4, 1000);
  strip.update(4999);
  expect(isShown()).toBe(true);
  strip.update(5000);
  expect(isShown()).toBe(false);
  strip.hidden = true;
  strip.show("Ayşe", "Kılıç satılık", 2, 4, 6000);
  expect(isShown()).toBe(false);
});

test("words keep their time while they wait for room; what is true for a moment goes with it", () => {
  const hud = new GameHud(document.body);
  const banner = new TopBanner(hud.root);
  const start = performance.now();
  const [toastEl, bannerEl] = [".toast", ".banner"].map((words) => document.querySelector(words)!);
  const pass = (from: number, to: number) => {
    for (let now = from; now <= to; now += 100) {
      hud.update(start + now);
      banner.update(start + now);
    }
    return [toastEl, bannerEl].map((el) => el!.classList.contains("show"));
  };
  toastEl!.classList.add("waits");
  hud.setZone("boss");
  hud.setZone("field"); // drops the boss zone's name, which was still waiting
  toastEl!.classList.remove("waits");
  expect(pass(0, 0)).toEqual([false, false]);

  toastEl!.classList.add("waits");
  hud.toast("Tüm dosyalar indirildi", "safe", 500);
  hud.setZone(null); // leaves other words alone
  toastEl!.classList.remove("waits");
  expect(pass(0, 0)).toEqual([true, false]);
  expect(pass(0, 600)).toEqual([false, false]);

  banner.push("Yeni unvan: Kurt Avcısı!", "medium", "title");
  hud.toast("Seviye atladın! Sv. 5", "level", 3500);
  pass(0, 0);
  bannerEl!.classList.add("waits");
  expect(pass(100, 3600)).toEqual([false, true]);
  bannerEl!.classList.remove("waits");
  expect(pass(3700, 6500)).toEqual([false, true]);
  expect(pass(6600, 6700)).toEqual([false, false]);

  toastEl!.classList.add("waits");
  hud.toast("Sersemledin! (2,5 sn)", "stun", 2500);
  expect(pass(6800, 9400)).toEqual([false, false]);
});

test("blanks are no announcement, and a second dialog cancels the first", async () => {
  const first = askAnnouncement(document.body, 80);
  const second = askAnnouncement(document.body, 80);
  expect(await first).toBeNull();
  const input = document.querySelector<HTMLInputElement>(".announce-input")!;
  const type = (text: string) => {
    input.value = text;
    input.dispatchEvent(new Event("input"));
  };
  const yes = document.querySelector<HTMLButtonElement>(".dialog-yes")!;
  type("  ");
  expect(yes.disabled).toBe(true);
  type(" 🐉 geldi ");
  expect(document.querySelector(".announce-count")?.textContent).toBe("9 / 80");
  input.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter" }));
  expect(await second).toBe("🐉 geldi");

  const third = askAnnouncement(document.body, 80);
  expect(closeBagDialog()).toBe(true); // Escape while the field has no keyboard focus
  expect(await third).toBeNull();
});
