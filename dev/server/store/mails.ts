import type { MailEntry } from "#shared/protocol/social/mail";
import type { CharId } from "#shared/protocol/words";

export const INBOX_MAX = 50;
export const KEPT_DAYS = 7;
/** Of the game's own letters. No character can be called so. */
export const GAME_SENDER = "Zevra";

export interface Mail extends Omit<MailEntry, "leftMs"> {
  /** Null for the system's. */
  senderId: CharId | null;
  endsAt: number;
}

export type NewMail = Pick<Mail, "kind" | "from" | "senderId" | "subject" | "body" | "gold" | "items">;

export class Mails {
  private readonly boxes = new Map<CharId, Mail[]>();
  private lastId = 0;

  /** The newest first. */
  of(owner: CharId): Mail[] {
    return this.boxes.get(owner) ?? [];
  }

  put(owner: CharId, letter: NewMail): void {
    this.lastId += 1;
    const sentAt = Date.now();
    const mail = { ...letter, id: this.lastId, sentAt, endsAt: sentAt + KEPT_DAYS * 86_400_000, read: false };
    this.boxes.set(owner, [mail, ...this.of(owner)]);
  }

  remove(owner: CharId, mail: Mail): void {
    this.boxes.set(
      owner,
      this.of(owner).filter((other) => other !== mail),
    );
  }

  unread(owner: CharId): number {
    return this.of(owner).filter(({ read }) => !read).length;
  }

  /** Takes the expired mails out of the boxes. */
  takeExpired(now: number): { owner: CharId; mail: Mail }[] {
    const expired = [...this.boxes].flatMap(([owner, mails]) =>
      mails.filter(({ endsAt }) => endsAt <= now).map((mail) => ({ owner, mail })),
    );
    for (const { owner, mail } of expired) this.remove(owner, mail);
    return expired;
  }
}
