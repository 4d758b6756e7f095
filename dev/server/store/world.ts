import type { CharId } from "#shared/protocol/words";
import { happened } from "../room/events";
import type { Player } from "../room/player";
import { type Account, Accounts } from "./accounts";
import type { Character } from "./character";
import { Characters } from "./characters";
import { Outbox } from "./outbox";
import { Sessions } from "./sessions";

type Part<T> = new (world: World) => T;

/**
 * Everything that outlives a connection, one for the process: a change of map closes one room and joins another, and
 * all must still be there. A restart forgets it.
 */
export class World {
  readonly accounts = new Accounts();
  readonly characters = new Characters();
  readonly sessions = new Sessions();
  readonly outbox: Outbox;
  /** Who is in a room right now. */
  readonly online = new Map<CharId, Player>();
  /** Address of the page, for links in e-mails. */
  url = "";
  private readonly parts = new Map<Part<unknown>, unknown>();
  private readonly upkeep = setInterval(() => this.tidy(), 60_000).unref();

  constructor(mailFolder?: string) {
    this.outbox = new Outbox(mailFolder);
  }

  /** The store of a subject, made when it is first asked for: `world.part(Guilds)`. */
  part<T>(subject: Part<T>): T {
    if (!this.parts.has(subject)) this.parts.set(subject, new subject(this));
    return this.parts.get(subject) as T;
  }

  playerNamed(name: string): Player | undefined {
    const character = this.characters.byName(name);
    return character && this.online.get(character.id);
  }

  /** Brings a character into any state, whether it is played right now or not. */
  change(name: string, edit: (character: Character) => void): void {
    const character = this.characters.byName(name);
    if (!character) throw new Error(`Unknown character: ${name}`);
    edit(character);
    this.online.get(character.id)?.refresh();
  }

  /** Signs an account out everywhere but in one session, and out of the world. */
  signOut(account: Account, reason: string, except?: Parameters<Sessions["endAll"]>[1]): void {
    this.sessions.endAll(account, except);
    for (const { id } of account.characters) {
      const player = this.online.get(id);
      if (player && player.session !== except) player.kick(reason);
    }
  }

  stop(): void {
    clearInterval(this.upkeep);
  }

  /** Forgets what has run out, and accounts whose deletion has become final. */
  tidy(now = Date.now()): void {
    this.sessions.dropExpired();
    for (const account of this.accounts.due(now)) {
      this.signOut(account, "Hesabın silindi");
      for (const character of account.characters) {
        happened("deleted", this, character);
        this.characters.remove(character);
      }
      this.accounts.remove(account);
    }
  }
}
