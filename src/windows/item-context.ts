import type { Notice } from "#platform/page/notice";
import type { Request } from "#platform/server/room-link";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance, ItemRef } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";

/** What windows need to handle the player's items. The interface controller makes the only one. */
export interface ItemContext {
  readonly map: MapInfo;
  /** Element in which questions are shown. */
  readonly host: HTMLElement;
  readonly notice: Notice;
  readonly request: Request;
  /** For waiting times: the device's own clock may be hours off. */
  serverNow(): number;
  /** Items that quest steps collect. */
  readonly questItems: ReadonlySet<string>;
  /** The newest view. */
  readonly latest: SelfView | null;
  /** By the page clock; null while no season runs. */
  readonly seasonEndsAt: number | null;
  /** What the item windows show: `latest`, which is held back while a result is revealed. */
  readonly shown: SelfView | null;
  /** Looks into `shown`. After every awaited dialog, call it again and compare the uid. */
  itemAt(ref: ItemRef): ItemInstance | null;
  nameOf(item: Pick<ItemInstance, "itemId">): string;
  /** True, with a notice, while a trade is open. */
  tradeBusy(): boolean;
  /** True, with a notice, while a result is being revealed. */
  revealBusy(): boolean;
}
