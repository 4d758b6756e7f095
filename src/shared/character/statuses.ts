/** What monsters and skills lay on a character, as the room state and the bars above it show it. */

import type { StatusKind } from "#shared/protocol/words";

export const STATUS_NAMES: Record<StatusKind, string> = {
  poison: "Zehir",
  burn: "Yanma",
  bleed: "Kanama",
  slow: "Yavaşlama",
  silence: "Sessizlik",
};

export type StatusEffectId = StatusKind | "stun";

export const STATUS_EFFECTS: Record<StatusEffectId, { mark: string; title: string }> = {
  stun: { mark: "✶", title: "Sersemleme — hareket edemez, saldıramaz ve beceri kullanamazsın" },
  slow: { mark: "≋", title: "Yavaşlama — bir süre daha yavaş yürür ve daha yavaş vurursun" },
  poison: {
    mark: "☠",
    title: "Zehir — her saniye can kaybedersin; üst üste 3 kata kadar birikir. İksir zehri geçirmez",
  },
  burn: { mark: "♨", title: "Yanma — her saniye can kaybedersin" },
  bleed: { mark: "🩸", title: "Kanama — her saniye can kaybedersin ve can iksirleri yarı yarıya iyileştirir" },
  silence: { mark: "🔇", title: "Sessizlik — beceri kullanamazsın (düz vuruş serbest)" },
};

export function isStatusEffect(id: string): id is StatusEffectId {
  return Object.hasOwn(STATUS_EFFECTS, id);
}

/** Stacks by kind from "poison:3,slow". */
export function parseStatuses(text: string | null | undefined): Partial<Record<StatusKind, number>> {
  const statuses: Partial<Record<StatusKind, number>> = {};
  if (!text) return statuses;
  for (const entry of text.split(",")) {
    const [kind = "", stacks] = entry.split(":");
    if (Object.hasOwn(STATUS_NAMES, kind)) statuses[kind as StatusKind] = Math.max(1, Number(stacks) || 1);
  }
  return statuses;
}
