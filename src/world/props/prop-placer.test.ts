import "@babylonjs/core/Meshes/instancedMesh";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import type { Quality } from "#shared/protocol/words";
import { finish } from "#shared/steps";
import type { ModelSource } from "./model-source";
import { PropPlacer } from "./prop-placer";

function placer(quality: Quality): { placer: PropPlacer; casters: AbstractMesh[] } {
  const scene = new Scene(new NullEngine());
  const casters: AbstractMesh[] = [];
  const models: ModelSource = {
    lowDetail: quality === "low",
    hasProp: () => true,
    prop(key) {
      const root = new TransformNode(key, scene);
      for (const part of key === "ph/tree_odd_low" ? ["trunk", "bare leaves"] : ["trunk"]) {
        const box = CreateBox(key, {}, scene);
        if (part === "bare leaves") box.removeVerticesData("uv");
        box.material = new StandardMaterial("painted", scene);
        box.parent = root;
      }
      return root;
    },
    propBounds: () => null,
    character: () => null,
  };
  const options = {
    quality,
    pbr: quality !== "low",
    wind: false,
    material: <M>(material: M) => material,
    caster: (mesh: AbstractMesh) => casters.push(mesh),
  };
  return { placer: new PropPlacer(models, options), casters };
}

/** Metres, and what is drawn from there on. */
const steps = (mesh: Mesh): [number, string | null][] =>
  mesh
    .getLODLevels()
    .map(({ distanceOrScreenCoverage, mesh: other }): [number, string | null] => [
      distanceOrScreenCoverage,
      other?.name ?? null,
    ])
    .sort(([a], [b]) => a - b);

test.each<[Quality, string, [number, string | null][]]>([
  ["low", "ph/fern_a", [[42, null]]],
  ["low", "ph/tree_oak", []],
  [
    "high",
    "ph/fern_a",
    [
      [38, "real_fern_a_low"],
      [62, null],
    ],
  ],
  ["high", "ph/mossrock_2", []],
  ["ultra", "ph/tree_oak", [[58, "real_tree_oak_low"]]],
  ["ultra", "ph/tree_odd", []], // with its coarse model, a part would be missing
])("on %s, %s gives way to coarser models", (quality, model, expected) => {
  const { placer: props } = placer(quality);
  props.place(model, 0, 0, 1, 0);
  const { sources } = finish(props.build());
  expect(steps(sources[0]!)).toEqual(expected);
  props.setLodScale(0.5);
  expect(steps(sources[0]!)).toEqual(expected.map(([metres, other]) => [metres / 2, other]));
});

test("many places cost one model, and far hills throw no shadow", () => {
  const { placer: props, casters } = placer("high");
  for (let i = 0; i < 5; i++) props.place("ph/cliff_a", i, 0, 3, 0, { backdrop: i > 1 });
  const { sources, instances } = finish(props.build());
  expect([sources.length, instances, casters.length]).toEqual([1, 4, 2]);
});
