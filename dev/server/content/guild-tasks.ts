import type { Task } from "../store/task-log";

export interface GuildTaskDef extends Task {
  name: string;
  rewardXp: number;
  rewardGold: number;
}

/** All members work on them together. */
export const GUILD_TASKS: GuildTaskDef[] = [
  {
    id: "g_av",
    name: "Sürek avı: 150 canavar",
    period: "daily",
    deed: "kill",
    target: 150,
    rewardXp: 400,
    rewardGold: 1_500,
  },
  {
    id: "g_tas",
    name: "3 metin taşı kırın",
    period: "daily",
    deed: "stone",
    target: 3,
    rewardXp: 300,
    rewardGold: 1_000,
  },
  {
    id: "g_bey",
    name: "10 boss kesin",
    period: "weekly",
    deed: "boss",
    target: 10,
    rewardXp: 2_000,
    rewardGold: 12_000,
  },
];
