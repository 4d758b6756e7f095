import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import type { CascadedShadowGenerator } from "@babylonjs/core/Lights/Shadows/cascadedShadowGenerator";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { RenderTargetTexture } from "@babylonjs/core/Materials/Textures/renderTargetTexture";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import { installMeshCulling } from "#world/culling/mesh-culling";
import { cullShadowCasters } from "#world/culling/shadow-caster-culling";
import "./engine-features";
import { graphicsPreset } from "./graphics-presets";
import { themeOf } from "./map-themes";
import { buildSun, castInFullDetail } from "./sun-shadows";

test("a tree drawn at a coarse level of detail casts the shadow of the fine one", () => {
  const scene = new Scene(new NullEngine());
  const eye = new FreeCamera("eye", Vector3.Zero(), scene);
  const shadows = new ShadowGenerator(64, new DirectionalLight("sun", Vector3.Down(), scene));
  castInFullDetail(shadows, scene);
  const fine = CreateBox("fine", {}, scene);
  const coarse = CreateBox("coarse", {}, scene);
  fine.addLODLevel(38, coarse);
  const tree = fine.createInstance("tree");
  tree.position.z = 45;
  tree.computeWorldMatrix(true);
  expect(tree.getLOD(eye)).toBe(coarse);
  expect(tree.getLOD(shadows.getShadowMap()!.cameraForLOD!)).toBe(fine);
  expect(scene.cameras).toEqual([eye]);
});

function engineWithCascades(): NullEngine {
  const engine = new NullEngine();
  engine._features.supportCSM = true;
  engine._features.supportShadowSamplers = true;
  vi.spyOn(RenderTargetTexture.prototype, "createDepthStencilTexture").mockReturnValue();
  return engine;
}

test.each(["high", "ultra"] as const)(
  "on %s, trees far and near are in the picture while some cast shadows",
  async (quality) => {
    const engine = engineWithCascades();
    engine.getCaps().instancedArrays = true;
    const scene = new Scene(engine);
    const eye = new FreeCamera("eye", new Vector3(0, 2, 0), scene);
    const { shadows } = buildSun(scene, themeOf("ova"), graphicsPreset(quality).world);
    const fine = CreateBox("fine", {}, scene);
    const coarse = CreateBox("coarse", {}, scene);
    fine.material = coarse.material = new StandardMaterial("bark", scene);
    fine.addLODLevel(38, coarse);
    for (let z = 10; z <= 300; z += 10) {
      const tree = fine.createInstance(`tree${z}`);
      tree.position.z = z;
      tree.freezeWorldMatrix();
      if (z < 80) shadows.addShadowCaster(tree);
    }
    installMeshCulling(
      scene,
      () => eye.maxZ,
      ({ name }) => name.startsWith("tree"),
    );
    let trees = 0;
    vi.spyOn(engine, "drawElementsType").mockImplementation((_fill, _start, _count, instances = 1) => {
      if (!scene._isInIntermediateRendering()) trees += instances;
    });
    await vi.waitFor(() => {
      trees = 0;
      scene.render();
      expect(trees).toBe(30);
    });
  },
);

test("each cascade draws whatever can throw a shadow into it, and the nearest one little else", () => {
  const scene = new Scene(engineWithCascades());
  const eye = new FreeCamera("eye", new Vector3(0, 9, 0), scene);
  eye.setTarget(new Vector3(4, 0, 11));
  const { shadows } = buildSun(scene, themeOf("ova"), graphicsPreset("ultra").world);
  const trees = Array.from({ length: 400 }, (_, i) => {
    const tree = CreateBox(`tree${i}`, { width: 3, depth: 3, height: 4 + (i % 9) }, scene);
    tree.position.set((i % 20) * 10 - 100, 3, Math.floor(i / 20) * 10 - 100);
    tree.freezeWorldMatrix();
    shadows.addShadowCaster(tree);
    return tree;
  });
  cullShadowCasters(
    shadows,
    scene,
    () => eye.position,
    () => 200,
  );
  const map = shadows.getShadowMap()!;
  map.getInternalTexture()!.is2DArray = true; // else it has a single cascade
  const choose = map.getCustomRenderList!;
  const drawn: AbstractMesh[][] = [];
  map.getCustomRenderList = (layer, ...offered) => {
    const chosen = choose(layer, ...offered)!;
    drawn[layer] = [...chosen];
    return chosen;
  };
  scene.render();
  const reaches = (tree: AbstractMesh, cascade: number) => {
    const seen = (shadows as CascadedShadowGenerator).getCascadeTransformMatrix(cascade)!;
    const corners = tree.getBoundingInfo().boundingBox.vectorsWorld.map((corner) => {
      return Vector3.TransformCoordinates(corner, seen);
    });
    return corners.some(({ x, y }) => Math.abs(x) <= 1 && Math.abs(y) <= 1);
  };
  const missing = drawn.map((chosen, cascade) => {
    return trees.filter((tree) => reaches(tree, cascade) && !chosen.includes(tree)).length;
  });
  expect(missing).toEqual([0, 0, 0]);
  expect(drawn[0]!.length).toBeLessThan(trees.length / 10);
});

test("the shadow nearest to the player reaches as far at every view distance", () => {
  const engine = engineWithCascades();
  const scene = new Scene(engine);
  const eye = new FreeCamera("eye", Vector3.Zero(), scene);
  const shadows = buildSun(scene, themeOf("ova"), graphicsPreset("ultra").world).shadows as CascadedShadowGenerator;
  const widthAt = (far: number) => {
    eye.maxZ = far;
    scene.render();
    return Math.abs(2 / shadows.getCascadeTransformMatrix(0)!.m[0]!);
  };
  const wide = widthAt(600);
  for (const far of [160, 100, 600]) expect(widthAt(far) / wide).toBeGreaterThan(0.9);
});
