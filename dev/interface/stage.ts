import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { SelfView } from "#shared/protocol/self-view";
import type { ItemTooltip } from "#ui/items/item-tooltip";

/** What a part of the interface gets to show itself: the game's real catalogue and one evening of play. */
export interface Stage {
  /** Root of the heads-up display: host of windows and panels. */
  hud: HTMLElement;
  map: MapInfo;
  self: SelfView;
  tooltip: ItemTooltip;
  /** For whatever a window would ask the server. */
  log(...words: unknown[]): void;
}

/** A file of `parts/`. It may show itself in several ways: `?show=inventory:bulk` hands over "bulk". */
export interface Part {
  show(stage: Stage, way: string): void | Promise<void>;
  /** All ways for the check; one nameless way when absent. */
  ways?: readonly string[];
}
