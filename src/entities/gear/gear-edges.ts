/**
 * Glowing outlines around upgraded gear. They need an extra render pass, so the layer exists only while something
 * glows.
 */
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { ObjectRenderer } from "@babylonjs/core/Rendering/objectRenderer";
import type { Scene } from "@babylonjs/core/scene";
import type { Crowd } from "#entities/crowd/crowd";
import { specialPulseColor } from "#shared/items/item-colors";
import { outsideFrustum } from "#world/culling/frustum";
import { EdgeLayer } from "./edge-layer";
import type { CosGlowLook } from "./looks/cosmetic-palettes";
import { armorPlusGlow, weaponPlusGlow } from "./looks/plus-glow";

/** The reasons for which a mesh glows. If none applies, it doesn't. */
interface EdgeMarks {
  /** Upgrade level, 0 for none. */
  weaponPlus: number;
  armorPlus: number;
  special: boolean;
  cosmetic: CosGlowLook | null;
}

interface Edge extends EdgeMarks {
  mesh: Mesh;
  /** Changed in place: the layer reads it in every frame. */
  color: Color3;
}

/** Largest radius of a body, metres. */
const BODY_SIZE = 4;
const KEEP_LAYER_SECONDS = 5;
const SPECIAL_SCALE = 0.5;

export class GearEdges {
  /** Brightness of the outlines; depends on the graphics quality. */
  scale = 0.8;
  private readonly edgeMeshes = new Map<Mesh, Edge>();
  /** The values of `edgeMeshes` as a list, for the loop in each frame. */
  private readonly list: Edge[] = [];
  private readonly drawn: AbstractMesh[] = [];
  private layer: EdgeLayer | null = null;
  /** The object renderers that the layer has created. */
  private renderers: ObjectRenderer[] = [];
  private edgeSeen = 0;
  /** How many meshes of the crowd were added to the layer. */
  private crowdMeshes = 0;

  constructor(
    private readonly scene: Scene,
    private readonly crowd: Crowd,
  ) {}

  get cosmeticCount(): number {
    return this.list.filter(({ cosmetic }) => cosmetic).length;
  }

  mark(meshes: readonly AbstractMesh[], change: Partial<EdgeMarks>): void {
    for (const mesh of meshes) {
      if (!(mesh instanceof Mesh)) continue;
      const known = this.edgeMeshes.get(mesh);
      const edge = known ?? {
        mesh,
        color: new Color3(0, 0, 0),
        weaponPlus: 0,
        armorPlus: 0,
        special: false,
        cosmetic: null,
      };
      Object.assign(edge, change);
      const glows = edge.weaponPlus > 0 || edge.armorPlus > 0 || edge.special || edge.cosmetic !== null;
      if (glows && !known) {
        this.edgeMeshes.set(mesh, edge);
        this.list.push(edge);
        this.crowd.edges.set(mesh, edge.color);
        this.layer?.addMesh(mesh, edge.color);
      } else if (!glows && known) this.remove(mesh);
    }
  }

  /** @frame `glowTime`: seconds. */
  update(glowTime: number): void {
    let seen = false;
    for (let i = this.list.length - 1; i >= 0; i--) {
      const edge = this.list[i]!;
      if (edge.mesh.isDisposed()) {
        this.forget(edge.mesh);
        continue;
      }
      seen ||= edge.mesh.isEnabled();
      const { color } = edge;
      paint(edge, glowTime);
      const scale = edge.special && !edge.cosmetic && edge.armorPlus === 0 ? this.scale * SPECIAL_SCALE : this.scale;
      color.set(Math.min(1, color.r * scale), Math.min(1, color.g * scale), Math.min(1, color.b * scale));
    }
    if (seen) {
      this.edgeSeen = glowTime;
      this.layer ??= this.buildLayer();
      this.layer.isEnabled = true;
      const { meshes } = this.crowd;
      while (this.crowdMeshes < meshes.length) this.layer.addCrowd(meshes[this.crowdMeshes++]!);
    } else if (this.layer) {
      this.layer.isEnabled = false;
      if (glowTime - this.edgeSeen > KEEP_LAYER_SECONDS) this.dispose();
    }
  }

  dispose(): void {
    this.layer?.dispose();
    this.layer = null;
    this.crowdMeshes = 0;
    // The engine leaks one of its renderers, with every mesh that it has ever drawn.
    for (const renderer of this.renderers) if (this.scene.objectRenderers.includes(renderer)) renderer.dispose();
    this.renderers = [];
  }

  /** @frame The glowing meshes: the crowd, if any of it glows, and those that are drawn by themselves. */
  private glowing(): AbstractMesh[] {
    const { drawn, list, scene } = this;
    const { solid } = this.crowd;
    let count = 0;
    if (solid.hasEdges) drawn[count++] = solid;
    for (let i = 0; i < list.length; i++) {
      const { mesh } = list[i]!;
      if (mesh.isVisible && mesh.isEnabled() && mesh.isInFrustum(scene.frustumPlanes)) drawn[count++] = mesh;
    }
    drawn.length = count;
    return drawn;
  }

  /** @frame Everything in view that may hide a glowing mesh: all that isn't farther away than the farthest of them. */
  private withAllInFront(): AbstractMesh[] {
    const { drawn, list, scene } = this;
    const eye = scene.activeCamera!.globalPosition;
    let farthest = 0;
    for (let i = 0; i < list.length; i++) {
      const { mesh } = list[i]!;
      const at = mesh.absolutePosition;
      if (!mesh.isEnabled() || outsideFrustum(scene.frustumPlanes, at.x, at.y, at.z, BODY_SIZE)) continue;
      farthest = Math.max(farthest, Vector3.Distance(eye, at) + BODY_SIZE);
    }
    const { data, length } = scene.getActiveMeshes();
    let count = 0;
    for (let i = 0; i < length; i++) {
      const mesh = data[i]!;
      const { centerWorld, radiusWorld } = mesh.getBoundingInfo().boundingSphere;
      const mayHide = mesh.alwaysSelectAsActiveMesh || Vector3.Distance(eye, centerWorld) - radiusWorld < farthest;
      if (!mayHide) continue;
      drawn[count++] = mesh;
      mesh.getLOD(scene.activeCamera!); // updates the detail level, which was last chosen for the shadows
    }
    drawn.length = count;
    return drawn;
  }

  private forget(mesh: Mesh): void {
    this.list.splice(this.list.indexOf(this.edgeMeshes.get(mesh)!), 1);
    this.edgeMeshes.delete(mesh);
    this.crowd.edges.delete(mesh);
  }

  private remove(mesh: Mesh): void {
    this.forget(mesh);
    if (!mesh.isDisposed()) this.layer?.removeMesh(mesh);
  }

  private buildLayer(): EdgeLayer {
    const others = new Set(this.scene.objectRenderers);
    const layer = new EdgeLayer(this.scene, this.crowd.solid, (knowsHidden) =>
      knowsHidden ? this.glowing() : this.withAllInFront(),
    );
    this.renderers = this.scene.objectRenderers.filter((renderer) => !others.has(renderer));
    layer.innerGlow = false;
    for (const { mesh, color } of this.edgeMeshes.values()) layer.addMesh(mesh, color);
    return layer;
  }
}

function paint({ cosmetic, armorPlus, weaponPlus, special, color }: Edge, glowTime: number): void {
  if (cosmetic) cosGlowColor(cosmetic, glowTime, color);
  else if (armorPlus > 0) armorPlusGlow(armorPlus, glowTime, color);
  else if (special) specialPulseColor(weaponPlus, glowTime, color);
  else weaponPlusGlow(weaponPlus, glowTime, color);
}

function cosGlowColor({ edge, pulse }: CosGlowLook, glowTime: number, out: Color3): void {
  const strength = 0.8 + 0.2 * Math.sin(2 * Math.PI * pulse * glowTime);
  out.set(edge[0] * strength, edge[1] * strength, edge[2] * strength);
}
