import type { ArenaEvent } from "#shared/protocol/world/arena";

const HOUR_MS = 3_600_000;
const MINUTE_MS = 60_000;

export interface ArenaPlan {
  kind: string;
  name: string;
  bossName: string;
  boss: string;
  vipOnly: boolean;
  /** Minute of every hour at which the gates open; real days are too long for trying. */
  minute: number;
}

export const ARENA_PLANS: ArenaPlan[] = [
  { kind: "ejder", name: "Ejder Arenası", bossName: "Altın Ejder", boss: "gold_dragon", vipOnly: false, minute: 0 },
  {
    kind: "karanlik",
    name: "Karanlık Arena",
    bossName: "Karanlık Ejder",
    boss: "black_dragon",
    vipOnly: false,
    minute: 20,
  },
  { kind: "vip", name: "VIP Arenası", bossName: "Boşluk Ejderi", boss: "void_dragon", vipOnly: true, minute: 40 },
];

const GATHERING_MS = 3 * MINUTE_MS;
const FIGHT_MS = 12 * MINUTE_MS;
/** After the fight, before everybody is sent home. */
export const FAREWELL_MS = MINUTE_MS;

/** The fight that runs, or the next one. */
export function arenaEvent({ kind, name, bossName, vipOnly, minute }: ArenaPlan, now: number): ArenaEvent {
  const offset = minute * MINUTE_MS;
  const lastOver = now - GATHERING_MS - FIGHT_MS - offset;
  const opensAt = (Math.floor(lastOver / HOUR_MS) + 1) * HOUR_MS + offset;
  const startsAt = opensAt + GATHERING_MS;
  const endsAt = startsAt + FIGHT_MS;
  let phase: ArenaEvent["phase"] = "closed";
  if (now >= startsAt) phase = "fight";
  else if (now >= opensAt) phase = "gathering";
  const open = phase === "gathering" || phase === "fight";
  return { kind, name, bossName, vipOnly, opensAt, startsAt, endsAt, phase, open };
}
