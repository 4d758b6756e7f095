/** Light and particles that follow what happens. */
import { LootSparkle } from "../../../entities/loot/loot-sparkle";
import { BuffAuras } from "../../../world/objects/buff-auras";
import { gameEvents } from "../../game-events";
import { effectiveQuality } from "../../settings/settings-store";
import type { LoadedWorld } from "../load-map";
import type { ViewParts } from "./build-views";

export interface EffectParts {
  auras: BuffAuras;
}

export function buildEffects({ scene, textures, settings }: LoadedWorld, { entities }: ViewParts): EffectParts {
  const quality = effectiveQuality(settings.state.quality);
  const auras = new BuffAuras(scene, textures, quality);
  const sparkle = new LootSparkle(scene, textures, quality);
  entities.setLootQuality(quality);
  gameEvents.on("lootDrop", ({ id, x, z, rarity }) => sparkle.add(id, x, z, rarity));
  gameEvents.on("lootGone", ({ id }) => sparkle.remove(id));
  settings.onChange((state, changed) => {
    if (!changed.includes("quality")) return;
    const next = effectiveQuality(state.quality);
    auras.setQuality(next);
    sparkle.setQuality(next);
    entities.setLootQuality(next);
  });
  return { auras };
}
