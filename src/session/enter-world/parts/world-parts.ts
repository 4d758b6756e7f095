import type { Autopilot } from "../../travel/autopilot";
import type { TravelMark } from "../../travel/travel-goal";
import type { SessionMovement } from "../session-movement";

/** What runs while the player is in the world. In the order of building. */
export interface WorldParts {
  movement: SessionMovement;
  autopilot: Autopilot;
  /** Does nothing without a living own character. */
  travel(mark: TravelMark): void;
}
