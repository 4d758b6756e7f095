/**
 * A bare stage for looking at bodies: a floor, a sun, and a clock that stands still until it is told to go on. Browser
 * scripts and the console find it as `window.stage`.
 */
import "#world/scene/engine-features";
import { AnimationPropertiesOverride } from "@babylonjs/core/Animations/animationPropertiesOverride";
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { Engine } from "@babylonjs/core/Engines/engine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { HemisphericLight } from "@babylonjs/core/Lights/hemisphericLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3, Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import { Scene } from "@babylonjs/core/scene";
import { Avatar } from "#entities/avatar/avatar";
import { CLASS_AVATARS } from "#entities/avatar/avatar-options";
import { armorLook } from "#entities/gear/looks/body-looks";
import { shieldLook } from "#entities/gear/looks/shield-looks";
import { weaponLook } from "#entities/gear/looks/weapon-looks";
import { ModelCache } from "#entities/models/model-cache";
import { HORSE_MODELS } from "#entities/models/model-catalogue";
import type { ClassId } from "#shared/protocol/words";
import { useParticleGroup } from "#world/scene/particle-group";

/** The engine's own step when it does not follow the wall clock. */
const FRAME_MS = 16;

const canvas = document.querySelector<HTMLCanvasElement>("#game")!;
const labels = document.querySelector<HTMLElement>("#labels")!;
const engine = new Engine(canvas, true, { preserveDrawingBuffer: true });
const scene = new Scene(engine);
useParticleGroup(scene);
scene.clearColor = new Color4(0.62, 0.7, 0.78, 1);
scene.useConstantAnimationDeltaTime = true;
// As the world has it: clips fade into each other.
scene.animationPropertiesOverride = new AnimationPropertiesOverride();
scene.animationPropertiesOverride.enableBlending = true;
scene.animationPropertiesOverride.blendingSpeed = 0.12;
const camera = new ArcRotateCamera("camera", -Math.PI / 2, 1.35, 7, new Vector3(0, 0.9, 0), scene);
camera.minZ = 0.05;
camera.fov = 0.7;
const sky = new HemisphericLight("sky", new Vector3(0, 1, 0), scene);
sky.intensity = 0.8;
sky.groundColor = new Color3(0.45, 0.4, 0.35);
const sun = new DirectionalLight("sun", new Vector3(-0.5, -1, 0.7), scene);
sun.intensity = 1.8;
sun.position.set(10, 20, -14);
const shadows = new ShadowGenerator(1024, sun);
const floor = CreateGround("floor", { width: 60, height: 60 }, scene);
const earth = new StandardMaterial("earth", scene);
earth.diffuseColor = new Color3(0.22, 0.2, 0.15);
earth.specularColor = new Color3(0, 0, 0);
floor.material = earth;
floor.receiveShadows = true;

const models = new ModelCache(scene);
const avatars: Avatar[] = [];
let now = 1000;

async function player(cls: ClassId, step: number, at: { x: number; z: number; facing?: number }): Promise<Avatar> {
  const family = { warrior: "armor", assassin: "cloak", mage: "robe" }[cls];
  const look = armorLook(`${family}_l${step}`, cls);
  await models.ensureCharacter(look.body);
  const options = { ...CLASS_AVATARS[cls], model: look.body };
  const avatar = new Avatar(scene, models, shadows, labels, options, "player", cls);
  avatar.place(at.x, at.z, at.facing ?? -Math.PI / 2);
  avatar.setShadow(true);
  const weapon = weaponLook(`${{ warrior: "sword", assassin: "dagger", mage: "staff" }[cls]}_l${step}`, cls);
  if (weapon && (await models.loadGear(weapon.file))) avatar.setHeld(models.instantiateGear(weapon.file), weapon);
  const shield = cls === "warrior" ? shieldLook(`shield_l${step}`) : null;
  if (shield && (await models.loadGear(shield.file))) avatar.setShield(models.instantiateGear(shield.file), shield);
  avatars.push(avatar);
  return avatar;
}

async function mount(avatar: Avatar, horse = "horse"): Promise<void> {
  await models.ensureCharacter(horse);
  avatar.setMount(models.character(horse, HORSE_MODELS.get(horse)!.height), horse, now);
}

scene.onAfterAnimationsObservable.add(() => {
  for (const avatar of avatars) if (avatar.mounted) avatar.applyRide(now);
});

/** `each` is called before every frame. */
function run(ms: number, each?: (now: number) => void): void {
  for (const end = now + ms; now < end; ) {
    now += FRAME_MS;
    each?.(now);
    for (const avatar of avatars) avatar.tick(now);
    scene.animate();
  }
}

const stage = {
  scene,
  camera,
  models,
  shadows,
  labels,
  avatars,
  player,
  mount,
  run,
  draw: async () => {
    // Waits for shaders and textures, but not forever: with a missing file, the scene never gets ready.
    for (let tries = 0; tries < 40 && !scene.isReady(); tries++) await new Promise((done) => setTimeout(done, 100));
    scene.render();
  },
  clear: () => {
    for (const avatar of avatars.splice(0)) avatar.dispose();
  },
  now: () => now,
};

declare global {
  interface Window {
    stage: typeof stage;
  }
}
window.stage = stage;
