import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { afterEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { PlayerState } from "#shared/protocol/room-state";
import { ParticleTextures } from "#world/particles/particle-textures";
import { FightEffects } from "./fight-effects";

afterEach(() => vi.unstubAllGlobals());

test("of a night of fights in a hidden tab nothing is left to be shown", () => {
  const scene = new Scene(new NullEngine());
  const players = new Map([["me", { cls: "warrior", cosFx: "" } as PlayerState]]);
  const effects = new FightEffects({
    scene,
    textures: new ParticleTextures(scene),
    quality: "high",
    map: { skills: {}, monsters: {} } as MapInfo,
    selfId: "me",
    room: { state: { players } },
    bodies: { monsters: new Map(), pose: () => true, flash() {}, alive: () => true, bodyRadius: () => 1 },
    focus: { x: 0, z: 0 },
    hearingDistance: () => 0,
  });
  const strike = () => effects.onDamage({ sourceId: "me", targetId: "wolf", amount: 5, crit: false }, 0);
  const { accents } = effects.events;
  vi.stubGlobal("document", { hidden: true });
  for (let blow = 0; blow < 100; blow++) strike();
  expect(effects.events.accents).toBe(accents);
  vi.stubGlobal("document", { hidden: false });
  strike();
  expect(effects.events.accents).toBe(accents + 1);
});
