import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { ParticleTextures } from "#world/particles/particle-textures";
import { type AuraPlayer, BuffAuras } from "./buff-auras";

test("the first buff with an aura shows, sixteen auras at most, and none under the dead or the hidden", () => {
  const scene = new Scene(new NullEngine());
  const auras = new BuffAuras(scene, new ParticleTextures(scene), "high");
  const player = (buffs: string, dead = false, shown = true): AuraPlayer => ({
    state: { dead, buffs },
    avatar: { x: 0, z: 0, root: { isEnabled: () => shown } },
  });

  const players = new Map([["a", player("xp,assassin_shadowstep,warrior_warcry")]]);
  auras.update(0, players);
  expect(auras.info.buffs).toEqual(["assassin_shadowstep"]);
  players.set("a", player("warrior_warcry"));
  auras.update(0, players);
  expect(auras.info.buffs).toEqual(["warrior_warcry"]);

  for (let k = 0; k < 20; k++) players.set(`far${k}`, player("warrior_warcry", false, false));
  auras.update(0, players);
  expect(auras.info.count).toBe(1);
  for (let k = 0; k < 20; k++) players.set(`b${k}`, player("warrior_warcry"));
  auras.update(0, players);
  expect(auras.info.count).toBe(16);
  for (const id of players.keys()) players.set(id, player("warrior_warcry", true));
  auras.update(0, players);
  expect([scene.meshes, scene.particleSystems]).toEqual([[], []]);
});
