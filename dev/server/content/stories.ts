/** What the quest keeper of each land beyond the first tells, from the first hunt to its lord. */

import type { QuestDef, QuestStep } from "#shared/protocol/catalogue/quests";
import { ITEMS } from "./items/catalogue";
import { mapOf } from "./maps/maps";
import { MONSTERS, potionSize } from "./monsters";

export type Step = Omit<QuestStep, "step" | "minLevel" | "sources" | "rewardItemName"> & { minLevel?: number };
export type Chain = Pick<QuestDef, "id" | "name" | "map" | "kind" | "repeatHours" | "npc"> & {
  giver?: string;
  steps: Step[];
};

type Deed = "kill" | "collect" | "stone" | "boss";
type Row = [deed: Deed, target: string, count: number, level: number, title: string, text: string];

interface Story {
  name: string;
  rows: Row[];
  /** The lord of the dungeon below the land. */
  dungeon?: { lord: string; level: number; text: string };
}

const STORIES: Record<string, Story> = {
  sonbahar: {
    name: "Kızıl Pusu",
    rows: [
      [
        "kill",
        "red_hound",
        8,
        10,
        "Kızıl pusu",
        "Bu ormanda av da kızıl giyer, avcı da. Tazılar patikayı tuttu; sekizini indir ki oduncular eve dönebilsin.",
      ],
      [
        "collect",
        "lost_letter",
        5,
        12,
        "Islak mektuplar",
        "Haydutlar yolcuların mektuplarını bile çalıyor. Bir ana oğlundan haber bekler; beş mektup bul, ben yerine ulaştırırım.",
      ],
      [
        "kill",
        "shade",
        10,
        15,
        "Yaprak kımıldarsa",
        "Rüzgâr yokken kımıldayan yaprağa güvenme. O gölgelerden on tanesini dağıt.",
      ],
      [
        "stone",
        "stone",
        2,
        16,
        "Güz taşı",
        "Taşların düştüğü yerde ağaç kızıldan karaya döner. İkisini kır da orman nefes alsın.",
      ],
      [
        "kill",
        "red_brute",
        8,
        18,
        "Devrilen çınarlar",
        "Azmanlar asırlık çınarları söküp sopa yapıyor. Sekizine haddini bildir.",
      ],
      [
        "boss",
        "guardian",
        1,
        19,
        "Güz Bekçisi",
        "Eskiden ormanı bizim için korurdu, şimdi bizden koruyor. Yalnız gitme; gidersen de dönmeyi unutma.",
      ],
    ],
  },
  vadi: {
    name: "Uyuyamayanlar",
    rows: [
      [
        "kill",
        "zombie",
        10,
        20,
        "Uyuyamayanlar",
        "Gömdüklerim her gece yeniden kapımı çalıyor. On tanesini bir daha kalkmamak üzere yatır.",
      ],
      [
        "collect",
        "cursed_bone",
        8,
        22,
        "Yerinde durmayan kemikler",
        "Lanetli kemiği toprak kabul etmez, geri atar. Sekiz tane getir, külünü akan suya vereyim.",
      ],
      [
        "stone",
        "stone_vadi",
        2,
        25,
        "Yas taşı",
        "Taş ağlar mı? Bunlar ağlıyor, ölüler de sese kalkıyor. İkisini sustur.",
      ],
      [
        "kill",
        "bone_guard",
        10,
        26,
        "Kapıda bekleyenler",
        "Muhafızlar kimi bekler bilmem, ama o geldiğinde burada olmak istemem. On tanesini dağıt.",
      ],
      [
        "kill",
        "valley_ghost",
        10,
        29,
        "Fısıltılar",
        "Adını fısıldarlarsa dönüp bakma. Sen onları sustur: on hayaleti dağıt.",
      ],
      [
        "boss",
        "bone_lord",
        1,
        31,
        "Kemik Bey",
        "Mezarını ben kazdım, boyunu ben ölçtüm. O günden beri büyümüş. Yoldaşlarını da al.",
      ],
    ],
    dungeon: {
      lord: "dz_crypt_king",
      level: 26,
      text: "Mahzende hâlâ bir sultan oturur, yukarıdakileri uyutmayan da odur. Kandilci Mümin sana kapıyı açar.",
    },
  },
  col: {
    name: "Kervan Yolu",
    rows: [
      [
        "kill",
        "desert_snake",
        10,
        30,
        "Kervan yolu",
        "Develer engerek kokusu alınca adım atmıyor. On tanesini yoldan kaldır, kervan yürüsün.",
      ],
      [
        "collect",
        "scorpion_venom",
        8,
        32,
        "Panzehir",
        "Zehrin ilacı yine zehirdir. Sekiz şişe çöl zehri getir, hekimim kaynatsın.",
      ],
      [
        "kill",
        "black_spider",
        12,
        35,
        "Yanlış ipek",
        "Ben ömrümce ipek taşıdım, ama böylesini değil. Yola ağ geren örümceklerden on ikisini temizle.",
      ],
      ["stone", "stone_col", 2, 36, "Kum metin taşı", "Bu taşlar düşeli kuyularımızın suyu acı. İkisini kır."],
      [
        "kill",
        "sand_bandit",
        12,
        39,
        "Yol kesenler",
        "Üç kervanım yola çıktı, biri döndü. O soygunculardan on ikisini indir.",
      ],
      [
        "boss",
        "sand_king",
        1,
        41,
        "Kum Hakanı",
        "Çölün haracını o toplar. Bu yıl vermeyeceğim; bunu ona sen söyle, ama kalabalık git.",
      ],
    ],
  },
  buz: {
    name: "Donmuş Nefes",
    rows: [
      [
        "kill",
        "ice_wolf",
        10,
        45,
        "Donmuş nefes",
        "Kurtlar bu yıl buzdan doğmuş gibi, okum işlemiyor. On tanesini bir de sen dene.",
      ],
      [
        "collect",
        "yeti_fur",
        8,
        48,
        "Kışlık",
        "Bu soğukta yün yetmez. Sekiz kar kürkü getir, obanın çocukları üşümesin.",
      ],
      [
        "kill",
        "frozen_dead",
        12,
        50,
        "Donmuş yolcular",
        "Her biri bir zamanlar bana yol soran biriydi. On ikisini huzura kavuştur.",
      ],
      ["stone", "stone_buz", 2, 52, "Ayaz taşı", "Bu taşların çevresinde ateş yanmaz. İkisini kır da ocaklar tutsun."],
      [
        "kill",
        "ice_golem",
        10,
        56,
        "Yürüyen buzullar",
        "Dağ yer değiştiriyor sandım, meğer azmanlarmış. On tanesini parçala.",
      ],
      [
        "boss",
        "frost_giant",
        1,
        57,
        "Ayaz Ata",
        "İzini sürdüm, tek ayak izi çadırımdan büyüktü. Yalnız gitme; gidersen de dönmeyi unutma.",
      ],
    ],
    dungeon: {
      lord: "dz_ice_mother",
      level: 52,
      text: "Buzun altından gelen ninniyi ben de duydum. Söyleyeni bul ve sustur; kapıyı Buz Kıran Alpagut bekler.",
    },
  },
  ates: {
    name: "Körüğün Ateşi",
    rows: [
      [
        "kill",
        "ember_hound",
        10,
        60,
        "Kömür hırsızları",
        "Kor tazıları kömür çuvallarımın üstünde yatmış, hepsi kül. On tanesini kov.",
      ],
      [
        "collect",
        "ember_core",
        10,
        62,
        "Körüğün ateşi",
        "Cinler körüğümün ateşini çaldı, inanır mısın? On sönmeyen kor getir de ocağı yeniden yakayım.",
      ],
      [
        "kill",
        "winged_demon",
        12,
        65,
        "Gökten inen dert",
        "İfritler örsün sesine geliyor. Ben çekici bırakmam; sen on ikisini düşür.",
      ],
      [
        "stone",
        "stone_ates",
        2,
        67,
        "Kor metin taşı",
        "İçlerinde hâlâ yıldız yanıyor. İkisini kır, ben uzaktan bakarım.",
      ],
      [
        "kill",
        "magma_brute",
        12,
        70,
        "Dağın damarı",
        "Magma devleri dağın damarlarını içiyor. Dağ kuruyunca sıra bize gelir; on ikisini devir.",
      ],
      [
        "boss",
        "fire_dragon",
        1,
        72,
        "Alaz Ejder",
        "Ömrümce ateşle konuştum; onunki konuşmaz, yakar. Yoldaşlarını topla, sonra git.",
      ],
    ],
    dungeon: {
      lord: "dz_fire_dragon",
      level: 76,
      text: "Alaz Ejder'in bir de anası var: Kızıl Azdaha. Uyanmadan işini bitir. İnin kapısında Aybars bekler.",
    },
  },
  tapinak: {
    name: "Son Dua",
    rows: [
      [
        "kill",
        "shadow_guard",
        12,
        75,
        "Son dua",
        "Tapınakta dua edecek bir ben kaldım. Kapıyı tutan nöbetçilerden on ikisini uzaklaştır.",
      ],
      [
        "collect",
        "shadow_dust",
        10,
        77,
        "Gölgenin külü",
        "Gölge dağılınca tozu kalır. On tutam getir, kandillerin yağına katacağım.",
      ],
      [
        "kill",
        "dark_knight",
        12,
        79,
        "Yeminini unutanlar",
        "Bir zamanlar bu kapının şövalyeleriydiler. On ikisini yemininden azat et.",
      ],
      [
        "stone",
        "stone_tapinak",
        2,
        81,
        "Gölge metin taşı",
        "Işık bu taşların yanından geçmez, içine düşer. İkisini kır.",
      ],
      [
        "kill",
        "shadow_executioner",
        12,
        86,
        "Cellatlar",
        "Onlara kalsa hepimizin hükmü çoktan verilmiş. On ikisine de kendi hükümlerini bildir.",
      ],
      [
        "boss",
        "shadow_lord",
        1,
        87,
        "Gölgeler Beyi",
        "Bütün gölgeler ona uzanır. O düşerse sabah yeniden doğmayı hatırlar. Yalnız gitme.",
      ],
      [
        "collect",
        "void_shard",
        15,
        90,
        "Deliği kapatmak",
        "Gölgenin ardında bir delik varmış: Boşluk. On beş kırığını getir, onu kendi parçalarıyla kapatalım.",
      ],
      [
        "kill",
        "ancient_shade",
        12,
        94,
        "İlk gölgeler",
        "Bunlar tapınak yapılmadan önce de buradaydı. On ikisini dağıt.",
      ],
      [
        "boss",
        "void_sovereign",
        1,
        96,
        "Boşluk Hükümdarı",
        "Bütün dualarım bu gün içindi. En iyi yoldaşlarını al ve git; gün doğsun.",
      ],
    ],
  },
};

/** Experience is per cent of what the level takes, gold for each level of the step. */
const PAY: Record<Deed, { xp: number; gold: number; item: (level: number) => [itemId: string, qty: number] }> = {
  kill: { xp: 12, gold: 50, item: (level) => [`hp_${potionSize(level)}`, 10] },
  collect: { xp: 12, gold: 60, item: (level) => [`mp_${potionSize(level)}`, 10] },
  stone: { xp: 15, gold: 80, item: () => ["enchant_add", 2] },
  boss: { xp: 50, gold: 250, item: () => ["stone_box", 2] },
};

export const LAND_QUESTS: Chain[] = Object.entries(STORIES).flatMap(([map, { name, rows, dungeon }]) => [
  { id: `${map}_ana`, name, map, steps: rows.map(stepOf) },
  ...(dungeon ? [below(map, dungeon)] : []),
  patrol(map),
]);

function stepOf([objective, target, count, minLevel, title, text]: Row): Step {
  const { xp, gold, item } = PAY[objective];
  const [rewardItem, rewardQty] = item(minLevel);
  const label = (objective === "collect" ? ITEMS : MONSTERS)[target]?.name ?? target;
  const rewards = { rewardXpPct: xp, rewardGold: minLevel * gold, rewardItem, rewardQty };
  return { title, text, label, objective, target, count, minLevel, ...rewards };
}

function below(map: string, { lord, level, text }: NonNullable<Story["dungeon"]>): Chain {
  const { dungeonGate, name } = mapOf(map);
  const hints = { hint: `${name}, zindanda`, hintAll: `${name}: zindanın kapısında ${dungeonGate?.npcName} bekler.` };
  const step = stepOf(["boss", lord, 1, level, MONSTERS[lord]!.name, text]);
  return { id: `${map}_zindan`, name: dungeonGate?.name ?? "", map, kind: "side", steps: [{ ...step, ...hints }] };
}

/** Something to do at any time, in every land. */
export function patrol(map: string, minLevel = mapOf(map).minLevel): Chain {
  const { name } = mapOf(map);
  const text = "Yol bir gün boş kalsa ot değil diş biter. Otuz canavar indir, emeğinin karşılığını al.";
  const step = stepOf(["kill", "*", 30, minLevel, "Yol nöbeti", text]);
  return {
    id: `${map}_nobet`,
    name: `${name} Nöbeti`,
    map,
    kind: "repeat",
    repeatHours: 0.5,
    steps: [{ ...step, label: "Canavar" }],
  };
}
