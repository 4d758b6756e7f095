/** Plays what mages cast, and what their spells leave on their victims. */
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { Scene } from "@babylonjs/core/scene";
import type { EntityId } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { CueQueue, type FxTarget, type SpellFxCall } from "./cue-queue";
import type { Locate, Pose } from "./locate";
import type { FollowPoint, SpellFxLibrary } from "./sprites/spell-fx-library";

/** Metres above the ground. */
const SPELL_CHEST_HEIGHT = 1.15;
const STAFF_HEIGHT = 1.35;

export class SpellFxRunner extends CueQueue<SpellFxCall, SpellFxLibrary> {
  private readonly pose: Pose = { x: 0, z: 0, facing: 0 };

  constructor(
    scene: Scene,
    fx: SpellFxLibrary,
    private readonly locate: Locate,
    private readonly alive: (id: EntityId) => boolean = () => true,
  ) {
    super(scene, fx);
  }

  protected run(call: SpellFxCall): void {
    const { fx } = this;
    switch (call.fx) {
      case "bolt":
      case "fireball": {
        const from = this.point(call.from, STAFF_HEIGHT);
        const to = this.point(call.to);
        if (!from || !to) return;
        if (call.fx === "bolt") fx.bolt(from, to, call.flyMs, call.school);
        else fx.fireball(from, to, call.flyMs);
        return;
      }
      case "bloodDrain": {
        const from = this.point(call.from);
        const to = this.point(call.to);
        if (from && to) fx.bloodDrain(from, to, call.ms);
        return;
      }
      case "chainLightning": {
        const points = call.points.map((target) => this.point(target)).filter((point) => point !== null);
        if (points.length > 1) fx.chainLightning(points);
        return;
      }
      case "iceRing":
      case "bloodPillar": {
        const at = this.point(call.at, 0);
        if (at) fx[call.fx](at, call.radius);
        return;
      }
      case "castCircle": {
        const at = this.point(call.at, 0);
        if (at) fx.castCircle(at, call.school, call.ms, call.radius, this.follower(call.at, 0));
        return;
      }
      case "burn":
      case "freeze": {
        const at = this.point(call.at);
        if (at) fx[call.fx](at, call.ms, this.follower(call.at, SPELL_CHEST_HEIGHT));
        return;
      }
      case "fireBurst":
      case "lightningStrike":
      case "impact": {
        const at = this.point(call.at);
        if (!at) return;
        if (call.fx === "lightningStrike") fx.lightningStrike(at);
        else if (call.fx === "impact") fx.impact(at, call.school);
        else fx.fireBurst(at, call.radius);
      }
    }
  }

  /** Only entities are lifted. */
  private point(target: FxTarget, lift = SPELL_CHEST_HEIGHT): Vector3 | null {
    if (!("id" in target)) return new Vector3(target.x, groundHeight(target.x, target.z), target.z);
    const { pose } = this;
    if (!this.locate(target.id, pose)) return null;
    return new Vector3(pose.x, groundHeight(pose.x, pose.z) + lift, pose.z);
  }

  private follower(target: FxTarget, lift: number): FollowPoint | null {
    if (!("id" in target)) return null;
    const { pose } = this;
    return (at) => {
      if (!this.alive(target.id) || !this.locate(target.id, pose)) return false;
      at.set(pose.x, groundHeight(pose.x, pose.z) + lift, pose.z);
      return true;
    };
  }
}
