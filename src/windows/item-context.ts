import type { Notice } from "#platform/page/notice";
import type { Request } from "#platform/server/room-link";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance, ItemRef } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";

/** What windows need to deal in the player's things. The interface controller makes the one record. */
export interface ItemContext {
  readonly map: MapInfo;
  /** For questions. */
  readonly host: HTMLElement;
  readonly notice: Notice;
  readonly request: Request;
  /** What waits are measured by: the device's clock may be hours off. */
  serverNow(): number;
  /** Items that quest steps collect. */
  readonly questItems: ReadonlySet<string>;
  /** The newest view. */
  readonly latest: SelfView | null;
  /** What the item windows show: `latest`, but for the time of a reveal. */
  readonly shown: SelfView | null;
  /** In the shown view. After every awaited dialog: ask again and compare the uid. */
  itemAt(ref: ItemRef): ItemInstance | null;
  nameOf(item: Pick<ItemInstance, "itemId">): string;
  /** True, with a notice, while a trade is open. */
  tradeBusy(): boolean;
  /** The same while a result is being revealed. */
  revealBusy(): boolean;
}
