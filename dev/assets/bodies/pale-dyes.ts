/** The game dyes the last outfits anew for each higher step. What is pale takes each colour, and shows it from afar. */

import { dye } from "../kit/paint/dyes";

export const FELT = dye("#6f6a80", "#d9d5d6", "#ffffff");
export const SNOW = dye("#595f80", "#c6cad8", "#ffffff");
export const STEEL = dye("#3f4258", "#b3b7c2", "#ffffff");
