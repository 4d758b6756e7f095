import { randomUUID } from "node:crypto";
import { mkdir, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";

/**
 * E-mails end as files. A recovery link opens an account, so they lie outside the project, whose files the server hands
 * out, and the log names only the file.
 */
export class Outbox {
  private sent = 0;

  constructor(private readonly folder = join(tmpdir(), `zevra-mail-${randomUUID()}`)) {}

  async send(to: string, subject: string, body: string): Promise<void> {
    await mkdir(this.folder, { recursive: true, mode: 0o700 });
    this.sent += 1;
    const file = join(this.folder, `${Date.now()}-${this.sent}.txt`);
    await writeFile(file, `Kime: ${to}\nKonu: ${subject}\n\n${body}\n`, { mode: 0o600 });
    console.log(`E-posta yazıldı: ${file}`);
  }
}
