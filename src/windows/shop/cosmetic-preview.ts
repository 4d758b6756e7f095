/** Small moving samples of the looks that the shop sells. */
import "#entities/avatar/name-tag.css";
import "./cosmetic-preview.css";
import { COS_GLOW_LOOKS, COS_RING_LOOKS } from "#entities/gear/looks/cosmetic-palettes";
import { skillFxSkin } from "#fx/sprites/skill-fx-skins";
import { assetUrl } from "#platform/asset-manifest";
import { appendEl } from "#platform/page/elements";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Rgb } from "#world/scene/rgb";

type Titles = MapInfo["cosmeticTitles"];

const MAKERS: Record<string, (el: HTMLElement, id: string, titles: Titles) => boolean> = {
  ring: fillRing,
  wglow: (el, id) => fillGlow(el, id, "cos-blade"),
  aglow: (el, id) => fillGlow(el, id, "cos-plate"),
  sfx: fillSkillEffect,
  frame: fillNameFrame,
  title: fillTitle,
};

/** Null for everything that is no such look. */
export function cosmeticPreview(model: string, titles: Titles): HTMLElement | null {
  const [, kind = "", id = ""] = /^(ring|wglow|aglow|sfx|frame|title)_([a-z0-9_]+)$/.exec(model) ?? [];
  const el = appendEl("div", `cos-prev cos-${kind}`);
  el.dataset.look = id;
  return MAKERS[kind]?.(el, id, titles) ? el : null;
}

function fillRing(el: HTMLElement, id: string): boolean {
  const look = COS_RING_LOOKS.get(id);
  if (!look) return false;
  const { tex, c1, c2, spin } = look;
  setColors(el, { c1, c2 });
  el.style.setProperty("--spin", `${((2 * Math.PI) / Math.max(0.1, Math.abs(spin))).toFixed(1)}s`);
  appendEl("div", "cos-ring-rim", el).style.backgroundImage = tintedTexture("rim");
  appendEl("div", "cos-ring-disc", el).style.backgroundImage = tintedTexture(tex);
  return true;
}

function fillGlow(el: HTMLElement, id: string, shape: string): boolean {
  const look = COS_GLOW_LOOKS.get(id);
  if (!look) return false;
  setColors(el, { c1: look.edge, c2: look.motes[0] });
  el.style.setProperty("--pulse", `${(1 / look.pulse).toFixed(2)}s`);
  appendEl("div", shape, el);
  return true;
}

function fillSkillEffect(el: HTMLElement, id: string): boolean {
  const skin = skillFxSkin(id);
  if (!skin) return false;
  setColors(el, { c1: skin.glow, c2: skin.core, c0: skin.dark });
  appendEl("div", "cos-burst", el).style.backgroundImage = tintedTexture("grey/flare");
  appendEl("div", "cos-slash", el);
  return true;
}

function fillNameFrame(el: HTMLElement, id: string): boolean {
  appendEl("span", "name-frame", appendEl("div", "nametag cos-tag", el), "İsmin").dataset.frame = id;
  return true;
}

function fillTitle(el: HTMLElement, id: string, titles: Titles): boolean {
  const title = ownEntry(titles, id);
  if (!title) return false;
  const tag = appendEl("div", "nametag cos-tag", el);
  appendEl("span", "nametag-title top", tag, title.title).style.color = title.color;
  tag.append("İsmin");
  return true;
}

/** The texture over a gradient of the look's colours. */
function tintedTexture(name: string): string {
  return `url("${assetUrl(`/assets/cosmetic-fx/${name}.png`)}"), radial-gradient(var(--from), var(--to))`;
}

function setColors(el: HTMLElement, colors: Record<string, Rgb>): void {
  for (const [name, color] of Object.entries(colors)) el.style.setProperty(`--${name}`, cssRgb(color));
}

function cssRgb(color: Rgb): string {
  return `rgb(${color.map((channel) => Math.round(Math.min(1, channel) * 255)).join(", ")})`;
}
