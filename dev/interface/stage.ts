import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { SelfView } from "#shared/protocol/self-view";
import type { ItemTooltip } from "#ui/items/item-tooltip";

/** What a sample needs to show its part of the interface: the game's real catalogue and a character in the middle of the game. */
export interface Stage {
  /** Root of the heads-up display: host of windows and panels. */
  hud: HTMLElement;
  map: MapInfo;
  self: SelfView;
  tooltip: ItemTooltip;
  /** Prints the requests that a window would send to the server. */
  log(...words: unknown[]): void;
}

/** A module in `parts/`. It may have several variants: `?show=inventory:bulk` passes "bulk" as `way`. */
export interface Part {
  show(stage: Stage, way: string): void | Promise<void>;
  /** All variants, for the interface check. If missing, there is only one, with the empty name. */
  ways?: readonly string[];
}
