import { HORSE_COAT_LABELS, HORSE_COATS, HORSE_LOCKED_TEXT } from "#shared/character/mounts";
import type { MountView } from "#shared/protocol/self-view";
import type { HorseCoat } from "#shared/protocol/words";

export const STABLE_GREETING = "Atın hazır. İstersen tüyünü başka renge boyarım.";

/** Why the horse can't be called; null when it can. */
export function mountLockReason(mount: MountView | null | undefined): string | null {
  return mount?.owned ? null : HORSE_LOCKED_TEXT;
}

export interface CoatChoice {
  coat: HorseCoat;
  name: string;
  current: boolean;
  disabled: boolean;
}

export function coatPriceText(price: number): string {
  return `Renk değişimi: ${price} altın`;
}

/** Note for a horse whose coat is covered by a look. */
export function coatLookNote(look: string): string {
  const promise = "Boyadığım renk kaybolmaz: At Görünüşü'nü çıkarınca (Envanter) bu renk görünür.";
  return `Şu an atında ${look} var; herkes onu görür. ${promise}`;
}

export function coatChoices(mount: MountView, gold: number, price: number): CoatChoice[] {
  return HORSE_COATS.map((coat) => {
    const current = coat === mount.coat;
    return { coat, name: HORSE_COAT_LABELS[coat], current, disabled: current || gold < price };
  });
}
