/** What shows the state of a monster: a bubble while nothing can hurt it, burning ground while it rages. */
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateSphere } from "@babylonjs/core/Meshes/Builders/sphereBuilder";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import { effectParticles } from "#fx/effect-particles";
import type { MonsterState } from "#shared/protocol/room-state";
import { groundHeight } from "#world/ground/ground-height";
import { attachTerrainDrape } from "#world/materials/terrain-drape";
import type { ParticleTextures } from "#world/particles/particle-textures";
import { asEffect, type BossMaterials, type BossPaint, ON_GROUND } from "./boss-materials";
import { StateMarks } from "./state-marks";
import { flatSquare } from "./telegraph-shapes";

const BUBBLE: BossPaint = { color: [0.45, 0.75, 1], alpha: 0.34, blend: "add", layer: 6 };

/** `bodyRadius`: metres, by monster type. */
export function immuneBubbles(
  materials: BossMaterials,
  bodyRadius: (type: string) => number,
  low: () => boolean,
): StateMarks<MonsterState, Mesh> {
  return new StateMarks<MonsterState, Mesh>({
    wanted: ({ shielded, dead }) => shielded && !dead,
    build({ type }) {
      const diameter = 2 * Math.max(1.6, bodyRadius(type) + 1.1);
      const sphere = CreateSphere("bossImmuneBubble", { diameter, segments: low() ? 12 : 20 }, materials.scene);
      sphere.scaling.y = Math.min(1.25, Math.max(0.8, 3.4 / diameter + 0.45));
      return asEffect(sphere, materials.get("immune_bubble", BUBBLE));
    },
    place(bubble, { x, z }, now) {
      bubble.position.set(x, groundHeight(x, z) + 1.3, z);
      bubble.rotation.y = now / 700;
      bubble.visibility = 0.7 + 0.3 * Math.sin(now / 170);
    },
    remove: (bubble) => bubble.dispose(),
  });
}

export interface EnrageAura {
  ring: Mesh;
  glow: Mesh;
  embers: ParticleSystem;
}

/** Embers a second. */
export const AURA_EMBER_RATES = { high: 22, low: 8 };

const RING: BossPaint = { color: [1, 0.3, 0.1], alpha: 1, blend: "add", layer: 5, texture: "twirl_01" };
const GLOW: BossPaint = { color: [1, 0.1, 0.03], alpha: 0.9, blend: "add", layer: 4, texture: "light_01" };

export function enrageAuras(
  materials: BossMaterials,
  textures: ParticleTextures,
  low: () => boolean,
  onEnrage: (x: number, z: number) => void,
): StateMarks<MonsterState, EnrageAura> {
  const square = (name: string, half: number, paint: BossPaint) => {
    const mesh = new Mesh(name, materials.scene);
    flatSquare(half).applyToMesh(mesh);
    mesh.alphaIndex = ON_GROUND + paint.layer;
    return asEffect(mesh, attachTerrainDrape(materials.get(name, paint)));
  };
  return new StateMarks<MonsterState, EnrageAura>({
    wanted: ({ enraged, dead }) => enraged && !dead,
    build(_state, { x, z }) {
      onEnrage(x, z);
      const embers = buildEmbers(materials, textures);
      embers.emitRate = AURA_EMBER_RATES[low() ? "low" : "high"];
      embers.start();
      return { ring: square("aura", 3.6, RING), glow: square("auraGlow", 5, GLOW), embers };
    },
    place({ ring, glow, embers }, { x, z }, now) {
      const y = groundHeight(x, z);
      ring.position.set(x, y + 0.11, z);
      ring.rotation.y = now / 700;
      ring.visibility = 0.8 + 0.2 * Math.sin(now / 160);
      glow.position.set(x, y + 0.09, z);
      glow.visibility = 0.6 + 0.3 * Math.sin(now / 260);
      (embers.emitter as Vector3).set(x, y + 0.2, z);
    },
    remove({ ring, glow, embers }) {
      ring.dispose();
      glow.dispose();
      embers.dispose(false);
    },
  });
}

function buildEmbers({ scene }: BossMaterials, textures: ParticleTextures): ParticleSystem {
  const embers = effectParticles(scene, "bossAuraEmbers", textures.get("fire_01"), {
    blend: "add",
    capacity: 48,
    size: [0.45, 1],
    life: [0.7, 1.3],
    power: [1.2, 2.6],
    gravity: 1.2,
  });
  embers.manualEmitCount = -1;
  embers.createDirectedCylinderEmitter(2.2, 0.3, 0.5, new Vector3(-0.25, 1, -0.25), new Vector3(0.25, 1, 0.25));
  embers.color1.set(1, 0.25, 0.08, 0.9);
  embers.color2.set(1, 0.5, 0.12, 0.9);
  embers.colorDead.set(0.5, 0.02, 0, 0);
  return embers;
}
