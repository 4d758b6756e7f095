import { flagCell } from "#shared/social/flags";
import { number, oneOf, optional, record, text, whole } from "../checks";
import { mapOf } from "../content/maps/maps";
import { happened } from "../room/events";
import { channelsOf } from "../store/channels";
import { CHARACTERS_PER_ACCOUNT } from "../store/characters";
import { GAME_SENDER } from "../store/mails";
import { characterOf } from "../store/sessions";
import { checkCharacterName } from "./fields";
import { type Operations, sessionOf } from "./operations";
import { Refusal } from "./refusal";

const token = text(128);

export const CHARACTERS: Operations<"/api/characters" | "/api/character" | "/api/select" | "/api/location"> = {
  "/api/characters": {
    check: record({ token }),
    answer(world, body) {
      const { characters } = sessionOf(world, body.token).account;
      for (const character of characters) happened("located", world, character);
      return {
        characters: characters.map(({ id, name, cls, level, place: { mapId, channel } }) => ({
          id,
          name,
          cls,
          level,
          mapId,
          mapName: mapOf(mapId).name,
          channel,
        })),
        max: CHARACTERS_PER_ACCOUNT,
        channels: Object.fromEntries(characters.map(({ place: { mapId } }) => [mapId, channelsOf(world, mapId)])),
      };
    },
  },
  "/api/character": {
    check: record({
      token,
      name: text(64),
      cls: oneOf("warrior", "assassin", "mage"),
      flag: optional(text(2)),
    }),
    answer(world, body) {
      const session = sessionOf(world, body.token);
      const { account } = session;
      const { name, cls, flag = "" } = body;
      checkCharacterName(name);
      if (flag && !flagCell(flag)) throw new Refusal(400, "Bu bayrak listede yok.");
      if (account.characters.length >= CHARACTERS_PER_ACCOUNT)
        throw new Refusal(409, `En çok ${CHARACTERS_PER_ACCOUNT} karakterin olabilir.`);
      if (world.characters.byName(name) || name.toLowerCase() === GAME_SENDER.toLowerCase())
        throw new Refusal(409, "Bu ad alınmış, başka bir ad dene.");
      session.character = world.characters.create(account, name, cls, flag);
    },
  },
  "/api/select": {
    check: record({ token, characterId: number, channel: optional(whole(1, 99)) }),
    answer(world, body) {
      const session = sessionOf(world, body.token);
      const { account } = session;
      const character = account.characters.find(({ id }) => id === body.characterId);
      if (!character) throw new Refusal(404, "Böyle bir karakterin yok.");
      const { place } = character;
      const channels = channelsOf(world, place.mapId);
      if (body.channel && channels.length > 0) {
        const wanted = channels.find(({ channel }) => channel === body.channel);
        if (!wanted) throw new Refusal(400, "Böyle bir kanal yok.");
        if (wanted.status === "full") throw new Refusal(409, `Kanal ${body.channel} dolu, başka bir kanal seç.`);
        place.channel = body.channel;
      }
      account.current = character;
      session.character = character;
    },
  },
  "/api/location": {
    check: record({ token }),
    answer(world, body) {
      const session = sessionOf(world, body.token);
      const current = characterOf(session);
      if (!current) throw new Refusal(403, "Önce bir karakter oluştur.");
      const { isLost } = session;
      session.isLost = false;
      const playing = world.online.get(current.id);
      // A device that resumes asks by itself, and must not end the game on another one. If it asks again, the player
      // wants it.
      if (isLost && playing && playing.session !== session && !playing.isLost)
        throw new Refusal(423, "Karakterin başka bir yerden oyuna girdi");
      happened("located", world, current);
      const { mapId, channel } = current.place;
      return { mapId, channel: channel || undefined, dungeon: current.dungeon ?? undefined };
    },
  },
};
