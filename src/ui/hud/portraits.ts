/** Faces for the frames of players: a picture of the body that their armour shows. */
import { armorLook, defaultBody } from "#entities/gear/looks/body-looks";
import { LOOK_STEPS } from "#entities/gear/looks/gear-styles";
import { assetUrl } from "#platform/asset-manifest";
import { loadImage } from "#platform/page/load-image";
import { classOf } from "#shared/character/classes";
import { ownEntry } from "#shared/own-entry";
import type { ItemDef } from "#shared/protocol/items";
import type { ClassId } from "#shared/protocol/words";

/** Bodies that have a picture. */
const PORTRAIT_BODIES: ReadonlySet<string> = new Set([
  ...[1, 10, 20, 30, 50, 80].flatMap((step) => [`mwLvl${step}`, `maLvl${step}`]),
  ...[1, 23, 34, 47, 61, 75, 90].map((step) => `mgLvl${step}`),
]);
const CLASS_OF_PREFIX = new Map([
  ["ma", "assassin"],
  ["mg", "mage"],
]);
const ARMOR_FAMILIES: Readonly<Record<ClassId, string>> = { warrior: "armor", assassin: "cloak", mage: "robe" };

let items: Readonly<Record<string, ItemDef>> = {};

/** Once, before the heads-up display is built. */
export function setPortraitItems(catalogue: Readonly<Record<string, ItemDef>>): void {
  items = catalogue;
}

/** Body model key for `applyPortrait`; item ids, "" for none. */
export function portraitBody(cls: string, armorId: string, costumeId: string): string {
  return portraitBodyForModel(cls, ownEntry(items, costumeId || armorId)?.model ?? "");
}

/** Like `portraitBody`, for characters of whom only the level is known. */
export function levelBody(cls: string, level: number): string {
  const step = LOOK_STEPS.findLast((known) => known <= level) ?? 1;
  return portraitBodyForModel(cls, `${ARMOR_FAMILIES[classOf(cls)]}_l${step}`);
}

function portraitBodyForModel(cls: string, model: string): string {
  const known = classOf(cls);
  const { body } = armorLook(model, known);
  return PORTRAIT_BODIES.has(body) ? body : defaultBody(known);
}

/** "maLvl30" is the picture "assassin-30". */
function portraitName(body: string): string {
  return `${CLASS_OF_PREFIX.get(body.slice(0, 2)) ?? "warrior"}-${body.replace(/^\D+/, "")}`;
}

function portraitUrl(body: string, size: number): string {
  return assetUrl(`/portraits/${portraitName(body)}-${size}.webp`);
}

const loads = new Map<string, Promise<void>>();
const wantedBodies = new WeakMap<HTMLElement, string>();

/** Asking again for the wanted picture costs nothing. */
export function applyPortrait(el: HTMLElement, cls: string, body: string, size = 128): void {
  if (wantedBodies.get(el) === body) return;
  wantedBodies.set(el, body);
  const url = portraitUrl(body, size);
  el.dataset.portraitWant = url;
  el.dataset.cls = cls;
  const load = loads.get(url) ?? loadPicture(url);
  loads.set(url, load);
  load.then(() => {
    if (el.dataset.portraitWant !== url) return;
    el.style.setProperty("--portrait", `url("${url}")`);
    el.dataset.portrait = portraitName(body);
  });
}

function loadPicture(url: string): Promise<void> {
  return new Promise((resolve) => {
    const picture = new Image();
    picture.onload = () => resolve();
    loadImage(picture, url);
  });
}
