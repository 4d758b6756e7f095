import type { ItemInstance } from "#shared/protocol/items";
import type { GuildLogEntry, GuildRole } from "#shared/protocol/social/guild";
import type { GuildWarInfo } from "#shared/protocol/social/guild-war";
import type { CharId, GuildId } from "#shared/protocol/words";
import { TaskLog } from "./task-log";

export interface Member {
  rank: GuildRole;
  contribution: number;
  /** Taken out of the bank on that day. */
  taken: { day: number; gold: number; items: number };
}

export interface Guild {
  id: GuildId;
  name: string;
  xp: number;
  /** In the order in which they joined. */
  members: Map<CharId, Member>;
  applications: Set<CharId>;
  gold: number;
  bank: { id: number; item: ItemInstance }[];
  tasks: TaskLog;
  /** The newest first. */
  log: GuildLogEntry[];
  wars: GuildWarInfo["record"];
  /** The newest first. */
  history: GuildWarInfo["history"];
  /** Until when the guild rests after a war. */
  restsUntil: number;
}

export interface GuildInvite {
  guildId: GuildId;
  from: string;
  until: number;
}

const LOG_LENGTH = 60;
/** Experience at which each level begins. */
export const GUILD_LEVELS = [0, 1_000, 3_000, 7_000, 14_000, 25_000, 42_000, 68_000, 105_000, 160_000];

export class Guilds {
  private readonly byId = new Map<GuildId, Guild>();
  private readonly byMember = new Map<CharId, Guild>();
  private readonly invites = new Map<CharId, GuildInvite[]>();
  /** When somebody who left a guild may join another. */
  readonly freeAt = new Map<CharId, number>();
  private lastId = 0;

  found(name: string, leader: CharId): Guild {
    this.lastId += 1;
    const guild: Guild = {
      id: this.lastId,
      name,
      xp: 0,
      members: new Map(),
      applications: new Set(),
      gold: 0,
      bank: [],
      tasks: new TaskLog(),
      log: [],
      wars: { wins: 0, losses: 0, draws: 0 },
      history: [],
      restsUntil: 0,
    };
    this.byId.set(guild.id, guild);
    this.join(guild, leader, "leader");
    return guild;
  }

  of(id: CharId): Guild | undefined {
    return this.byMember.get(id);
  }

  byNumber(id: GuildId): Guild | undefined {
    return this.byId.get(id);
  }

  byName(name: string): Guild | undefined {
    const wanted = name.toLocaleLowerCase("tr");
    return [...this.byId.values()].find((guild) => guild.name.toLocaleLowerCase("tr") === wanted);
  }

  /** The guilds that have not yet answered the character's application. */
  appliedTo(id: CharId): Guild[] {
    return [...this.byId.values()].filter(({ applications }) => applications.has(id));
  }

  /** The best first. */
  ranking(): Guild[] {
    return [...this.byId.values()].sort((a, b) => b.xp - a.xp || a.id - b.id);
  }

  join(guild: Guild, id: CharId, rank: GuildRole = "member"): void {
    guild.members.set(id, { rank, contribution: 0, taken: { day: 0, gold: 0, items: 0 } });
    this.byMember.set(id, guild);
    this.invites.delete(id);
    for (const other of this.byId.values()) other.applications.delete(id);
  }

  /** After its leader a deputy leads the guild, or who has been there longest. It ends with its last member. */
  leave(id: CharId): void {
    const guild = this.of(id);
    if (!guild) return;
    this.byMember.delete(id);
    guild.members.delete(id);
    const members = [...guild.members.values()];
    const next = members.find(({ rank }) => rank === "officer") ?? members[0];
    if (!next) this.byId.delete(guild.id);
    else if (members.every(({ rank }) => rank !== "leader")) next.rank = "leader";
  }

  invitesOf(id: CharId): GuildInvite[] {
    const now = Date.now();
    return (this.invites.get(id) ?? []).filter(({ guildId, until }) => until > now && this.byId.has(guildId));
  }

  invite(id: CharId, invite: GuildInvite): void {
    this.dropInvite(id, invite.guildId);
    this.invites.set(id, [...this.invitesOf(id), invite]);
  }

  dropInvite(id: CharId, guildId: GuildId): void {
    this.invites.set(
      id,
      this.invitesOf(id).filter((invite) => invite.guildId !== guildId),
    );
  }
}

export function note({ log }: Guild, entry: Pick<GuildLogEntry, "action" | "name"> & Partial<GuildLogEntry>): void {
  log.unshift({ at: Date.now(), gold: 0, item: "", ...entry });
  log.length = Math.min(log.length, LOG_LENGTH);
}

/** From 1. */
export function guildLevel({ xp }: Guild): number {
  return GUILD_LEVELS.findLastIndex((from) => xp >= from) + 1;
}

export function guildXpBonus(guild: Guild): number {
  return (guildLevel(guild) - 1) * 1.5;
}
