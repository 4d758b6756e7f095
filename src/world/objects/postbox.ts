import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { CreateSphere } from "@babylonjs/core/Meshes/Builders/sphereBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { groundHeight } from "#world/ground/ground-height";

/** Metres over the ground. */
export const POSTBOX_TOP = 1.9;

type Colour = [red: number, green: number, blue: number, gloss: number];

const COLOURS = {
  wood: [0.36, 0.24, 0.13, 0.15],
  lacquer: [0.52, 0.09, 0.07, 0.35],
  gilt: [0.86, 0.66, 0.3, 0.6],
  slot: [0.03, 0.02, 0.02, 0.15],
} satisfies Record<string, Colour>;

type Part = [size: [width: number, height: number, depth: number], y: number, z: number, colour: keyof typeof COLOURS];

/** Metres. */
const PARTS: Record<string, Part> = {
  foot: [[0.5, 0.08, 0.5], 0.04, 0, "wood"],
  post: [[0.14, 1, 0.14], 0.55, 0, "wood"],
  box: [[0.62, 0.5, 0.46], 1.28, 0, "lacquer"],
  lowerBand: [[0.66, 0.05, 0.5], 1.06, 0, "gilt"],
  upperBand: [[0.66, 0.05, 0.5], 1.5, 0, "gilt"],
  slot: [[0.34, 0.05, 0.02], 1.36, -0.235, "slot"],
  plate: [[0.2, 0.12, 0.02], 1.2, -0.235, "gilt"],
  lid: [[0.74, 0.07, 0.58], 1.565, 0, "wood"],
};
const KNOB = { y: 1.64, shape: { diameter: 0.1, segments: 6 } };

export interface Postbox {
  root: TransformNode;
  /** All of them can be clicked. */
  meshes: ReadonlySet<unknown>;
  /** Where its name stands. */
  top: Vector3;
  dispose(): void;
}

/** The slot looks to where `yaw` points. */
export function buildPostbox(scene: Scene, x: number, z: number, yaw = -Math.PI / 2): Postbox {
  const root = new TransformNode("postbox", scene);
  root.position.set(x, groundHeight(x, z), z);
  root.rotation.y = Math.atan2(-Math.cos(yaw), -Math.sin(yaw));
  const materials = new Map<string, StandardMaterial>();
  for (const [name, [red, green, blue, gloss]] of Object.entries(COLOURS)) {
    const material = new StandardMaterial(`postbox-${name}`, scene);
    material.diffuseColor = new Color3(red, green, blue);
    material.specularColor = new Color3(gloss, gloss, gloss);
    materials.set(name, material);
  }
  const meshes = new Set<Mesh>();
  const add = (mesh: Mesh, y: number, at: number, colour: keyof typeof COLOURS) => {
    mesh.parent = root;
    mesh.position.set(0, y, at);
    mesh.material = materials.get(colour)!;
    meshes.add(mesh);
  };
  for (const [name, [[width, height, depth], y, at, colour]] of Object.entries(PARTS)) {
    add(CreateBox(`postbox-${name}`, { width, height, depth }, scene), y, at, colour);
  }
  add(CreateSphere("postbox-knob", KNOB.shape, scene), KNOB.y, 0, "gilt");
  const top = root.position.add(new Vector3(0, POSTBOX_TOP, 0));
  return { root, meshes, top, dispose: () => root.dispose(false, true) };
}
