/** What stands on the land, seen from above: crowns, rocks, roofs, walls. Drawn like the signs of an old map. */

import { type PlacedModel, placeOffset, trunkOffsets } from "#shared/collision/model-shapes";
import { bossRingPoints } from "#shared/layout/boss-ring";
import { dungeonLayout } from "#shared/layout/dungeon-layout";
import type { MapLayout } from "#shared/layout/map-layout";
import { layoutPaddock } from "#shared/layout/paddock";
import { rectCentre } from "#shared/layout/zones";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Point } from "#shared/protocol/words";
import { LANDS, type LandColours } from "./lands";

const INK = "#24140c";

/** Signs of one metre's radius, light from the upper left. */
const signs = ({ crown, stone }: LandColours): string => `
  <g id="leafy"><path fill="${crown[0]}" stroke="${INK}" stroke-width=".1" d="M-.2-1A.5.5 0 0 1 .6-.8A.5.5 0 0 1 1-.1A.5.5 0 0 1 .8.7A.5.5 0 0 1 .1 1A.5.5 0 0 1-.7.8A.5.5 0 0 1-1 .1A.5.5 0 0 1-.8-.7A.5.5 0 0 1-.2-1Z"/>
    <circle cx="-.2" cy="-.22" r=".58" fill="${crown[1]}" opacity=".75"/><circle cx="-.34" cy="-.38" r=".26" fill="#fff4c0" opacity=".3"/></g>
  <g id="fir"><path fill="${crown[0]}" stroke="${INK}" stroke-width=".09" d="M0-1L.26-.5L.78-.66L.56-.2L1 .16L.5.32L.5.86L.08.56L-.36.96L-.42.42L-.96.34L-.56-.06L-.86-.54L-.3-.44Z"/>
    <path fill="${crown[1]}" d="M-.1-.6L.06-.26L.4-.36L.26-.04L.5.16L.16.24L.1.5L-.12.26L-.44.34L-.34.02L-.6-.22L-.24-.24Z"/></g>
  <path id="bare" fill="none" stroke="${crown[0]}" stroke-width=".17" stroke-linecap="round" d="M0 0L.2-.9M.1-.45L.6-.7M0 0L.9.1M.45.05L.75.5M0 0L.1.9M.05.45L-.4.7M0 0L-.85.3M-.42.15L-.75-.25M0 0L-.5-.75"/>
  <g id="palm"><path fill="${crown[0]}" stroke="${INK}" stroke-width=".06" d="M0 0Q.1-.7.4-1Q.4-.4 0 0Q.6-.4 1-.2Q.6.1 0 0Q.6.2.7.8Q.2.6 0 0Q.1.6-.3 1Q-.4.5 0 0Q-.5.4-1 .3Q-.6-.1 0 0Q-.6-.2-.7-.8Q-.2-.6 0 0Z"/>
    <circle r=".17" fill="${crown[1]}"/></g>
  <g id="cactus"><circle r=".46" fill="${crown[0]}" stroke="${INK}" stroke-width=".12"/><path stroke="${crown[1]}" stroke-width=".1" d="M-.3 0H.3M0-.3V.3M-.2-.2L.2.2M.2-.2L-.2.2"/></g>
  <g id="column"><rect x="-.55" y="-.55" width="1.1" height="1.1" fill="${stone[0]}" stroke="${INK}" stroke-width=".12"/><circle r=".4" fill="${stone[1]}"/></g>
  <g id="rock"><path fill="${stone[0]}" stroke="${INK}" stroke-width=".12" d="M-.5-.8L.4-.9L.95-.2L.7.7L-.2.9L-.9.4L-.95-.3Z"/><path fill="${stone[1]}" d="M-.42-.62L.28-.7L.4-.06L-.2.28L-.72.06Z"/></g>
  <g id="tent"><circle r="1" fill="#efd9ae" stroke="${INK}" stroke-width=".1"/>
    <path fill="#a8372a" d="M0 0L-.38-.92A1 1 0 0 1 .38-.92ZM0 0L.92-.38A1 1 0 0 1 .92.38ZM0 0L.38.92A1 1 0 0 1-.38.92ZM0 0L-.92.38A1 1 0 0 1-.92-.38Z"/><circle r=".16" fill="#e6b450"/></g>
  <g id="fire"><circle r="1.5" fill="#ffb050" opacity=".35"/><circle r=".62" fill="#5a3a28" stroke="${INK}" stroke-width=".14"/><circle r=".36" fill="#ff9a3a"/></g>
  <g id="goods"><rect x="-.8" y="-.6" width="1.6" height="1.2" rx=".1" fill="#9a6636" stroke="${INK}" stroke-width=".16"/><path stroke="#d8a466" stroke-width=".14" d="M-.66-.28H.66M-.66.16H.66"/></g>
  <g id="stall"><rect x="-1" y="-.8" width="2" height="1.6" fill="#f0dcb2" stroke="${INK}" stroke-width=".1"/><path fill="#2f8c88" d="M-1-.8H-.6V.8H-1ZM-.2-.8H.2V.8H-.2ZM.6-.8H1V.8H.6Z"/></g>
  <g id="well"><circle r=".8" fill="${stone[1]}" stroke="${INK}" stroke-width=".16"/><circle r=".42" fill="#2a5a74"/></g>
  <g id="flag"><path fill="#b8382c" stroke="${INK}" stroke-width=".12" d="M0-.7L1.1-.35L0 0Z"/><circle r=".2" fill="${INK}"/></g>`;

const SIGNS: readonly (readonly [pattern: RegExp, sign: string, size: number])[] = [
  [/^env\/(dead|leafy)/, "bare", 0.34],
  [/^env\//, "rock", 0.46],
  [/pine|fir/i, "fir", 0.36],
  [/dead/i, "bare", 0.34],
  [/palm/i, "palm", 0.42],
  [/cactus/i, "cactus", 0.3],
  [/column|statue|pillar|grave/i, "column", 0.24],
  [/rock|crystal/i, "rock", 0.42],
  [/tree|birch/i, "leafy", 0.4],
  [/tent/i, "tent", 0.5],
  [/fire/i, "fire", 0.9],
  [/marketstand/i, "stall", 0.45],
  [/well/i, "well", 0.42],
  [/flag|lantern/i, "flag", 0.34],
  [/bush|grass|flower/i, "leafy", 0.3],
];

/** Sides of the roofs for each metre of height. */
const ROOFS: Readonly<Record<string, readonly [across: number, deep: number, colour: "tiles" | "thatch"]>> = {
  "hl/Hut": [1.82, 0.95, "thatch"],
  "hl/TownCenter": [1.3, 1, "tiles"],
  "hl/Barracks": [1.6, 1.5, "tiles"],
  "hl/Tower": [0.5, 0.5, "tiles"],
  "hl/WatchTower": [0.55, 0.55, "tiles"],
};
const ROOF_COLOURS = { tiles: ["#7c2f22", "#c2603c"], thatch: ["#8a6430", "#d6ac5c"] } as const;

export function drawThings(map: MapInfo, layout: MapLayout, pixels: number): string {
  const land = LANDS[map.theme.props];
  const half = map.size / 2;
  const body = map.dungeon ? dungeonThings(land) : landThings(map, layout);
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${pixels}" height="${pixels}" viewBox="${-half} ${-half} ${map.size} ${map.size}">
    <defs>${signs(land)}</defs>${body}</svg>`;
}

function landThings(map: MapInfo, { props, walls, gatePosts }: MapLayout): string {
  const seen = props.filter(
    ({ kind, x, z }) => kind !== "backdrop" && Math.max(Math.abs(x), Math.abs(z)) < map.size / 2,
  );
  const low = seen.sort((a, b) => a.height - b.height);
  const town = map.zones.find(({ kind }) => kind === "town");
  const fences = map.stable ? layoutPaddock(map.stable, town && rectCentre(town)).fences : [];
  return [
    ...fences.map((fence) => line(fence, 0.5, "#8a5c34")),
    ...map.zones
      .filter(({ kind }) => kind === "boss")
      .flatMap(bossRingPoints)
      .map(({ x, z }) => `<use href="#column" transform="translate(${x} ${-z}) scale(1.9)"/>`),
    ...low.map(shadowOf),
    ...walls.map((wall) => line(wall, wall.thickness + 0.9, INK) + line(wall, wall.thickness + 0.3, "#b5a688")),
    ...gatePosts.map(({ x, z, size }) => block(x, z, size + 0.8, "#8f8068")),
    ...low.map(signOf),
  ].join("");
}

function signOf(prop: PlacedModel): string {
  const { model, x, z, height, yaw } = prop;
  const turn = ((yaw * 180) / Math.PI).toFixed(0);
  const roof = ROOFS[model];
  if (roof) {
    const [width, depth, [dark, light]] = [roof[0] * height, roof[1] * height, ROOF_COLOURS[roof[2]]];
    return `<g transform="translate(${x.toFixed(2)} ${(-z).toFixed(2)}) rotate(${turn})">
      <rect x="${-width / 2}" y="${-depth / 2}" width="${width}" height="${depth}" fill="${dark}" stroke="${INK}" stroke-width=".35"/>
      <rect x="${-width / 2}" y="${-depth / 2}" width="${width}" height="${depth / 2}" fill="${light}"/>
      <path stroke="${INK}" stroke-opacity=".35" stroke-width=".16" d="${rows(width, depth)}"/>
      <path stroke="#f0c890" stroke-width=".3" d="M${-width / 2} 0H${width / 2}"/></g>`;
  }
  const [sign, size] = signFor(model);
  // crowns keep their light on one side, whichever way they grow
  const lean = sign === "leafy" || sign === "rock" || sign === "flag" ? (Number(turn) % 40) - 20 : turn;
  return stands(prop)
    .map(
      (at) =>
        `<use href="#${sign}" transform="translate(${at.x.toFixed(2)} ${(-at.z).toFixed(2)}) rotate(${lean}) scale(${(height * size).toFixed(2)})"/>`,
    )
    .join("");
}

function signFor(model: string): readonly [sign: string, size: number] {
  const [, sign, size] = SIGNS.find(([pattern]) => pattern.test(model)) ?? [null, "goods", 0.6];
  return [/leafy/.test(model) ? "leafy" : sign, size];
}

/** Some models are groves: each trunk has its crown. */
function stands(prop: PlacedModel): readonly Point[] {
  const trunks = prop.kind === "tree" || prop.kind === "border" ? trunkOffsets(prop.model) : [];
  return trunks.length > 1 ? trunks.map(([ox, oz]) => placeOffset(prop, ox, oz)) : [prop];
}

const rows = (width: number, depth: number): string =>
  [-0.375, -0.25, -0.125, 0.125, 0.25, 0.375].map((at) => `M${-width / 2} ${at * depth}H${width / 2}`).join("");

function shadowOf(prop: PlacedModel): string {
  const { height, kind, model } = prop;
  if (kind === "dressing") return "";
  const reach = (height * (ROOFS[model] ? ROOFS[model][0] * 0.42 : signFor(model)[1] * 0.92)).toFixed(2);
  const fall = Math.min(3, height * 0.14);
  return stands(prop)
    .map(
      ({ x, z }) =>
        `<circle cx="${(x + fall).toFixed(2)}" cy="${(fall - z).toFixed(2)}" r="${reach}" fill="#1a0f1c" opacity=".32"/>`,
    )
    .join("");
}

const line = ({ ax, az, bx, bz }: { ax: number; az: number; bx: number; bz: number }, width: number, colour: string) =>
  `<path d="M${ax} ${-az}L${bx} ${-bz}" stroke="${colour}" stroke-width="${width}" stroke-linecap="square"/>`;

const block = (x: number, z: number, size: number, colour: string): string =>
  `<rect x="${x - size / 2}" y="${-z - size / 2}" width="${size}" height="${size}" fill="${colour}" stroke="${INK}" stroke-width=".3"/>`;

function dungeonThings({ stone }: LandColours): string {
  const { doors, torches, props } = dungeonLayout();
  return [
    ...props.map(({ x, z, big }) => block(x, z, big ? 1.4 : 0.9, stone[0])),
    ...torches.map(
      ({ x, z }) =>
        `<circle cx="${x}" cy="${-z}" r="3.2" fill="#ff9a3a" opacity=".22"/><circle cx="${x}" cy="${-z}" r=".4" fill="#ffc46a"/>`,
    ),
    ...doors.map(
      ({ x1, z1, x2, z2 }) =>
        `<rect x="${x1}" y="${-z2}" width="${x2 - x1}" height="${z2 - z1}" fill="#a8643a" stroke="${INK}" stroke-width=".3"/>`,
    ),
  ].join("");
}
