/** All glow effects of upgraded, special and mythic gear. */
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3, Color4 } from "@babylonjs/core/Maths/math.color";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Avatar } from "#entities/avatar/avatar";
import type { EntityContext } from "#entities/view/entity-context";
import { SPECIAL_COLOR } from "#shared/items/item-colors";
import { copyMaterial } from "#world/materials/copy-material";
import type { Rgb } from "#world/scene/rgb";
import { CosmeticGlows, type GlowKind } from "./cosmetic-glows";
import type { CosmeticRings } from "./cosmetic-rings";
import { GearEdges } from "./gear-edges";
import { auraColors, GearParticles } from "./gear-particles";
import { plusTier } from "./looks/plus-glow";
import { rememberPlain, type TintedMaterials } from "./tinted-materials";

/** Gear glows from this upgrade level on. */
const FIRST_GLOW = 4;

const SPARK_COLORS = [
  new Color4(1, 0.98, 0.88, 1),
  new Color4(1, 0.78, 0.3, 0.95),
  new Color4(1, 0.55, 0.15, 0),
] as const;
const TRAIL_COLORS = [new Color4(1, 0.23, 0.36, 1), new Color4(1, 0.45, 0.3, 0.9), new Color4(0.5, 0, 0.1, 0)] as const;

interface Glow {
  glowPlus: number;
  special: boolean;
  armorGlowPlus: number;
  /** The meshes that currently have an outline. */
  weaponMeshes: readonly AbstractMesh[];
  armorGlowMeshes: readonly AbstractMesh[];
  /** The original materials, while the weapon has the special look. */
  savedWeaponMats: { mesh: AbstractMesh; material: Material }[];
}

export class GearGlows {
  /** Upgrade levels that are shown for the own gear instead of the real ones; null for the real ones. */
  readonly heldPlus: Record<GlowKind, number | null> = { weapon: null, armor: null };
  readonly particles: GearParticles;
  private readonly glows = new WeakMap<Avatar, Glow>();
  private readonly edges: GearEdges;
  private readonly cosmetics: CosmeticGlows;
  private readonly specialMats = new Map<Material, Material>();

  constructor(
    private readonly ctx: EntityContext,
    tints: TintedMaterials,
    rings: CosmeticRings,
  ) {
    this.particles = new GearParticles(ctx.scene);
    this.edges = new GearEdges(ctx.scene, ctx.crowd);
    this.cosmetics = new CosmeticGlows(this.particles, this.edges, tints, {
      get auras() {
        return rings.limits.auras;
      },
    });
  }

  get cosEdgeCount(): number {
    return this.edges.cosmeticCount;
  }

  setEdgeScale(factor: number): void {
    this.edges.scale = factor;
  }

  /** Keeps showing this level until the smith's result is revealed; null shows the real one again. */
  holdSelfPlus(kind: GlowKind, plus: number | null): void {
    this.heldPlus[kind] = plus;
  }

  /** @frame Call it first: updates the colours of the outlines, and resets the number of cosmetic auras. */
  updateEdges(): void {
    this.edges.update(this.ctx.glowTime);
    this.cosmetics.beginFrame();
  }

  // @frame Call these for each player. `plus` 0 and `glow` "" remove a glow, which is necessary before body or weapon
  // change.

  setWeaponLook(avatar: Avatar, plus: number, special: boolean): void {
    const glow = this.glowOf(avatar);
    const level = plus >= FIRST_GLOW ? plus : 0;
    if (glow.glowPlus === level && glow.special === special) return;
    glow.glowPlus = level;
    if (glow.special !== special) this.setSpecialLook(avatar, glow, special);
    this.edges.mark(glow.weaponMeshes, { weaponPlus: 0, special: false });
    glow.weaponMeshes = level > 0 || special ? avatar.weapons : [];
    this.edges.mark(glow.weaponMeshes, { weaponPlus: level, special });
    this.particles.show(avatar, "weaponSparks", plusTier(level) === 3 ? SPARK_COLORS : null);
  }

  setArmorGlow(avatar: Avatar, plus: number): void {
    const glow = this.glowOf(avatar);
    const level = plus >= FIRST_GLOW ? plus : 0;
    if (glow.armorGlowPlus === level) return;
    this.edges.mark(glow.armorGlowMeshes, { armorPlus: 0 });
    glow.armorGlowMeshes = level > 0 ? avatar.bodyMeshes : [];
    // While the body is still loading, the level stays 0, so that the next frame tries again.
    glow.armorGlowPlus = glow.armorGlowMeshes.length > 0 ? level : 0;
    this.edges.mark(glow.armorGlowMeshes, { armorPlus: level });
    this.particles.show(avatar, "armorSparks", plusTier(glow.armorGlowPlus) === 3 ? SPARK_COLORS : null);
  }

  setCosGlow(avatar: Avatar, kind: GlowKind, glow: string, lit: boolean, own: boolean): void {
    this.cosmetics.set(avatar, kind, glow, lit, own, this.glowOf(avatar).special);
  }

  clearCosGlow(avatar: Avatar): void {
    this.cosmetics.remove(avatar);
  }

  /** The particles around mythic gear. */
  setAura(avatar: Avatar, kind: GlowKind, colors: readonly [Rgb, Rgb] | undefined): void {
    this.particles.show(avatar, kind === "weapon" ? "mythicWeapon" : "mythicArmor", colors ? auraColors(colors) : null);
  }

  dispose(): void {
    this.edges.dispose();
    this.particles.dispose();
    for (const copy of this.specialMats.values()) copy.dispose();
  }

  /** Weapons with special bonuses glow dark red. */
  private setSpecialLook(avatar: Avatar, glow: Glow, on: boolean): void {
    this.cosmetics.giveMaterialsBack(avatar);
    glow.special = on;
    for (const { mesh, material } of glow.savedWeaponMats.splice(0)) mesh.material = material;
    this.particles.show(avatar, "specialTrail", on ? TRAIL_COLORS : null);
    if (!on) return;
    for (const mesh of avatar.weapons) {
      if (!mesh.material) continue;
      glow.savedWeaponMats.push({ mesh, material: mesh.material });
      mesh.material = this.specialCopy(mesh.material);
    }
  }

  private specialCopy(material: Material): Material {
    let copy = this.specialMats.get(material);
    if (!copy) {
      copy = copyMaterial(material, `${material.name}_special`);
      if (copy instanceof PBRMaterial || copy instanceof StandardMaterial) {
        copy.emissiveColor = Color3.FromHexString(SPECIAL_COLOR).scale(0.55);
      }
      rememberPlain(copy, material);
      this.specialMats.set(material, copy);
    }
    return copy;
  }

  private glowOf(avatar: Avatar): Glow {
    let glow = this.glows.get(avatar);
    if (!glow) {
      glow = {
        glowPlus: 0,
        special: false,
        armorGlowPlus: 0,
        weaponMeshes: [],
        armorGlowMeshes: [],
        savedWeaponMats: [],
      };
      this.glows.set(avatar, glow);
    }
    return glow;
  }
}
