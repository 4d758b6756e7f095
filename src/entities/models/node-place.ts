/**
 * Where a node stands in the world. In a crowd the engine would ask twenty things of each body and of what it stands on,
 * only to learn that nothing has moved.
 */
import { Matrix } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Node } from "@babylonjs/core/node";
import { localMatrix } from "./local-matrix";

/** A node on the way up, and its place, turn and size at which its matrix was worked out. */
interface Step {
  node: TransformNode;
  matrix: Matrix;
  known: Float64Array;
}

export class NodePlace {
  readonly world = new Matrix();
  private steps: Step[] = [];
  private parent: Node | null | undefined;

  constructor(private readonly node: TransformNode) {}

  /** @frame Answers whether it has moved. */
  update(): boolean {
    let moved = false;
    if (this.node.parent !== this.parent) {
      this.parent = this.node.parent;
      this.steps = wayUp(this.node);
      moved = true;
    }
    const { steps, world } = this;
    for (let i = 0; i < steps.length; i++) {
      const step = steps[i]!;
      if (!hasChanged(step)) continue;
      localMatrix(step.node, step.matrix);
      moved = true;
    }
    if (!moved) return false;
    world.copyFrom(steps[0]!.matrix);
    for (let i = 1; i < steps.length; i++) world.multiplyToRef(steps[i]!.matrix, world);
    return true;
  }
}

function wayUp(node: TransformNode): Step[] {
  const steps: Step[] = [];
  for (let at: TransformNode | null = node; at; at = at.parent as TransformNode | null)
    steps.push({ node: at, matrix: new Matrix(), known: new Float64Array(10).fill(Number.NaN) });
  return steps;
}

function hasChanged({ node, known }: Step): boolean {
  const { position, scaling, rotationQuaternion } = node;
  const turn = rotationQuaternion ?? node.rotation;
  const w = rotationQuaternion ? rotationQuaternion.w : 0;
  if (
    known[0] === position.x &&
    known[1] === position.y &&
    known[2] === position.z &&
    known[3] === turn.x &&
    known[4] === turn.y &&
    known[5] === turn.z &&
    known[6] === w &&
    known[7] === scaling.x &&
    known[8] === scaling.y &&
    known[9] === scaling.z
  )
    return false;
  known[0] = position.x;
  known[1] = position.y;
  known[2] = position.z;
  known[3] = turn.x;
  known[4] = turn.y;
  known[5] = turn.z;
  known[6] = w;
  known[7] = scaling.x;
  known[8] = scaling.y;
  known[9] = scaling.z;
  return true;
}
