/** The file tasks that a worker can run, so that they don't block the page. */

import { fetchFile } from "./fetch-file";
import { glbPictures } from "./glb-pictures";
import { decodePicture, type PictureOptions, plainPicture } from "./picture-decoding";

/** Parallel prefetches. More would slow down the requests of the sign-in. */
const AHEAD_AT_ONCE = 4;

/** Prefetched files that were not requested yet. */
const fetched = new Map<string, Promise<ArrayBuffer>>();
/** All files that were ever prefetched or requested: none of them is prefetched again. */
const known = new Set<string>();
let ahead: string[] = [];
let busy = 0;

export const fileTasks = {
  /** Prefetches the files in this order. A new call replaces the list of the earlier one. */
  async fetchAhead(urls: string[]) {
    ahead = urls;
    while (busy < AHEAD_AT_ONCE && ahead.length > 0) void fetchNext();
  },

  /** Frees the prefetched files that were never requested. */
  async dropFetched() {
    fetched.clear();
  },

  bytes: take,

  async picture(url: string, options: PictureOptions) {
    return decodePicture(new Blob([await take(url)]), options);
  },

  /** `pictures`: in the order of the model's images; null for an image in a separate file. */
  async model(url: string, options: PictureOptions) {
    const bytes = await take(url);
    const decode = (picture: Blob | null) => picture && decodePicture(picture, options).catch(plainPicture);
    return { bytes, pictures: await Promise.all(glbPictures(bytes).map(decode)) };
  },
};

export type FileTasks = typeof fileTasks;

export interface Order {
  id: number;
  task: keyof FileTasks;
  args: unknown[];
}

export function runOrder({ task, args }: Order): Promise<unknown> {
  return (fileTasks[task] as (...args: unknown[]) => Promise<unknown>)(...args);
}

async function fetchNext(): Promise<void> {
  busy++;
  for (let url = ahead.shift(); url; url = ahead.shift()) {
    if (known.has(url)) continue;
    known.add(url);
    const file = fetchFile(url, "low");
    fetched.set(url, file);
    await file.catch(() => fetched.delete(url)); // a later request tries again
  }
  busy--;
}

/** Hands out a prefetched file once; the next request loads it again. */
async function take(url: string): Promise<ArrayBuffer> {
  known.add(url);
  const file = fetched.get(url);
  fetched.delete(url);
  return file ?? fetchFile(url, "auto");
}
