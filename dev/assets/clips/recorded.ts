/** Clips that lie in a figure's own file are recorded on its own bones. */

import type { ClipTracks } from "../kit/file/clip-file";
import type { Skeleton } from "../kit/rig/skeleton";
import { type Clip, record } from "./record";

export type OwnClips = (skeleton: Skeleton) => Readonly<Record<string, ClipTracks>>;

export const recorded =
  (clips: Readonly<Record<string, Clip>>): OwnClips =>
  (skeleton) =>
    Object.fromEntries(Object.entries(clips).map(([name, clip]) => [name, record(skeleton, clip)]));
