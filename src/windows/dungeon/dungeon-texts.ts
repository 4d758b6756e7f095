/** What the gate keeper, the progress strip and the questions of a dungeon say. */
import { goldAmountText } from "#shared/number-texts";
import type { DungeonGateInfo, DungeonPrompt, DungeonRun } from "#shared/protocol/world/dungeon";
import { DUNGEON_OVERLEVEL_TEXT, DUNGEON_STAGE_COUNT, DUNGEON_STAGE_NAMES } from "#shared/quests/dungeon-texts";
import type { QuestionTexts } from "#ui/frame/dialogs";

/** The highest level: a range up to it is shown as "from level … on". */
const TOP_LEVEL = 99;

export function levelBandText({ minLevel, maxLevel }: Pick<DungeonGateInfo, "minLevel" | "maxLevel">): string {
  return maxLevel >= TOP_LEVEL ? `Sv. ${minLevel}+` : `Sv. ${minLevel}–${maxLevel}`;
}

export function stageName(stage: number): string {
  return DUNGEON_STAGE_NAMES[Math.min(stage, DUNGEON_STAGE_COUNT) - 1] ?? "";
}

export function dungeonStageText({
  cleared,
  stage,
  wave,
  waves,
}: Pick<DungeonRun, "cleared" | "stage" | "wave" | "waves">): string {
  if (cleared) return "Tamamlandı";
  const progress = stage === 1 && waves > 1 ? ` (${Math.max(1, wave)}/${waves})` : "";
  return `Bölüm ${stage}/${DUNGEON_STAGE_COUNT} · ${stageName(stage)}${progress}`;
}

export function stageTexts({ bosses }: DungeonGateInfo): string[] {
  const [waves, stone, mid, final] = DUNGEON_STAGE_NAMES;
  return [
    `${waves}: dalga dalga canavar`,
    `${stone}: ${bosses.stone}`,
    `${mid}: ${bosses.mid}`,
    `${final}: ${bosses.final}`,
  ];
}

export function ruleTexts({ timeLimitMinutes, entryRange, cooldownMinutes, overLevel }: DungeonGateInfo): string[] {
  return [
    `Süre ${timeLimitMinutes} dakika; süre dolarsa kasabaya dönersin, son boss ödülü verilmez.`,
    `Grupla: lider konuşur, herkes ${entryRange} m içinde olmalı; her üyeye sorulur.`,
    "Her öldürmede herkes tam tecrübe alır; ara ve son boss'ta herkese kendi sandığı.",
    `Bitirince bu zindan için ${cooldownMinutes} dakika bekleme.`,
    `Sv. ${overLevel} ve üstü yardım edebilir ama sandık ve tecrübe alamaz.`,
  ];
}

export function feeText(fee: number): string {
  return fee > 0
    ? `Giriş ücreti: ${goldAmountText(fee)} (her üye kendisi öder; çıkınca geri verilmez)`
    : "Giriş ücretsiz";
}

/** What the enter button says, and whether it can be pressed. */
export function entryButton(
  fee: number,
  gold: number,
  party: { size: number; leader: boolean },
): { text: string; enabled: boolean } {
  const price = fee > 0 ? ` · ${goldAmountText(fee)}` : "";
  if (party.size > 1 && !party.leader) return { text: "Grubu yalnız lider götürebilir", enabled: false };
  if (gold < fee) return { text: `Yetersiz altın (${goldAmountText(fee)} gerekli)`, enabled: false };
  if (party.size > 1) return { text: `Grubu Götür (${party.size} kişi)${price}`, enabled: true };
  return { text: `Gir${price}`, enabled: true };
}

export function promptTexts({ leader, name, ms, fee, overLevel }: DungeonPrompt): QuestionTexts {
  return {
    question: `${leader} grubu ${name} zindanına götürüyor. Gelecek misin?`,
    lines: [
      ...(overLevel ? [{ text: DUNGEON_OVERLEVEL_TEXT, danger: true }] : []),
      fee > 0
        ? `Giriş ücreti: ${goldAmountText(fee)} (girince senden alınır; çıkınca geri verilmez).`
        : "Giriş ücretsiz.",
      `${Math.round(ms / 1000)} saniye içinde cevap ver; cevap vermezsen giremezsin.`,
    ],
    yes: fee > 0 ? `Gir (${goldAmountText(fee)})` : "Gir",
  };
}
