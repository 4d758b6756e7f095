/**
 * Turns everything that was placed into as few meshes as possible. Models are merged by material, and those without
 * textures share one more material by carrying their colours in their vertices.
 */
import { VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Steps } from "#shared/steps";
import { attachWind } from "#world/materials/attach-plugins";
import { TOWN_SURFACES, townMaterial } from "#world/materials/town-materials";
import { legacyMaterialFrom } from "#world/materials/world-materials";
import { POST_TEXEL_SCALE } from "#world/objects/gate-posts";
import { PBR_MULTIPLIERS, townKitAlbedo } from "#world/scene/map-themes";
import { desaturate } from "#world/scene/rgb";
import type { WorldBuild } from "#world/scene/world-build";
import { buildTownMeshes } from "./kits/building-kit";
import { mergeMeshes, vertexLayout } from "./merge-meshes";
import { brightenLeafCards, writeSwayWeights } from "./prop-detail";

/** Some colours of the models are far too dark. */
const FLAT_COLOR_BOOST: ReadonlyMap<string, number> = new Map([
  ["Grey_Floor", 3.4],
  ["DarkGrey_Floor", 3.4],
]);
const PROP_ROUGHNESS = 0.9;
const HL_AMBIENT = 1.1;

interface Group {
  meshes: Mesh[];
  backdrop: boolean;
  flat: boolean;
  sways: boolean;
}

/** After everything is placed: builds what was collected. `postMaterial`: for gate posts and the arena. */
export function* mergeProps(build: WorldBuild): Steps<{ postMaterial: Material | null; sways: boolean }> {
  const { scene, pbr, tier, building, kit, placer } = build;
  let { postMaterial, sways } = yield* mergeSpawned(build);
  if (placer && (yield* placer.build()).sways) sways = true;
  yield;
  if (building) {
    for (const mesh of buildTownMeshes(scene, building, (key) => townMaterial(scene, key, pbr, tier.groundNormals))) {
      build.finish(mesh, "solid");
    }
    postMaterial = buildPostMaterial(build);
  }
  yield;
  if (kit) {
    const { meshes, casters } = kit.build(scene, pbr, tier.groundNormals);
    for (const mesh of meshes) {
      build.finish(mesh, casters.includes(mesh) ? "solid" : "backdrop");
      mesh.receiveShadows = true;
    }
  }
  return { postMaterial, sways };
}

/** The town's stone for meshes whose texture coordinates belong to the stone atlas: scaled to keep its usual size. */
function buildPostMaterial({ scene, pbr, tier }: WorldBuild): Material {
  const material = townMaterial(scene, "stone", pbr, tier.groundNormals);
  material.name = "real_stone_posts";
  const scale = 1 / (POST_TEXEL_SCALE * TOWN_SURFACES.stone.tile);
  for (const texture of material.getActiveTextures()) {
    if (texture instanceof Texture) texture.uScale = texture.vScale = scale;
  }
  return material;
}

function* mergeSpawned(build: WorldBuild): Steps<{ postMaterial: Material | null; sways: boolean }> {
  const flat = flatMaterial(build);
  const groups = new Map<string, Group>();
  const weighted = new Set<string>();
  for (const { root, backdrop, swayHeight } of build.spawned) {
    yield;
    for (const mesh of root.getChildMeshes(false)) {
      if (!(mesh instanceof Mesh) || mesh.getTotalVertices() === 0) continue;
      mesh.computeWorldMatrix(true);
      const look = bakeFlatColor(mesh, flat) ? "flat" : textureKey(mesh.material);
      if (swayHeight !== null) bakeSwayWeights(mesh, root.position.y, swayHeight, weighted);
      const key = `${backdrop ? "backdrop|" : ""}${look}#${vertexLayout(mesh)}`;
      const group = groups.get(key) ?? { meshes: [], backdrop, flat: look === "flat", sways: false };
      groups.set(key, group);
      group.meshes.push(mesh);
      group.sways ||= swayHeight !== null;
    }
  }
  let postMaterial: Material | null = null;
  for (const group of groups.values()) {
    yield;
    const material = mergeGroup(build, group);
    if (material?.name === "hl_WallMid") postMaterial = material;
  }
  for (const { root } of build.spawned) root.dispose();
  return { postMaterial, sways: Array.from(groups.values()).some(({ sways }) => sways) };
}

function mergeGroup(build: WorldBuild, { meshes, backdrop, flat, sways }: Group): Material | null {
  const as = backdrop ? "backdrop" : "caster";
  let merged: Mesh | null = null;
  try {
    merged = mergeMeshes(meshes);
  } catch (error) {
    console.warn("prop merge failed, keeping parts unmerged", error);
  }
  if (!merged) {
    for (const mesh of meshes) {
      mesh.setParent(null);
      build.finish(mesh, as);
    }
    return null;
  }
  merged.name = backdrop ? "backdrop" : "props";
  if (flat) gradePropColors(build, merged);
  else merged.material = ownLook(build, merged.material);
  if (sways) attachWind(merged.material);
  build.finish(merged, as);
  return merged.material;
}

function ownLook({ scene, pbr, tier }: WorldBuild, material: Material | null): Material | null {
  if (!(material instanceof PBRMaterial)) return material;
  if (material.name.startsWith("hl_")) {
    material.albedoColor = new Color3(...townKitAlbedo(material.name, pbr));
    if (!tier.environment) material.ambientColor.set(HL_AMBIENT, HL_AMBIENT, HL_AMBIENT);
    return material;
  }
  if (!pbr) return legacyMaterialFrom(scene, material);
  brightenLeafCards(material);
  return material;
}

function flatMaterial({ scene, pbr, look }: WorldBuild): Material {
  if (pbr) {
    const material = new PBRMaterial("flatProps", scene);
    material.albedoColor.set(PBR_MULTIPLIERS.albedo, PBR_MULTIPLIERS.albedo, PBR_MULTIPLIERS.albedo);
    material.metallic = 0;
    material.roughness = PROP_ROUGHNESS;
    material.backFaceCulling = false;
    return material;
  }
  const material = new StandardMaterial("flatProps", scene);
  material.specularColor.set(0.04, 0.04, 0.04);
  material.ambientColor.set(look.props.fill, look.props.fill, look.props.fill);
  material.backFaceCulling = false;
  return material;
}

/** Shifts the mesh's colours towards the mood of the land. */
function gradePropColors({ pbr, look }: WorldBuild, mesh: Mesh): void {
  const colors = mesh.getVerticesData(VertexBuffer.ColorKind);
  if (!colors) return;
  for (let i = 0; i < colors.length; i += 4) {
    const graded = desaturate([colors[i]!, colors[i + 1]!, colors[i + 2]!], 1 - look.props.saturation);
    for (const [channel, value] of graded.entries()) {
      const level = value * look.props.value;
      colors[i + channel] = pbr ? Math.max(0, level) ** 2.2 : level;
    }
  }
  mesh.setVerticesData(VertexBuffer.ColorKind, colors);
}

function textureKey(material: Material | null): string {
  const textures = material?.getActiveTextures().map(({ name }) => name) ?? [];
  return textures.length > 0 ? textures.join("|") : (material?.name ?? "");
}

/** Writes a mesh's plain colour into its vertices. False when it has a texture or is transparent. */
function bakeFlatColor(mesh: Mesh, flat: Material): boolean {
  const { material } = mesh;
  if (!material || material.alpha < 1 || material.getActiveTextures().length > 0) return false;
  const linear = material instanceof PBRMaterial;
  const own = linear ? material.albedoColor : material instanceof StandardMaterial ? material.diffuseColor : null;
  if (!own) return false;
  if (!mesh.isVerticesDataPresent(VertexBuffer.ColorKind)) {
    const boost = FLAT_COLOR_BOOST.get(material.name) ?? 1;
    const color =
      linear || boost !== 1 ? (linear ? own : own.toLinearSpace()).scale(boost).toGammaSpace() : own.clone();
    const colors = new Float32Array(mesh.getTotalVertices() * 4);
    for (let i = 0; i < colors.length; i += 4) colors.set([color.r, color.g, color.b, 1], i);
    mesh.makeGeometryUnique(); // other clones of the model may be drawn with their own material
    mesh.setVerticesData(VertexBuffer.ColorKind, colors);
  }
  mesh.material = flat;
  return true;
}

/** Once for all meshes that share their geometry. */
function bakeSwayWeights(mesh: Mesh, base: number, propHeight: number, done: Set<string>): void {
  const id = mesh.geometry!.id;
  if (done.has(id)) return;
  done.add(id);
  const positions = mesh.getVerticesData(VertexBuffer.PositionKind)!;
  const world = mesh.getWorldMatrix();
  const vertex = new Vector3();
  writeSwayWeights(mesh, propHeight, (i) => {
    Vector3.TransformCoordinatesFromFloatsToRef(
      positions[i * 3]!,
      positions[i * 3 + 1]!,
      positions[i * 3 + 2]!,
      world,
      vertex,
    );
    return vertex.y - base;
  });
}
