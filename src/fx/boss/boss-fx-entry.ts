import type { WorldPoint } from "#fx/locate";
import type { EntityId, Point } from "#shared/protocol/words";

/** What the boss effects need of an entry of the entity view. */
export interface BossFxEntry<S> {
  readonly avatar: Readonly<Point> & {
    /** Metres, with the horse. */
    readonly height: number;
    /** Disabled while the body is not drawn. */
    readonly root: { isEnabled(): boolean };
    mouthPoint(): WorldPoint | null;
  };
  readonly state: S;
}

export type BossFxEntries<S> = ReadonlyMap<EntityId, BossFxEntry<S>>;
