/**
 * Shows parts of the interface without the game around them, for example `/dev/interface/?show=inventory:bulk,tooltip`,
 * with `&touch` as on a phone, with `&touch&app` as inside the app there, and with `&content=long-names` as in another
 * game. What follows a `#` tells of the screen and may change: `#world=snow&scale=1.3`.
 */

import "#ui/theme.css";
import "#ui/frame/frame.css";
import "#ui/hud/touch/touch.css";
import "#control/input/touch-controls.css";
import "#windows/window-list";
import { startApp } from "#boot/shell/app-boot";
import { keepPageSize } from "#control/input/page-size";
import { replaceTouchClicks } from "#control/input/touch-clicks";
import { appendEl } from "#platform/page/elements";
import { setInterfaceScale } from "#ui/frame/interface-scale";
import { enableWindowDragging } from "#ui/frame/window-drag";
import { installWindowFitting } from "#ui/frame/window-fit";
import { ItemTooltip } from "#ui/items/item-tooltip";
import { installTouchItems } from "#ui/items/touch/touch-items";
import { trackViewportHeight } from "#windows/maps/viewport-height";
import { mapInfo } from "../server/content/map-info";
import { FIRST_MAP } from "../server/content/maps/maps";
import { isWorld, paintWorld } from "./backdrop";
import { withContent } from "./other-content";
import { SELF } from "./sample-self";
import type { Part, Stage } from "./stage";

import.meta.glob("/src/**/*.css", { eager: true }); // the game has them all at once, too
const PARTS = import.meta.glob<Part>("./parts/*.ts");

const address = new URLSearchParams(location.search);
keepWords();
const canvas = document.querySelector<HTMLCanvasElement>("#game")!;
const ui = document.querySelector<HTMLElement>("#ui")!;

document.body.classList.toggle("touch-ui", address.has("touch"));
setScreen();
for (const change of ["resize", "hashchange"]) addEventListener(change, setScreen);

const map = withContent({ ...mapInfo(FIRST_MAP), name: "Kızılyaprak Ormanı" }, address.get("content"));
const hud = appendEl("div", "hud", ui);
const stage: Stage = {
  hud,
  map,
  self: SELF,
  tooltip: new ItemTooltip(hud, map),
  log: (...words) => console.info(...words),
};
void startApp(ui);
replaceTouchClicks();
keepPageSize();
trackViewportHeight();
installWindowFitting(ui);
installTouchItems(document, () => true);
enableWindowDragging(hud);

const wanted = address.get("show")?.split(",") ?? [];
for (const word of wanted) {
  const [name = "", way = ""] = word.split(":");
  const part = await PARTS[`./parts/${name}.ts`]?.();
  if (part) await part.show(stage, way);
  else console.error(`No part "${name}" in ${Object.keys(PARTS).join(", ")}`);
}
if (wanted.length === 0) await listParts();
await document.fonts.ready;
document.body.dataset.ready = "true";

/** Ignores all timers of a second and more, so that notices stay until somebody looks at them. */
function keepWords(): void {
  const SHORTEST_MS = 1_000;
  const wait = window.setTimeout.bind(window);
  window.setTimeout = ((run: () => void, ms = 0, ...words: []) =>
    ms < SHORTEST_MS ? wait(run, ms, ...words) : 0) as typeof setTimeout;
}

function setScreen(): void {
  const screen = new URLSearchParams(location.hash.slice(1));
  setInterfaceScale(Number(screen.get("scale") ?? 1));
  const world = screen.get("world") ?? "";
  paintWorld(canvas, isWorld(world) ? world : "valley");
}

/** Without `?show=`: links to all parts. */
async function listParts(): Promise<void> {
  const list = appendEl("div", "dialog", appendEl("div", "dialog-back", hud));
  for (const [path, load] of Object.entries(PARTS)) {
    const name = path.slice("./parts/".length, -".ts".length);
    const { ways = [""] } = await load();
    for (const way of ways) {
      const word = way ? `${name}:${way}` : name;
      const link = appendEl("a", null, appendEl("div", null, list), word);
      link.href = `?show=${word}`;
    }
  }
}
