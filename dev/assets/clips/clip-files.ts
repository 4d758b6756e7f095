/** Clips that many bodies share lie in a file of their own. */

import { BUILDS, humanSkeleton } from "../bodies/human";
import { clipModel } from "../kit/file/clip-file";
import { glbFile } from "../kit/file/output";
import type { Files } from "../workshop/job";
import type { Clip } from "./record";
import { recorded } from "./recorded";

export async function clipFiles(
  path: string,
  build: keyof typeof BUILDS,
  clips: Readonly<Record<string, Clip>>,
): Promise<Files> {
  const skeleton = humanSkeleton(BUILDS[build]);
  return { [path]: await glbFile(clipModel(skeleton, recorded(clips)(skeleton))) };
}
