/** Meshes of small items without a model file. Each is built once per colour and shown as instances. Metres. */
import "@babylonjs/core/Meshes/instancedMesh";
import { VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import type { Material } from "@babylonjs/core/Materials/material";
import { Vector4 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { CreateCylinder } from "@babylonjs/core/Meshes/Builders/cylinderBuilder";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import { CreateIcoSphere } from "@babylonjs/core/Meshes/Builders/icoSphereBuilder";
import { CreatePlane } from "@babylonjs/core/Meshes/Builders/planeBuilder";
import { CreatePolyhedron } from "@babylonjs/core/Meshes/Builders/polyhedronBuilder";
import { CreateSphere } from "@babylonjs/core/Meshes/Builders/sphereBuilder";
import { CreateTorus } from "@babylonjs/core/Meshes/Builders/torusBuilder";
import type { InstancedMesh } from "@babylonjs/core/Meshes/instancedMesh";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import type { Rgb } from "#world/scene/rgb";
import { COIN_DIAMETER, COIN_THICKNESS, lootRandom } from "./gold-pile";
import { colorKey, type LootMaterials } from "./loot-materials";

type Vec = readonly [x: number, y: number, z: number];
const QUARTER = Math.PI / 2;

interface Place {
  at?: Vec;
  turn?: Vec;
  size?: Vec;
}

export class LootMeshes {
  private readonly sources = new Map<string, readonly Mesh[]>();

  constructor(
    private readonly scene: Scene,
    private readonly materials: LootMaterials,
  ) {}

  /** Creates instances of all parts under a common node. */
  group(parts: readonly Mesh[], parent: TransformNode): TransformNode {
    const node = new TransformNode("lootPart", this.scene);
    node.parent = parent;
    for (const part of parts) this.instance(part, node);
    return node;
  }

  instance(part: Mesh, parent: TransformNode): InstancedMesh {
    const instance = part.createInstance(`${part.name}_i`);
    instance.parent = parent;
    instance.isPickable = false;
    return instance;
  }

  coinSource(low: boolean): Mesh {
    return this.source("coin", () => {
      const face = new Vector4(0, 0, 1, 1);
      const rim = new Vector4(0, 0, 0.04, 0.04);
      const coin = CreateCylinder(
        "coin",
        {
          diameter: COIN_DIAMETER,
          height: COIN_THICKNESS,
          tessellation: low ? 12 : 22,
          faceUV: [face, rim, face],
        },
        this.scene,
      );
      return [made(coin, this.materials.gold())];
    })[0]!;
  }

  /** 1 m wide and half as high. */
  goldMoundSource(): Mesh {
    return this.source("goldMound", () => [made(this.dome(1, 10), this.materials.goldMass())])[0]!;
  }

  /** A bundle of clothes with straps, and a helmet on top. */
  satchelSource(color: Rgb | null): readonly Mesh[] {
    const { materials } = this;
    return this.source(`satchel_${colorKey(color)}`, () => {
      const bundle = placed(this.ball(1, 12), { size: [0.56, 0.2, 0.38], at: [0, 0.09, 0] });
      const fold = placed(this.ball(1, 10), { size: [0.5, 0.1, 0.3], at: [0.02, 0.17, -0.02] });
      const straps = [-0.13, 0.13].map((x) =>
        placed(this.torus(1, 0.06, 20), { size: [0.21, 1, 0.4], turn: [0, 0, QUARTER], at: [x, 0.1, 0] }),
      );
      const buckles = [-0.13, 0.13].map((x) => placed(this.box(0.045, 0.012, 0.05), { at: [x, 0.205, 0] }));
      const brim = placed(this.torus(0.235, 0.022, 20), {});
      const helmet = placed(merged([this.dome(0.24, 12), brim]), {
        size: [1, 0.9, 1.12],
        turn: [0.25, 0.4, -0.2],
        at: [-0.1, 0.17, 0.04],
      });
      return [
        made(merged([bundle, fold]), materials.cloth(color)),
        made(merged(straps), materials.leather(null)),
        made(merged(buckles), materials.brass()),
        made(helmet, materials.steel()),
      ];
    });
  }

  pouchSource(color: Rgb): readonly Mesh[] {
    return this.source(`pouch_${colorKey(color)}`, () => this.bag(this.materials.leather(color)));
  }

  /** The sack that lies beside a large pile of gold. */
  sack(): readonly Mesh[] {
    return this.source("sack", () => this.bag(this.materials.cloth(null)));
  }

  potionSource(color: Rgb): readonly Mesh[] {
    const { materials } = this;
    return this.source(`potion_${colorKey(color)}`, () => {
      const fluid = CreateSphere("fluid", { diameter: 0.17, segments: 12, slice: 0.65 }, this.scene);
      const cork = placed(this.cylinder(0.05, 0.04, 0.045, 10), { at: [0, 0.305, 0] });
      const flask = merged([
        placed(this.ball(0.19, 14), { at: [0, 0.1, 0] }),
        placed(this.cylinder(0.05, 0.06, 0.1, 12), { at: [0, 0.23, 0] }),
        placed(this.torus(0.055, 0.014, 14), { at: [0, 0.28, 0] }),
      ]);
      return [
        made(placed(fluid, { turn: [Math.PI, 0, 0], at: [0, 0.1, 0] }), materials.plain("fluid", color, 0.15, 0.35)),
        made(cork, materials.plain("cork", [0.55, 0.4, 0.26], 0.9)),
        made(flask, materials.glass()),
      ];
    });
  }

  oreSource(color: Rgb): readonly Mesh[] {
    const key = colorKey(color);
    return this.source(`ore_${key}`, () => {
      const random = lootRandom(`ore${key}`);
      const rock = this.rock(random);
      const gems = Array.from({ length: 4 }, () => {
        const gem = this.gem(0.035 + 0.02 * random());
        const angle = 2 * Math.PI * random();
        return placed(gem, {
          size: [1, 1.8, 1],
          at: [Math.cos(angle) * 0.1, 0.13 + 0.03 * random(), Math.sin(angle) * 0.08],
          turn: [(random() - 0.5) * 1.2, 3 * random(), (random() - 0.5) * 1.2],
        });
      });
      return [made(rock, this.materials.oreRock()), made(merged(gems), this.materials.gem(color))];
    });
  }

  scrollSource(color: Rgb): readonly Mesh[] {
    const { materials } = this;
    return this.source(`scroll_${colorKey(color)}`, () => {
      const lying: Place = { turn: [0, 0, QUARTER], at: [0, 0.04, 0] };
      return [
        made(placed(this.cylinder(0.08, 0.08, 0.34, 14), lying), materials.plain("parchment", [0.86, 0.77, 0.58], 0.9)),
        made(placed(this.torus(0.085, 0.016, 16), lying), materials.plain("ribbon", color, 0.6, 0.15)),
      ];
    });
  }

  crystalSource(color: Rgb): readonly Mesh[] {
    return this.source(`crystal_${colorKey(color)}`, () => {
      const spikes = [
        { at: [0, 0.1, 0], tilt: 0, scale: 1 },
        { at: [0.07, 0.06, 0.03], tilt: 0.5, scale: 0.65 },
        { at: [-0.06, 0.05, -0.03], tilt: -0.45, scale: 0.55 },
      ].map(({ at: [x, y, z], tilt, scale }) =>
        placed(this.gem(0.07 * scale), { size: [1, 2, 1], turn: [0, 0, tilt], at: [x!, y! * scale + 0.02, z!] }),
      );
      return [made(merged(spikes), this.materials.gem(color))];
    });
  }

  necklaceSource(color: Rgb): readonly Mesh[] {
    return this.source(`necklace_${colorKey(color)}`, () => [
      made(placed(this.torus(0.2, 0.008, 36), { size: [1, 1, 0.78], at: [0, 0.004, 0] }), this.materials.brass()),
      made(placed(this.gem(0.018), { size: [1, 0.6, 1.4], at: [0, 0.009, -0.095] }), this.materials.gem(color)),
    ]);
  }

  /** Shown if the chest's model file is missing. */
  fallbackChestSource(): readonly Mesh[] {
    return this.source("chestBox", () => [
      made(placed(this.box(0.9, 0.6, 0.6), { at: [0, 0.3, 0] }), this.materials.chestWood()),
    ]);
  }

  /** The light beam above valuable drops, 1 m high and wide. */
  beamSource(color: Rgb, alpha: number): Mesh {
    return this.source(`beam_${colorKey(color)}_${alpha}`, () => [
      made(
        placed(CreatePlane("beam", { size: 1 }, this.scene), { at: [0, 0.5, 0] }),
        this.materials.beamLight(color, alpha),
      ),
    ])[0]!;
  }

  ringSource(color: Rgb, alpha: number): Mesh {
    return this.source(`ring_${colorKey(color)}_${alpha}`, () => [
      made(
        CreateGround("ring", { width: 1, height: 1, subdivisions: 4 }, this.scene),
        this.materials.ringLight(color, alpha),
      ),
    ])[0]!;
  }

  glintSource(): Mesh {
    return this.source("glint", () => [
      made(CreatePlane("glint", { size: 1 }, this.scene), this.materials.glint()),
    ])[0]!;
  }

  dispose(): void {
    for (const parts of this.sources.values()) for (const part of parts) part.dispose();
  }

  private source(key: string, build: () => readonly Mesh[]): readonly Mesh[] {
    let parts = this.sources.get(key);
    if (!parts) {
      parts = build();
      for (const part of parts) {
        part.name = `loot_${key}`;
        part.isVisible = false; // only its instances are drawn
        part.isPickable = false;
        part.doNotSyncBoundingInfo = true;
        part.receiveShadows = true;
      }
      this.sources.set(key, parts);
    }
    return parts;
  }

  private bag(material: Material): readonly Mesh[] {
    const body = merged([
      placed(this.ball(0.3, 12), { size: [1.05, 0.74, 1.05], at: [0, 0.11, 0] }),
      placed(this.cylinder(0.075, 0.11, 0.045, 12), { at: [0, 0.235, 0] }),
      placed(this.cylinder(0.19, 0.07, 0.08, 9), { at: [0, 0.29, 0] }),
    ]);
    const cord = placed(this.torus(0.085, 0.02, 16), { at: [0, 0.245, 0] });
    return [made(body, material), made(cord, this.materials.plain("cord", [0.55, 0.42, 0.25], 0.9))];
  }

  /** Moves vertices at the same position together, so that the rock has no gaps. */
  private rock(random: () => number): Mesh {
    const rock = CreateIcoSphere("rock", { radius: 0.14, subdivisions: 2, flat: true }, this.scene);
    const positions = rock.getVerticesData(VertexBuffer.PositionKind)!;
    const factors = new Map<string, number>();
    for (let i = 0; i < positions.length; i += 3) {
      const vertex = [0, 1, 2].map((axis) => positions[i + axis]!.toFixed(3).replace("-0.000", "0.000")).join();
      let factor = factors.get(vertex);
      if (factor === undefined) {
        factor = 0.75 + 0.5 * random();
        factors.set(vertex, factor);
      }
      positions[i]! *= 1.25 * factor;
      positions[i + 1] = positions[i + 1]! * 0.7 * factor + 0.08;
      positions[i + 2]! *= factor;
    }
    const normals: number[] = [];
    VertexData.ComputeNormals(positions, rock.getIndices(), normals);
    rock.setVerticesData(VertexBuffer.PositionKind, positions);
    rock.setVerticesData(VertexBuffer.NormalKind, normals);
    return rock;
  }

  private ball(diameter: number, segments: number): Mesh {
    return CreateSphere("ball", { diameter, segments }, this.scene);
  }

  private dome(diameter: number, segments: number): Mesh {
    return CreateSphere("dome", { diameter, segments, slice: 0.5 }, this.scene);
  }

  private torus(diameter: number, thickness: number, tessellation: number): Mesh {
    return CreateTorus("torus", { diameter, thickness, tessellation }, this.scene);
  }

  private cylinder(diameterTop: number, diameterBottom: number, height: number, tessellation: number): Mesh {
    return CreateCylinder("cylinder", { diameterTop, diameterBottom, height, tessellation }, this.scene);
  }

  private box(width: number, height: number, depth: number): Mesh {
    return CreateBox("box", { width, height, depth }, this.scene);
  }

  private gem(size: number): Mesh {
    return CreatePolyhedron("gem", { type: 1, size }, this.scene);
  }
}

function made(mesh: Mesh, material: Material): Mesh {
  mesh.material = material;
  return mesh;
}

/** Applies position, rotation and scale to the vertices themselves. */
function placed(mesh: Mesh, { at = [0, 0, 0], turn = [0, 0, 0], size = [1, 1, 1] }: Place): Mesh {
  mesh.scaling.set(...size);
  mesh.rotation.set(...turn);
  mesh.position.set(...at);
  return mesh.bakeCurrentTransformIntoVertices();
}

function merged(meshes: Mesh[]): Mesh {
  return Mesh.MergeMeshes(meshes, true, true)!;
}
