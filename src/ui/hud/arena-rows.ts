/** The daily fights as the teleporter lists them: when, and why one cannot go there. */

import type { ServerTime } from "#shared/protocol/words";
import type { ArenaEvent } from "#shared/protocol/world/arena";
import { formatMinSec } from "#shared/time-texts";

export interface ArenaEventRow {
  kind: string;
  name: string;
  when: string;
  /** Why it cannot be entered. */
  disabled: string | null;
}

const istanbulClock = new Intl.DateTimeFormat("tr-TR", {
  hour: "2-digit",
  minute: "2-digit",
  timeZone: "Europe/Istanbul",
});

const istanbulTime = (time: ServerTime): string => istanbulClock.format(time);

export function arenaEventRows(events: readonly ArenaEvent[], now: ServerTime, vip: boolean): ArenaEventRow[] {
  return events.map((event) => ({
    kind: event.kind,
    name: event.name,
    when: whenText(event, now),
    disabled: refusal(event, vip),
  }));
}

function whenText({ phase, bossName, startsAt, endsAt, opensAt }: ArenaEvent, now: ServerTime): string {
  const start = istanbulTime(startsAt);
  if (phase === "gathering") return `${bossName} uyanıyor: ${start} · ${formatClock(startsAt - now)}`;
  if (phase === "fight") return `Savaş sürüyor · ${formatClock(endsAt - now)} kaldı`;
  if (phase === "over") return "Bugünkü savaş bitti";
  return `Her gün saat ${start} · açılış ${istanbulTime(opensAt)}`;
}

function refusal({ open, phase, vipOnly }: ArenaEvent, vip: boolean): string | null {
  if (!open) return phase === "over" ? "Bitti" : "Kapalı";
  return vipOnly && !vip ? "Yalnız VIP" : null;
}

/** m:ss, from one hour h:mm:ss. */
export function formatClock(ms: number): string {
  const hours = Math.floor(Math.ceil(ms / 1000) / 3600);
  return hours < 1 ? formatMinSec(ms) : `${hours}:${formatMinSec(ms - hours * 3_600_000).padStart(5, "0")}`;
}
