import type { ItemDef } from "#shared/protocol/items";
import type { ClassId, EquipSlot, RareTier } from "#shared/protocol/words";

/** Each step of equipment is the work of one people or place; its name goes before the piece's own. */
const STEPS: readonly { level: number; maker: string }[] = [
  { level: 1, maker: "Çırak" },
  { level: 10, maker: "Akıncı" },
  { level: 20, maker: "Alp" },
  { level: 30, maker: "Kervan" },
  { level: 40, maker: "Kumhan" },
  { level: 50, maker: "Ayaz" },
  { level: 60, maker: "Korkaya" },
  { level: 70, maker: "Alaz" },
  { level: 80, maker: "Karanlık Ordu" },
  { level: 90, maker: "Ejderkıran" },
  { level: 99, maker: "Gök Kağan" },
];

interface Family {
  slot: EquipSlot;
  cls: ClassId | "any";
  /** Name of the piece, with the Turkish ending that it has after a maker's name. */
  piece: string;
  /** Attack at level 1; it grows with every level. */
  attack?: [number, number];
  defense?: [number, number];
  hp?: [number, number];
  price: number;
  /** Name of the mythic piece; only some families have one. */
  mythic?: string;
}

/** By the key of their look, which also begins the ids of the pieces. */
const FAMILIES: Record<string, Family> = {
  sword: { slot: "weapon", cls: "warrior", piece: "Kılıcı", attack: [13, 3.3], price: 60, mythic: "Gökbörü" },
  dagger: { slot: "weapon", cls: "assassin", piece: "Hançeri", attack: [13, 2.8], price: 60, mythic: "Yelkesen" },
  staff: { slot: "weapon", cls: "mage", piece: "Asası", attack: [14, 3], price: 60, mythic: "Umay'ın Soluğu" },
  armor: { slot: "armor", cls: "warrior", piece: "Zırhı", defense: [11, 2.8], price: 50, mythic: "Güneş Zırhı" },
  cloak: { slot: "armor", cls: "assassin", piece: "Yeleği", defense: [8, 2.2], price: 50, mythic: "Kanlı Ay Yeleği" },
  robe: { slot: "armor", cls: "mage", piece: "Kaftanı", defense: [6, 1.4], price: 50, mythic: "Seher Kaftanı" },
  shield: { slot: "shield", cls: "warrior", piece: "Kalkanı", defense: [6, 1.6], price: 35 },
  bracer: { slot: "shield", cls: "any", piece: "Kolluğu", defense: [3, 0.8], price: 35 },
  helmet: { slot: "helmet", cls: "warrior", piece: "Miğferi", defense: [4, 1.2], hp: [10, 3], price: 35 },
  hood: { slot: "helmet", cls: "any", piece: "Başlığı", defense: [3, 0.7], hp: [8, 2.5], price: 35 },
  boots: { slot: "shoes", cls: "any", piece: "Çizmesi", defense: [2, 0.6], price: 25 },
  necklace: { slot: "necklace", cls: "any", piece: "Kolyesi", hp: [15, 4], price: 45, mythic: "Hızır'ın Gözyaşı" },
  earring: { slot: "earring", cls: "any", piece: "Küpesi", attack: [1, 0.4], price: 40 },
  bracelet: { slot: "bracelet", cls: "any", piece: "Bileziği", defense: [1, 0.4], price: 40 },
  ring: { slot: "ring", cls: "any", piece: "Yüzüğü", attack: [1, 0.5], price: 45 },
};

const TIERS: Record<"n" | "v" | "m", { tier: RareTier; word: string; strength: number }> = {
  n: { tier: "nadir", word: "Mühürlü", strength: 1.12 },
  v: { tier: "cok_nadir", word: "Kadim", strength: 1.25 },
  m: { tier: "mitik", word: "", strength: 1.45 },
};

/** Levels that have a piece of each tier. The ring has no mythic look. */
const RARE_STEPS: Record<"n" | "v" | "m", readonly number[]> = { n: [20, 40, 60, 80], v: [30, 50, 70, 90], m: [90] };

const SPECIAL_STEPS = [20, 30, 40, 60, 80, 90, 99];
const SPECIAL_BONUSES = ["avg_damage", "att_vs_boss", "att_vs_monster", "aoe_damage"];

export const EQUIPMENT: Record<string, ItemDef> = {};

for (const [family, about] of Object.entries(FAMILIES)) {
  for (const step of STEPS) EQUIPMENT[`${family}_l${step.level}`] = piece(family, about, step.level);
  for (const suffix of ["n", "v", "m"] as const) {
    if (suffix === "m" && !about.mythic) continue;
    for (const level of RARE_STEPS[suffix])
      EQUIPMENT[`${family}_l${level}_${suffix}`] = rare(family, about, level, suffix);
  }
  if (about.slot !== "weapon") continue;
  for (const level of SPECIAL_STEPS) {
    const plain = piece(family, about, level);
    EQUIPMENT[`${family}_special_l${level}`] = {
      ...plain,
      name: `Tılsımlı ${plain.name}`,
      model: `${family}_special_l${level}`,
      price: plain.price * 8,
      specialBonuses: SPECIAL_BONUSES,
    };
  }
}

function piece(family: string, about: Family, level: number, strength = 1): ItemDef {
  const at = (range?: [number, number]) => range && Math.round((range[0] + range[1] * (level - 1)) * strength);
  return {
    name: `${STEPS.find((step) => step.level === level)?.maker} ${about.piece}`,
    slot: about.slot,
    cls: about.cls,
    levelReq: level,
    // From the second step on, a piece costs more than a beginner has, who couldn't wear it yet.
    price: Math.round(about.price * (1 + (level / 4) ** 1.7)),
    model: `${family}_l${level}`,
    baseAttack: at(about.attack),
    baseDefense: at(about.defense),
    baseHp: at(about.hp),
  };
}

function rare(family: string, about: Family, level: number, suffix: "n" | "v" | "m"): ItemDef {
  const { tier, word, strength } = TIERS[suffix];
  const plain = piece(family, about, level, strength);
  return {
    ...plain,
    name: suffix === "m" && about.mythic ? about.mythic : `${word} ${plain.name}`,
    model: `${plain.model}_${suffix}`,
    price: plain.price * (suffix === "n" ? 4 : 10),
    rareTier: tier,
    fixedBonus: about.attack
      ? { id: "attack_power", value: suffix === "n" ? 4 : 8 }
      : { id: "max_hp", value: level * 3 },
  };
}
