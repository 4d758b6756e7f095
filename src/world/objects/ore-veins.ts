/** Rocks with gold in them. The server says where they are and when each can be dug again. */

import { Ray } from "@babylonjs/core/Culling/ray";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { CreatePolyhedron } from "@babylonjs/core/Meshes/Builders/polyhedronBuilder";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { groundDistance } from "#shared/ground-distance";
import type { VeinsMessage, WorldObject } from "#shared/protocol/world/world-objects";
import { groundHeight } from "#world/ground/ground-height";
import { plainMaterial } from "#world/materials/world-materials";
import type { ModelSource } from "#world/props/model-source";

/** Height of a rock, metres. */
export const VEIN_SIZE = 1.15;
/** Most metres from a rock's middle to its side, so that a player digs beside it and doesn't stand in it. */
const REACH = 1.1;
const GLINT_COLOR = new Color3(1, 0.78, 0.25);
/** Metres that a rock is sunk into the ground, so that none of its edges floats. */
const SINK = 0.1;
/** Where gold glints on a rock, if it were one metre high. */
const GLINTS = [
  [0.3, 0.72, 0.12],
  [-0.32, 0.6, 0.28],
  [0.06, 0.55, -0.38],
  [-0.1, 0.86, -0.06],
] as const;

interface VeinRecord {
  place: WorldObject;
  /** Built in one of the first frames. */
  rock: TransformNode | null;
  glints: TransformNode | null;
  sparks: TransformNode[];
}

export class OreVeins {
  private veins: readonly VeinRecord[] = [];
  /** The page's clock minus the server's. */
  private clockOffset = 0;
  private materials: { rock: StandardMaterial; glint: StandardMaterial } | null = null;

  /** `rocks`: model keys, of which the first loaded one is used. */
  constructor(
    private readonly scene: Scene,
    private readonly models: ModelSource,
    private readonly rocks: readonly string[],
  ) {}

  /** Builds a hidden vein, so that the shaders can be compiled early. */
  prepare(): void {
    const sample: VeinRecord = {
      place: { id: "sample", x: 0, z: 0, readyAt: 0 },
      rock: null,
      glints: null,
      sparks: [],
    };
    this.build(sample);
    sample.rock!.setEnabled(false);
    sample.glints!.setEnabled(false);
  }

  /** `receivedAt`: page ms at which the message came, also when it was kept for later. */
  set({ now, list }: VeinsMessage, receivedAt: number): void {
    this.clockOffset = receivedAt - now;
    const gone = new Map(this.veins.map((vein) => [vein.place.id, vein]));
    this.veins = list.map((place) => {
      const known = gone.get(place.id);
      if (!known) return { place, rock: null, glints: null, sparks: [] };
      gone.delete(place.id);
      known.place = place;
      return known;
    });
    for (const { rock, glints } of gone.values()) {
      rock?.dispose();
      glints?.dispose();
    }
  }

  /** The nearest that can be dug now. */
  nearest(x: number, z: number, range: number, now: number): Readonly<WorldObject> | null {
    let best = range;
    let nearest: WorldObject | null = null;
    for (const vein of this.veins) {
      const distance = groundDistance(vein.place.x - x, vein.place.z - z);
      if (distance > best || !this.isReady(vein, now)) continue;
      best = distance;
      nearest = vein.place;
    }
    return nearest;
  }

  info(now: number): { total: number; ready: number } {
    let ready = 0;
    for (const vein of this.veins) if (this.isReady(vein, now)) ready++;
    return { total: this.veins.length, ready };
  }

  /** @frame */
  frame(now: number): void {
    const pulse = 1 + 0.18 * Math.sin(now / 420);
    let hasBuilt = false;
    for (let i = 0; i < this.veins.length; i++) {
      const vein = this.veins[i]!;
      if (!vein.rock || !vein.glints) {
        if (hasBuilt) return; // one rock a frame
        hasBuilt = true;
        this.build(vein);
      }
      const glints = vein.glints!;
      const ready = this.isReady(vein, now);
      if (glints.isEnabled(false) !== ready) glints.setEnabled(ready);
      if (!ready) continue;
      for (let k = 0; k < vein.sparks.length; k++) vein.sparks[k]!.scaling.setAll(pulse);
    }
  }

  private isReady({ place }: VeinRecord, now: number): boolean {
    return place.readyAt + this.clockOffset <= now;
  }

  private build(vein: VeinRecord): void {
    const { id, x, z } = vein.place;
    const yaw = (x * 12.9898 + z * 78.233) % (2 * Math.PI);
    const ground = groundHeight(x, z);
    vein.rock = this.standRock(vein.place, yaw);
    vein.rock.position.y += ground - SINK;

    vein.rock.computeWorldMatrix(true);
    const stones = vein.rock.getChildMeshes(false);
    for (const stone of stones) stone.computeWorldMatrix(true);

    const { glint } = this.sharedMaterials();
    const glints = new TransformNode(`veinGlints_${id}`, this.scene);
    glints.position.set(x, ground, z);
    glints.rotation.y = yaw;
    for (const [k, [dx, dy, dz]] of GLINTS.entries()) {
      const size = k % 2 === 0 ? 0.07 : 0.09;
      const spark = CreatePolyhedron(`veinGlint_${id}_${k}`, { type: 1, size }, this.scene);
      spark.position.set(dx * VEIN_SIZE, dy * VEIN_SIZE * 0.9, dz * VEIN_SIZE);
      spark.rotation.set(0.7 * k, 1.3 * k, 0.4);
      spark.material = glint;
      spark.isPickable = false;
      spark.parent = glints;
      spark.computeWorldMatrix(true);
      spark.position.y = surfaceAbove(spark, stones) ?? spark.position.y;
      vein.sparks.push(spark);
    }
    vein.glints = glints;
  }

  private standRock({ id, x, z }: WorldObject, yaw: number): TransformNode {
    for (const key of this.rocks) {
      const rock = this.models.prop(key, x, z, VEIN_SIZE, yaw);
      if (!rock) continue;
      const { halfX, halfZ } = this.models.propBounds(key)!;
      const slimmer = Math.min(1, REACH / (Math.max(halfX, halfZ) * VEIN_SIZE));
      rock.scaling.x *= slimmer;
      rock.scaling.z *= slimmer;
      return rock;
    }
    const root = new TransformNode(`veinRoot_${id}`, this.scene);
    root.position.set(x, 0, z);
    const rock = CreatePolyhedron(`vein_${id}`, { type: 2, size: 0.45 * VEIN_SIZE }, this.scene);
    rock.material = this.sharedMaterials().rock;
    rock.isPickable = false;
    rock.rotation.y = yaw;
    rock.position.y = 0.4 * VEIN_SIZE;
    rock.parent = root;
    return root;
  }

  private sharedMaterials(): { rock: StandardMaterial; glint: StandardMaterial } {
    if (!this.materials) {
      const glint = new StandardMaterial("oreGlintMat", this.scene);
      glint.disableLighting = true;
      glint.emissiveColor = GLINT_COLOR;
      this.materials = { rock: plainMaterial(this.scene, "oreRockMat", [0.3, 0.29, 0.31]), glint };
    }
    return this.materials;
  }
}

/** Height at which a glint lies on the rock, as broad rocks would hide it inside. Undefined if no rock is below it. */
function surfaceAbove(glint: TransformNode, stones: readonly AbstractMesh[]): number | undefined {
  const from = glint.getAbsolutePosition().clone();
  from.y += VEIN_SIZE;
  const down = new Ray(from, Vector3.Down(), 2 * VEIN_SIZE);
  const ways = stones.map((stone) => down.intersectsMesh(stone)).filter(({ hit }) => hit);
  if (ways.length === 0) return undefined;
  return glint.position.y + VEIN_SIZE - Math.min(...ways.map(({ distance }) => distance));
}
