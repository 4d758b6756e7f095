import { parseStatuses, STATUS_EFFECTS, STATUS_NAMES } from "#shared/character/statuses";
import type { StatusKind } from "#shared/protocol/words";

export interface StatusMark {
  mark: string;
  title: string;
  debuff: boolean;
}

/** A boss's slowness is among the buffs and in `status`; one mark is enough. */
const UNMARKED_BUFF = "boss_slow";

/** What acts on a player, from the texts of his state: buffs first. */
export function statusMarks(
  buffs: string,
  stunned: boolean,
  buffName: (id: string) => string,
  status: string,
): StatusMark[] {
  const marks: StatusMark[] = [];
  for (const id of buffs.split(",")) {
    if (!id || id === UNMARKED_BUFF) continue;
    const title = buffName(id);
    const [first = "?"] = title;
    marks.push({ mark: first.toLocaleUpperCase("tr"), title, debuff: false });
  }
  if (stunned) marks.push({ mark: STATUS_EFFECTS.stun.mark, title: "Sersemlemiş", debuff: true });
  for (const [kind, stacks] of Object.entries(parseStatuses(status)) as [StatusKind, number][]) {
    const title = stacks > 1 ? `${STATUS_NAMES[kind]} ×${stacks}` : STATUS_NAMES[kind];
    marks.push({ mark: STATUS_EFFECTS[kind].mark, title, debuff: true });
  }
  return marks;
}
