/** Plays the skills of warriors and assassins, as long as they are near enough to be seen. */
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { Scene } from "@babylonjs/core/scene";
import { groundHeight } from "#world/ground/ground-height";
import { CueQueue, type FxTarget, type MeleeFxCall } from "./cue-queue";
import type { Locate, Pose } from "./locate";
import type { MeleeFx } from "./sprites/melee-fx";
import type { Tracker } from "./sprites/warrior-fx";

/** Metres above the feet. */
const MELEE_CHEST_HEIGHT = 1.05;
/** Metres from the camera target. */
const MELEE_FX_RANGE = 60;

export class MeleeFxRunner extends CueQueue<MeleeFxCall, MeleeFx> {
  private readonly pose: Pose = { x: 0, z: 0, facing: 0 };

  constructor(
    scene: Scene,
    fx: MeleeFx,
    private readonly locate: Locate,
  ) {
    super(scene, fx);
  }

  protected override slowdown(): number {
    return this.fx.slowMo;
  }

  protected run(call: MeleeFxCall): void {
    const { fx } = this;
    switch (call.fx) {
      case "stab": {
        const from = this.chest(call.from);
        const to = this.chest(call.to);
        if (from && to && this.near(to)) fx.stab(from, to);
        return;
      }
      case "shadowStep": {
        const from = this.feet(call.from);
        const to = this.feet(call.to);
        if (from && to && (this.near(from) || this.near(to))) fx.shadowStep(from, to);
        return;
      }
      case "cleave":
      case "quake":
      case "slam":
      case "warcry":
      case "finisher": {
        const feet = this.feet(call.at);
        if (!feet || !this.near(feet)) return;
        if (call.fx === "cleave") fx.cleave(this.tracker(call.at), call.radius, call.ms, call.hitAtMs);
        else if (call.fx === "quake") fx.quake(feet, call.radius, this.facing(call.at, 0));
        else if (call.fx === "finisher") fx.finisher(this.tracker(call.at), call.hitAtMs);
        else if (call.fx === "warcry") fx.warcry(this.tracker(call.at));
        else fx.slam(feet);
        return;
      }
    }
    const chest = this.chest(call.at);
    if (!chest || !this.near(chest)) return;
    if (call.fx === "fan") fx.fan(chest, this.facing(call.at, call.facing), call.radius, call.angleDeg);
    else if (call.fx === "skillHit") fx.skillHit(chest, call.size, call.assassin);
    else fx[call.fx](chest);
  }

  private feet(target: FxTarget, out = new Vector3()): Vector3 | null {
    let at: { x: number; z: number };
    if ("id" in target) {
      if (!this.locate(target.id, this.pose)) return null;
      at = this.pose;
    } else at = target;
    return out.set(at.x, groundHeight(at.x, at.z), at.z);
  }

  private chest(target: FxTarget): Vector3 | null {
    const at = this.feet(target);
    if (at) at.y += MELEE_CHEST_HEIGHT;
    return at;
  }

  /** For effects that go with their caster. */
  private tracker(target: FxTarget): Tracker {
    const at = new Vector3();
    return () => this.feet(target, at);
  }

  private facing(target: FxTarget, otherwise: number): number {
    return "id" in target && this.locate(target.id, this.pose) ? this.pose.facing : otherwise;
  }

  private near({ x, z }: Vector3): boolean {
    const camera = this.scene.activeCamera;
    if (!(camera instanceof ArcRotateCamera)) return true;
    return Math.hypot(x - camera.target.x, z - camera.target.z) <= MELEE_FX_RANGE;
  }
}
