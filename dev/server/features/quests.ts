import { countItem } from "#shared/items/bag";
import type { QuestDef, QuestNpcRole, QuestStep } from "#shared/protocol/catalogue/quests";
import type { Point } from "#shared/protocol/words";
import { effectiveQuestProgress, questGiverNpc, questStatus, questTargetNpc } from "#shared/quests/quests";
import { id, record } from "../checks";
import { xpToNext } from "../content/classes";
import { ITEMS } from "../content/items/catalogue";
import { QUESTS } from "../content/quests";
import { done, refused } from "../room/answers";
import { happened, when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { grantXp } from "../simulation/experience";
import type { Monster } from "../simulation/monster";
import { exchange, newItem } from "../store/bag";
import type { Character } from "../store/character";

const chain = record({ chain: id });
const UNKNOWN = "Böyle bir görev yok";

on("questAccept", chain, (player, { chain: wanted }) => {
  const { character } = player;
  const quest = QUESTS.find((known) => known.id === wanted);
  if (!quest) return refused(UNKNOWN);
  if (!isWith(player, quest, questGiverNpc(quest))) return refused(`${quest.giver} seni duyamıyor, yanına git`);
  const { status, step } = questStatus(quest, viewOf(character));
  if (status === "locked") return refused(`Bu görev için en az Sv. ${step?.minLevel} olmalısın`);
  if (status !== "available" || !step) return refused("Bu görev şimdi alınamaz");
  character.quests[quest.id] = { step: step.step, active: true, count: 0 };
  return done({ message: `Görev alındı: ${step.title}` });
});

on("questTurnIn", chain, (player, { chain: wanted }) => {
  const { character } = player;
  const quest = QUESTS.find((known) => known.id === wanted);
  if (!quest) return refused(UNKNOWN);
  const { status, step } = questStatus(quest, viewOf(character));
  if (status !== "ready" || !step) return refused("Bu görev henüz tamam değil");
  if (!isWith(player, quest, questTargetNpc(step))) return refused("Görevi teslim edeceğin kişinin yanına git");
  const taken = step.objective === "collect" ? [{ itemId: step.target, qty: takenBy(step, character) }] : [];
  const given = step.rewardItem && step.rewardQty ? [newItem(step.rewardItem, step.rewardQty)] : [];
  if (!exchange(character, taken, given)) return refused("Çantanda ödüle yer yok");
  const isLast = step.step === quest.steps.length;
  character.quests[quest.id] = {
    step: step.step + 1,
    active: false,
    count: 0,
    ...(isLast && { doneAt: Date.now() }),
  };
  reward(player, step);
  happened("did", player, "quest");
  return done({ message: isLast ? `${quest.name} tamamlandı!` : `Tamamlandı: ${step.title}` });
});

on("questAbandon", chain, ({ character }, { chain: wanted }) => {
  const quest = QUESTS.find((known) => known.id === wanted);
  const progress = quest && effectiveQuestProgress(quest, character, Date.now());
  if (!quest || !progress?.active) return refused("Bu görev sende değil");
  character.quests[quest.id] = { ...progress, active: false, count: 0 };
  return done({ message: `Görev bırakıldı: ${quest.name}` });
});

when("killed", (player, monster) => {
  for (const quest of QUESTS) {
    const progress = player.character.quests[quest.id];
    const step = quest.steps[(progress?.step ?? 0) - 1];
    if (!progress?.active || !step || progress.count >= step.count || !counts(step, monster)) continue;
    progress.count += 1;
    player.changed();
  }
});

function counts({ objective, target }: QuestStep, { type, def }: Monster): boolean {
  if (objective !== "kill" && objective !== "boss" && objective !== "stone") return false;
  return target === "*" ? def.kind === "normal" : target === type;
}

function reward(player: Player, step: QuestStep): void {
  const { character } = player;
  const { rewardXp = 0, rewardXpPct = 0, rewardGold = 0, rewardUnlock, costGold = 0 } = step;
  character.gold += rewardGold - costGold;
  if (rewardUnlock === "mount") character.mount.owned = true;
  grantXp(player, rewardXp + Math.round((xpToNext(character.level) * rewardXpPct) / 100));
}

/** Of items that only the quest needs, all are taken: the player could neither sell nor destroy the rest. */
function takenBy({ target, count }: QuestStep, { bag }: Character): number {
  return ITEMS[target]?.price === 0 ? countItem(bag, target) : count;
}

const PLACES: Record<QuestNpcRole, (info: Player["room"]["info"]) => Point | undefined> = {
  quest: ({ questNpc }) => questNpc,
  npc: ({ npc }) => npc,
  teleporter: ({ teleporter }) => teleporter,
  stable: ({ stable }) => stable,
  merchant: ({ merchant }) => merchant,
  crafter: ({ crafter }) => crafter,
};

function isWith(player: Player, quest: QuestDef, role: QuestNpcRole): boolean {
  const { map, info } = player.room;
  return map.id === quest.map && player.isNear(PLACES[role](info));
}

function viewOf({ quests, bag, level, equipped, gold }: Character) {
  return { quests, inventory: bag, level, equipped, gold };
}
