/** Every short sound that the game's table names. */

import { fnv1a } from "#shared/random/rng";
import type { Files } from "../../workshop/job";
import { Filter } from "../dsp/filter";
import { setLoudness } from "../dsp/loudness";
import { oggFile, wavFile } from "../dsp/sound-file";
import { Take } from "../dsp/take";
import { EVENTS } from "./events";
import { GROUND } from "./ground";
import { HANDLING } from "./handling";
import type { Recipe, Recipes } from "./recipe";
import { SPELLS } from "./spells";
import { TUNES } from "./tunes";
import { VOICES } from "./voices";
import { WEAPONS } from "./weapons";

const RATE = 32_000;
const LOUDNESS = 0.2;
const QUALITY = 3;
/** Hz: loudspeakers only lose strength with what lies below. */
const LOWEST = 32;
/** Silent samples before each sound: the encoder smears a blow that begins at once. */
const SILENT_START = 40;
const FADE_SECONDS = 0.006;
/** What is fainter than this at the end is cut off. */
const FAINTEST = 0.0012;

const FOLDERS: Readonly<Record<string, Recipes>> = {
  "zevra-fx": { ...WEAPONS, ...SPELLS, ...GROUND, ...HANDLING, ...EVENTS },
  "owner-tones": TUNES,
  "dungeon-crawl": TUNES,
  "fantasy-rpg-dc200": SPELLS,
  "marlok-impact-sounds": SPELLS,
  "velgrove-horse": GROUND,
  "monster-voices": VOICES,
};

/** "/sfx/zevra-fx/crit_2.ogg" is a take of `crit`. */
export function recipeOf(path: string): { name: string; recipe: Recipe } {
  const [, folder = "", name = ""] = /^\/sfx\/([^/]+)\/(.+?)(?:_\d+)?\.\w+$/.exec(path) ?? [];
  const recipe = FOLDERS[folder]?.[name];
  if (!recipe) throw new Error(`Nobody knows how ${path} sounds.`);
  return { name: `${folder}/${name}`, recipe };
}

export async function effectFiles(paths: readonly string[]): Promise<Files> {
  const files: Files = {};
  for (const path of paths) {
    const samples = soundOf(path);
    files[path.slice(1)] = path.endsWith(".wav") ? wavFile(samples, RATE) : await oggFile([samples], RATE, QUALITY);
  }
  return files;
}

export function soundOf(path: string): Float32Array {
  const { recipe } = recipeOf(path);
  const take = new Take(recipe.seconds, fnv1a(path), RATE, recipe.inTune ? 0 : undefined);
  recipe.make(take);
  const { samples } = take;
  const rumble = new Filter(RATE, LOWEST, 0.7);
  for (let i = 0; i < samples.length; i++) samples[i] = rumble.run(samples[i]!).high;
  setLoudness([samples], RATE, { loudness: LOUDNESS * (recipe.loudness ?? 1), windowSeconds: 0.07 });
  let end = samples.length;
  while (end > 0 && Math.abs(samples[end - 1]!) < FAINTEST) end--;
  const heard = new Float32Array(SILENT_START + end);
  heard.set(samples.subarray(0, end), SILENT_START);
  const fade = Math.min(end, Math.round(FADE_SECONDS * RATE));
  for (let i = 0; i < fade; i++) heard[heard.length - 1 - i]! *= i / fade;
  return heard;
}
