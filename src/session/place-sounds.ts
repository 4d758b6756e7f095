/** Steps, hooves, the monsters' voices, and the music that belongs to a place. */
import { hoofSoundKey, stepSurface } from "#audio/footsteps";
import type { VoicedMonster, VoicedMonsters } from "#audio/monster-voices";
import { ambienceTrackFor, type MusicPlace, musicTrackFor } from "#audio/music-tracks";
import { TRACK_FADE_MS } from "#audio/track-fader";
import type { EntityEntry } from "#entities/view/entity-entry";
import type { MonsterState } from "#shared/protocol/room-state";
import type { EntityId } from "#shared/protocol/words";
import type { RunningSession } from "./session-state";

export interface PlaceSounds {
  /** @frame Only while the own character exists. */
  steps(now: number, walking: boolean, mounted: boolean): void;
  /** @frame */
  music(now: number): void;
}

export function placeSounds(session: RunningSession): PlaceSounds {
  const { sound, music, ambience, map } = session.world;
  const { footsteps, hooves, voices } = session.parts;
  const place: MusicPlace = {
    props: map.theme.props,
    dungeon: map.dungeon?.id ?? null,
    bossArena: map.arena !== undefined,
    guildWar: map.guildWar !== undefined,
    zone: null,
  };
  const monsters = voicedMonsters(session);
  let ambiencePlays = false;
  return {
    steps(now, walking, mounted) {
      const surface = stepSurface(place.props, session.zone);
      if (footsteps.update(now, walking && !mounted)) sound.play(`step.${surface}`);
      if (hooves.update(now, walking && mounted)) sound.play(hoofSoundKey(surface));
      if (session.position) voices.update(now, session.position, monsters);
    },
    music(now) {
      place.zone = session.zone;
      music.setTrack(musicTrackFor(place, voices.bossFight(now)));
      const track = ambienceTrackFor(place);
      if (track) ambience.setTrack(track);
      else if (ambiencePlays) ambience.fadeOut(TRACK_FADE_MS);
      ambiencePlays = track !== null;
    },
  };
}

/** Passes the same reused object for each monster. */
function voicedMonsters({ parts }: RunningSession): VoicedMonsters {
  const { monsters } = parts.entities;
  const voiced: VoicedMonster = { x: 0, z: 0, type: "", dead: false, hurt: false, speed: 0 };
  let hear: Parameters<VoicedMonsters["forEach"]>[0] = () => {};
  const pass = ({ state, avatar }: EntityEntry<MonsterState>, id: EntityId) => {
    voiced.x = avatar.x;
    voiced.z = avatar.z;
    voiced.type = state.type;
    voiced.dead = state.dead;
    voiced.hurt = state.hp < state.maxHp;
    voiced.speed = avatar.speed;
    hear(voiced, id);
  };
  return {
    forEach(listener) {
      hear = listener;
      monsters.forEach(pass);
    },
  };
}
