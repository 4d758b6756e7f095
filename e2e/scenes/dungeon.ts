/** A dungeon as a player sees it, without server or interface: `?map=buzul&q=ultra`. Otherwise like `land.ts`. */
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { deviceProfile } from "#platform/settings/device-profile";
import { SettingsStore } from "#platform/settings/settings-store";
import { loadModels } from "#session/load-models";
import { cullShadowCasters } from "#world/culling/shadow-caster-culling";
import { buildDungeonScene } from "#world/dungeon/dungeon-scene";
import { ParticleTextures } from "#world/particles/particle-textures";
import { createEngine } from "#world/scene/engine";
import { graphicsPreset } from "#world/scene/graphics-presets";
import { themeVariant } from "#world/scene/map-themes";
import { PostProcessing } from "#world/scene/post-processing";
import { loadTexturesInWorker } from "#world/scene/texture-decoding";
import { mapInfo } from "../../dev/server/content/map-info";
import { inhabit } from "./inhabitants";

const query = new URLSearchParams(location.search);
const map = mapInfo(query.get("map") ?? "mahzen");
const settings = new SettingsStore("", `?q=${query.get("q") ?? "high"}`, null);
const { quality } = settings.state;
loadTexturesInWorker(); // as the game does
const { engine, scene } = createEngine(document.getElementById("game") as HTMLCanvasElement, deviceProfile());
const models = await loadModels(scene, map, quality, () => {});
const dungeon = buildDungeonScene(map, models, scene, engine, settings, new ParticleTextures(scene));
dungeon.setDoors(Number(query.get("doors") ?? 0));
const camera = new ArcRotateCamera("eye", -Math.PI / 2, 1.05, 14, new Vector3(0, 1.5, -62), scene);
camera.fov = 0.9;
camera.minZ = 0.1;
const { materials } = graphicsPreset(quality).world;
const post = new PostProcessing(
  scene,
  camera,
  themeVariant(map.theme.props, materials === "legacy"),
  quality,
  materials,
);
cullShadowCasters(
  dungeon.shadows,
  scene,
  () => camera.target,
  () => dungeon.shadowReach + 15,
);
const life = inhabit(scene, models, dungeon.shadows, map, quality !== "low");

let frames = 0;
function frame(): void {
  dungeon.follow(camera.target.x, camera.target.z);
  dungeon.update(0.3, camera.target); // long enough for the lights to move to the nearest torches
  life.frame(camera);
  scene.render();
  frames++;
}
engine.runRenderLoop(frame);

function look(x: number, z: number, alpha: number, beta: number, radius: number): void {
  camera.setTarget(new Vector3(x, 1.5, z));
  Object.assign(camera, { alpha, beta, radius });
}
function info(): object {
  return { ...dungeon.info(), shadows: dungeon.shadowInfo(), passes: post.passNames, ssao: post.hasSsao };
}
Object.assign(window, {
  __land: { info, map, scene, camera, engine, look, frame, life, settled: () => scene.isReady() && frames > 3 },
});
