/** What can be done with files away from the page's own thread. */

import { fetchFile } from "./fetch-file";
import { glbPictures } from "./glb-pictures";
import { decodePicture, type PictureOptions, plainPicture } from "./picture-decoding";

/** Leaves room on the line for the requests of the sign-in. */
const AHEAD_AT_ONCE = 4;

/** Fetched before anybody wanted them. */
const fetched = new Map<string, Promise<ArrayBuffer>>();
/** Also those that were never fetched ahead. */
const known = new Set<string>();
let ahead: string[] = [];
let busy = 0;

export const fileTasks = {
  /** In this order. A later call takes the place of an earlier one. */
  async fetchAhead(urls: string[]) {
    ahead = urls;
    while (busy < AHEAD_AT_ONCE && ahead.length > 0) void fetchNext();
  },

  /** What nobody has wanted by now. */
  async dropFetched() {
    fetched.clear();
  },

  bytes: take,

  async picture(url: string, options: PictureOptions) {
    return decodePicture(new Blob([await take(url)]), options);
  },

  /** `pictures`: in the order of its images; null for one that lies in a file of its own. */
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
    await file.catch(() => fetched.delete(url)); // whoever wants it later may have more luck
  }
  busy--;
}

/** Each file once: who wants it again loads it again. */
async function take(url: string): Promise<ArrayBuffer> {
  known.add(url);
  const file = fetched.get(url);
  fetched.delete(url);
  return file ?? fetchFile(url, "auto");
}
