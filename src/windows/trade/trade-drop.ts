/** An item dragged from the inventory onto another player, on the body or on the name above it, starts a trade. */
import type { EntityEntry } from "#entities/view/entity-entry";
import type { ItemRef } from "#shared/protocol/items";
import type { PlayerState } from "#shared/protocol/room-state";
import type { EntityId } from "#shared/protocol/words";
import { ITEM_DRAG_TYPE, parseItemRef } from "#ui/items/item-ref";

/** Pixels around a name that still count as it. */
const NAME_TAG_PAD = 6;

export interface TradeDropOptions {
  canvas: HTMLCanvasElement;
  players: ReadonlyMap<EntityId, EntityEntry<PlayerState>>;
  selfId: EntityId;
  playerAtScreen(x: number, y: number): EntityId | null;
  /** Metres between the two. */
  drop(playerId: EntityId, name: string, ref: ItemRef, distance: number): void;
}

/** Once for the session. */
export function installTradeDrop(options: TradeDropOptions): void {
  const { canvas, players, selfId, drop } = options;
  let marked: HTMLElement | null = null;
  const mark = (label: HTMLElement | null) => {
    if (label === marked) return;
    marked?.classList.remove("trade-drop-target");
    label?.classList.add("trade-drop-target");
    marked = label;
  };
  const inWorld = ({ target }: Event) =>
    target === canvas || (target instanceof Element && target.closest(".tc-stick-zone") !== null);

  addEventListener("dragover", (event) => {
    const { dataTransfer, clientX, clientY } = event;
    const isItem = inWorld(event) && dataTransfer?.types.includes(ITEM_DRAG_TYPE);
    const id = isItem ? playerAtDrop(options, clientX, clientY) : null;
    mark((id !== null && players.get(id)?.avatar.label) || null);
    if (id === null || !dataTransfer) return;
    event.preventDefault();
    dataTransfer.dropEffect = "move";
  });
  for (const end of ["dragleave", "dragend"]) addEventListener(end, () => mark(null));
  addEventListener("drop", (event) => {
    mark(null);
    const ref = inWorld(event) ? parseItemRef(event.dataTransfer?.getData(ITEM_DRAG_TYPE) ?? "") : null;
    if (!ref) return;
    const id = playerAtDrop(options, event.clientX, event.clientY);
    const other = id === null ? undefined : players.get(id);
    const me = players.get(selfId);
    if (id === null || !other || !me) return;
    event.preventDefault();
    const distance = Math.hypot(other.avatar.x - me.avatar.x, other.avatar.z - me.avatar.z);
    drop(id, other.state.name, ref, distance);
  });
}

/** Names come first: they are seen from afar, and bodies hide each other. */
function playerAtDrop(
  { players, selfId, playerAtScreen }: Pick<TradeDropOptions, "players" | "selfId" | "playerAtScreen">,
  x: number,
  y: number,
): EntityId | null {
  for (const [id, { avatar, state }] of players) {
    if (id === selfId || state.dead || avatar.label.style.visibility === "hidden" || !avatar.root.isEnabled()) continue;
    const { left, right, top, bottom } = avatar.label.getBoundingClientRect();
    const isOver =
      x >= left - NAME_TAG_PAD && x <= right + NAME_TAG_PAD && y >= top - NAME_TAG_PAD && y <= bottom + NAME_TAG_PAD;
    if (isOver) return id;
  }
  const id = playerAtScreen(x, y);
  return id !== null && id !== selfId && players.get(id)?.state.dead === false ? id : null;
}
