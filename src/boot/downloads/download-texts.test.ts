import { expect, test } from "vitest";
import type { DownloadState } from "./download-controller";
import { isDownloadable, planDownloads } from "./download-plan";
import { filesNetNote, filesStatusText, mbText, sizeText } from "./download-texts";

const MB = 1_048_576;

test.each([
  [150 * MB, "150 MB"],
  [99.96 * MB, "100,0 MB"],
  [-5, "0,0 MB"],
  [2.5 * 1024 * MB, "2,5 GB"],
])("%d bytes are %s", (bytes, text) => {
  expect(sizeText(bytes)).toBe(text);
  if (text.endsWith("MB")) expect(`${mbText(bytes)} MB`).toBe(text);
});

const state: DownloadState = {
  ready: true,
  phase: "idle",
  stop: "",
  missingBytes: 3 * MB,
  missingFiles: 2,
  allBytes: 4 * MB,
  haveBytes: MB,
  failed: 0,
  waiting: false,
  update: false,
  storeBytes: MB,
  device: { freeBytes: 0, minFreeBytes: 0, net: "wifi", metered: false },
  short: 0,
};

test.each([
  [{ ready: false }, "Dosyalar kontrol ediliyor…"],
  [{ phase: "running" }, "İndiriliyor… %25 · 1,0 / 4,0 MB. Oynamaya devam edebilirsin."],
  [{ phase: "paused", stop: "metered" }, "Mobil veriye geçildi, indirme duraklatıldı. %25 · 1,0 / 4,0 MB"],
  [{ stop: "space" }, "Telefonda yeterli boş yer yok: 3,0 MB daha gerekiyor. Yer açıp tekrar dene."],
  [{ stop: "space", short: MB }, "Telefonda yeterli boş yer yok: 1,0 MB daha gerekiyor. Yer açıp tekrar dene."],
  [{ update: true }, "Güncelleme: 3,0 MB (2 dosya) indirilmeyi bekliyor."],
] as const)("%j is told as %j", (change, text) => {
  expect(filesStatusText({ ...state, ...change })).toBe(text);
});

test("metered Wi-Fi costs like mobile data", () => {
  expect(filesNetNote({ ...state, device: { ...state.device, metered: true } }).warn).toBe(true);
  expect(filesNetNote({ ...state, missingFiles: 0, device: { ...state.device, net: "none" } }).text).toBe("");
});

test.each([
  ["asset-versions.json", false],
  ["portal.html", false],
  ["portal/news.js", false],
  ["assets/portal-x1.js", false],
  ["assets/yonetim-x1.css", false],
  ["assets/portal.glb", true],
  ["assets/portal-gate.glb", true],
  ["index.html", true],
])("%s is fetched ahead: %s", (path, fetched) => {
  expect(isDownloadable(path)).toBe(fetched);
});

test("a stored file of another size is fetched again and removed, but nothing on trial or without a list", () => {
  const hash = "a".repeat(16);
  const scan = { ...state.device, buildId: "b", files: { x: [5, hash] as [number, string] }, stored: { [hash]: 4 } };
  expect(planDownloads({ ...scan, trial: false })).toMatchObject({ missingBytes: 5, stale: [hash], staleBytes: 4 });
  expect(planDownloads({ ...scan, trial: true }).stale).toEqual([]);
  expect(planDownloads({ ...scan, trial: false, files: {} }).stale).toEqual([]);
});
