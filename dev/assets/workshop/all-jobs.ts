/** Everything there is to make. */

import { BEASTS } from "../beasts/catalogue";
import { bodyFiles } from "../bodies/body-files";
import { BODIES } from "../bodies/catalogue";
import { CLASSES } from "../bodies/human";
import { clipFiles } from "../clips/clip-files";
import { clipsOf } from "../clips/library";
import { MONSTER_CLIPS } from "../clips/monsters";
import { COSMETICS } from "../effects/cosmetics";
import { PARTICLES } from "../effects/particles";
import { paintPortal } from "../effects/portal";
import { spellFiles } from "../effects/spell-files";
import { SPELLS } from "../effects/spells";
import { paintSprite } from "../effects/sprite";
import { POPULATION } from "../folk/catalogue";
import { inhabitantFiles } from "../folk/inhabitant-files";
import { INTERFACE_JOBS } from "../interface/interface-jobs";
import { portraitFiles } from "../interface/portrait-files";
import { pictureFile } from "../kit/file/picture-file";
import { HELD, STANDING } from "../models/all-models";
import { GEAR } from "../models/held/sculpted/catalogue";
import { gearFiles } from "../models/held/sculpted/gear-files";
import { propFiles } from "../models/prop-files";
import { SKIES } from "../sky/skies";
import { skyFiles } from "../sky/sky-files";
import { SOUND_JOBS } from "../sounds/sound-jobs";
import { SURFACES } from "../surfaces/all-surfaces";
import { BLADES_ON_LOW, DRAWN_WITH, DRAWN_WITH_ON_LOW, FRESH_BLADES, paintGrassCards } from "../surfaces/grass-cards";
import { paintGreatDoor } from "../surfaces/great-door";
import { surfaceFiles } from "../surfaces/surface-files";
import type { Files, Job } from "./job";

/** What the client loads from `/assets/`; its makers name the paths below that. */
const gameFiles = (job: Job): Job => ({
  ...job,
  make: async (folder) =>
    Object.fromEntries(Object.entries(await job.make(folder)).map(([path, bytes]) => [`assets/${path}`, bytes])),
});

const FIGURES: readonly Job[] = [
  ...Object.entries(BODIES).map(([key, body]) => ({
    name: `body ${key}`,
    sources: [body.source, "bodies/body-files.ts"],
    recipe: body,
    make: () => bodyFiles(key, body),
  })),
  ...Object.entries(POPULATION).map(([key, inhabitant]) => ({
    name: `folk ${key}`,
    sources: [
      inhabitant.source,
      "folk/inhabitant-files.ts",
      ...(inhabitant.clips || inhabitant.steps ? ["clips/recorded.ts", "clips/townsfolk.ts", "clips/monsters.ts"] : []),
    ],
    recipe: inhabitant,
    make: () => inhabitantFiles(inhabitant),
  })),
  ...Object.entries(BEASTS).map(([key, { source, make }]) => ({
    name: `beast ${key}`,
    sources: [source, "beasts/den.ts"],
    make,
  })),
  ...Object.entries(GEAR).map(([path, thing]) => ({
    name: `gear ${path}`,
    sources: ["models/held/sculpted/catalogue.ts", "models/held/sculpted/gear-files.ts"],
    make: () => gearFiles(path, thing),
  })),
  ...CLASSES.map((who) => ({
    name: `clips ${who}`,
    sources: ["clips/library.ts", "clips/clip-files.ts"],
    make: () => clipFiles(`meshy-${who}/${who}_anims.glb`, who, clipsOf(who)),
  })),
  {
    name: "clips monsters",
    sources: ["clips/monsters.ts", "clips/clip-files.ts"],
    make: () => clipFiles("mixamo-monsters/monster_anims.glb", "warrior", MONSTER_CLIPS),
  },
];

const PROPS: readonly Job[] = Object.entries({ ...STANDING, ...HELD }).flatMap(([module, models]) =>
  models.map((model) => ({
    name: `prop ${model.path}`,
    sources: [`models/${module}.ts`, "models/prop-files.ts"],
    make: () => propFiles(model),
  })),
);

const picture = async (path: string, data: Uint8Array, width: number, height = width, shrinkTo = width) => ({
  [path]: await pictureFile(path, { data, width, height }, shrinkTo),
});

const PICTURES: readonly Job[] = [
  ...Object.entries(SURFACES).flatMap(([module, surfaces]) =>
    surfaces.map((surface) => ({
      name: `surface ${surface.path}`,
      sources: [`surfaces/${module}.ts`, "surfaces/surface-files.ts"],
      make: () => surfaceFiles(surface),
    })),
  ),
  ...SKIES.map((sky) => ({
    name: `sky ${sky.name}`,
    sources: ["sky/sky-files.ts"],
    recipe: sky,
    make: () => skyFiles(sky),
  })),
  ...[...PARTICLES, ...COSMETICS].map((sprite) => ({
    name: `sprite ${sprite.path}`,
    sources: [
      sprite.path.startsWith("cosmetic") ? "effects/cosmetics.ts" : "effects/particles.ts",
      "effects/sprite.ts",
    ],
    make: () => picture(`${sprite.path}.png`, paintSprite(sprite), sprite.size),
  })),
  ...SPELLS.map((spell) => ({
    name: `sprite mage-fx/${spell.name}`,
    sources: ["effects/spells.ts", "effects/spell-files.ts"],
    make: () => spellFiles(spell),
  })),
  {
    name: "portal surface",
    sources: ["effects/portal.ts"],
    make: () => picture("portal/portal_surface.jpg", paintPortal(512), 512),
  },
  {
    name: "grass cards",
    sources: ["surfaces/grass-cards.ts"],
    make: async (): Promise<Files> => ({
      ...(await picture("polyhaven/grass_cards.webp", paintGrassCards(1024, FRESH_BLADES, DRAWN_WITH), 1024, 512)),
      ...(await picture(
        "polyhaven/grass_cards_low.webp",
        paintGrassCards(1024, BLADES_ON_LOW, DRAWN_WITH_ON_LOW),
        1024,
        512,
        512,
      )),
    }),
  },
  {
    name: "great door",
    sources: ["surfaces/great-door.ts"],
    make: async (): Promise<Files> => {
      const { colour, normal } = paintGreatDoor(1024);
      return {
        ...(await picture("vip-door/mordor_door.jpg", colour, 1024)),
        ...(await picture("vip-door/mordor_door_low.jpg", colour, 1024, 1024, 512)),
        ...(await picture("vip-door/mordor_door_normal.jpg", normal, 1024)),
      };
    },
  },
];

const PORTRAITS: Job = {
  name: "portraits",
  sources: ["interface/portrait-files.ts"],
  after: [...Object.keys(BODIES).map((key) => `body ${key}`), ...CLASSES.map((who) => `clips ${who}`)],
  make: portraitFiles,
};

export const ALL_JOBS: readonly Job[] = [
  ...INTERFACE_JOBS,
  ...[...FIGURES, ...PROPS, ...PICTURES].map(gameFiles),
  PORTRAITS,
  ...SOUND_JOBS,
];
