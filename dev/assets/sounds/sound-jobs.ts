/** Jobs for all sounds. The game's own tables say which files there are. */

import { AMBIENCE_CONFIG, MUSIC_CONFIG } from "#audio/music-tracks";
import { SOUND_TABLE } from "#audio/sound-table";
import { fnv1a } from "#shared/random/rng";
import type { Files, Job } from "../workshop/job";
import { Place } from "./ambience/place";
import { PLACES } from "./ambience/places";
import { type LoopFormat, loopFile } from "./dsp/loop-file";
import { effectFiles, recipeOf } from "./effects/effect-files";
import { perform } from "./music/perform";
import { PIECES_OF_DANGER } from "./music/pieces-of-danger";
import { PIECES_OF_THE_LANDS } from "./music/pieces-of-the-lands";

const MUSIC: LoopFormat = { rate: 44_100, loudness: 0.13, quality: 2, lullSeconds: 0.06 };
/** Wind and water have no pauses, so they fade slowly where the loop starts over. */
const AMBIENCE: LoopFormat = { rate: 32_000, loudness: 0.12, quality: 2, lullSeconds: 0.8 };
const AMBIENCE_SECONDS = 60;

const nameOf = (path: string): string => path.replace(/^.*\/|\.\w+$/g, "");

function effectJobs(): readonly Job[] {
  const groups = new Map<string, Set<string>>();
  for (const path of [...SOUND_TABLE.values()].flatMap(({ files }) => files)) {
    const { name } = recipeOf(path);
    groups.set(name, (groups.get(name) ?? new Set()).add(path));
  }
  return [...groups].map(([name, paths]) => ({
    name: `sound ${name}`,
    sources: ["sounds/effects/effect-files.ts"],
    recipe: [...paths],
    make: () => effectFiles([...paths]),
  }));
}

const musicJobs = Object.values(MUSIC_CONFIG.files).map((path): Job => {
  const name = nameOf(path);
  const piece = { ...PIECES_OF_THE_LANDS, ...PIECES_OF_DANGER }[name];
  if (!piece) throw new Error(`Nobody has written the music ${name}.`);
  return {
    name: `music ${name}`,
    sources: ["sounds/music/perform.ts", "sounds/dsp/loop-file.ts"],
    recipe: [piece, MUSIC],
    async make(): Promise<Files> {
      return { [path.slice(1)]: await loopFile(perform(piece, fnv1a(name), MUSIC.rate), MUSIC) };
    },
  };
});

const ambienceJobs = Object.values(AMBIENCE_CONFIG.files).map((path): Job => {
  const name = nameOf(path);
  const fill = PLACES[name];
  if (!fill) throw new Error(`Nobody knows how it sounds in ${name}.`);
  return {
    name: `ambience ${name}`,
    sources: ["sounds/ambience/places.ts", "sounds/ambience/place.ts", "sounds/dsp/loop-file.ts"],
    recipe: [AMBIENCE, AMBIENCE_SECONDS],
    async make(): Promise<Files> {
      const place = new Place(AMBIENCE_SECONDS, AMBIENCE.rate, fnv1a(name));
      return { [path.slice(1)]: await loopFile(fill(place), AMBIENCE) };
    },
  };
});

export const SOUND_JOBS: readonly Job[] = [...effectJobs(), ...musicJobs, ...ambienceJobs];
