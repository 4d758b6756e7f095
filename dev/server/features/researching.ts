import { goldAmountText } from "#shared/number-texts";
import {
  nextResearchEntry,
  researchHandInStatus,
  researchSkipStatus,
  researchTakeStatus,
} from "#shared/quests/research";
import { nothing } from "../checks";
import { RESEARCH } from "../content/research";
import { done, refused } from "../room/answers";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { takeFromBag } from "../store/bag";

const HOUR = 3_600_000;
const TEXTS = {
  all_done: "Bütün araştırmalar bitti",
  taken: "Bu araştırma zaten sende",
  level: "Bu araştırma için seviyen yetersiz",
  not_taken: "Önce araştırmayı al",
  cooldown: "Bilgin önceki parçayı inceliyor",
  no_item: "Çantanda istenen parça yok",
  no_wait: "Beklenecek bir şey yok",
  not_allowed: "Bu bekleme geçilemez",
  gold: "Yeterli altının yok",
};

on("researchStart", nothing, (player) => {
  const { research, level } = player.character;
  const refusal = whyAway(player) ?? textOf(researchTakeStatus(RESEARCH, research, level));
  if (refusal) return refused(refusal);
  research.active = true;
  return done({ message: `Araştırma başladı: ${nextResearchEntry(RESEARCH, research)?.name}` });
});

on("researchHandIn", nothing, (player) => {
  const { character } = player;
  const { research, level, bag } = character;
  const refusal = whyAway(player) ?? textOf(researchHandInStatus(RESEARCH, research, level, bag, Date.now()));
  const entry = nextResearchEntry(RESEARCH, research);
  if (refusal || !entry || !takeFromBag(character, entry.itemId, 1)) return refused(refusal ?? TEXTS.no_item);
  research.nextAt = Date.now() + entry.cooldownHours * HOUR;
  if (Math.random() * 100 >= entry.successPercent)
    return done({ success: false, message: `Bilgin parçayı beğenmedi: ${entry.itemName}` });
  research.handed += 1;
  if (research.handed < entry.count)
    return done({ success: true, message: `Parça kabul edildi (${research.handed}/${entry.count})` });
  character.research = { done: [...research.done, entry.id], active: false, handed: 0, nextAt: 0 };
  character.gold += entry.gold;
  const { id, value } = entry.bonus;
  const earlier = character.permanent.find((bonus) => bonus.id === id);
  if (earlier) earlier.value += value;
  else character.permanent.push({ id, value });
  player.refresh();
  const pay = entry.gold > 0 ? ` +${goldAmountText(entry.gold)}` : "";
  return done({ success: true, message: `Araştırma tamamlandı: ${entry.name}!${pay}` });
});

on("researchSkip", nothing, (player) => {
  const { character } = player;
  const { research, gold } = character;
  const refusal = whyAway(player) ?? textOf(researchSkipStatus(RESEARCH, research, gold, Date.now()));
  if (refusal) return refused(refusal);
  character.gold -= nextResearchEntry(RESEARCH, research)?.skipGold ?? 0;
  research.nextAt = 0;
  return done({ message: "Bilgin incelemeyi bitirdi" });
});

function whyAway(player: Player): string | null {
  return player.isNear(player.room.info.scholar) ? null : "Bilgin'in yanına git";
}

function textOf(code: keyof typeof TEXTS | null): string | null {
  return code && TEXTS[code];
}
