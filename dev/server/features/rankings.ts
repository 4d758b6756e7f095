import type { CharacterLook } from "#shared/protocol/items";
import type { BoardRow, Leaderboard } from "#shared/protocol/progress/leaderboards";
import type { PowerRankRow, RankingsView } from "#shared/protocol/social/rankings";
import { nothing, number, record } from "../checks";
import { refused } from "../room/answers";
import { on } from "../room/messages";
import { Achievements } from "../store/achievements";
import { BossRecords } from "../store/boss-records";
import type { Character } from "../store/character";
import { powerOf } from "../store/character-stats";
import { Guilds, guildLevel } from "../store/guilds";
import { Residents } from "../store/residents";
import type { World } from "../store/world";
import { inspected } from "./inspecting";

const COUNT_EVERY_MS = 600_000;
const SHOWN = 50;
const MEDALS = 3;

/** Sorted now and then instead of for every request. */
class Rankings {
  private rows: PowerRankRow[] = [];
  private guilds: RankingsView["guilds"] = [];
  private countedAt = 0;

  constructor(private readonly world: World) {
    world.part(Residents);
  }

  view(character: Character): RankingsView {
    if (Date.now() - this.countedAt >= COUNT_EVERY_MS) this.count();
    const { world, guilds, countedAt } = this;
    const isHidden = ({ charId }: PowerRankRow) => world.characters.byNumber(charId)?.isHidden;
    const rows = this.rows.map((row) => (isHidden(row) ? { ...row, power: null } : row));
    const own = rows.find(({ charId }) => charId === character.id);
    const guild = world.part(Guilds).of(character.id);
    const first = rows[0] && world.characters.byNumber(rows[0].charId);
    return {
      power: rows.slice(0, SHOWN),
      guilds: guilds.slice(0, SHOWN),
      me: own ? { rank: own.rank, power: own.power } : null,
      myGuild: guild ? { rank: guilds.find(({ name }) => name === guild.name)?.rank, xp: guild.xp } : null,
      firstLook: first ? lookOf(first) : null,
      highlightTop: MEDALS,
      updatedAt: countedAt,
      nextAt: countedAt + COUNT_EVERY_MS,
    };
  }

  private count(): void {
    const { characters } = this.world;
    const guilds = this.world.part(Guilds);
    this.countedAt = Date.now();
    this.rows = ranked([...characters.all()].map((character) => ({ character, value: powerOf(character) }))).map(
      ({ rank, character, value }) => {
        const { id: charId, name, flag, cls, level } = character;
        const guild = guilds.of(charId)?.name ?? "";
        return { rank, charId, name, flag, cls, level, guild, power: Math.round(value) };
      },
    );
    this.guilds = guilds.ranking().map((guild, index) => {
      const rank = index + 1;
      const { name, members, xp } = guild;
      return {
        rank,
        name,
        level: guildLevel(guild),
        members: members.size,
        xp,
        ...(rank <= MEDALS && { badge: rank }),
      };
    });
  }
}

on("rankings", nothing, (player) => {
  player.send("rankings", player.world.part(Rankings).view(player.character));
});

on("rankingInspect", record({ charId: number }), (player, { charId }) => {
  const other = player.world.characters.byNumber(charId);
  if (!other) return refused("Bu oyuncu artık yok");
  player.send("inspect", inspected(`rank:${charId}`, other, player.world));
  return undefined;
});

on("leaderboards", nothing, (player) => {
  const { world, character } = player;
  world.part(Residents);
  const all = [...world.characters.all()];
  const board = (id: Leaderboard["id"], measure: (who: Character) => number, extra?: (who: Character) => object) => {
    const rows = ranked(
      all.map((who) => ({ character: who, value: measure(who) })).filter(({ value }) => value > 0),
    ).map(({ rank, value, character: who }): BoardRow & { id: number } => {
      const guild = world.part(Guilds).of(who.id)?.name ?? "";
      return { rank, value, id: who.id, name: who.name, cls: who.cls, level: who.level, guild, ...extra?.(who) };
    });
    return { id, rows: rows.slice(0, SHOWN), me: rows.find((row) => row.id === character.id) ?? null };
  };
  const boards = [
    board(
      "level",
      ({ level, xp }) => level + xp / 1e12,
      ({ level, xp }) => ({ value: level, sub: xp }),
    ),
    board("achievements", ({ id }) => world.part(Achievements).pointsOf(id)),
    board("worldBoss", ({ id }) => world.part(BossRecords).of(id)),
    warBoard(world, character),
  ];
  player.send("leaderboards", { boards });
});

function warBoard(world: World, character: Character): Leaderboard {
  const guilds = world.part(Guilds);
  const rows = guilds
    .ranking()
    .filter(({ wars }) => wars.wins > 0)
    .sort((a, b) => b.wars.wins - a.wars.wins)
    .map(({ name, members, wars }, index) => {
      return { rank: index + 1, name, value: wars.wins, losses: wars.losses, members: members.size };
    });
  const own = guilds.of(character.id)?.name;
  return { id: "guildWar", rows: rows.slice(0, SHOWN), me: rows.find(({ name }) => name === own) ?? null };
}

function ranked<T extends { value: number }>(rows: T[]): (T & { rank: number })[] {
  return rows.sort((a, b) => b.value - a.value).map((row, index) => ({ ...row, rank: index + 1 }));
}

function lookOf({ cls, equipped, costumes }: Character): CharacterLook {
  return {
    cls,
    armorId: equipped.armor?.itemId ?? "",
    costumeId: costumes.costume?.itemId ?? "",
    weaponId: equipped.weapon?.itemId ?? "",
    weaponPlus: equipped.weapon?.plus ?? 0,
    weaponLookId: costumes.weaponLook?.itemId ?? "",
    shieldId: equipped.shield?.itemId ?? "",
  };
}
