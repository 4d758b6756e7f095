/** An item dragged from the inventory onto another player, on the body or on the name above it, starts a trade. */
import type { EntityEntry } from "#entities/view/entity-entry";
import type { ItemRef } from "#shared/protocol/items";
import type { PlayerState } from "#shared/protocol/room-state";
import type { EntityId } from "#shared/protocol/words";
import { droppedPayload } from "#ui/items/item-drag";
import { ITEM_DRAG_TYPE, parseItemRef } from "#ui/items/item-ref";

export interface TradeDropOptions {
  canvas: HTMLCanvasElement;
  players: ReadonlyMap<EntityId, EntityEntry<PlayerState>>;
  selfId: EntityId;
  /** By the name over the head. */
  playerByName(x: number, y: number): EntityId | null;
  playerAtScreen(x: number, y: number): EntityId | null;
  /** `distance`: metres between the two players. */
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
    const ref = inWorld(event) ? parseItemRef(droppedPayload(event, ITEM_DRAG_TYPE)) : null;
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
  { players, playerByName, playerAtScreen }: Pick<TradeDropOptions, "players" | "playerByName" | "playerAtScreen">,
  x: number,
  y: number,
): EntityId | null {
  const id = playerByName(x, y) ?? playerAtScreen(x, y);
  return id !== null && players.get(id)?.state.dead === false ? id : null;
}
