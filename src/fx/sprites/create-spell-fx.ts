/** Spells as sprites, or as plain shapes in a build without them. */
import type { Scene } from "@babylonjs/core/scene";
import type { EffectQuality } from "#platform/settings/settings-store";
import { MageFxFallback } from "./mage-fx-fallback";
import type { SpellFxLibrary } from "./spell-fx-library";

interface SpriteModule {
  MageFx?: new (scene: Scene, quality: EffectQuality) => SpellFxLibrary;
}

/** Empty when the module is not part of the build. */
const found = import.meta.glob<SpriteModule>("./mage-fx.ts", { eager: true });

export function createSpellFx(scene: Scene, quality: EffectQuality, modules = found): SpellFxLibrary {
  const Sprites = modules["./mage-fx.ts"]?.MageFx ?? MageFxFallback;
  return new Sprites(scene, quality);
}
