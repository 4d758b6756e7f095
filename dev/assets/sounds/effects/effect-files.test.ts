import { expect, test } from "vitest";
import { SOUND_TABLE } from "#audio/sound-table";
import { loudestMoment } from "../dsp/loudness";
import { soundOf } from "./effect-files";

const first = [...new Set([...SOUND_TABLE.values()].map(({ files }) => files[0]!))];

test("no sound clicks at its end, is cut off at its peaks or drowns the others", () => {
  const faults = first.flatMap((path) => {
    const samples = soundOf(path);
    const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
    const offset = samples.reduce((sum, sample) => sum + sample, 0) / samples.length;
    const loudness = loudestMoment([samples], 32_000, 0.07);
    return [
      ...(Math.abs(samples.at(-1)!) < 0.002 ? [] : [`${path} clicks`]),
      ...(peak < 0.9 ? [] : [`${path} reaches ${peak}`]),
      ...(Math.abs(offset) < 0.003 ? [] : [`${path} lies ${offset} beside the middle`]),
      ...(loudness > 0.09 && loudness < 0.24 ? [] : [`${path} has a loudness of ${loudness}`]),
    ];
  });
  expect(faults).toEqual([]);
});

test("takes of a sound differ, and each comes out the same again", () => {
  const [one, two] = ["/sfx/zevra-fx/hit_sword_1.ogg", "/sfx/zevra-fx/hit_sword_2.ogg"];
  expect(soundOf(one!)).toEqual(soundOf(one!));
  expect(soundOf(one!).slice(0, 500)).not.toEqual(soundOf(two!).slice(0, 500));
});

test("who leaves a map hears it before the page loads anew", () => {
  const [out, portal] = [SOUND_TABLE.get("teleportOut")!, SOUND_TABLE.get("teleport.portal")!];
  for (const path of [...out.files, ...portal.files]) {
    const samples = soundOf(path);
    const heard = samples.slice(0, 0.3 * 32_000);
    const share = loudestMoment([heard], 32_000, 0.07) / loudestMoment([samples], 32_000, 0.07);
    expect(share, path).toBeGreaterThan(0.8);
  }
});
