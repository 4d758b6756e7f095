import type { GuildWarLive, GuildWarResult, WarPhase, WarSide } from "#shared/protocol/social/guild-war";
import type { CharId } from "#shared/protocol/words";
import type { Guild } from "./guilds";

export interface Declaration {
  from: Guild;
  to: Guild;
  wager: number;
  expiresAt: number;
}

export interface Warrior {
  name: string;
  side: WarSide;
  kills: number;
  deaths: number;
}

export interface War {
  /** Also the channel of its battlefield: below 0, so that players are offered no channels there. */
  id: number;
  guilds: [Guild, Guild];
  wager: number;
  phase: WarPhase;
  fightAt: number;
  endsAt: number;
  closesAt?: number;
  score: [number, number];
  warriors: Map<CharId, Warrior>;
  feed: GuildWarLive["feed"];
  result: GuildWarResult | null;
}

const PREPARE_MS = 30_000;
const FIGHT_MS = 5 * 60_000;

export const WAR_MINUTES = FIGHT_MS / 60_000;

export class GuildWars {
  readonly wars = new Set<War>();
  declarations: Declaration[] = [];
  /** How the last war ended, until the member has heard of it. */
  readonly unheard = new Map<CharId, string>();
  private lastId = 0;

  of(guild: Guild): War | undefined {
    return [...this.wars].find(({ guilds }) => guilds.includes(guild));
  }

  byNumber(id: number): War | undefined {
    return [...this.wars].find((war) => war.id === id);
  }

  begin({ from, to, wager }: Declaration): War {
    this.lastId -= 1;
    const fightAt = Date.now() + PREPARE_MS;
    const war: War = {
      id: this.lastId,
      guilds: [from, to],
      wager,
      phase: "prepare",
      fightAt,
      endsAt: fightAt + FIGHT_MS,
      score: [0, 0],
      warriors: new Map(),
      feed: [],
      result: null,
    };
    this.wars.add(war);
    this.declarations = this.declarations.filter(
      (open) => !war.guilds.includes(open.from) && !war.guilds.includes(open.to),
    );
    return war;
  }
}
