/** Clips that many bodies share lie in a file of their own. */

import { BUILDS, humanSkeleton } from "../bodies/human";
import { clipModel } from "../kit/file/clip-file";
import { glbFile } from "../kit/file/output";
import type { Files } from "../workshop/job";
import { type Clip, record } from "./record";

export async function clipFiles(
  path: string,
  build: keyof typeof BUILDS,
  clips: Readonly<Record<string, Clip>>,
): Promise<Files> {
  const skeleton = humanSkeleton(BUILDS[build]);
  const tracks = Object.entries(clips).map(([name, clip]) => [name, record(skeleton, clip)] as const);
  return { [path]: await glbFile(clipModel(skeleton, Object.fromEntries(tracks))) };
}
