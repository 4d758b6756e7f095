import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import type { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { Scene } from "@babylonjs/core/scene";
import { afterEach, expect, test } from "vitest";
import { havenLayer } from "#world/materials/texture-sets";
import { GroundMaterials } from "./ground-layers";

const engine = new NullEngine();
const loadTexture = engine.createTexture;
afterEach(() => {
  engine.createTexture = loadTexture;
});

/** Like the engine, reports each failure twice. */
function failing(part: string): string[] {
  const asked: string[] = [];
  engine.createTexture = ((...args: Parameters<typeof loadTexture>) => {
    const [url, , , , , , onError] = args;
    asked.push(url!);
    const texture = loadTexture.apply(engine, url!.includes(part) ? [null, true, true, null] : args);
    if (url!.includes(part)) {
      queueMicrotask(() => {
        onError?.("404", null);
        onError?.("404", null);
      });
    }
    return texture;
  }) as typeof loadTexture;
  return asked;
}

const grass = {
  name: "grass",
  layer: havenLayer("leafy_grass", 3, [0.7, 0.9, 0.5]),
  painted: { name: "grassTex", color: [60, 90, 40], grain: 20, seed: 1 },
  fades: false,
  roughness: 1,
} as const;

const settled = (): Promise<void> => new Promise((resolve) => setTimeout(resolve, 20));

test("a failed normal map leaves the ground to be drawn, and is not asked for again", async () => {
  const asked = failing("NormalGL");
  const materials = new GroundMaterials(new Scene(engine), "high");
  const material = materials.layerMaterial(grass) as PBRMaterial;
  materials.applyGroundQuality("high");
  await settled();
  expect(material.albedoTexture?.name).toContain("leafy_grass_Color");
  expect(material.bumpTexture).toBeNull();
  materials.applyGroundQuality("low");
  materials.applyGroundQuality("ultra");
  await settled();
  expect(material.bumpTexture).toBeNull();
  expect(asked.filter((url) => url.includes("NormalGL"))).toHaveLength(1);
});

test("normal maps come and go with the quality, also while one is still loading", async () => {
  failing("nothing");
  const materials = new GroundMaterials(new Scene(engine), "high");
  const material = materials.layerMaterial(grass) as PBRMaterial;
  materials.applyGroundQuality("high");
  materials.applyGroundQuality("low");
  await settled();
  expect(material.bumpTexture).toBeNull();
  materials.applyGroundQuality("ultra");
  await settled();
  expect(material.bumpTexture?.level).toBe(0.6);
  expect(material.bumpTexture?.anisotropicFilteringLevel).toBe(8);
});
