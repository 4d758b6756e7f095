import type { Answer } from "./answers";
import type { Player } from "./player";

type Command = (player: Player, words: string) => Answer | undefined;

const commands = new Map<string, Command>();

/** `/word` in the chat, with what follows it. Two words are possible: "lonca davet". */
export function command(words: string[], act: Command): void {
  for (const word of words) {
    if (commands.has(word)) throw new Error(`Two features answer /${word}`);
    commands.set(word, act);
  }
}

/** Undefined when there is no such command. */
export function findCommand(line: string): { act: Command; words: string } | undefined {
  const [first = "", second = "", ...others] = line.split(/\s+/);
  const long = commands.get(`${first} ${second}`.toLocaleLowerCase("tr"));
  if (long) return { act: long, words: others.join(" ") };
  const short = commands.get(first.toLocaleLowerCase("tr"));
  return short && { act: short, words: [second, ...others].join(" ").trim() };
}
