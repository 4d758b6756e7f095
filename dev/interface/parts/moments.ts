/** The reveal of an upgrade or a chest, frozen one second after the outcome appears. */
import { MomentOverlay } from "#session/ui-controller/results/moment-overlay";
import { buildDisplay } from "../display";
import type { Stage } from "../stage";

const HELD_AT_MS = 1000;
const MIDDLE = { x: innerWidth / 2, y: innerHeight / 2 };

const WAYS: Record<string, (moments: MomentOverlay) => void> = {
  upgraded: (moments) => moments.success("+9!", MIDDLE, "gold", 1.9, "Efsanevi bir başarı!"),
  failed: (moments) => moments.failure("Başarısız", "−1", null),
  found: (moments) => moments.success("MİSTİK eşya: Zümrüdüanka Kanadı!", MIDDLE, "mitik", 1.9),
};

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  const { hud } = buildDisplay(stage);
  WAYS[way]?.(new MomentOverlay(hud.root));
  for (const animation of hud.root.querySelector(".moments")!.getAnimations({ subtree: true })) {
    animation.pause();
    animation.currentTime = HELD_AT_MS;
  }
}
