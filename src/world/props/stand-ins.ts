/** Simple shapes where a model could not be loaded: something blocks the way there, so something must be seen. */
import type { Material } from "@babylonjs/core/Materials/material";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { CreateCylinder } from "@babylonjs/core/Meshes/Builders/cylinderBuilder";
import { CreatePolyhedron } from "@babylonjs/core/Meshes/Builders/polyhedronBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { PlacedModel } from "#shared/collision/model-shapes";
import { themeForBiome } from "#shared/layout/biome-themes";
import { terrainHeight } from "#world/ground/ground-height";
import { worldMaterial } from "#world/materials/world-materials";
import type { Rgb } from "#world/scene/rgb";
import type { WorldBuild } from "#world/scene/world-build";
import { mergeMeshes } from "./merge-meshes";

const COLORS = {
  stone: [0.62, 0.6, 0.56],
  stoneTop: [0.44, 0.42, 0.39],
  wall: [0.7, 0.55, 0.4],
  roof: [0.36, 0.3, 0.24],
  trunk: [0.4, 0.27, 0.16],
} satisfies Record<string, Rgb>;

const BORDER_TREE_HEIGHT = 10;

export class StandIns {
  private readonly materials = new Map<string, Material>();

  constructor(private readonly build: WorldBuild) {}

  place(p: PlacedModel): void {
    const { scene } = this.build;
    const h = p.kind === "border" ? BORDER_TREE_HEIGHT : p.height;
    if (p.kind === "tower") {
      this.add(CreateCylinder("tower", { diameter: 3, height: 5, tessellation: 8 }, scene), p, 2.5, "stoneTop");
    } else if (p.kind === "building") {
      const roof = CreateCylinder(
        `${p.model}roof`,
        { diameterTop: 0, diameterBottom: 8.4, height: 0.45 * h, tessellation: 4 },
        scene,
      );
      roof.rotation.y = Math.PI / 4;
      this.add(CreateBox(p.model, { width: 6, height: 0.7 * h, depth: 6 }, scene), p, 0.35 * h, "wall");
      this.add(roof, p, 0.92 * h, "roof");
    } else if (p.kind === "tree" || p.kind === "border") {
      const crown = CreateCylinder(
        "crown",
        { diameterTop: 0, diameterBottom: 0.55 * h, height: 0.75 * h, tessellation: 7 },
        scene,
      );
      this.add(
        CreateCylinder("trunk", { diameter: 0.5, height: 0.4 * h, tessellation: 6 }, scene),
        p,
        0.2 * h,
        "trunk",
        "backdrop",
      );
      this.add(crown, p, 0.62 * h, "leaf");
    } else if (p.kind === "rock") {
      this.add(CreatePolyhedron("rock", { type: 2, size: 0.45 + 0.3 * h }, scene), p, 0.3, "stone", "backdrop");
    }
  }

  /** A campfire for lands that have no look of their own for it. */
  buildCampfirePile({ x, z }: PlacedModel): void {
    const { scene } = this.build;
    const ground = terrainHeight(x, z);
    const logs: Mesh[] = [];
    for (let i = 0; i < 3; i++) {
      const log = CreateCylinder("fireLog", { diameter: 0.22, height: 1.3, tessellation: 6 }, scene);
      log.rotation.set(Math.PI / 2, (i * Math.PI) / 3, 0);
      log.position.set(x, ground + 0.12, z);
      logs.push(log);
    }
    for (let i = 0; i < 4; i++) {
      const angle = (i / 4) * 2 * Math.PI + 0.4;
      const log = CreateCylinder("fireLog", { diameter: 0.16, height: 0.95, tessellation: 5 }, scene);
      log.rotation.set(0, -angle, 0.75);
      log.position.set(x + 0.27 * Math.cos(angle), ground + 0.38, z + 0.27 * Math.sin(angle));
      logs.push(log);
    }
    const stones = Array.from({ length: 9 }, (_, i) => {
      const size = 0.2 + ((37 * i) % 5) * 0.022;
      const angle = (i / 9) * 2 * Math.PI;
      const stone = CreatePolyhedron("fireStone", { type: 2, size }, scene);
      stone.rotation.set(1.3 * i, 2.1 * i, 0.7 * i);
      stone.scaling.y = 0.7;
      stone.position.set(x + 0.78 * Math.cos(angle), ground + 0.45 * size, z + 0.78 * Math.sin(angle));
      return stone;
    });
    for (const [pieces, color] of [
      [logs, "trunk"],
      [stones, "stone"],
    ] as const) {
      const pile = mergeMeshes(pieces)!;
      pile.material = this.material(color);
      this.build.finish(pile, "backdrop");
      pile.receiveShadows = true;
    }
  }

  private add(
    mesh: Mesh,
    { x, z, yaw }: PlacedModel,
    y: number,
    color: keyof typeof COLORS | "leaf",
    as: "caster" | "backdrop" = "caster",
  ): void {
    mesh.position.set(x, terrainHeight(x, z) + y, z);
    mesh.rotation.y += yaw;
    mesh.material = this.material(color);
    this.build.finish(mesh, as);
    mesh.receiveShadows = true;
  }

  private material(color: keyof typeof COLORS | "leaf"): Material {
    const { scene, pbr, map } = this.build;
    let material = this.materials.get(color);
    if (!material) {
      const rgb = color === "leaf" ? themeForBiome(map.theme.props).leafFallback : COLORS[color];
      material = worldMaterial(scene, pbr, color, rgb);
      this.materials.set(color, material);
    }
    return material;
  }
}
