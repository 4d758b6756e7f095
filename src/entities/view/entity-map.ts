/**
 * A map with an additional list of its values, for loops that run in every frame: iterators would allocate at each
 * step.
 */
import type { EntityId } from "#shared/protocol/words";

export class EntityMap<E extends { readonly id: EntityId }> extends Map<EntityId, E> {
  readonly list: E[] = [];

  override set(id: EntityId, entry: E): this {
    this.delete(id);
    this.list.push(entry);
    return super.set(id, entry);
  }

  override delete(id: EntityId): boolean {
    const entry = this.get(id);
    if (entry) this.list.splice(this.list.indexOf(entry), 1);
    return super.delete(id);
  }

  override clear(): void {
    this.list.length = 0;
    super.clear();
  }
}
