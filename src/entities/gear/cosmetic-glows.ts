/** Glows that players have bought: an outline, a shine on the weapon, and particles around the nearest players. */
import type { Material } from "@babylonjs/core/Materials/material";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Avatar } from "#entities/avatar/avatar";
import type { Rgb } from "#world/scene/rgb";
import type { GearEdges } from "./gear-edges";
import { auraColors, type GearParticles } from "./gear-particles";
import { COS_GLOW_LOOKS, type CosGlowLook } from "./looks/cosmetic-palettes";
import type { TintedMaterials } from "./tinted-materials";

export type GlowKind = "weapon" | "armor";

interface Part {
  key: string;
  meshes: readonly AbstractMesh[];
  hasAura: boolean;
  lit: { mesh: AbstractMesh; before: Material; copy: Material }[];
}

const WHITE: Rgb = [1, 1, 1];
const NO_MESHES: readonly AbstractMesh[] = [];

export class CosmeticGlows {
  private readonly cosGlow = new Map<Avatar, Record<GlowKind, Part>>();
  private cosAuras = 0;

  constructor(
    private readonly particles: GearParticles,
    private readonly edges: GearEdges,
    private readonly tints: TintedMaterials,
    private readonly limits: { readonly auras: number },
  ) {}

  /** @frame */
  beginFrame(): void {
    this.cosAuras = 0;
  }

  /**
   * `lit`: near enough for particles. `own`: the own player, who always has them if the quality allows any. `special`:
   * the weapon already has the material of special bonuses.
   */
  set(avatar: Avatar, kind: GlowKind, glow: string, lit: boolean, own: boolean, special: boolean): void {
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
      this.clear(avatar, kind, part);
      part.key = key;
      part.meshes = meshes;
      if (look) this.edges.mark(meshes, { cosmetic: look });
    }
    if (!look) return;
    if (kind === "weapon" && part.lit.length === 0 && !special) this.light(part, look);
    const hasAura = lit && meshes.length > 0 && (own ? 0 : this.cosAuras) < this.limits.auras;
    if (hasAura) this.cosAuras++;
    if (hasAura !== part.hasAura) this.showAura(avatar, kind, part, hasAura ? look : null);
  }

  /**
   * Restores the weapon's original materials. Call it before other code changes them, else the glow's materials would
   * be taken for the original ones.
   */
  giveMaterialsBack(avatar: Avatar): void {
    const part = this.cosGlow.get(avatar)?.weapon;
    if (part) restore(part);
  }

  remove(avatar: Avatar): void {
    const parts = this.cosGlow.get(avatar);
    if (!parts) return;
    this.clear(avatar, "weapon", parts.weapon);
    this.clear(avatar, "armor", parts.armor);
    this.cosGlow.delete(avatar);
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

  private showAura(avatar: Avatar, kind: GlowKind, part: Part, look: CosGlowLook | null): void {
    part.hasAura = look !== null;
    this.particles.show(avatar, kind === "weapon" ? "boughtWeapon" : "boughtArmor", look && auraColors(look.motes));
  }

  private clear(avatar: Avatar, kind: GlowKind, part: Part): void {
    this.edges.mark(part.meshes, { cosmetic: null });
    this.showAura(avatar, kind, part, null);
    restore(part);
    part.key = "";
    part.meshes = NO_MESHES;
  }
}

function restore(part: Part): void {
  for (const { mesh, before, copy } of part.lit.splice(0)) if (mesh.material === copy) mesh.material = before;
}

function emptyPart(): Part {
  return { key: "", meshes: NO_MESHES, hasAura: false, lit: [] };
}
