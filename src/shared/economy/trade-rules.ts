/** Why players may not trade with each other now. */

import { ownEntry } from "#shared/own-entry";

export const PLAYER_OFFLINE_TEXT = "Oyuncu çevrimiçi değil.";
const NO_TRADE_IN_DUEL_TEXT = "Düello sırasında ticaret yapamazsın.";
export const OFFER_CHANGED_TEXT = "Teklif değişti";
/** How long a request waits for an answer. */
export const TRADE_REQUEST_MS = 30_000;

const REFUSALS = {
  /** Refused without a word. */
  send: () => "",
  self: () => "Kendinle ticaret yapamazsın.",
  offline: () => PLAYER_OFFLINE_TEXT,
  blocked: () => "Bu oyuncuyu engelledin. Önce engeli kaldır.",
  same_account: () => "Kendi karakterlerin arasında ticaret yapamazsın.",
  other_map: (name: string) => `${name} başka bir haritada. Ticaret için yan yana olmalısınız.`,
  dead: () => "Ölüyken ticaret yapamazsın.",
  target_dead: (name: string) => `${name} şu an ölü, ticaret yapamaz.`,
  far: (name: string) => `${name} çok uzakta. Ticaret için yanına git (en fazla 6 metre).`,
  busy: () => "Zaten bir ticaretin açık.",
  target_busy: (name: string) => `${name} şu an başka biriyle ticaret yapıyor.`,
  arena: () => "Arenada ticaret yapılamaz.",
  target_arena: (name: string) => `${name} arenada, orada ticaret yapılamaz.`,
  duel: () => NO_TRADE_IN_DUEL_TEXT,
  target_duel: (name: string) => `${name} şu an düelloda, ticaret yapamaz.`,
  pending: (name: string) => `${name} adlı oyuncuya zaten ticaret isteği gönderdin, cevabı bekleniyor.`,
};

export type TradeRefusal = keyof typeof REFUSALS;

/** `name` is the other player's. A code without a text says nothing. */
export function tradeRefusalText(code: TradeRefusal | (string & {}), name: string): string {
  return ownEntry<(name: string) => string>(REFUSALS, code)?.(name) ?? "";
}
