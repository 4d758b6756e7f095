import type { ResearchEntry } from "#shared/protocol/catalogue/research";
import { ITEMS } from "./items/catalogue";
import { droppedBy, MONSTERS } from "./monsters";

const QUESTIONS: Omit<ResearchEntry, "itemName" | "monsters">[] = [
  {
    id: "diller",
    name: "Kurtların Dili",
    text: "Kurt dişlerindeki çizikler rastgele değil. Bana birkaç tane getir, okumayı deneyeyim.",
    minLevel: 5,
    itemId: "scored_fang",
    count: 5,
    successPercent: 70,
    cooldownHours: 0.05,
    skipGold: 200,
    gold: 500,
    bonus: { id: "max_hp", value: 80, name: "Maksimum can" },
  },
  {
    id: "kandiller",
    name: "Sönmeyen Kandiller",
    text: "Vadideki ölüler kandil taşır. Ölüler neden ışık ister?",
    minLevel: 25,
    itemId: "ghost_lantern",
    count: 8,
    successPercent: 60,
    cooldownHours: 0.05,
    skipGold: 0,
    gold: 4_000,
    bonus: { id: "crit_chance", value: 2, name: "Kritik şansı" },
  },
  {
    id: "yazitlar",
    name: "Kumun Altındaki Yazı",
    text: "Soyguncular kırık yazıtları testi tıkacı diye kullanıyor. Cahiller! Getir onları bana.",
    minLevel: 45,
    itemId: "ancient_tablet",
    count: 10,
    successPercent: 55,
    cooldownHours: 0.1,
    skipGold: 3_000,
    gold: 15_000,
    bonus: { id: "att_vs_monster", value: 5, name: "Canavarlara karşı güç" },
  },
  {
    id: "gozyaslari",
    name: "Ejder Neden Ağlar",
    text: "Kadim gölgeler birer damla gözyaşı saklıyor. Bunu anlarsak her şeyi anlarız.",
    minLevel: 95,
    itemId: "dragon_tear",
    count: 12,
    successPercent: 50,
    cooldownHours: 0.2,
    skipGold: 20_000,
    gold: 100_000,
    bonus: { id: "attack_power", value: 4, name: "Saldırı gücü" },
  },
];

/** The scholar's questions, each opening after the one before. */
export const RESEARCH: ResearchEntry[] = QUESTIONS.map((question) => ({
  ...question,
  itemName: ITEMS[question.itemId]!.name,
  monsters: droppedBy(question.itemId).map((id) => MONSTERS[id]!.name),
}));
