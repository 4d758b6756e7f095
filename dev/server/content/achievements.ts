import type { AchievementEntry } from "#shared/protocol/progress/achievements";
import type { Deed } from "../room/events";

export interface AchievementDef extends Omit<AchievementEntry, "progress" | "unlockedAt" | "claimed"> {
  /** What is counted over the character's whole life; "level" is the character's level. */
  deed: Deed | "level";
}

const NO_REWARD = { gold: 0, itemId: "", itemQty: 0, title: "", titleColor: "" };

type Row = [id: string, category: string, name: string, deed: AchievementDef["deed"], target: number, points: number];

const ROWS: [...Row, text: string, extras?: Partial<AchievementDef>][] = [
  ["ilk_kan", "Savaş", "İlk Kan", "kill", 10, 5, "10 canavar kes", { gold: 200 }],
  ["avci", "Savaş", "Bozkır Avcısı", "kill", 250, 15, "250 canavar kes", { itemId: "tonic_wolf", itemQty: 3 }],
  [
    "kirim",
    "Savaş",
    "Sürü Kıran",
    "kill",
    2_000,
    40,
    "2.000 canavar kes",
    { gold: 20_000, title: "Sürü Kıran", titleColor: "#e0785a" },
  ],
  ["tas_1", "Savaş", "Taş Ustası", "stone", 20, 20, "20 metin taşı kır", { itemId: "stone_box", itemQty: 2 }],
  ["bey_1", "Savaş", "Bey Deviren", "boss", 1, 15, "Bir boss kes", { gold: 1_000 }],
  [
    "bey_2",
    "Savaş",
    "Ejder Yürekli",
    "boss",
    25,
    50,
    "25 boss kes",
    { itemId: "mastery_stone", itemQty: 1, title: "Ejder Yürekli", titleColor: "#f2b84b" },
  ],
  ["sv_10", "Yolculuk", "Ova Dar Gelir", "level", 10, 10, "10. seviyeye ulaş", { gold: 1_000 }],
  ["sv_30", "Yolculuk", "Çöle Doğru", "level", 30, 25, "30. seviyeye ulaş", { itemId: "xp_scroll", itemQty: 2 }],
  ["sv_60", "Yolculuk", "Kor Adımlar", "level", 60, 50, "60. seviyeye ulaş", { gold: 50_000 }],
  ["soz", "Yolculuk", "Sözünün Eri", "quest", 10, 15, "10 görev teslim et", { xp: 1_500 }],
  ["ocak", "Zanaat", "Ocağı Tüten", "craft", 25, 15, "25 eşya üret", { itemId: "u_steel", itemQty: 5 }],
  ["ors", "Zanaat", "Örs Çınlatan", "upgrade", 30, 20, "30 başarılı yükseltme yap", { itemId: "blessing", itemQty: 2 }],
  ["damar", "Zanaat", "Dağ Oyan", "ore", 40, 15, "40 maden damarı kaz", { itemId: "gold_ore", itemQty: 10 }],
  ["duello", "Savaş", "Er Meydanı", "duel", 5, 20, "5 düello kazan", { gold: 2_500 }],
];

export const ACHIEVEMENTS: AchievementDef[] = ROWS.map(
  ([id, category, name, deed, target, points, description, extras]) => ({
    ...NO_REWARD,
    id,
    category,
    name,
    deed,
    target,
    points,
    description,
    ...extras,
  }),
);
