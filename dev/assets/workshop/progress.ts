/** A bar that fills, or plain lines where the output is no terminal. */

const WIDTH = 32;

export class Progress {
  private done = 0;

  constructor(private readonly total: number) {}

  step(name: string): void {
    this.done++;
    const count = `${this.done}/${this.total}`;
    const filled = Math.round((this.done / this.total) * WIDTH);
    const bar = `\r\x1b[K${"█".repeat(filled)}${"░".repeat(WIDTH - filled)}`;
    process.stdout.write(process.stdout.isTTY ? `${bar} ${count} ${name}` : `${count} ${name}\n`);
  }

  end(): void {
    if (process.stdout.isTTY && this.total) process.stdout.write("\n");
  }
}
