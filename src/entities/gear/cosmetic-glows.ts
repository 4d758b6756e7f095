/** Bought glows on weapons and armour: an outline, a shine on the weapon, and motes around the nearest players. */
import type { Material } from "@babylonjs/core/Materials/material";
import type { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { Avatar } from "#entities/avatar/avatar";
import type { Rgb } from "#world/scene/rgb";
import type { GearEdges } from "./gear-edges";
import { buildMotes, emitFromBody, emitFromMesh, setRunning, tint } from "./gear-particles";
import { COS_GLOW_LOOKS, type CosGlowLook } from "./looks/cosmetic-palettes";
import type { TintedMaterials } from "./tinted-materials";

export type GlowKind = "weapon" | "armor";

interface Part {
  key: string;
  meshes: readonly AbstractMesh[];
  aura: ParticleSystem | null;
  lit: { mesh: AbstractMesh; before: Material; copy: Material }[];
}

const WHITE: Rgb = [1, 1, 1];
const NO_MESHES: readonly AbstractMesh[] = [];

export class CosmeticGlows {
  private readonly cosGlow = new Map<Avatar, Record<GlowKind, Part>>();
  private cosAuras = 0;

  constructor(
    private readonly scene: Scene,
    private readonly dot: DynamicTexture,
    private readonly edges: GearEdges,
    private readonly tints: TintedMaterials,
    private readonly limits: { readonly auras: number },
  ) {}

  /** @frame */
  beginFrame(): void {
    this.cosAuras = 0;
  }

  /** `lit`: near enough for motes; `special`: the weapon has a shine of its own. */
  set(avatar: Avatar, kind: GlowKind, glow: string, lit: boolean, special: boolean, running: boolean): void {
    const look = COS_GLOW_LOOKS.get(glow);
    let parts = this.cosGlow.get(avatar);
    if (!parts) {
      if (!look) return;
      parts = { weapon: emptyPart(), armor: emptyPart() };
      this.cosGlow.set(avatar, parts);
    }
    const part = parts[kind];
    const key = look ? glow : "";
    let meshes = NO_MESHES;
    if (look) meshes = kind === "weapon" ? avatar.weapons : avatar.bodyMeshes;
    if (part.key !== key || part.meshes !== meshes) {
      this.clear(part);
      part.key = key;
      part.meshes = meshes;
      if (look) this.edges.mark(meshes, { cosmetic: look });
    }
    if (!look) return;
    if (kind === "weapon" && part.lit.length === 0 && !special) this.light(part, look);
    this.keepAura(avatar, kind, part, look, lit, running);
  }

  /** Before other materials come onto the weapon, which would else be taken for the first ones. */
  giveMaterialsBack(avatar: Avatar): void {
    const part = this.cosGlow.get(avatar)?.weapon;
    if (part) restore(part);
  }

  remove(avatar: Avatar): void {
    const parts = this.cosGlow.get(avatar);
    if (!parts) return;
    this.clear(parts.weapon);
    this.clear(parts.armor);
    this.cosGlow.delete(avatar);
  }

  dispose(): void {
    for (const { weapon, armor } of this.cosGlow.values()) {
      weapon.aura?.dispose(false);
      armor.aura?.dispose(false);
    }
    this.cosGlow.clear();
  }

  private light(part: Part, { edge }: CosGlowLook): void {
    const glow: Rgb = [edge[0] * 0.4, edge[1] * 0.4, edge[2] * 0.4];
    for (const mesh of part.meshes) {
      const before = mesh.material;
      if (!before) continue;
      const copy = this.tints.tintedMat(before, WHITE, glow);
      mesh.material = copy;
      part.lit.push({ mesh, before, copy });
    }
  }

  private keepAura(
    avatar: Avatar,
    kind: GlowKind,
    part: Part,
    look: CosGlowLook,
    lit: boolean,
    running: boolean,
  ): void {
    const grant = lit && part.meshes.length > 0 && this.cosAuras < this.limits.auras;
    if (grant) this.cosAuras++;
    else if (part.aura) {
      part.aura.dispose(false);
      part.aura = null;
    }
    if (!grant) return;
    part.aura ??= this.buildAura(avatar, kind, part, look);
    setRunning(part.aura, running);
  }

  private buildAura(avatar: Avatar, kind: GlowKind, part: Part, { motes }: CosGlowLook): ParticleSystem {
    const weapon = kind === "weapon";
    const aura = buildMotes(this.scene, this.dot, {
      name: `cosAura_${kind}`,
      capacity: weapon ? 50 : 70,
      rate: weapon ? 36 : 22,
      colors: [tint(motes[0], 0.95), tint(motes[1], 0.8), tint(motes[1], 0, 0.4)],
      size: weapon ? [0.03, 0.1] : [0.04, 0.12],
      life: [0.4, weapon ? 0.9 : 1.2],
      power: [0.02, weapon ? 0.25 : 0.15],
      gravity: weapon ? 0.45 : 0.6,
    });
    const mesh = weapon ? part.meshes[0]! : largestMesh(part.meshes)!;
    if (weapon || !avatar.rig) emitFromMesh(aura, mesh);
    else emitFromBody(aura, avatar.rig, mesh);
    return aura;
  }

  private clear(part: Part): void {
    this.edges.mark(part.meshes, { cosmetic: null });
    part.aura?.dispose(false);
    part.aura = null;
    restore(part);
    part.key = "";
    part.meshes = NO_MESHES;
  }
}

export function largestMesh(meshes: readonly AbstractMesh[]): AbstractMesh | null {
  let largest: AbstractMesh | null = null;
  for (const mesh of meshes) if (!largest || mesh.getTotalVertices() > largest.getTotalVertices()) largest = mesh;
  return largest;
}

function restore(part: Part): void {
  for (const { mesh, before, copy } of part.lit.splice(0)) if (mesh.material === copy) mesh.material = before;
}

function emptyPart(): Part {
  return { key: "", meshes: NO_MESHES, aura: null, lit: [] };
}
