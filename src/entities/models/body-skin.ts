/**
 * Skinning: updates the skin of a body and the positions of its meshes and held items, in one pass over its bones. The
 * engine would walk up the whole skeleton for each mesh, and again in every pass of a frame.
 */
import { Matrix } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Crowd } from "#entities/crowd/crowd";
import type { Clip } from "./clip";
import { chainMatrix, chainTo } from "./local-matrix";
import { MATRIX_SIZE, PosedSkeleton } from "./posed-skeleton";

/** A mesh that moves with the body or with one of its bones. */
interface Follower {
  mesh: AbstractMesh;
  /** Converts from the mesh's space to that of the bone or, without one, of the body's root. */
  offset: Matrix;
  bone: BoneRef | null;
  world: Matrix;
  /** Index of the skeleton that bends the mesh; -1 for none. */
  skeleton: number;
}

interface BoneRef {
  skeleton: PosedSkeleton;
  index: number;
}

export class BodySkin {
  private readonly skeletons: readonly PosedSkeleton[];
  private followers: readonly Follower[] = [];
  private readonly bones = new Map<TransformNode, BoneRef>();
  /** Converts from the skeletons' space to the root's. */
  private readonly base = new Matrix();
  private readonly baseWorld = new Matrix();
  private following = false;
  /** `updateFlag` of the root's matrix when the meshes were last positioned. */
  private placed = -1;
  /** Row of each skeleton in the crowd's bone texture. */
  private readonly rows: number[] = [];

  /** `meshes`: those of the body that have vertices. `clips`: all clips of the body. */
  constructor(
    private readonly root: TransformNode,
    private readonly meshes: readonly AbstractMesh[],
    clips: Iterable<Clip>,
  ) {
    const skinned = new Map(meshes.map((mesh) => [mesh.skeleton, mesh]));
    skinned.delete(null);
    const sliding = new Set<string>();
    for (const clip of clips) for (const bone of clip.slidingBones()) sliding.add(bone);
    this.skeletons = [...skinned.values()].map((mesh) => new PosedSkeleton(mesh, sliding));
    const [first] = this.skeletons;
    if (!first) return;
    for (const skeleton of this.skeletons)
      for (const [index, node] of skeleton.nodes.entries()) this.bones.set(node, { skeleton, index });
    chainMatrix(chainTo(first.nodes[0]!.parent as TransformNode, root), this.base);
  }

  /** Sets the held items. Call it again when their position in the hands has changed. */
  hold(items: readonly AbstractMesh[]): void {
    this.letGo();
    this.followers = [...this.meshes, ...items].map((mesh) => this.follower(mesh));
  }

  /**
   * @frame Call it after everything that moves the bones. `bent`: the bones have moved. `rigid`: the meshes only follow
   * the bones; false for a dying body, which is squashed, and while a dagger flies. `inView`: the body is in view, so
   * the engine needn't check each mesh. `crowd`: draws the meshes if it can; null if the body is out of sight.
   */
  update(bent: boolean, rigid: boolean, inView: boolean, crowd: Crowd | null = null): void {
    const { skeletons, followers, root } = this;
    if (bent) for (let i = 0; i < skeletons.length; i++) skeletons[i]!.update();
    if (!rigid) {
      this.letGo();
      this.show(crowd);
      return;
    }
    // Forced if the body has moved: within a frame, the engine would return the matrix that it has cached.
    const world = root.computeWorldMatrix(!root.isSynchronized());
    const walked = !this.following || world.updateFlag !== this.placed;
    this.following = true;
    this.placed = world.updateFlag;
    if (walked) this.base.multiplyToRef(world, this.baseWorld);
    for (let i = 0; i < followers.length; i++) {
      const follower = followers[i]!;
      const { mesh } = follower;
      const moved = walked || (bent && follower.bone !== null);
      // Transparent meshes are sorted by distance, so the engine has to know where they are.
      const drawn = inView && mesh.visibility === 1;
      if (!moved && mesh.alwaysSelectAsActiveMesh === drawn) continue;
      mesh.alwaysSelectAsActiveMesh = mesh.doNotSyncBoundingInfo = drawn;
      if (moved) this.carry(follower, world);
      mesh.freezeWorldMatrix(follower.world);
    }
    this.show(crowd);
  }

  private show(crowd: Crowd | null): void {
    const { skeletons, followers, rows, following } = this;
    for (let i = 0; i < skeletons.length; i++) {
      if (crowd) rows[i] = crowd.addPose(skeletons[i]!);
      else skeletons[i]!.send();
    }
    if (!crowd) return;
    for (let i = 0; i < followers.length; i++) {
      const { mesh, world, skeleton } = followers[i]!;
      const place = following ? world : mesh.computeWorldMatrix(true);
      const joined = crowd.add(mesh, place, skeleton < 0 ? -1 : rows[skeleton]!);
      if (mesh.isVisible === joined) mesh.isVisible = !joined;
      if (!joined && skeleton >= 0) skeletons[skeleton]!.send();
    }
  }

  private carry({ offset, bone, world: out }: Follower, world: Matrix): void {
    if (!bone) offset.multiplyToRef(world, out);
    else {
      Matrix.FromArrayToRef(bone.skeleton.places, bone.index * MATRIX_SIZE, out);
      offset.multiplyToRef(out, out);
      out.multiplyToRef(this.baseWorld, out);
    }
  }

  /** From now on the engine positions and draws the meshes again. */
  letGo(): void {
    if (!this.following) return;
    this.following = false;
    for (const { mesh } of this.followers) {
      if (mesh.isDisposed()) continue;
      mesh.alwaysSelectAsActiveMesh = mesh.doNotSyncBoundingInfo = false;
      mesh.isVisible = true; // the crowd had hidden it
      mesh.unfreezeWorldMatrix();
    }
  }

  /**
   * Returns the whole body to the engine, skeletons included. Call it if the body is used without this class from now
   * on.
   */
  giveBack(): void {
    this.letGo();
    for (const skeleton of this.skeletons) skeleton.giveBack();
  }

  private follower(mesh: AbstractMesh): Follower {
    const chain = chainTo(mesh, this.root);
    const joint = chain.findLastIndex((node) => this.bones.has(node));
    const bone = this.bones.get(chain[joint]!) ?? null;
    const offset = chainMatrix(chain.slice(joint + 1), new Matrix());
    const skeleton = this.skeletons.findIndex(({ bends }) => bends === mesh.skeleton);
    return { mesh, offset, bone, world: new Matrix(), skeleton: mesh.skeleton ? skeleton : -1 };
  }
}
