import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { afterEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { PlayerState } from "#shared/protocol/room-state";
import { ParticleTextures } from "#world/particles/particle-textures";
import { CueQueue } from "./cue-queue";
import { FightEffects } from "./fight-effects";
import { MageFx } from "./sprites/mage-fx";

let away = 0;

afterEach(() => vi.unstubAllGlobals());

function fightOf(me: Partial<PlayerState>): FightEffects {
  const scene = new Scene(new NullEngine());
  const players = new Map([["me", me as PlayerState]]);
  return new FightEffects({
    scene,
    textures: new ParticleTextures(scene),
    quality: "high",
    map: { skills: {}, monsters: {}, classes: {} } as unknown as MapInfo,
    selfId: "me",
    room: { state: { players } },
    bodies: {
      monsters: new Map(),
      viewRange: 100,
      pose: () => true,
      flash() {},
      alive: () => true,
      attackMs: () => 450,
      bodyRadius: () => 1,
    },
    focus: { x: 0, z: 0 },
    hearingDistance: () => away,
  });
}

test("whoever bought colours for the skills sees them in all that a skill does", () => {
  const play = vi.spyOn(CueQueue.prototype, "play").mockReturnValue();
  vi.stubGlobal("document", { hidden: false });
  const effects = fightOf({ cls: "mage", cosFx: "|||m_mavi|" });
  const mine = { sourceId: "me", targetId: "wolf", skillId: "mage_fire" };
  effects.onCast({ ...mine, castMs: 500 }, 0);
  effects.onSpell({ ...mine, x: 0, z: 0, targets: ["wolf"] }, 0);
  effects.onStatus({ ...mine, kind: "burn", ms: 4000 }, 0);
  effects.onDamage({ ...mine, amount: 5, crit: false }, 0);
  expect(play.mock.calls.length).toBeGreaterThan(3);
  expect(play.mock.calls.filter(([, , skin]) => !skin)).toEqual([]);
  play.mockRestore();
});

test("of a night of fights in a hidden tab nothing is left to be shown", () => {
  const effects = fightOf({ cls: "warrior", cosFx: "" });
  const strike = () => effects.onDamage({ sourceId: "me", targetId: "wolf", amount: 5, crit: false }, 0);
  const { accents } = effects.events;
  vi.stubGlobal("document", { hidden: true });
  for (let blow = 0; blow < 100; blow++) strike();
  expect(effects.events.accents).toBe(accents);
  vi.stubGlobal("document", { hidden: false });
  strike();
  expect(effects.events.accents).toBe(accents + 1);
});

test("the bolt of a quick mage leaves the staff before it hits", () => {
  vi.stubGlobal("document", { hidden: false });
  const play = vi.spyOn(CueQueue.prototype, "play").mockReturnValue();
  fightOf({ cls: "mage", cosFx: "" }).onCast({ sourceId: "me", bolt: { targetId: "wolf", flyMs: 100 } }, 0);
  const [bolt] = play.mock.calls.flatMap(([cues]) => cues);
  expect(bolt!.delayMs).toBe(248); // of 450 ms between two attacks
  play.mockRestore();
});

test("a spell is seen as far as its caster", () => {
  vi.stubGlobal("document", { hidden: false });
  const iceRing = vi.spyOn(MageFx.prototype, "iceRing").mockReturnValue();
  const effects = fightOf({ cls: "mage", cosFx: "" });
  for (away of [99, 101]) effects.onSpell({ sourceId: "me", skillId: "mage_ice", x: 0, z: 0, targets: [] }, 0);
  expect(iceRing).toHaveBeenCalledOnce();
  iceRing.mockRestore();
});
