import type { BanInfo } from "#shared/protocol/http";
import type { Character } from "./character";
import type { PasswordHash } from "./passwords";

export interface Account {
  id: number;
  username: string;
  /** Null when none is stored. */
  email: string | null;
  password: PasswordHash;
  ban: BanInfo | null;
  /** When a requested deletion becomes final; 0 without a request. */
  deletionDueAt: number;
  characters: Character[];
  /** The character that was chosen last. */
  current: Character | null;
  /** Ejder Parası. */
  premium: number;
  vipUntil: number;
  vipPoints: number;
}

export const DELETION_GRACE_DAYS = 14;

export class Accounts {
  private readonly byId = new Map<number, Account>();
  private nextId = 1;

  add(username: string, email: string, password: PasswordHash): Account {
    const account: Account = {
      id: this.nextId++,
      username,
      email,
      password,
      ban: null,
      deletionDueAt: 0,
      characters: [],
      current: null,
      premium: 5_000,
      vipUntil: 0,
      vipPoints: 0,
    };
    this.byId.set(account.id, account);
    return account;
  }

  byName(username: string): Account | undefined {
    const wanted = username.toLowerCase();
    return this.first((account) => account.username.toLowerCase() === wanted);
  }

  byEmail(email: string): Account | undefined {
    const wanted = email.toLowerCase();
    return this.first((account) => account.email?.toLowerCase() === wanted);
  }

  remove(account: Account): void {
    this.byId.delete(account.id);
  }

  /** Accounts whose deletion has become final. */
  due(now: number): Account[] {
    return [...this.byId.values()].filter(({ deletionDueAt }) => deletionDueAt > 0 && deletionDueAt <= now);
  }

  private first(test: (account: Account) => boolean): Account | undefined {
    for (const account of this.byId.values()) if (test(account)) return account;
    return undefined;
  }
}

/** The ban, as long as it lasts. */
export function activeBan(account: Account, now = Date.now()): BanInfo | null {
  const { ban } = account;
  return ban && (ban.until === 0 || ban.until > now) ? ban : null;
}
