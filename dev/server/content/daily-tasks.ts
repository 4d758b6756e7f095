import type { Task } from "../store/task-log";

export interface DailyTaskDef extends Task {
  text: string;
  /** Experience, per cent of what the level takes. */
  xpPercent: number;
  /** Gold for each level of the player. */
  goldPerLevel: number;
  itemId?: string;
  itemQty?: number;
}

/** Five of them come up each day. */
export const DAILY_TASKS: DailyTaskDef[] = [
  { id: "d_av", text: "30 canavar kes", period: "daily", deed: "kill", target: 30, xpPercent: 6, goldPerLevel: 40 },
  { id: "d_surek", text: "80 canavar kes", period: "daily", deed: "kill", target: 80, xpPercent: 10, goldPerLevel: 60 },
  {
    id: "d_tas",
    text: "Bir metin taşı kır",
    period: "daily",
    deed: "stone",
    target: 1,
    xpPercent: 5,
    goldPerLevel: 50,
  },
  {
    id: "d_soz",
    text: "Bir görev teslim et",
    period: "daily",
    deed: "quest",
    target: 1,
    xpPercent: 4,
    goldPerLevel: 30,
    itemId: "town_scroll",
    itemQty: 3,
  },
  {
    id: "d_ocak",
    text: "2 eşya üret",
    period: "daily",
    deed: "craft",
    target: 2,
    xpPercent: 4,
    goldPerLevel: 30,
    itemId: "healing_herb",
    itemQty: 10,
  },
  {
    id: "d_maden",
    text: "3 maden damarı kaz",
    period: "daily",
    deed: "ore",
    target: 3,
    xpPercent: 4,
    goldPerLevel: 30,
    itemId: "silver_ore",
    itemQty: 3,
  },
  {
    id: "d_ors",
    text: "Bir eşyayı yükselt",
    period: "daily",
    deed: "upgrade",
    target: 1,
    xpPercent: 4,
    goldPerLevel: 40,
    itemId: "u_iron",
    itemQty: 3,
  },
];

export const WEEKLY_TASK: DailyTaskDef = {
  id: "w_bey",
  text: "3 boss kes",
  period: "weekly",
  deed: "boss",
  target: 3,
  xpPercent: 25,
  goldPerLevel: 300,
  itemId: "stone_box",
  itemQty: 2,
};
