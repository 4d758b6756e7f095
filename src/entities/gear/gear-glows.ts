/** Everything that shines on upgraded, special and mythic gear. */
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import { Color3, Color4 } from "@babylonjs/core/Maths/math.color";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Avatar } from "#entities/avatar/avatar";
import type { EntityContext } from "#entities/view/entity-context";
import { SPECIAL_COLOR } from "#shared/items/item-colors";
import type { Rgb } from "#world/scene/rgb";
import { CosmeticGlows, type GlowKind, largestMesh } from "./cosmetic-glows";
import type { CosmeticRings } from "./cosmetic-rings";
import { GearEdges } from "./gear-edges";
import {
  buildMotes,
  createDot,
  emitFromBody,
  emitFromMesh,
  MotePool,
  type MoteSpec,
  setRunning,
  tint,
} from "./gear-particles";
import { plusTier } from "./looks/plus-glow";
import { rememberPlain, type TintedMaterials } from "./tinted-materials";

/** Below it gear does not glow. */
const FIRST_GLOW = 4;

const SPARKS: MoteSpec = {
  name: "weaponSparks",
  capacity: 90,
  rate: 30,
  colors: [new Color4(1, 0.98, 0.88, 1), new Color4(1, 0.78, 0.3, 0.95), new Color4(1, 0.55, 0.15, 0)],
  size: [0.02, 0.075],
  life: [0.2, 0.75],
  power: [0.02, 0.25],
  gravity: 0.5,
};

const SPECIAL_TRAIL: MoteSpec = {
  name: "specialTrail",
  capacity: 90,
  rate: 55,
  colors: [new Color4(1, 0.23, 0.36, 1), new Color4(1, 0.45, 0.3, 0.9), new Color4(0.5, 0, 0.1, 0)],
  size: [0.04, 0.13],
  life: [0.3, 0.7],
  power: [0.05, 0.35],
  gravity: 0.6,
};

interface Glow {
  glowPlus: number;
  special: boolean;
  armorGlowPlus: number;
  /** Those that carry the marks. */
  weaponMeshes: readonly AbstractMesh[];
  armorGlowMeshes: readonly AbstractMesh[];
  sparks: ParticleSystem[];
  armorSparks: ParticleSystem[];
  trails: ParticleSystem[];
  /** Under the special look. */
  savedWeaponMats: { mesh: AbstractMesh; material: Material }[];
  running: boolean;
}

export class GearGlows {
  /** Shown in place of the own gear's levels; null: the plus of the room counts. */
  readonly heldPlus: Record<GlowKind, number | null> = { weapon: null, armor: null };
  /** The soft dot, for the chest's sparks too. */
  readonly dot: DynamicTexture;
  private readonly glows = new WeakMap<Avatar, Glow>();
  private readonly edges: GearEdges;
  private readonly cosmetics: CosmeticGlows;
  private readonly sparkPool: MotePool;
  private readonly trailPool: MotePool;
  private readonly specialMats = new Map<Material, Material>();

  constructor(
    private readonly ctx: EntityContext,
    tints: TintedMaterials,
    rings: CosmeticRings,
  ) {
    const { scene, crowd } = ctx;
    this.dot = createDot(scene);
    this.edges = new GearEdges(scene, crowd);
    this.cosmetics = new CosmeticGlows(scene, this.dot, this.edges, tints, {
      get auras() {
        return rings.limits.auras;
      },
    });
    this.sparkPool = new MotePool(() => {
      const sparks = buildMotes(scene, this.dot, SPARKS);
      sparks.addSizeGradient(0, 0.015, 0.03);
      sparks.addSizeGradient(0.15, 0.045, 0.085);
      sparks.addSizeGradient(1, 0.005, 0.005);
      return sparks;
    });
    this.trailPool = new MotePool(() => buildMotes(scene, this.dot, SPECIAL_TRAIL));
  }

  setEdgeScale(factor: number): void {
    this.edges.scale = factor;
  }

  /** Until the smith's result is revealed; null lets go. */
  holdSelfPlus(kind: GlowKind, plus: number | null): void {
    this.heldPlus[kind] = plus;
  }

  /** @frame First of all: colours, and a new count of cosmetic auras. */
  updateEdges(): void {
    this.edges.update(this.ctx.glowTime);
    this.cosmetics.beginFrame();
  }

  // Each frame for each player; plus 0 and "" take a glow off, as before a body or a weapon goes.

  setWeaponLook(avatar: Avatar, plus: number, special: boolean): void {
    const glow = this.glowOf(avatar);
    const level = plus >= FIRST_GLOW ? plus : 0;
    if (glow.glowPlus === level && glow.special === special) return;
    glow.glowPlus = level;
    if (glow.special !== special) this.setSpecialLook(avatar, glow, special);
    this.edges.mark(glow.weaponMeshes, { weaponPlus: 0, special: false });
    glow.weaponMeshes = level > 0 || special ? avatar.weapons : [];
    this.edges.mark(glow.weaponMeshes, { weaponPlus: level, special });
    const emitter = plusTier(level) === 3 ? (glow.weaponMeshes[0] ?? null) : null;
    this.setSparks(glow.sparks, emitter, null, 32, glow.running);
  }

  setArmorGlow(avatar: Avatar, plus: number): void {
    const glow = this.glowOf(avatar);
    const level = plus >= FIRST_GLOW ? plus : 0;
    if (glow.armorGlowPlus === level) return;
    this.edges.mark(glow.armorGlowMeshes, { armorPlus: 0 });
    glow.armorGlowMeshes = level > 0 ? avatar.bodyMeshes : [];
    // A body that is still loading is asked again in the next frame.
    glow.armorGlowPlus = glow.armorGlowMeshes.length > 0 ? level : 0;
    this.edges.mark(glow.armorGlowMeshes, { armorPlus: level });
    const emitter = plusTier(glow.armorGlowPlus) === 3 ? largestMesh(glow.armorGlowMeshes) : null;
    this.setSparks(glow.armorSparks, emitter, avatar.rig, 14, glow.running);
  }

  setCosGlow(avatar: Avatar, kind: GlowKind, glow: string, lit: boolean): void {
    const { special, running } = this.glowOf(avatar);
    this.cosmetics.set(avatar, kind, glow, lit, special, running);
  }

  clearCosGlow(avatar: Avatar): void {
    this.cosmetics.remove(avatar);
  }

  /** Particles run only while the player lives and is shown. */
  setTrailsActive(avatar: Avatar, on: boolean): void {
    const glow = this.glowOf(avatar);
    if (glow.running === on) return;
    glow.running = on;
    for (const systems of [glow.sparks, glow.armorSparks, glow.trails])
      for (const system of systems) setRunning(system, on);
    for (const aura of [avatar.auraWeapon, avatar.auraBody]) if (aura) setRunning(aura as ParticleSystem, on);
  }

  /** Of mythic gear. */
  setAura(avatar: Avatar, kind: "weapon" | "body", colors: readonly [Rgb, Rgb] | null): void {
    const weapon = kind === "weapon";
    const slot = weapon ? "auraWeapon" : "auraBody";
    avatar[slot]?.dispose(false);
    avatar[slot] = null;
    const emitter = weapon ? avatar.weapons[0] : largestMesh(avatar.bodyMeshes);
    if (!colors || avatar.disposed || !emitter) return;
    const aura = buildMotes(this.ctx.scene, this.dot, {
      name: `mitikAura_${kind}`,
      capacity: weapon ? 70 : 110,
      rate: weapon ? 38 : 30,
      colors: [tint(colors[0], 0.95), tint(colors[1], 0.8), tint(colors[1], 0, 0.4)],
      size: weapon ? [0.03, 0.1] : [0.04, 0.12],
      life: [0.4, weapon ? 0.9 : 1.3],
      power: [0.02, weapon ? 0.25 : 0.15],
      gravity: weapon ? 0.45 : 0.6,
    });
    if (weapon || !avatar.rig) emitFromMesh(aura, emitter);
    else emitFromBody(aura, avatar.rig, emitter);
    setRunning(aura, this.glowOf(avatar).running);
    avatar[slot] = aura;
  }

  dispose(): void {
    this.cosmetics.dispose();
    this.edges.dispose();
    this.sparkPool.dispose();
    this.trailPool.dispose();
    this.dot.dispose();
    for (const copy of this.specialMats.values()) copy.dispose();
  }

  /** `rig`: of a body, null for a weapon. */
  private setSparks(
    sparks: ParticleSystem[],
    emitter: AbstractMesh | null,
    rig: TransformNode | null,
    rate: number,
    running: boolean,
  ): void {
    if (!emitter) this.sparkPool.giveBack(sparks);
    else if (sparks.length === 0) {
      const system = this.sparkPool.take();
      system.emitRate = rate;
      if (rig) emitFromBody(system, rig, emitter);
      else emitFromMesh(system, emitter);
      setRunning(system, running);
      sparks.push(system);
    }
  }

  /** Weapons with special bonuses smoulder red. */
  private setSpecialLook(avatar: Avatar, glow: Glow, on: boolean): void {
    this.cosmetics.giveMaterialsBack(avatar);
    glow.special = on;
    for (const { mesh, material } of glow.savedWeaponMats.splice(0)) mesh.material = material;
    this.trailPool.giveBack(glow.trails);
    if (!on) return;
    for (const mesh of avatar.weapons) {
      if (mesh.material) {
        glow.savedWeaponMats.push({ mesh, material: mesh.material });
        mesh.material = this.specialCopy(mesh.material);
      }
      const trail = this.trailPool.take();
      emitFromMesh(trail, mesh);
      setRunning(trail, glow.running);
      glow.trails.push(trail);
    }
  }

  private specialCopy(material: Material): Material {
    let copy = this.specialMats.get(material);
    if (!copy) {
      copy = material.clone(`${material.name}_special`) ?? material;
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
        sparks: [],
        armorSparks: [],
        trails: [],
        savedWeaponMats: [],
        running: false,
      };
      this.glows.set(avatar, glow);
    }
    return glow;
  }
}
