/**
 * What a map has once: the ring of its arena, the stones and the light of its boss, the teleporter, the town's gates.
 */
import { PointLight } from "@babylonjs/core/Lights/pointLight";
import type { Material } from "@babylonjs/core/Materials/material";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateCylinder } from "@babylonjs/core/Meshes/Builders/cylinderBuilder";
import { CreateDisc } from "@babylonjs/core/Meshes/Builders/discBuilder";
import { CreatePolyhedron } from "@babylonjs/core/Meshes/Builders/polyhedronBuilder";
import { CreateTorus } from "@babylonjs/core/Meshes/Builders/torusBuilder";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import type { Scene } from "@babylonjs/core/scene";
import { ARENA_PLATFORM, layoutArenaPlatform } from "#shared/layout/arena-platform";
import { bossRingPoints } from "#shared/layout/boss-ring";
import type { GatePost } from "#shared/layout/map-layout";
import { rectCentre } from "#shared/layout/zones";
import type { MapZone } from "#shared/protocol/catalogue/map-info";
import type { Steps } from "#shared/steps";
import { terrainHeight } from "#world/ground/ground-height";
import { glowTorus, plainMaterial, worldMaterial } from "#world/materials/world-materials";
import { BlockMesher } from "#world/objects/arena-mesh";
import { createBossSeal } from "#world/objects/boss-seal";
import { type AtlasGeometry, buildGatePosts, GATEPOST_SIZE } from "#world/objects/gate-posts";
import { PBR_MULTIPLIERS } from "#world/scene/map-themes";
import type { WorldBuild } from "#world/scene/world-build";
import { mergeMeshes } from "./merge-meshes";

/** The glowing ring on the arena's floor. */
export function* buildArenaRing({ scene, pbr, building }: WorldBuild, arena: MapZone): Steps<void> {
  const { x, z } = rectCentre(arena);
  const side = Math.min(Math.abs(arena.x2 - arena.x1), Math.abs(arena.z2 - arena.z1));
  const top = ARENA_PLATFORM.height;
  if (building) {
    const radius = side * 0.275;
    building.ring("stone", { x, z, yaw: 0 }, radius - 0.32, radius + 0.32, top, 0.04, 56);
    yield;
    glowTorus(scene, x, top + 0.045, z, radius, [0.55, 0.16, 0.06], "arenaGlow");
    return;
  }
  const ring = CreateTorus("arenaRing", { diameter: side * 0.55, thickness: 0.35, tessellation: 48 }, scene);
  ring.scaling.y = 0.05;
  ring.position.set(x, top + 0.03, z);
  ring.material = worldMaterial(scene, pbr, "arenaRed", [0.42, 0.12, 0.1]);
  ring.isPickable = false;
}

/** Eight black stones with glowing tips around a seal. */
export function* buildBossPlace(build: WorldBuild, boss: MapZone): Steps<void> {
  const { scene, pbr } = build;
  const obsidian = worldMaterial(scene, pbr, "obsidian", [0.16, 0.13, 0.2], { spec: 0.3 });
  const glow = worldMaterial(scene, pbr, "bossGlow", [0.6, 0.2, 0.9], { emissive: [0.55, 0.15, 0.85] });
  const obelisks: Mesh[] = [];
  const tips: Mesh[] = [];
  for (const { x, z } of bossRingPoints(boss)) {
    const size = { diameterTop: 0.4, diameterBottom: 1.6, height: 6, tessellation: 4 };
    const obelisk = CreateCylinder("obelisk", size, scene);
    obelisk.position.set(x, 3 + terrainHeight(x, z), z);
    const tip = CreatePolyhedron("obeliskTip", { type: 1, size: 0.35 }, scene);
    tip.position.set(x, obelisk.position.y + 3.5, z);
    obelisks.push(obelisk);
    tips.push(tip);
  }
  yield;
  finishMerged(build, "obelisk", obelisks, obsidian, "caster");
  yield;
  finishMerged(build, "obeliskTip", tips, glow, "backdrop");
  yield;
  const { x, z } = rectCentre(boss);
  createBossSeal(scene, x, z, pbr ? 1.15 : 1).freezeWorldMatrix();
  const light = new PointLight("bossLight", new Vector3(x, 6 + terrainHeight(x, z), z), scene);
  light.diffuse = new Color3(0.7, 0.3, 1);
  light.intensity = 0.9 * (pbr ? PBR_MULTIPLIERS.bossLight : 1);
  light.range = 35;
}

export function buildTeleporter({ scene, map, building }: WorldBuild): void {
  const { x, z } = map.teleporter;
  const ground = terrainHeight(x, z);
  if (building) {
    building.ring("stone", { x, z, yaw: 0 }, 0, 1.05, 0, 0.03, 28);
    building.ring("stone", { x, z, yaw: 0 }, 1.05, 1.4, 0, 0.12, 28);
    glowTorus(scene, x, ground + 0.04, z, 0.92, [0.2, 0.45, 0.75], "teleporterGlow");
  } else buildTeleporterPad(scene, x, ground, z);
}

function buildTeleporterPad(scene: Scene, x: number, ground: number, z: number): void {
  const ring = CreateTorus("teleporterRing", { diameter: 2.6, thickness: 0.18, tessellation: 40 }, scene);
  ring.scaling.y = 0.1;
  ring.position.set(x, ground + 0.04, z);
  ring.material = plainMaterial(scene, "teleporterGlow", [0.35, 0.7, 1], { emissive: [0.2, 0.55, 1] });
  ring.isPickable = false;
  const disc = CreateDisc("teleporterDisc", { radius: 1.1, tessellation: 40 }, scene);
  disc.rotation.x = Math.PI / 2;
  disc.position.set(x, ground + 0.035, z);
  disc.material = plainMaterial(scene, "teleporterDisc", [0.2, 0.4, 0.8], { emissive: [0.08, 0.25, 0.6] });
  disc.material.alpha = 0.55;
  disc.isPickable = false;
}

/** Each post carries a bowl of coals; `CampfireEffects` adds the flames. */
export function buildGates(build: WorldBuild, posts: readonly GatePost[], stone: Material): void {
  if (posts.length === 0) return;
  finishAtlasMesh(build, "gateposts", buildGatePosts(posts), stone);
  if (!build.pbr) return;
  const { scene } = build;
  const iron = worldMaterial(scene, true, "gateIron", [0.09, 0.085, 0.08], { spec: 0.25 });
  const ember = new StandardMaterial("gateEmber", scene);
  ember.disableLighting = true;
  ember.diffuseColor = ember.specularColor = Color3.Black();
  ember.emissiveColor = new Color3(2.2, 0.7, 0.14);
  const top = ({ x, z }: GatePost): number => terrainHeight(x, z) + GATEPOST_SIZE.apex;
  const bowls = posts.map((post) => {
    const size = { diameterTop: 0.62, diameterBottom: 0.26, height: 0.24, tessellation: 10 };
    const bowl = CreateCylinder("gateBowl", size, scene);
    bowl.position.set(post.x, top(post) + 0.1, post.z);
    return bowl;
  });
  const coals = posts.map((post) => {
    const coal = CreateDisc("gateCoal", { radius: 0.27, tessellation: 10 }, scene);
    coal.rotation.x = Math.PI / 2;
    coal.position.set(post.x, top(post) + 0.225, post.z);
    return coal;
  });
  finishMerged(build, "gateBowls", bowls, iron, "backdrop");
  finishMerged(build, "gateCoals", coals, ember, "backdrop");
}

function finishMerged(
  build: WorldBuild,
  name: string,
  meshes: readonly Mesh[],
  material: Material,
  as: "caster" | "backdrop",
): void {
  const merged = mergeMeshes(meshes);
  if (!merged) return;
  merged.name = name;
  merged.material = material;
  build.finish(merged, as);
}

export function buildArenaPlatform(build: WorldBuild, arena: MapZone, stone: Material): void {
  finishAtlasMesh(build, "arenaPlatform", BlockMesher(layoutArenaPlatform(arena)), stone);
}

function finishAtlasMesh(build: WorldBuild, name: string, geometry: AtlasGeometry, material: Material): void {
  const mesh = new Mesh(name, build.scene);
  Object.assign(new VertexData(), geometry).applyToMesh(mesh);
  mesh.material = material;
  build.finish(mesh, "solid");
}
