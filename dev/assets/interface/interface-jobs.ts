/** Pictures of the interface: icons, flags and brand. What there are icons for comes from the game's own content. */

import { ITEMS } from "../../server/content/items/catalogue";
import { mapInfo } from "../../server/content/map-info";
import { MAPS } from "../../server/content/maps/maps";
import { SKILLS } from "../../server/content/skills";
import { mapFiles } from "../maps/map-files";
import type { Job } from "../workshop/job";
import { brandFiles, LOGO } from "./brand-files";
import { flagFiles } from "./flag-files";
import { itemIconFiles, skillIconFiles } from "./icon-files";
import { type ItemLook, itemLook } from "./item-looks";
import { skillLook } from "./skill-looks";

/** Rewards that are no items. */
const SPECIAL = ["_vip", "_pass", "_gold"];

/** Icons are made by the first word of their ids, so that a new item doesn't repaint them all. */
function itemGroups(): ReadonlyMap<string, Record<string, ItemLook>> {
  const groups = new Map<string, Record<string, ItemLook>>();
  for (const id of [...SPECIAL, ...Object.keys(ITEMS)]) {
    const word = id.split("_")[0] || "special";
    const group = groups.get(word) ?? {};
    group[id] = itemLook(id);
    groups.set(word, group);
  }
  return groups;
}

const skillLooks = Object.fromEntries(Object.keys(SKILLS).map((id) => [id, skillLook(id)]));

export const INTERFACE_JOBS: readonly Job[] = [
  ...[...itemGroups()].map(([word, looks]) => ({
    name: `icons ${word}`,
    sources: ["interface/item-icon.ts", "interface/icon-files.ts"],
    recipe: looks,
    make: () => itemIconFiles(looks),
  })),
  {
    name: "icons skills",
    sources: ["interface/item-icon.ts", "interface/icon-files.ts"],
    recipe: skillLooks,
    make: () => skillIconFiles(skillLooks),
  },
  ...[...MAPS].map(([id, map]) => ({
    name: `map ${id}`,
    sources: ["maps/map-files.ts"],
    recipe: map,
    make: () => mapFiles(mapInfo(id)),
  })),
  { name: "flags", sources: ["interface/flag-files.ts"], make: flagFiles },
  { name: "brand", sources: ["interface/brand-files.ts", `../../${LOGO}`], make: brandFiles },
];
