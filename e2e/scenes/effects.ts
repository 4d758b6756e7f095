/**
 * Spells and blows as a sheet of pictures: a row for each effect, a column for each moment. `window.effects.show`
 * draws it, in time that passes only with the frames.
 */
import "./stage";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { MageFx } from "../../src/fx/sprites/mage-fx";
import { MeleeFx } from "../../src/fx/sprites/melee-fx";
import { SKILL_FX_SKINS } from "../../src/fx/sprites/skill-fx-skins";
import type { ClassId } from "../../src/shared/protocol/words";

const FRAME_MS = 33;
const CELL = { width: 320, height: 200 };

const { stage } = window;
const { scene, camera } = stage;
const canvas = document.querySelector<HTMLCanvasElement>("#game")!;
const sheet = document.querySelector<HTMLCanvasElement>("#sheet")!;

let now = 1000;
performance.now = () => now;
camera.alpha = -Math.PI / 2 + 0.5;
camera.beta = 1.1;
camera.radius = 10;

const at = (x: number, y: number, z = 0) => new Vector3(x, y, z);
const caster = at(0, 0);
const there = () => caster;
const spells = new MageFx(scene, "high");
const blows = new MeleeFx(scene, "high");

interface Shown {
  cls: ClassId;
  /** Ms after its start. */
  moments: number[];
  play(): void;
}

const EFFECTS: Record<string, Shown> = {
  cleave: { cls: "warrior", moments: [150, 600, 1050, 1250], play: () => blows.cleave(there, 4, 1350, 1000) },
  quake: { cls: "warrior", moments: [60, 200, 450, 1000], play: () => blows.quake(caster, 6, 0) },
  slam: { cls: "warrior", moments: [30, 130, 260, 700], play: () => blows.slam(at(2, 0)) },
  warcry: { cls: "warrior", moments: [60, 250, 450, 900], play: () => blows.warcry(there) },
  stab: { cls: "assassin", moments: [30, 100, 170, 260], play: () => blows.stab(at(0, 1.05), at(2, 1.05)) },
  fan: { cls: "assassin", moments: [60, 160, 280, 400], play: () => blows.fan(at(0, 1.05), 0, 5, 90) },
  finisher: { cls: "assassin", moments: [100, 300, 480, 580], play: () => blows.finisher(there, 450) },
  xSlash: { cls: "assassin", moments: [30, 100, 230, 400], play: () => blows.xSlash(at(2, 1.05)) },
  shadowStep: { cls: "assassin", moments: [60, 200, 400, 650], play: () => blows.shadowStep(at(-3, 0), at(3, 0)) },
  hits: {
    cls: "warrior",
    moments: [30, 100, 170, 240],
    play: () => {
      blows.skillHit(at(2, 1.05), 1.5, false);
      blows.skillHit(at(-2, 1.05), 1, true);
      blows.critFlash(at(-4, 1.05));
      blows.ironShimmer(at(0, 1.05));
    },
  },
  bolt: { cls: "mage", moments: [100, 260, 420, 560], play: () => spells.bolt(at(-3, 1.35), at(3, 1.15), 400) },
  fireball: { cls: "mage", moments: [150, 330, 450, 800], play: () => spells.fireball(at(-3, 1.35), at(3, 1.15), 350) },
  burn: { cls: "mage", moments: [100, 500, 1000, 1700], play: () => spells.burn(at(2, 1.15), 1800) },
  iceRing: { cls: "mage", moments: [60, 250, 600, 1100], play: () => spells.iceRing(caster, 4) },
  freeze: { cls: "mage", moments: [100, 500, 1000, 1250], play: () => spells.freeze(at(2, 1.15), 1200) },
  blood: {
    cls: "mage",
    moments: [150, 450, 900, 1300],
    play: () => {
      spells.bloodPillar(at(3, 0), 3);
      spells.bloodDrain(at(3, 1.15), at(0, 1.15), 1500);
    },
  },
  lightning: {
    cls: "mage",
    moments: [33, 130, 230, 450],
    play: () => {
      spells.chainLightning([at(-2, 1.15), at(2, 1.15), at(3, 1.15, 3)]);
      spells.lightningStrike(at(2, 0));
    },
  },
  circles: {
    cls: "mage",
    moments: [100, 400, 800, 1150],
    play: () => {
      spells.castCircle(at(-3, 0), "fire", 1200);
      spells.castCircle(at(0, 0), "ice", 1200);
      spells.castCircle(at(3, 0), "blood", 1200);
      spells.castCircle(at(0, 0, 3.5), "lightning", 1200);
    },
  },
};

function frame(): void {
  now += FRAME_MS;
  stage.run(FRAME_MS);
  scene.render();
}

/** Textures and shaders come in while effects run unseen. */
async function warmUp(names: readonly string[]): Promise<void> {
  for (let round = 0; round < 2; round++) {
    for (const name of names) EFFECTS[name]!.play();
    for (let i = 0; i < 12; i++) {
      frame();
      await new Promise((done) => setTimeout(done, 60));
    }
  }
  for (let i = 0; i < 60; i++) frame();
}

async function show(names = Object.keys(EFFECTS), skin = ""): Promise<void> {
  const look = SKILL_FX_SKINS.get(skin) ?? null;
  const paint = sheet.getContext("2d")!;
  sheet.width = CELL.width * 4;
  sheet.height = CELL.height * names.length;
  await warmUp(names);
  paint.font = "14px sans-serif";
  for (const [row, name] of names.entries()) {
    const { cls, moments, play } = EFFECTS[name]!;
    stage.clear();
    await stage.player(cls, 50, { x: 0, z: 0, facing: 0 });
    await stage.player(cls, 30, { x: 2, z: 0, facing: Math.PI });
    await stage.draw();
    spells.skin = blows.skin = look;
    play();
    spells.skin = blows.skin = null;
    const start = now;
    for (const [column, moment] of moments.entries()) {
      while (now - start < moment) frame();
      paint.drawImage(canvas, column * CELL.width, row * CELL.height, CELL.width, CELL.height);
      paint.fillStyle = "#fff";
      paint.fillText(`${name} ${moment}`, column * CELL.width + 6, row * CELL.height + 16);
    }
    for (let i = 0; i < 45; i++) frame();
  }
}

const effects = { show, names: Object.keys(EFFECTS) };

declare global {
  interface Window {
    effects: typeof effects;
  }
}
window.effects = effects;
