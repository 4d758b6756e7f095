// @vitest-environment happy-dom
import "#testing/models-from-disk"; // before whatever loads models
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { CLIP_FALLBACKS, findClip } from "#entities/models/clip-names";
import { ModelCache } from "#entities/models/model-cache";
import { monsterLook } from "#entities/monsters/monster-looks";
import { clamp } from "#shared/clamp";
import { groundSpeed } from "#testing/ground-speed";
import { FASTEST, MONSTER_TRAITS, MONSTERS, SLOWEST } from "./monsters";

test("monsters go as fast as their feet, as far as a player can flee from them", async () => {
  const models = new ModelCache(new Scene(new NullEngine()));
  const slides: string[] = [];
  for (const [id, { kind, model }] of Object.entries(MONSTERS)) {
    if (kind === "stone") continue;
    const look = monsterLook(model);
    await models.ensureCharacter(look.model);
    const body = models.character(look.model, look.height, look.style)!;
    const clip = body.anims.get(findClip(CLIP_FALLBACKS.move, body.anims.keys())!)!;
    const feet = groundSpeed(clip, body.root) * body.root.scaling.y;
    body.dispose();
    if (feet === 0) continue; // floats or creeps
    const { speed } = MONSTER_TRAITS[id]!;
    if (Math.abs(speed - clamp(feet, SLOWEST, FASTEST)) > 0.2) slides.push(`${id}: ${speed}, its feet ${feet}`);
  }
  expect(slides).toEqual([]);
});
