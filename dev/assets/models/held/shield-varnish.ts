/**
 * Every shield in the hand is varnished, wood and cloth too: the game lights what is held by the sun and by what it
 * reflects, and a dull board turns black on the side away from the sun.
 */
export const VARNISH = { leastMetal: 0.55, mostRoughness: 0.6 };
