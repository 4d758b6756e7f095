import { openCredits } from "#windows/documents/credits";
import { openLegalTexts } from "#windows/documents/legal-texts";
import { buildDisplay } from "../display";
import type { Stage } from "../stage";

const WAYS: Record<string, () => void> = { legal: () => openLegalTexts(), credits: openCredits };

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  buildDisplay(stage);
  WAYS[way]?.();
}
