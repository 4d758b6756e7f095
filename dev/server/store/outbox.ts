import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";

/** E-mails end as files. The log names the file only: a recovery link opens an account. */
export class Outbox {
  private sent = 0;

  constructor(private readonly folder: string) {}

  async send(to: string, subject: string, body: string): Promise<void> {
    await mkdir(this.folder, { recursive: true });
    this.sent += 1;
    const file = join(this.folder, `${Date.now()}-${this.sent}.txt`);
    await writeFile(file, `Kime: ${to}\nKonu: ${subject}\n\n${body}\n`, { mode: 0o600 });
    console.log(`E-posta yazıldı: ${file}`);
  }
}
