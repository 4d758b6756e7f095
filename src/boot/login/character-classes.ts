import { CLASS_NAMES } from "#shared/character/classes";
import type { ClassId } from "#shared/protocol/words";

/** The classes as the start-up screens show them. The first one is preselected for a new character. */
export const CHARACTER_CLASSES: readonly { id: ClassId; name: string; text: string; glyph: string }[] = [
  {
    id: "warrior",
    name: CLASS_NAMES.warrior,
    text: "En dayanıklı sınıf: yüksek can ve savunma, geniş alan saldırıları",
    glyph: "⚔",
  },
  {
    id: "assassin",
    name: CLASS_NAMES.assassin,
    text: "Kritik vuruş ustası: tek hedefte en çok hasar; canı az, kalabalıkta yavaş",
    glyph: "🗡",
  },
  {
    id: "mage",
    name: CLASS_NAMES.mage,
    text: "Uzaktan vurur, kalabalığı en iyi o temizler: ateş, buz, şimşek ve kan büyüsü; canı ve savunması en düşük",
    glyph: "🔮",
  },
];
