/** Every animal by the client's model key, and what makes its files. */

import type { Figure } from "../kit/file/figure";
import type { Files } from "../workshop/job";
import { type CrawlerPlan, type CrawlerStance, solveCrawler } from "./crawler";
import { beastFiles, type Needs } from "./den";
import { type BeastClip, filmAll, type MotionClip } from "./film";
import { horseFiles } from "./horses/stable";
import { PETS } from "./pets/pets";
import { type BodyPlan, solveBeast } from "./quadruped";
import { BEAR_CLIPS, BEAR_PLAN, bear } from "./wild/bear";
import { DRAGON_CLIPS, DRAGON_PLAN, dragon, MOUTH } from "./wild/dragon";
import { HOUND_CLIPS, HOUND_PLAN, hound } from "./wild/hound";
import { LIZARD_CLIPS, LIZARD_PLAN, lizard } from "./wild/lizard";
import { SCORPION_CLIPS, SCORPION_PLAN, scorpion } from "./wild/scorpion";
import { SNAKE_CLIPS, snake, solveSnake } from "./wild/snake";
import { SPIDER_CLIPS, SPIDER_PLAN, spider } from "./wild/spider";

const walker = (
  path: string,
  make: () => Figure,
  plan: BodyPlan,
  clips: Readonly<Record<string, BeastClip>>,
  needs?: Needs,
) => {
  return (): Promise<Files> => {
    const figure = make();
    return beastFiles(path, figure, (size) => filmAll(clips, (s) => solveBeast(plan, figure.skeleton, s), size), needs);
  };
};

const crawler = (
  path: string,
  make: () => Figure,
  plan: CrawlerPlan,
  clips: Readonly<Record<string, MotionClip<CrawlerStance>>>,
) => {
  return (): Promise<Files> => {
    const figure = make();
    return beastFiles(path, figure, (size) => filmAll(clips, (s) => solveCrawler(plan, figure.skeleton, s), size));
  };
};

export interface Beast {
  /** The module that sculpts it. */
  source: string;
  make: () => Promise<Files>;
}

export const BEASTS: Readonly<Record<string, Beast>> = {
  horse: { source: "beasts/horses/stable.ts", make: () => horseFiles("horse1") },
  horse2: { source: "beasts/horses/stable.ts", make: () => horseFiles("horse2") },
  horse3: { source: "beasts/horses/stable.ts", make: () => horseFiles("horse3") },
  cHound: { source: "beasts/wild/hound.ts", make: walker("creatures/hound.glb", hound, HOUND_PLAN, HOUND_CLIPS) },
  cBeast: { source: "beasts/wild/bear.ts", make: walker("creatures/beast.glb", bear, BEAR_PLAN, BEAR_CLIPS) },
  cLizard: { source: "beasts/wild/lizard.ts", make: walker("creatures/lizard.glb", lizard, LIZARD_PLAN, LIZARD_CLIPS) },
  cDragon: {
    source: "beasts/wild/dragon.ts",
    make: walker("creatures/dragon.glb", dragon, DRAGON_PLAN, DRAGON_CLIPS, { slots: [MOUTH], membrane: "membrane" }),
  },
  cSpider: {
    source: "beasts/wild/spider.ts",
    make: crawler("creatures/spider.glb", spider, SPIDER_PLAN, SPIDER_CLIPS),
  },
  cScorpion: {
    source: "beasts/wild/scorpion.ts",
    make: crawler("creatures/scorpion.glb", scorpion, SCORPION_PLAN, SCORPION_CLIPS),
  },
  cSnake: {
    source: "beasts/wild/snake.ts",
    make: () => {
      const figure = snake();
      return beastFiles("creatures/snake.glb", figure, (size) => filmAll(SNAKE_CLIPS, solveSnake, size));
    },
  },
  ...Object.fromEntries(
    Object.entries(PETS).map(([species, { plan, clips, make }]) => [
      `pet_${species}`,
      {
        source: "beasts/pets/pets.ts",
        make: walker(`pets/${species}.glb`, make, plan, clips, { texture: 512, low: false }),
      },
    ]),
  ),
};
