/**
 * What the server may leave out or send as null is filled in once, where it arrives. Everything further in relies on
 * the types and asks no more. Payloads are changed in place.
 */

import type { MapInfo } from "./catalogue/map-info";
import { EMPTY_IN_ANSWERS, EMPTY_IN_ITEM, EMPTY_IN_MAP, EMPTY_IN_MESSAGES } from "./empty-fields";
import type { HttpPosts } from "./http";
import type { ServerMessages } from "./messages";

type Fields = Record<string, unknown>;

/** Most levels of a season. The window draws a column for each: a wrong, huge number would hang the page. */
const MOST_LEVELS = 1_000;

const MENDS: { readonly [T in keyof ServerMessages]?: (message: ServerMessages[T]) => void } = {
  autoPotion(view) {
    view.maxPct = Math.min(100, view.maxPct);
    if (view.drank !== "hp" && view.drank !== "mp") delete view.drank;
  },
  chat(line) {
    if (typeof line.frame !== "string") line.frame = "";
  },
  season(view) {
    view.levels = Math.min(MOST_LEVELS, view.levels);
    view.level = Math.min(MOST_LEVELS, view.level);
  },
};

export function fillMissingFields<T extends keyof ServerMessages>(type: T, message: ServerMessages[T]): void {
  if (!isRecord(message)) return;
  complete(message, (EMPTY_IN_MESSAGES as Record<string, Fields>)[type]);
  MENDS[type]?.(message);
}

export function fillMissingAnswerFields<P extends keyof HttpPosts>(path: P, answer: unknown): HttpPosts[P]["answer"] {
  if (isRecord(answer)) complete(answer, (EMPTY_IN_ANSWERS as Record<string, Fields>)[path]);
  return answer as HttpPosts[P]["answer"];
}

export function fillMissingMapFields(map: MapInfo): MapInfo {
  complete(map as unknown as Fields, EMPTY_IN_MAP);
  return map;
}

function complete(fields: Fields, empty: Fields = {}): void {
  dropNulls(fields);
  for (const path in empty) fill(fields, path.split("."), empty[path]);
}

/** Null counts as a missing field. Where null is a real value, it is a default that `complete` fills in again. */
function dropNulls(fields: Fields): void {
  for (const name in fields) {
    const value = fields[name];
    if (isRecord(value)) dropNulls(value);
    else if (value === null && !Array.isArray(fields)) delete fields[name];
  }
  if ("uid" in fields && "itemId" in fields) completeItem(fields);
}

function completeItem(item: Fields): void {
  for (const [name, empty] of Object.entries(EMPTY_IN_ITEM)) item[name] ??= anew(empty);
  if (typeof item.expiresAt !== "number") delete item.expiresAt;
}

function fill(fields: unknown, [name, ...deeper]: readonly string[], empty: unknown): void {
  if (!isRecord(fields)) return;
  if (name === "*") for (const entry of Object.values(fields)) fill(entry, deeper, empty);
  else if (deeper.length > 0) fill(fields[name!], deeper, empty);
  else fields[name!] ??= anew(empty);
}

/** A new list or table for each field: a shared one could be filled by its first receiver. */
function anew(empty: unknown): unknown {
  if (Array.isArray(empty)) return [];
  return isRecord(empty) ? {} : empty;
}

function isRecord(value: unknown): value is Fields {
  return typeof value === "object" && value !== null;
}
