import {
  rankChance,
  rankName,
  rankStep,
  SKILL_RANK_REFUSAL_TEXTS,
  skillRankRefusal,
} from "#shared/character/skill-ranks";
import { countItem } from "#shared/items/bag";
import { findUsable } from "#shared/items/systems";
import { ownEntry } from "#shared/own-entry";
import { id, record, yes } from "../checks";
import { SKILLS } from "../content/skills";
import { SYSTEMS } from "../content/systems";
import { done, refused } from "../room/answers";
import { on } from "../room/messages";
import { takeFromBag } from "../store/bag";

on("skillTrain", record<{ skillId: string; boost?: true }>({ skillId: id, boost: yes }), (player, request) => {
  const { character } = player;
  const { skillId, boost = false } = request;
  const skill = ownEntry(SKILLS, skillId);
  const rank = character.ranks[skillId] ?? 0;
  const book = findUsable(SYSTEMS, "skill_book", character.cls)?.item ?? "";
  const stone = findUsable(SYSTEMS, "skill_stone")?.item ?? "";
  const advice = findUsable(SYSTEMS, "read_boost")?.item ?? "";
  const now = Date.now();
  const refusal = skillRankRefusal(SYSTEMS, skill && { class: skill.cls, maxLevel: skill.maxLevel }, {
    cls: character.cls,
    level: character.skills[skillId] ?? 0,
    rank,
    boost,
    boosts: countItem(character.bag, advice),
    readyAt: character.readAt[skillId] ?? 0,
    now,
    books: countItem(character.bag, book),
    stones: countItem(character.bag, stone),
  });
  const step = rankStep(SYSTEMS, rank);
  if (refusal || !step || !skill) return refused(SKILL_RANK_REFUSAL_TEXTS[refusal || "class"]);

  takeFromBag(character, step.itemKind === "book" ? book : stone, step.qty);
  if (boost) takeFromBag(character, advice, 1);
  character.readAt[skillId] = now + SYSTEMS.config.skill_read_cooldown_minutes * 60_000;
  const success = Math.random() * 100 < rankChance(SYSTEMS, step, boost);
  if (success) character.ranks[skillId] = rank + 1;
  player.refresh();
  const message = success
    ? `${skill.name} artık ${rankName(SYSTEMS.ranks, rank + 1)}!`
    : "Çalışma sonuç vermedi, malzeme harcandı";
  return done({ success, message });
});
