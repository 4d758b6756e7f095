import type { CalendarReward, CalendarView } from "#shared/protocol/progress/calendar";

/** Four weeks; the last day of each is the best. */
export const CALENDAR_BOXES: CalendarReward[][] = [
  [{ itemId: "hp_m", qty: 10 }],
  [{ itemId: "town_scroll", qty: 3 }],
  [{ itemId: "pet_food", qty: 10 }],
  [{ itemId: "u_iron", qty: 5 }],
  [{ itemId: "tonic_wolf", qty: 2 }],
  [{ itemId: "enchant_change", qty: 2 }],
  [{ itemId: "xp_scroll", qty: 1 }],
  [{ itemId: "mp_m", qty: 10 }],
  [{ itemId: "healing_herb", qty: 15 }],
  [{ itemId: "s_announce", qty: 1 }],
  [{ itemId: "u_steel", qty: 3 }],
  [{ itemId: "tonic_eagle", qty: 2 }],
  [{ itemId: "stone_box", qty: 1 }],
  [{ qty: 50, premium: 50 }],
  [{ itemId: "hp_l", qty: 10 }],
  [{ itemId: "memory_scroll", qty: 2 }],
  [{ itemId: "pet_food_big", qty: 5 }],
  [{ itemId: "enchant_add", qty: 3 }],
  [{ itemId: "blessing", qty: 1 }],
  [{ itemId: "s_wheel_ticket", qty: 1 }],
  [{ itemId: "ring_nature", qty: 1, days: 7 }],
  [{ itemId: "mp_l", qty: 10 }],
  [{ itemId: "tonic_oak", qty: 2 }],
  [{ itemId: "protection", qty: 1 }],
  [{ itemId: "u_star", qty: 1 }],
  [{ itemId: "stone_box", qty: 2 }],
  [{ itemId: "s_wheel_ticket", qty: 2 }],
  [
    { itemId: "costume_yolcu", qty: 1, days: 14 },
    { qty: 100, premium: 100 },
  ],
];

export const STREAK_REWARDS: CalendarView["streakRewards"] = [
  { day: 7, rewards: [{ itemId: "xp_scroll", qty: 1 }] },
  { day: 14, rewards: [{ itemId: "stone_box", qty: 3 }] },
  { day: 28, rewards: [{ itemId: "mastery_stone", qty: 1 }] },
];

export const VIP_EXTRA: CalendarReward[] = [{ itemId: "hp_m", qty: 5 }];
