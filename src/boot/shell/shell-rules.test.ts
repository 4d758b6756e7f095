// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { parseShellInfo } from "#platform/native-bridge";
import type { BuildDescriptor, ShellInfo } from "#shared/protocol/shell-bridge";
import { updateProgress } from "./app-update";
import { decideUpdate, packageAddress, parseBuildDescriptor } from "./build-descriptor";
import { externalAddress } from "./external-links";
import { frameStatistics } from "./fps-log";
import { keyboardLift } from "./shell-keyboard";

const shell: ShellInfo = { ...parseShellInfo({}), shell: 1, buildId: "aaaaaaaa", failed: ["aaaaaaaa", "bbbbbbbb"] };
const offered: BuildDescriptor = { v: 1, buildId: "cccccccc", minShell: 1, apkUrl: "", codeBytes: 0 };

test.each([
  { rule: "a newer build", change: {}, decision: "update" },
  { rule: "the running build, even if it failed once", change: { buildId: "aaaaaaaa" }, decision: "current" },
  { rule: "a build that did not start here", change: { buildId: "bbbbbbbb" }, decision: "failedBefore" },
  { rule: "a build for a newer app", change: { buildId: "aaaaaaaa", minShell: 2 }, decision: "needApk" },
])("$rule: $decision", ({ change, decision }) => {
  expect(decideUpdate(shell, { ...offered, ...change })).toBe(decision);
});

test.each([
  ['{"buildId":"1234567"}', null],
  ['{"buildId":"ABCDEF01"}', null],
  [`{"buildId":"${"a".repeat(65)}"}`, null],
  ["<!doctype html>", null],
  ["null", null],
  ['{"buildId":"abcdef01","minShell":"x"}', { v: 1, buildId: "abcdef01", minShell: 1, apkUrl: "", codeBytes: 0 }],
])("descriptor %s", (text, descriptor) => {
  expect(parseBuildDescriptor(text)).toEqual(descriptor);
});

test.each([
  ["/indir/game.apk", "http://10.0.0.5/indir/game.apk"],
  ["https://other.example/game.apk", "https://other.example/game.apk"],
  ["http://other.example/game.apk", null],
  ["intent://x", null],
  ["", null],
])("the app package at %j is taken from %j", (apkUrl, address) => {
  expect(packageAddress(apkUrl, "http://10.0.0.5")).toBe(address);
});

test.each([
  ["#top", null],
  ["javascript:void 0", null],
  ["/forum", "/forum"],
  ["forum?a=1", "/forum?a=1"],
  ["https://app.example/x?y#z", "/x?y#z"],
  ["HTTPS://APP.example", "/"],
  ["https://app.example.org/x", "https://app.example.org/x"],
  ["mailto:a@b.example", "mailto:a@b.example"],
])("a link to %j opens %j outside", (target, opened) => {
  const address = externalAddress(target, "https://app.example");
  expect(address).toBe(opened?.startsWith("/") ? `https://zevra.example${opened}` : opened);
});

test.each([
  { rule: "a field well above the keyboard", top: 400, bottom: 480, lift: 0 },
  { rule: "a covered field ends 10 px above it", top: 400, bottom: 550, lift: 60 },
  { rule: "a tall field keeps its top on the screen", top: 30, bottom: 700, lift: 24 },
])("$rule: $lift px", ({ top, bottom, lift }) => {
  expect(keyboardLift(top, bottom, 800, 300)).toBe(lift);
  expect(keyboardLift(top, bottom, 800, 0)).toBe(0);
});

test("progress of an update never passes 100 %", () => {
  expect(updateProgress({ type: "update", state: "progress", done: 3_145_728, total: 2_097_152 })).toEqual({
    percent: 100,
    text: "Yeni sürüm indiriliyor… %100 (3,0 / 2,0 MB)",
  });
  expect(updateProgress({ type: "update", state: "progress", total: 0 }).percent).toBe(100);
});

test("the frame statistics show the slow ones", () => {
  const frames = [...Array<number>(198).fill(10), 60, 100];
  expect(frameStatistics(frames)).toBe("fps avg=93.5 low1=12.5 over50ms=2 max=100ms frames=200");
});
