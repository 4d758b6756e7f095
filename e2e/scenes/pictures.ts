/**
 * Screenshots of every land and dungeon from the player's camera, on each quality, and of everything that lives, as
 * contact sheets in `out/pictures/`. Words choose: a map, a quality or a line-up, each as part of its name.
 *
 * npm run pictures ates ultra       npm run pictures monsters riders        npm run pictures room
 */

import { mkdirSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join, resolve } from "node:path";
import express from "express";
import type { Page } from "playwright-core";
import sharp from "sharp";
import { build } from "vite";
import { BIOME_THEMES } from "#shared/layout/biome-themes";
import type { Point } from "#shared/protocol/words";
import { filledAssetFolder } from "../../dev/asset-folder";
import { assetFiles } from "../../dev/server/asset-files";
import { mapInfo } from "../../dev/server/content/map-info";
import { tempFolder } from "../../dev/temp-folder";
import { findChromium } from "../support/find-chromium";
import { launchBrowser } from "../support/game";

interface Picture {
  label: string;
  data: Buffer;
}

/** Where the player stands, and which way the camera looks. */
type View = readonly [label: string, x: number, z: number, alpha: number, beta: number, radius: number];

const SIZE = { width: 800, height: 450 };
/** Size of the picture that shows all line-ups at once. */
const ROOM_SIZE = { width: 1920, height: 1080 };
const QUALITIES = ["low", "high", "ultra"];
const LANDS = Object.keys(BIOME_THEMES);
const BATTLEGROUNDS = ["arena", "savas"];
const DUNGEONS = ["mahzen", "buzul", "ejder"];
const MAPS = [...LANDS, ...BATTLEGROUNDS, ...DUNGEONS];
const LAND_VIEWS: View[] = [
  ["town", 2, 1, -Math.PI / 2, 1.05, 10],
  ["way into town", 0, 33, Math.PI / 2, 1.25, 11],
  ["camp", -48, 24, 0.4, 1.05, 12],
  ["boss", 67, -50, Math.PI / 2, 1.2, 12],
];
const BATTLEGROUND_VIEWS: View[] = [
  ["south", 0, -44, -Math.PI / 2, 1.2, 11],
  ["middle", 0, 10, -Math.PI / 2, 1.15, 13],
  ["west", -70, 0, Math.PI, 1.2, 11],
  ["north", 0, 52, Math.PI / 2, 1.25, 12],
];
const DUNGEON_VIEWS: View[] = [
  ["first room", 0, -64, -Math.PI / 2, 1.1, 10],
  ["second room", -4, -26, -0.6, 1.2, 10],
  ["boss", 0, 32, -Math.PI / 2, 1.15, 12],
];

const words = process.argv.slice(3);
const isMap = (word: string) => MAPS.includes(word);
const isQuality = (word: string) => QUALITIES.includes(word);
const maps = words.filter(isMap);
const qualities = words.some(isQuality) ? words.filter(isQuality) : QUALITIES;
const others = words.filter((word) => !isMap(word) && !isQuality(word));
const wanted = words.length === 0 || others.length > 0 ? new RegExp(others.join("|")) : null;

const folder = resolve("out", "pictures");
mkdirSync(folder, { recursive: true });
const outDir = tempFolder("scenes");
const pages = ["land", "dungeon", "crowd"].map((name) => `e2e/scenes/${name}.html`);
await build({
  logLevel: "warn",
  build: { outDir, emptyOutDir: true, target: "esnext", minify: false, rollupOptions: { input: pages } },
});
const app = express().use(assetFiles(filledAssetFolder()), express.static(outDir));
const server = createServer(app).listen(0, "127.0.0.1");
await new Promise((done) => server.once("listening", done));
const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/e2e/scenes`;
let loading = 0;
let lastLoadAt = 0;
const browser = await launchBrowser(findChromium());
try {
  for (const map of words.length === 0 || (maps.length === 0 && !wanted) ? MAPS : maps) {
    const rows: Picture[] = [];
    for (const quality of qualities) rows.push(...(await ofPlace(map, quality)));
    await sheet(`${map}${qualities.length === 1 ? `-${qualities[0]}` : ""}`, rows, 2);
  }
  if (wanted) await ofLineUps(wanted);
} finally {
  await browser.close();
  server.close();
}
process.exit(0);

/** Waits until all models and textures are loaded that the page has requested. */
async function allLoaded(): Promise<void> {
  while (loading > 0 || Date.now() - lastLoadAt < 1000) await new Promise((done) => setTimeout(done, 200));
}

/** A page that draws only when it is asked to. */
async function openPage(name: string): Promise<Page> {
  const page = await browser.newPage({ viewport: SIZE });
  page.setDefaultTimeout(240_000);
  page.on("pageerror", (error) => console.error(`${name}: ${error.message}`));
  page.on("console", (message) => {
    if (message.type() === "warning") console.error(`${name}: ${message.text()}`); // such as a missing texture
  });
  for (const event of ["request", "requestfinished", "requestfailed"] as const) {
    page.on(event as "request", () => {
      loading += event === "request" ? 1 : -1;
      lastLoadAt = Date.now();
    });
  }
  await page.addInitScript(() => {
    window.requestAnimationFrame = () => 0;
  });
  await page.goto(`${address}/${name}`);
  return page;
}

async function ofPlace(map: string, quality: string): Promise<Picture[]> {
  const isDungeon = DUNGEONS.includes(map);
  const page = await openPage(`${isDungeon ? "dungeon" : "land"}.html?map=${map}&q=${quality}`);
  await page.waitForFunction("window.__land", null, { polling: 300 });
  const pictures: Picture[] = [];
  for (const view of viewsOf(map)) {
    const { url, calls } = await page.evaluate(photographPlace, view);
    pictures.push({ label: `${map} ${quality}: ${view[0]}, ${calls} draw calls`, data: bytes(url) });
    console.log(pictures.at(-1)?.label);
  }
  await page.close();
  return pictures;
}

function viewsOf(id: string): View[] {
  if (DUNGEONS.includes(id)) return DUNGEON_VIEWS;
  if (BATTLEGROUNDS.includes(id)) return BATTLEGROUND_VIEWS;
  const { gates, points } = mapInfo(id);
  return [...LAND_VIEWS, before("ore", points[0]!), before("gate", gates[0]!)];
}

/** Looks at a place from the town's side. */
function before(label: string, { x, z }: Point): View {
  const away = Math.atan2(-z, -x);
  return [label, x + 6 * Math.cos(away), z + 6 * Math.sin(away), away, 1.15, 10];
}

async function ofLineUps(wanted: RegExp): Promise<void> {
  const page = await openPage("crowd.html");
  await page.waitForFunction("window.stage", null, { polling: 300 });
  await page.evaluate("window.stage.loadPeople()");
  const names = await page.evaluate("[...window.stage.lineUps.keys()]");
  const groups = new Map<string, Picture[]>();
  for (const label of (names as string[]).filter((name) => wanted.test(name))) {
    await page.setViewportSize(label === "room" ? ROOM_SIZE : SIZE);
    await page.evaluate(lineUp, label);
    // Each character first loads its body, then its gear.
    for (let before = 0; before !== lastLoadAt; ) {
      before = lastLoadAt;
      await allLoaded();
      await page.evaluate("window.stage.run(320)");
    }
    const picture = { label, data: bytes(await page.evaluate(photographLineUp)) };
    if (label === "room") {
      const file = join(folder, "room.jpg");
      writeFileSync(file, picture.data);
      console.log(file);
      continue;
    }
    const group = groupOf(label);
    groups.set(group, [...(groups.get(group) ?? []), picture]);
    console.log(label);
  }
  for (const [group, pictures] of groups) await sheet(group, pictures, 2);
}

function groupOf(name: string): string {
  if (["warrior", "assassin", "mage", "riders"].includes(name)) return "players";
  return name.includes("-") ? name.slice(0, name.indexOf("-")) : "others";
}

function bytes(url: string): Buffer {
  return Buffer.from(url.slice(url.indexOf(",") + 1), "base64");
}

/** Runs in the page. */
async function photographPlace([, x, z, alpha, beta, radius]: View): Promise<{ url: string; calls: number }> {
  // biome-ignore lint/suspicious/noExplicitAny: what the scenes hand out to scripts
  const { scene, engine, look, frame, life } = (window as any).__land;
  look(x, z, alpha, beta, radius);
  life.gather(x, z, alpha + Math.PI);
  // Models and shaders of what is near are loaded first, in frames that draw nothing.
  const counts = { calls: 0, isDrawing: true };
  const gl = engine._gl;
  const { drawElements, drawElementsInstanced, drawArrays } = gl;
  for (const [name, draw] of Object.entries({ drawElements, drawElementsInstanced, drawArrays })) {
    gl[name] = (...values: unknown[]) => {
      counts.calls++;
      if (counts.isDrawing) draw.apply(gl, values);
    };
  }
  for (let calm = 0, tries = 0, meshes = 0; calm < 3 && tries < 60; tries++) {
    counts.isDrawing = false;
    frame();
    counts.isDrawing = true;
    calm = scene.isReady() && scene.meshes.length === meshes ? calm + 1 : 0;
    meshes = scene.meshes.length;
    await new Promise((done) => setTimeout(done, 250));
  }
  // The frames above have left the shadow maps empty, and these are redrawn only when the sun moves.
  for (const light of scene.lights) if (light.getShadowGenerator()) light.position.x += 0.01;
  counts.calls = 0;
  frame();
  const url = engine.getRenderingCanvas().toDataURL("image/jpeg", 0.92);
  Object.assign(gl, { drawElements, drawElementsInstanced, drawArrays });
  return { url, calls: counts.calls };
}

/** Runs in the page. */
function lineUp(name: string): void {
  // biome-ignore lint/suspicious/noExplicitAny: what the scenes hand out to scripts
  const { stage } = window as any;
  stage.still = true;
  stage.scene.getEngine().resize();
  const { distance, height, behind = 0, beta } = stage.lineUps.get(name)();
  Object.assign(stage.camera, { radius: distance, beta });
  stage.camera.target.set(0, height, behind);
  stage.run(320);
}

/** Runs in the page. */
async function photographLineUp(): Promise<string> {
  // biome-ignore lint/suspicious/noExplicitAny: as above
  const { scene, draw } = (window as any).stage;
  await draw();
  return scene.getEngine().getRenderingCanvas().toDataURL("image/jpeg", 0.92);
}

async function sheet(name: string, pictures: Picture[], columns: number): Promise<void> {
  const { width, height } = SIZE;
  const layers = pictures.flatMap(({ label, data }, index) => {
    const place = { left: (index % columns) * width, top: Math.floor(index / columns) * height };
    const text = `<svg width="${width}" height="24"><rect width="100%" height="100%" fill="#0008"/>
      <text x="8" y="17" font-family="sans-serif" font-size="14" fill="#fff">${label}</text></svg>`;
    return [
      { input: data, ...place },
      { input: Buffer.from(text), ...place },
    ];
  });
  const canvas = {
    width: width * columns,
    height: height * Math.ceil(pictures.length / columns),
    channels: 3 as const,
  };
  const file = join(folder, `${name}.jpg`);
  await sharp({ create: { ...canvas, background: "#222" } })
    .composite(layers)
    .jpeg({ quality: 88 })
    .toFile(file);
  console.log(file);
}
