import { createHash, randomBytes } from "node:crypto";

/** Random tokens and what each stands for. Only their digests are kept. */
export class TokenBook<T> {
  private readonly entries = new Map<string, { value: T; expiresAt: number }>();

  constructor(private readonly lifetimeMs: number) {}

  /** 64 lower-case hexadecimal digits. */
  issue(value: T): string {
    const token = randomBytes(32).toString("hex");
    this.entries.set(digest(token), { value, expiresAt: Date.now() + this.lifetimeMs });
    return token;
  }

  find(token: string): T | undefined {
    const entry = this.entries.get(digest(token));
    return entry && entry.expiresAt > Date.now() ? entry.value : undefined;
  }

  revoke(token: string): void {
    this.entries.delete(digest(token));
  }

  /** Lets the token live a little longer: the answer that brings its successor can get lost. */
  retire(token: string, graceMs: number): void {
    const entry = this.entries.get(digest(token));
    if (entry) entry.expiresAt = Math.min(entry.expiresAt, Date.now() + graceMs);
  }

  revokeWhere(test: (value: T) => boolean): void {
    for (const [key, { value }] of this.entries) if (test(value)) this.entries.delete(key);
  }

  dropExpired(): void {
    const now = Date.now();
    for (const [key, { expiresAt }] of this.entries) if (expiresAt <= now) this.entries.delete(key);
  }
}

function digest(token: string): string {
  return createHash("sha256").update(token).digest("base64");
}
