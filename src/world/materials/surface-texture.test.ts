import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import type { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { kitMaterial } from "./kit-materials";
import { townMaterial } from "./town-materials";

const engine = new NullEngine();
const scene = new Scene(engine);
const asked: string[] = [];
const loadTexture = engine.createTexture;

/** No texture can be loaded; like the engine, reports each failure twice. */
engine.createTexture = ((...args: Parameters<typeof loadTexture>) => {
  const [url, , , , , , onError] = args;
  asked.push(url!);
  queueMicrotask(() => {
    onError?.("404", null);
    onError?.("404", null);
  });
  return loadTexture.apply(engine, [null, true, true, null]);
}) as typeof loadTexture;

test("a town without textures is drawn in plain matt colours, and requests each texture once", async () => {
  const wall = townMaterial(scene, "plaster", true, true) as PBRMaterial;
  const lava = kitMaterial(scene, "lava", true, true) as PBRMaterial;
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect([wall.albedoTexture, wall.bumpTexture, wall.metallicTexture, lava.emissiveTexture]).toEqual([
    null,
    null,
    null,
    null,
  ]);
  expect(wall.metallic, "else it would be a mirror").toBe(0);
  expect(lava.emissiveColor.toLuminance(), "else all of it would glow").toBe(0);
  const before = asked.length;
  const again = townMaterial(scene, "plaster", true, true) as PBRMaterial;
  expect(asked).toHaveLength(before);
  expect([again.albedoTexture, again.metallic]).toEqual([null, 0]);
  expect((kitMaterial(scene, "lava", true, true) as PBRMaterial).emissiveColor.toLuminance()).toBe(0);
});
