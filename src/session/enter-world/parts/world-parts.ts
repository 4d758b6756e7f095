import type { InputParts } from "../input/input-wiring";
import type { ControlParts } from "./build-controls";
import type { ViewParts } from "./build-views";

/** What runs while the player is in the world, in the order of building. */
export interface WorldParts extends ViewParts, ControlParts, InputParts {}
