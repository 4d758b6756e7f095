/** Busts of the player bodies, in front of the warm light of their class. */

import { join } from "node:path";
import sharp from "sharp";
import { BODIES } from "../bodies/catalogue";
import type { ClassId } from "../bodies/human";
import { modelFiles, surfacesOf } from "../software-renderer/model-surface";
import { render } from "../software-renderer/render";
import type { Files } from "../workshop/job";

const CLASS_OF: Readonly<Record<string, ClassId>> = { mw: "warrior", ma: "assassin", mg: "mage" };
const GROUNDS: Readonly<Record<ClassId, readonly [light: string, dark: string]>> = {
  warrior: ["#d98a4a", "#4a1a12"],
  assassin: ["#8f9a4c", "#1e2414"],
  mage: ["#5f9cc0", "#161c40"],
};
const SIZES = [128, 256];

export async function portraitFiles(folder: string): Promise<Files> {
  const open = (path: string) => modelFiles.read(join(folder, "assets", path));
  const files: Files = {};
  for (const [key, { path }] of Object.entries(BODIES)) {
    const [, kin = "", step] = /^(m.)Lvl(\d+)$/.exec(key)!;
    const who = CLASS_OF[kin]!;
    const clips = await open(`meshy-${who}/${who}_anims.glb`);
    const model = await open(path);
    const body = await surfacesOf(model, { document: clips, name: "Idle", at: 0 });
    // Framed by the eyes. All bodies are equally high, hats included, so a man with a tall hat is smaller.
    const head = model
      .getRoot()
      .listNodes()
      .find((node) => node.getName() === "Head")!;
    const neck = head.getWorldTranslation()[1];
    const eyes = neck * 1.073;
    const view = { eye: [-2.1, eyes + 0.21, 5], target: [-0.02, eyes, 0.02], height: neck * 0.46 } as const;
    const bust = await render(body, view, SIZES[1]!);
    for (const size of SIZES) {
      files[`portraits/${who}-${step}-${size}.webp`] = await sharp(Buffer.from(groundOf(who, size)))
        .composite([{ input: await sharp(bust).resize(size).png().toBuffer() }])
        .webp({ quality: 86 })
        .toBuffer();
    }
  }
  return files;
}

function groundOf(who: ClassId, size: number): string {
  const [light, dark] = GROUNDS[who];
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}">
    <defs><radialGradient id="light" cx=".5" cy=".36" r=".78"><stop stop-color="${light}"/><stop offset="1" stop-color="${dark}"/></radialGradient></defs>
    <rect width="100%" height="100%" fill="url(#light)"/>
  </svg>`;
}
