/** Spells and blows: `window.effects.show(["cleave"], "w_alev")` draws a contact sheet, here coloured by a skin. */
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { MageFx } from "#fx/sprites/mage-fx";
import { MeleeFx } from "#fx/sprites/melee-fx";
import { SKILL_FX_SKINS, type SkillFxSkin } from "#fx/sprites/skill-fx-skins";
import type { ClassId } from "#shared/protocol/words";
import { FxSheet, type ShownFx } from "./fx-sheet";

const { stage } = window;
const { scene } = stage;

const at = (x: number, y: number, z = 0) => new Vector3(x, y, z);
const caster = at(0, 0);
const there = () => caster;
const spells = new MageFx(scene, "high");
const blows = new MeleeFx(scene, "high");

interface Shown extends ShownFx {
  cls: ClassId;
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

let skin: SkillFxSkin | null = null;
for (const effect of Object.values(EFFECTS)) {
  const { play } = effect;
  effect.play = () => {
    spells.skin = blows.skin = skin;
    play();
    spells.skin = blows.skin = null;
  };
}

const sheet = new FxSheet(EFFECTS, {
  async cast(name) {
    await stage.player(EFFECTS[name]!.cls, 50, { x: 0, z: 0, facing: 0 });
    await stage.player(EFFECTS[name]!.cls, 30, { x: 2, z: 0, facing: Math.PI });
  },
});

const effects = {
  names: sheet.names,
  async show(names?: string[], skinId = "", everyMs = 0, frames = 8): Promise<void> {
    skin = SKILL_FX_SKINS.get(skinId) ?? null;
    await sheet.show(names, everyMs, frames);
  },
};

declare global {
  interface Window {
    effects: typeof effects;
  }
}
window.effects = effects;
