import type { ProgressResult } from "#shared/protocol/progress/achievements";
import { id, nothing, record } from "../checks";
import { ACHIEVEMENTS, type AchievementDef } from "../content/achievements";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { grantXp } from "../simulation/experience";
import { Achievements } from "../store/achievements";
import { exchange, newItem } from "../store/bag";

on("achievementsView", nothing, (player) => {
  player.send("achievements", viewOf(player));
});

on("achievementClaim", record({ id }), (player, request) => {
  const entry = fameOf(player).reached.get(request.id);
  const achievement = ACHIEVEMENTS.find((known) => known.id === request.id);
  if (!achievement || !entry) return answer(player, "achievementClaim", false, "Bu başarım henüz açılmadı");
  if (entry.claimed) return answer(player, "achievementClaim", false, "Bu ödülü zaten aldın");
  const { itemId, itemQty, gold, xp = 0, name } = achievement;
  const items = itemId ? [newItem(itemId, itemQty, { bound: true })] : [];
  if (!exchange(player.character, [], items)) return answer(player, "achievementClaim", false, "Çantan dolu");
  entry.claimed = true;
  player.character.gold += gold;
  grantXp(player, xp);
  player.show("achievements", viewOf(player));
  return answer(player, "achievementClaim", true, `Ödül alındı: ${name}`);
});

on("achievementTitle", record({ id }), (player, request) => {
  const fame = fameOf(player);
  const achievement = ACHIEVEMENTS.find((known) => known.id === request.id);
  if (request.id && !(achievement?.title && fame.reached.has(request.id)))
    return answer(player, "achievementTitle", false, "Bu unvan sende yok");
  fame.title = request.id;
  wearTitle(player);
  player.show("achievements", viewOf(player));
  const message = achievement ? `Unvanın artık: ${achievement.title}` : "Unvan çıkarıldı";
  return answer(player, "achievementTitle", true, message);
});

when("joined", (player) => {
  wearTitle(player);
  unlock(player);
});
when("levelled", unlock);
when("did", (player, deed) => {
  const { deeds } = fameOf(player);
  deeds[deed] = (deeds[deed] ?? 0) + 1;
  unlock(player);
});

function unlock(player: Player): void {
  const { reached } = fameOf(player);
  for (const achievement of ACHIEVEMENTS) {
    if (reached.has(achievement.id) || progressOf(player, achievement) < achievement.target) continue;
    reached.set(achievement.id, { at: Date.now(), claimed: false });
    const { name, points, title, gold, itemId, xp } = achievement;
    player.send("achievementUnlocked", { name, points, title, reward: gold > 0 || itemId !== "" || xp !== undefined });
  }
}

function answer(player: Player, action: ProgressResult["action"], ok: boolean, message: string): void {
  player.send("progressResult", { action, ok, message });
}

function fameOf({ world, character }: Player) {
  return world.part(Achievements).of(character.id);
}

function wearTitle(player: Player): void {
  const { title } = fameOf(player);
  player.state.eventTitle = ACHIEVEMENTS.find((known) => known.id === title)?.title ?? "";
}

function progressOf(player: Player, { deed }: AchievementDef): number {
  return deed === "level" ? player.character.level : (fameOf(player).deeds[deed] ?? 0);
}

function viewOf(player: Player) {
  const { reached, title } = fameOf(player);
  return {
    points: player.world.part(Achievements).pointsOf(player.character.id),
    title,
    list: ACHIEVEMENTS.map((achievement) => {
      const { deed: _, ...entry } = achievement;
      const { at: unlockedAt = 0, claimed = false } = reached.get(entry.id) ?? {};
      return { ...entry, progress: Math.min(entry.target, progressOf(player, achievement)), unlockedAt, claimed };
    }),
  };
}
