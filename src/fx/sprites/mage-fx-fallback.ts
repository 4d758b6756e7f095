/** Spells as plain shining shapes: no textures, no particles, no skins, and nothing follows its target. */
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { CreateCylinder } from "@babylonjs/core/Meshes/Builders/cylinderBuilder";
import { CreateLines } from "@babylonjs/core/Meshes/Builders/linesBuilder";
import { CreateSphere } from "@babylonjs/core/Meshes/Builders/sphereBuilder";
import { CreateTorus } from "@babylonjs/core/Meshes/Builders/torusBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Observer } from "@babylonjs/core/Misc/observable";
import type { Scene } from "@babylonjs/core/scene";
import type { WorldPoint } from "#fx/locate";
import type { EffectQuality } from "#platform/settings/settings-store";
import { groundHeight } from "#world/ground/ground-height";
import { attachTerrainDrape } from "#world/materials/terrain-drape";
import type { Rgb } from "#world/scene/rgb";
import type { School } from "./fx-palettes";
import type { SpellFxLibrary } from "./spell-fx-library";

const FALLBACK_COLORS: Readonly<Record<School, Rgb>> = {
  arcane: [0.55, 0.45, 1],
  fire: [1, 0.45, 0.1],
  ice: [0.45, 0.85, 1],
  blood: [0.85, 0.05, 0.12],
  lightning: [0.85, 0.9, 1],
};

const USUAL_OPACITY = 0.85;

/** `p`: progress, 0 to 1. */
type Step = (p: number) => void;

interface Effect {
  mesh: AbstractMesh;
  startedAt: number;
  endsAt: number;
  step: Step;
}

const copyOf = ({ x, y, z }: WorldPoint) => new Vector3(x, y, z);

export class MageFxFallback implements SpellFxLibrary {
  skin = null;
  private readonly materials = new Map<string, StandardMaterial>();
  private effects: Effect[] = [];
  private readonly landings = new Set<ReturnType<typeof setTimeout>>();
  private readonly frame: Observer<Scene>;

  constructor(
    private readonly scene: Scene,
    private quality: EffectQuality,
  ) {
    this.frame = scene.onBeforeRenderObservable.add(() => this.update());
  }

  setQuality(quality: EffectQuality): void {
    this.quality = quality;
  }

  dispose(): void {
    this.scene.onBeforeRenderObservable.remove(this.frame);
    for (const landing of this.landings) clearTimeout(landing);
    for (const { mesh } of this.effects) mesh.dispose();
    for (const material of this.materials.values()) material.dispose();
    this.landings.clear();
    this.effects = [];
    this.materials.clear();
  }

  bolt(from: WorldPoint, to: WorldPoint, flyMs: number, school: School = "arcane"): void {
    this.fly(from, to, flyMs, school, 0.28);
  }

  fireball(from: WorldPoint, to: WorldPoint, flyMs: number): void {
    this.fly(from, to, flyMs, "fire", 0.55);
  }

  fireBurst(at: WorldPoint, radius = 2): void {
    this.burst(at, "fire", 2 * radius, 350);
  }

  impact(at: WorldPoint, school: School = "arcane"): void {
    this.burst(at, school, 0.9, 220);
  }

  burn(point: WorldPoint, ms: number): void {
    const at = copyOf(point);
    const orb = this.orb("fire", 0.5);
    this.run(orb, ms, (p) => {
      orb.position.set(at.x, at.y + 0.2 + 0.15 * Math.sin(40 * p), at.z);
      orb.visibility = 0.5 + 0.4 * Math.abs(Math.sin(25 * p));
    });
  }

  freeze({ x, y, z }: WorldPoint, ms: number): void {
    const ice = CreateBox("mageFxIce", { width: 1, height: 1.6, depth: 1 }, this.scene);
    ice.material = this.material("ice", 0.45);
    ice.position.set(x, y - 0.1, z);
    this.run(ice, ms, (p) => {
      ice.visibility = p < 0.85 ? 1 : (1 - p) / 0.15;
    });
  }

  iceRing(at: WorldPoint, radius = 3): void {
    const ring = this.ring(at, "ice");
    this.run(ring, 450, (p) => {
      ring.scaling.setAll(Math.max(0.05, radius * p));
      ring.visibility = 1 - 0.8 * p;
    });
  }

  castCircle(at: WorldPoint, school: School, ms: number, radius = 0.9): void {
    const ring = this.ring(at, school);
    ring.scaling.setAll(radius);
    this.run(ring, ms, (p) => {
      ring.visibility = 0.4 + 0.3 * Math.sin(12 * p);
    });
  }

  bloodPillar({ x, z }: WorldPoint, radius = 2): void {
    const shape = { diameter: 2, height: 1, tessellation: this.quality === "low" ? 10 : 20 };
    const pillar = CreateCylinder("mageFxPillar", shape, this.scene);
    pillar.material = this.material("blood", 0.55);
    const ground = groundHeight(x, z);
    this.run(pillar, 600, (p) => {
      pillar.position.set(x, ground + 1.5 * p, z);
      pillar.scaling.set(radius, 3 * p + 0.1, radius);
      pillar.visibility = 1 - p;
    });
  }

  bloodDrain(from: WorldPoint, to: WorldPoint, ms: number): void {
    this.run(...this.orbBetween(from, to, ms, "blood", 0.3));
  }

  lightningStrike({ x, y, z }: WorldPoint): void {
    const strike = CreateCylinder("mageFxStrike", { diameter: 0.15, height: 8, tessellation: 6 }, this.scene);
    strike.material = this.material("lightning");
    strike.position.set(x, y + 4, z);
    this.run(strike, 180, (p) => {
      strike.visibility = 1 - p;
    });
  }

  chainLightning(route: readonly WorldPoint[]): void {
    if (route.length < 2) return;
    const parts = this.quality === "low" ? 2 : 4;
    const jitter = () => (Math.random() - 0.5) * 0.6;
    const points = [copyOf(route[0]!)];
    for (let link = 1; link < route.length; link++) {
      const from = copyOf(route[link - 1]!);
      const to = copyOf(route[link]!);
      for (let part = 1; part < parts; part++) {
        points.push(Vector3.Lerp(from, to, part / parts).addInPlaceFromFloats(jitter(), jitter(), jitter()));
      }
      points.push(to);
    }
    const line = CreateLines("mageFxChain", { points }, this.scene);
    line.color = new Color3(...FALLBACK_COLORS.lightning);
    this.run(line, 260, (p) => {
      line.visibility = 1 - p;
    });
  }

  private update(now = performance.now()): void {
    if (this.effects.length === 0) return;
    let kept = 0;
    for (const effect of this.effects) {
      if (now >= effect.endsAt) effect.mesh.dispose();
      else {
        effect.step((now - effect.startedAt) / (effect.endsAt - effect.startedAt));
        this.effects[kept++] = effect;
      }
    }
    this.effects.length = kept;
  }

  private run(mesh: AbstractMesh, ms: number, step: Step): void {
    mesh.isPickable = false;
    const startedAt = performance.now();
    this.effects.push({ mesh, startedAt, endsAt: startedAt + Math.max(1, ms), step });
    step(0);
  }

  /** Lands after its time, however many frames are drawn meanwhile. */
  private fly(from: WorldPoint, to: WorldPoint, flyMs: number, school: School, diameter: number): void {
    const goal = copyOf(to);
    this.run(...this.orbBetween(from, goal, flyMs, school, diameter));
    const landing = setTimeout(() => {
      this.landings.delete(landing);
      this.impact(goal, school);
    }, flyMs);
    this.landings.add(landing);
  }

  private orbBetween(
    start: WorldPoint,
    goal: WorldPoint,
    ms: number,
    school: School,
    diameter: number,
  ): [orb: Mesh, ms: number, step: Step] {
    const from = copyOf(start);
    const to = copyOf(goal);
    const orb = this.orb(school, diameter);
    return [orb, ms, (p) => Vector3.LerpToRef(from, to, p, orb.position)];
  }

  private burst({ x, y, z }: WorldPoint, school: School, size: number, ms: number): void {
    const orb = this.orb(school, 1);
    orb.position.set(x, y, z);
    this.run(orb, ms, (p) => {
      orb.scaling.setAll(0.2 + size * p);
      orb.visibility = 1 - p;
    });
  }

  private orb(school: School, diameter: number): Mesh {
    const orb = CreateSphere("mageFxOrb", { diameter, segments: this.quality === "low" ? 4 : 8 }, this.scene);
    orb.material = this.material(school);
    return orb;
  }

  private ring({ x, z }: WorldPoint, school: School): Mesh {
    const shape = { diameter: 2, thickness: 0.12, tessellation: this.quality === "low" ? 16 : 32 };
    const ring = CreateTorus("mageFxRing", shape, this.scene);
    ring.material = this.material(school, USUAL_OPACITY, true);
    ring.position.set(x, groundHeight(x, z) + 0.08, z);
    return ring;
  }

  /** Rings have materials of their own, which bend with the terrain. */
  private material(school: School, opacity = USUAL_OPACITY, draped = false): StandardMaterial {
    const key = `${school}|${opacity}|${draped}`;
    let material = this.materials.get(key);
    if (!material) {
      material = new StandardMaterial(`mageFx_${school}`, this.scene);
      material.disableLighting = true;
      material.diffuseColor = material.specularColor = Color3.Black();
      material.emissiveColor = new Color3(...FALLBACK_COLORS[school]);
      material.alpha = opacity;
      if (draped) attachTerrainDrape(material);
      this.materials.set(key, material);
    }
    return material;
  }
}
