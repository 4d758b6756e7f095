import type { Colour } from "../../kit/paint/palette";

/**
 * Colour factors of all leaf cards. They are drawn a third brighter, and on low quality nearly three times as bright, but
 * from colours that the GPU has decoded: what is light would burn there.
 */
export const CARDS_DRAWN_WITH: Colour = [1.75, 1.75, 1.3];
