import type { Colour } from "../../kit/paint/palette";

/**
 * Colour factors of all leaf cards, a compromise: the game draws them a third brighter, but nearly three times as
 * bright on low quality. There the GPU also decodes the colours first, so that light ones would burn out.
 */
export const CARDS_DRAWN_WITH: Colour = [1.75, 1.75, 1.3];
