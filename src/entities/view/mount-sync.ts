/** Players whistle for their horse, it runs to them, and they mount and dismount. */

import type { Avatar } from "#entities/avatar/avatar";
import { callPath, type HorseCalls } from "#entities/horses/horse-calls";
import type { HorseStable } from "#entities/horses/horse-stable";
import { WHISTLE_POSE, WhistlePose, whistleWeight } from "#entities/horses/whistle-pose";
import { GROUND_SHADE_SCALE } from "#entities/monsters/ground-shades";
import type { MountMessage } from "#shared/protocol/combat-messages";
import type { PlayerState } from "#shared/protocol/room-state";
import type { EntityId, Point } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import type { EntityContext } from "./entity-context";

interface WhistleRecord {
  pose: WhistlePose;
  start: number;
  castMs: number;
  /** When the whistling ended, in ms after its start; null while it lasts. */
  endedAt: number | null;
  weightAtEnd: number;
}

const slideAt = { x: 0, z: 0 };

export class MountSync {
  /** The coat of each rider's horse. */
  private readonly coats = new WeakMap<Avatar, string>();
  private readonly whistles = new Map<EntityId, WhistleRecord>();
  /** Whether the horses of riders cast shadows. */
  horseShadows = false;

  constructor(
    private readonly ctx: EntityContext,
    private readonly stable: HorseStable,
    private readonly calls: HorseCalls,
  ) {}

  /** @frame Call it for each player. */
  syncMount(avatar: Avatar, state: PlayerState, id: EntityId, now: number): void {
    const wanted = state.mounted && !state.dead;
    const coat = state.mountCoat;
    if (coat) this.ctx.lazyLoad(this.stable.modelOf(coat));
    const worn = this.coats.get(avatar);
    if (wanted && avatar.mounted && worn !== undefined && worn !== coat) {
      if (this.stable.modelOf(worn) === this.stable.modelOf(coat)) this.recoat(avatar, coat);
      else this.dismount(avatar, now);
    }
    if (wanted && !avatar.mounted && avatar.hasModel) this.mount(avatar, coat, id, now);
    else if (!wanted && avatar.mounted) this.dismount(avatar, now);
    avatar.setMountShadow(this.horseShadows && avatar.casts);
  }

  /** `clear`: whether a straight path has no obstacles, including 0.7 m to each side. */
  onMountEvent(message: MountMessage, now: number, clear: (from: Point, to: Point) => boolean): void {
    const { playerId, kind, ms = 0 } = message;
    const player = this.ctx.players.get(playerId);
    if (kind === "cast") {
      const pose = this.whistles.get(playerId)?.pose ?? new WhistlePose();
      this.whistles.set(playerId, { pose, start: now, castMs: ms, endedAt: null, weightAtEnd: 0 });
    } else if (kind === "arrive" && player && !document.hidden) {
      // Not on a hidden page: without frames, the horse would never be mounted or removed.
      const { avatar, state } = player;
      const coat = message.coat ?? state.mountCoat;
      const plan = callPath(avatar, avatar.facing, clear, groundHeight);
      if (!this.calls.start(playerId, plan, avatar.facing, coat, now, ms)) this.ctx.lazyLoad(this.stable.modelOf(coat));
    } else if (kind === "off") {
      const whistle = this.whistles.get(playerId);
      if (whistle && whistle.endedAt === null) {
        const elapsed = now - whistle.start;
        whistle.weightAtEnd = whistleWeight(elapsed, whistle.castMs, null, 0);
        whistle.endedAt = elapsed;
      }
      this.calls.cancel(playerId, now);
    }
  }

  /** How far the player's hand is raised, 0 to 1; null if he isn't whistling. */
  whistleWeight(id: EntityId, now: number): number | null {
    const whistle = this.whistles.get(id);
    return whistle ? weightAt(whistle, now) : null;
  }

  /** @frame Call it after the scene's animations and the riding poses. */
  applyWhistles(now: number): void {
    for (const [id, whistle] of this.whistles) {
      const avatar = this.ctx.players.get(id)?.avatar;
      const elapsed = now - whistle.start;
      const weight = weightAt(whistle, now);
      const over = weight <= 0 && (elapsed > whistle.castMs || (whistle.endedAt !== null && elapsed > whistle.endedAt));
      if (!avatar?.rig || over) this.whistles.delete(id);
      else if (whistle.pose.apply(avatar.rig, weight)) avatar.bonesMoved();
    }
  }

  /** Call it when a player has left: removes his called horse. */
  forget(id: EntityId, now: number): void {
    this.whistles.delete(id);
    this.calls.cancel(id, now);
  }

  private recoat(avatar: Avatar, coat: string): void {
    this.coats.set(avatar, coat);
    avatar.riding.recoat((horse) => this.stable.dress(horse, coat));
  }

  private mount(avatar: Avatar, coat: string, id: EntityId, now: number): void {
    const modelKey = this.stable.modelOf(coat); // the player may have changed the coat since the call
    const called = this.calls.take(id, modelKey, slideAt);
    const horse = called ?? this.stable.make(coat);
    if (!horse) {
      this.ctx.lazyLoad(modelKey);
      return;
    }
    this.stable.dress(horse, coat);
    this.coats.set(avatar, coat);
    avatar.setMount(horse, modelKey, now);
    if (called) avatar.riding.slideFrom(slideAt.x, slideAt.z, now);
    stretchShade(avatar, GROUND_SHADE_SCALE.person * 1.1, GROUND_SHADE_SCALE.horse);
  }

  private dismount(avatar: Avatar, now: number): void {
    avatar.setMount(null, undefined, now);
    stretchShade(avatar, GROUND_SHADE_SCALE.person, GROUND_SHADE_SCALE.person);
  }
}

function weightAt({ start, castMs, endedAt, weightAtEnd }: WhistleRecord, now: number): number {
  return WHISTLE_POSE.hold || whistleWeight(now - start, castMs, endedAt, weightAtEnd);
}

/** Changes the shape of the shadow on the ground, which is longer under a horse. */
function stretchShade(avatar: Avatar, width: number, length: number): void {
  if (!avatar.shade) return;
  avatar.shade.width = avatar.baseHeight * width;
  avatar.shade.length = avatar.baseHeight * length;
}
