/** Boss attacks, events and the pooled effects: `window.fights.show(["slam"])` draws a contact sheet. */
import { BossFx } from "#fx/boss/boss-fx";
import type { BossFxEntry } from "#fx/boss/boss-fx-entry";
import { FxBackend } from "#fx/scheduler/fx-backend";
import { FX_KINDS } from "#fx/scheduler/fx-kinds";
import { FxScheduler } from "#fx/scheduler/fx-scheduler";
import { EventFx } from "#fx/sprites/event-fx";
import type { BossCastMessage, CastShape } from "#shared/protocol/combat-messages";
import type { MonsterState, PlayerState } from "#shared/protocol/room-state";
import { ParticleTextures } from "#world/particles/particle-textures";
import { FxSheet, type ShownFx } from "./fx-sheet";

const { stage } = window;
const { scene } = stage;

const textures = new ParticleTextures(scene);
const bossFx = new BossFx(scene, textures, "high", () => {});
const scheduler = new FxScheduler(new FxBackend(scene, textures, () => {}, "high"), {
  locate: () => false,
  focus() {},
  skillSize: () => 4,
});
const events = new EventFx(scene, "high");

const monster = { type: "bear", dead: false, shielded: false, enraged: false } as MonsterState;
const player = { dead: false, stunned: false, status: "" } as PlayerState;
const body = { height: 1.7, root: { isEnabled: () => true } };
const monsters = new Map<string, BossFxEntry<MonsterState>>([
  ["boss", { avatar: { ...body, x: 0, z: 0, mouthPoint: () => ({ x: 0.5, y: 2.2, z: 0 }) }, state: monster }],
]);
const players = new Map<string, BossFxEntry<PlayerState>>([
  ["hero", { avatar: { ...body, x: 2, z: 0, mouthPoint: () => null }, state: player }],
]);

const circle = (x: number, z: number, radius: number): CastShape => ({ kind: "circle", x, z, facing: 0, radius });
const cast = (change: Partial<BossCastMessage>) => () => {
  bossFx.cast(
    {
      ...{ bossId: "boss", skillId: "a", name: "", type: "slam", theme: "nature", ms: 1200 },
      ...{ shapes: [circle(0, 0, 4)], ...change },
    },
    performance.now(),
  );
  ending = performance.now() + 1200;
};
const cone: CastShape = { kind: "cone", x: 0, z: 0, facing: -0.4, radius: 8, angleDeg: 70 };
const ground = { x: 0, y: 0, z: 0 };
const chest = { x: 2, y: 1.05, z: 0 };
let ending = 0;

const state =
  (change: Partial<MonsterState>, suffering: Partial<PlayerState> = {}) =>
  () => {
    Object.assign(monster, change);
    Object.assign(player, suffering);
  };

const SHOWN: Record<string, ShownFx> = {
  slam: { moments: [300, 1100, 1300, 1500], play: cast({ shapes: [circle(0, 0, 4), circle(5, 3, 2)] }) },
  fireCone: { moments: [300, 1100, 1300, 1500], play: cast({ type: "cone", theme: "fire", shapes: [cone] }) },
  iceLine: {
    moments: [300, 1100, 1300, 1500],
    play: cast({ type: "line", theme: "ice", shapes: [{ ...cone, kind: "line", radius: 9, width: 3 }] }),
  },
  summon: {
    moments: [300, 1100, 1300, 1500],
    play: cast({ type: "summon", theme: "shadow", shapes: [circle(3, 2, 2)] }),
  },
  heal: { moments: [300, 1100, 1300, 1500], play: cast({ type: "heal", shapes: [circle(0, 0, 3)] }) },
  rage: { moments: [300, 900, 1500, 2000], play: state({ enraged: true }) },
  shield: {
    moments: [300, 600, 900, 1200],
    play: state({ shielded: true }, { status: "poison:2,slow", stunned: true }),
  },
  ailments: { moments: [300, 600, 900, 1200], play: state({}, { status: "burn,silence,bleed" }) },
  levelUp: { moments: [60, 250, 600, 1200], play: () => events.levelUp(() => ground) },
  upgradeOk: { moments: [60, 200, 400, 800], play: () => events.upgradeOk(ground, false) },
  upgradeBig: { moments: [60, 200, 400, 800], play: () => events.upgradeOk(ground, true) },
  upgradeFail: { moments: [60, 200, 400, 600], play: () => events.upgradeFail(ground) },
  stoneBreak: { moments: [60, 200, 400, 1000], play: () => events.stoneBreak(ground, [1, 0.4, 0.3]) },
  bossSpawn: { moments: [60, 300, 700, 1200], play: () => events.bossSpawn(ground) },
  hits: {
    moments: [30, 70, 130, 190],
    play: () => {
      events.basicHit(chest, "warrior", false);
      events.basicHit({ ...chest, x: -4 }, "assassin", true);
      events.basicHit({ ...chest, x: 5 }, "monster", true);
      events.skillImpact({ ...ground, x: 0 }, [1, 0.5, 0.2]);
    },
  },
};
for (const kind of FX_KINDS) {
  SHOWN[`pool:${kind}`] = {
    moments: [33, 130, 260, 430],
    play: () => scheduler.playAt(kind, 0, 0, 0, kind === "spin" ? 2 : 1, kind === "hit" ? 1 : 0),
  };
}

window.fights = new FxSheet(SHOWN, {
  async cast() {
    await stage.player("warrior", 50, { x: 0, z: 0, facing: 0 });
    await stage.player("assassin", 30, { x: 2, z: 0, facing: Math.PI });
  },
  frame(dt, now) {
    if (ending && now >= ending) {
      bossFx.end({ bossId: "boss", skillId: "a", landed: true }, now);
      ending = 0;
    }
    scheduler.update(dt);
    bossFx.update(now, monsters);
    bossFx.updateStuns(now, players);
    bossFx.updateStatuses(now, players);
  },
  tidy: state({ enraged: false, shielded: false }, { stunned: false, status: "" }),
});

declare global {
  interface Window {
    fights: FxSheet;
  }
}
