/** Choosing first the item that gives its enchantments, then the one that gets them. */
import { enchantGapText, exceedsEnchantGap } from "#shared/items/smith-scaling";
import type { DetailLine } from "#ui/frame/dialogs";
import type { PickedItem } from "./picked-item";

export const NOT_EQUIPMENT_TEXT = "Bir ekipman seçmelisin";

const PROMPTS = {
  idle: null,
  source: "Aktarma: efsunları alınacak eşyayı seç",
  target: "Aktarma: efsunların gideceği eşyayı seç",
};

export class EnchantTransfer {
  private stage: keyof typeof PROMPTS = "idle";
  private source: PickedItem | null = null;
  private target: PickedItem | null = null;

  /** `maxLevelGap`: how many levels higher the item may be that gets the enchantments. */
  constructor(private readonly maxLevelGap = 10) {}

  get active(): boolean {
    return this.stage !== "idle";
  }

  /** For the banner of the inventory. */
  get prompt(): string | null {
    return PROMPTS[this.stage];
  }

  begin(): void {
    this.cancel();
    this.stage = "source";
  }

  /** The text says why the item will not do. */
  pick(item: PickedItem): string | null {
    if (item.slot === "material") return NOT_EQUIPMENT_TEXT;
    if (this.stage === "source") return this.pickSource(item);
    return this.stage === "target" && this.source ? this.pickTarget(item, this.source) : null;
  }

  /** Both items, once; the transfer is over with that. Null while one is missing. */
  confirm(): { source: PickedItem; target: PickedItem } | null {
    const { source, target } = this;
    if (!source || !target) return null;
    this.cancel();
    return { source, target };
  }

  cancel(): void {
    this.stage = "idle";
    this.source = null;
    this.target = null;
  }

  private pickSource(item: PickedItem): string | null {
    if (item.bonusCount === 0) return "Kaynak eşyada efsun yok";
    this.source = item;
    this.stage = "target";
    return null;
  }

  private pickTarget(item: PickedItem, source: PickedItem): string | null {
    if (item.uid === source.uid) return "Kaynak ve hedef aynı eşya olamaz";
    if (item.slot !== source.slot) return "Efsunlar yalnızca aynı türde eşyaya aktarılabilir";
    const { maxLevelGap } = this;
    if (exceedsEnchantGap(source.levelReq, item.levelReq, maxLevelGap)) {
      return enchantGapText(source.levelReq, item.levelReq, maxLevelGap);
    }
    this.target = item;
    return null;
  }
}

export function transferConfirmLines(source: PickedItem, target: PickedItem): DetailLine[] {
  const label = ({ name, plus }: PickedItem) => (plus > 0 ? `${name} +${plus}` : name);
  const lost: DetailLine[] = target.bonusLines.map((text) => ({ text, danger: true }));
  return [
    `Kaynak: ${label(source)} (${source.bonusCount} efsun)`,
    `Hedef: ${label(target)}`,
    ...(lost.length > 0 ? ["Silinecek efsunlar:", ...lost] : ["Hedefte efsun yok"]),
  ];
}
