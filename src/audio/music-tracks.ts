/** Which music and which background noise belong to a place. */

import { ownEntry } from "#shared/own-entry";
import type { ZoneKind } from "#shared/protocol/catalogue/map-info";
import type { BiomeId } from "#shared/protocol/words";
import type { TrackConfig } from "./track-fader";

export interface MusicPlace {
  /** The biome: `theme.props` of the map. */
  props: string;
  /** Id of the map's dungeon. */
  dungeon: string | null;
  bossArena: boolean;
  guildWar: boolean;
  /** Zone at the predicted position; keeps its last value while the position is unknown. */
  zone: ZoneKind | null;
}

const MUSIC_LEVEL = 0.55;
const AMBIENCE_LEVEL = 0.35;
const INTO_COMBAT_FADE_MS = 500;
const COMBAT_FADE_MS = 3500;
const COMBAT_TRACKS: ReadonlySet<string | null> = new Set(["boss_fight", "boss_arena", "war", "duel"]);

/** Theme of the map where everybody begins. */
const HOME_THEME = "ova";

const THEME_MUSIC: Readonly<Record<BiomeId, string>> = {
  ova: "meadow",
  sonbahar: "forest",
  vadi: "valley",
  col: "desert",
  ates: "fire",
  buz: "ice",
  tapinak: "temple",
};
const DUNGEON_MUSIC = new Map([
  ["mahzen", "crypt"],
  ["buzul", "ice_cavern"],
  ["ejder", "dragon_lair"],
]);
const THEME_AMBIENCE: Readonly<Record<BiomeId, string>> = {
  ova: "meadow",
  sonbahar: "forest",
  vadi: "valley",
  col: "desert",
  ates: "fire",
  buz: "snow",
  tapinak: "temple",
};
const DUNGEON_AMBIENCE = new Map([
  ["mahzen", "crypt"],
  ["buzul", "ice_cave"],
  ["ejder", "dragon_lair"],
]);

const music = (file: string) => `/music/zevra/${file}.ogg`;
const ambience = (name: string) => `/sfx/ambience/${name}.ogg`;
const crawl = (take: number) => `/sfx/dungeon-crawl/amb_${take}.ogg`;

const MUSIC_TRACKS = {
  title: music("title"),
  meadow: music("meadow"),
  forest: music("forest"),
  valley: music("valley"),
  desert: music("desert"),
  fire: music("fire"),
  ice: music("ice"),
  temple: music("temple"),
  town: music("town"),
  camp: music("camp"),
  crypt: music("crypt"),
  ice_cavern: music("icecave"),
  dragon_lair: music("dragon"),
  boss_fight: music("boss"),
  boss_arena: music("arena"),
  war: music("war"),
  duel: music("duel"),
};

const MUSIC_GAINS = {
  meadow: 0.9,
  forest: 0.9,
  valley: 0.9,
  desert: 0.9,
  fire: 0.9,
  ice: 0.9,
  temple: 0.9,
  town: 0.8,
  camp: 0.8,
  crypt: 0.85,
  ice_cavern: 0.85,
  dragon_lair: 0.9,
};

export const MUSIC_CONFIG: TrackConfig = {
  files: MUSIC_TRACKS,
  gains: MUSIC_GAINS,
  keys: ["musicVolume", "muted"],
  level: ({ muted, musicVolume }) => (muted ? 0 : musicVolume * MUSIC_LEVEL),
  fadeMs: musicFadeMs,
};

const AMBIENCE_TRACKS = {
  meadow: ambience("meadow"),
  forest: ambience("forest"),
  valley: ambience("valley"),
  desert: ambience("desert"),
  fire: ambience("fire"),
  snow: ambience("snow"),
  town: ambience("town"),
  camp: ambience("camp"),
  crypt: crawl(1),
  ice_cave: crawl(2),
  dragon_lair: crawl(3),
  temple: crawl(4),
};

const AMBIENCE_GAINS = { town: 0.8, camp: 0.85, fire: 0.9 };

export const AMBIENCE_CONFIG: TrackConfig = {
  files: AMBIENCE_TRACKS,
  gains: AMBIENCE_GAINS,
  keys: ["volume", "muted"],
  level: ({ muted, volume }) => (muted ? 0 : volume * AMBIENCE_LEVEL),
};

/** @frame Music in the world; the screens before it play `title`. */
export function musicTrackFor(place: MusicPlace, bossFight: boolean): string {
  if (bossFight) return "boss_fight";
  if (place.guildWar) return "war";
  if (place.bossArena) return "boss_arena";
  if (place.dungeon) return DUNGEON_MUSIC.get(place.dungeon) ?? "crypt";
  if (place.zone === "town") return place.props === HOME_THEME ? "town" : "camp";
  if (place.zone === "arena") return "duel";
  return ownEntry(THEME_MUSIC, place.props) ?? "meadow";
}

/** @frame Null where there is no ambience: the last one then fades out. */
export function ambienceTrackFor(place: MusicPlace): string | null {
  if (place.guildWar || place.bossArena) return null;
  if (place.dungeon) return DUNGEON_AMBIENCE.get(place.dungeon) ?? "crypt";
  if (place.zone === "arena") return null;
  if (place.zone === "town") return place.props === HOME_THEME ? "town" : "camp";
  return ownEntry(THEME_AMBIENCE, place.props) ?? null;
}

/** Fights begin at once and fade away slowly. Null for the usual length. */
export function musicFadeMs(next: string, previous: string | null): number | null {
  if (next === "boss_fight" || (next === "duel" && previous !== null)) return INTO_COMBAT_FADE_MS;
  return COMBAT_TRACKS.has(previous) ? COMBAT_FADE_MS : null;
}
