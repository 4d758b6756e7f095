import type { EventKind, ScheduledEvent } from "#shared/protocol/world/events";

const HOUR_MS = 3_600_000;

/** In turn, the last twenty minutes of every hour. */
const PROGRAMME: { kind: EventKind; name: string; factor: number }[] = [
  { kind: "tecrube", name: "Bilgelik Saati", factor: 1.5 },
  { kind: "altin", name: "Bereket Saati", factor: 1.5 },
  { kind: "dusme", name: "Ganimet Saati", factor: 1.5 },
  { kind: "metin", name: "Metin Yağmuru", factor: 2 },
];

export function runningEvents(now = Date.now()): ScheduledEvent[] {
  const hour = Math.floor(now / HOUR_MS);
  if (now - hour * HOUR_MS < (HOUR_MS * 2) / 3) return [];
  const event = PROGRAMME[hour % PROGRAMME.length]!;
  return [{ id: `${event.kind}_${hour}`, ...event, endsAt: (hour + 1) * HOUR_MS }];
}

export function eventFactor(kind: EventKind): number {
  return runningEvents().find((event) => event.kind === kind)?.factor ?? 1;
}
