import type { QuestDef, QuestStep } from "#shared/protocol/catalogue/quests";
import { ITEMS } from "./items/catalogue";
import type { GameMap } from "./maps/game-map";
import { mapOf } from "./maps/maps";
import { droppedBy, MONSTERS } from "./monsters";
import { type Chain, LAND_QUESTS, patrol } from "./stories";

const DIRECTIONS = [
  "doğuda",
  "kuzeydoğuda",
  "kuzeyde",
  "kuzeybatıda",
  "batıda",
  "güneybatıda",
  "güneyde",
  "güneydoğuda",
];

const CHAINS: Chain[] = [
  {
    id: "ova_ana",
    name: "Köyün Bekçisi",
    map: "ova",
    steps: [
      {
        title: "Hoş geldin, yolcu",
        text: "Demek bu köye sağ salim vardın. Önce Demirci'ye selam ver, elinde ne varsa bir baksın; sonra bana dön, sana iş var.",
        label: "Demirci ile konuş",
        objective: "talk",
        target: "npc",
        npc: "npc",
        count: 1,
        rewardXp: 40,
        rewardGold: 30,
        rewardItem: "hp_s",
        rewardQty: 5,
      },
      {
        title: "Uluyan sürü",
        text: "Kurtlar ağıllara kadar iniyor. Beşini indir de çobanlar rahat uyusun.",
        label: "Bozkır Kurdu",
        objective: "kill",
        target: "wolf",
        count: 5,
        rewardXp: 90,
        rewardGold: 60,
        hint: "Batı yolunun çevresinde ve kuzeyde.",
        hintAll:
          "Batı kapısından çık: yolun iki yanında birer sürü dolaşır. Kuzey kapısının dışında, yolun doğusunda da bir sürü var.",
      },
      {
        title: "Kışlık post",
        text: "Bu kış sert geçecek. Dört post getir, karşılığını alırsın.",
        label: "Yaban Postu",
        objective: "collect",
        target: "wolf_pelt",
        count: 4,
        rewardXp: 140,
        rewardGold: 100,
        rewardItem: "boots_l1",
        rewardQty: 1,
      },
      {
        title: "Başını koru",
        text: "Ayılarla dövüşmek istiyorsan önce başına bir şey geçir. Meydanın batısındaki Satıcı'dan bir miğfer ya da başlık al; sonra çantanda çift tıklayarak ya da çift dokunarak kuşan.",
        label: "Kask kuşan",
        objective: "equip",
        target: "helmet",
        hint: "Satıcı satar",
        count: 1,
        rewardXp: 160,
        rewardGold: 120,
      },
      {
        title: "Aç çakallar",
        text: "Kurt çekildi, yerini çakal aldı. Geceleri kümesleri boşaltıyorlar. Sekizini kov da köy yumurtasız kalmasın.",
        label: "Sarı Çakal",
        objective: "kill",
        target: "jackal",
        count: 8,
        minLevel: 3,
        rewardXp: 550,
        rewardGold: 160,
        rewardItem: "hp_s",
        rewardQty: 10,
      },
      {
        title: "Minik'in merhemi",
        text: "Ayı pençesi değdi mi yara kolay kapanmaz. Çakallar lokman otunu yuvalarına taşıyor: onları avla, altı demet al, Minik'e götür; merhemsiz ayıya gidilmez.",
        label: "Lokman Otu",
        objective: "collect",
        target: "healing_herb",
        count: 6,
        npc: "crafter",
        minLevel: 5,
        rewardXp: 1_300,
        rewardGold: 240,
        rewardItem: "hp_s",
        rewardQty: 15,
      },
      {
        title: "Bal hırsızları",
        text: "Kovanları devirip balı yalıyorlar, arılar bana kızıyor. Yedi boz ayıya ormanın yolunu göster.",
        label: "Boz Ayı",
        objective: "kill",
        target: "bear",
        count: 7,
        minLevel: 7,
        rewardXp: 2_400,
        rewardGold: 360,
        rewardItem: "hp_s",
        rewardQty: 20,
      },
      {
        title: "İhtiyarın izi",
        text: "Hepsi aynı ihtiyara bağlı bu ayıların. Beş pençe getir; izinden yaşını, yaşından inini okurum.",
        label: "Ayı Pençesi",
        objective: "collect",
        target: "bear_claw",
        count: 5,
        minLevel: 8,
        rewardXp: 3_400,
        rewardGold: 400,
        rewardItem: "mp_s",
        rewardQty: 15,
      },
      {
        title: "Koca Pençe",
        text: "Dedem bile ondan korkardı. İzini bulduk; artık o ihtiyar ayının hesabını görelim. Yanına yoldaş, çantana bolca iksir al.",
        label: "Koca Pençe",
        objective: "boss",
        target: "old_claw",
        count: 1,
        minLevel: 8,
        rewardXp: 2_600,
        rewardGold: 800,
        rewardItem: "necklace_l1",
        rewardQty: 1,
        hintAll: "İni köyün güneydoğusunda.",
      },
    ],
  },
  {
    id: "suvari",
    name: "Süvari Yolu",
    map: "ova",
    kind: "side",
    npc: "stable",
    giver: mapOf("ova").names.stable,
    steps: [
      {
        title: "Atın dilinden anla",
        text: "At, eyerden önce gönül ister. Çakallar taylarımı ürkütüyor; altısını kov, ata nasıl binilir göstereyim.",
        label: "Sarı Çakal",
        objective: "kill",
        target: "jackal",
        count: 6,
        npc: "stable",
        rewardXp: 260,
        rewardGold: 150,
        rewardUnlock: "mount",
      },
    ],
  },
  {
    id: "dost",
    name: "Küçük Bir Dost",
    map: "ova",
    kind: "side",
    steps: [
      {
        title: "Küçük bir dost",
        text: "Kümesten bir yumurta yuvarlandı, içinden tıkırtı geliyor! Ama ayılar kokusunu aldı. Beşini uzaklaştır, yumurta senin olsun.",
        label: "Boz Ayı",
        objective: "kill",
        target: "bear",
        count: 5,
        minLevel: 10,
        rewardXp: 700,
        rewardGold: 250,
        rewardItem: "egg_civciv",
        rewardQty: 1,
      },
    ],
  },
  {
    id: "lokman",
    name: "Şifa Kazanı",
    map: "ova",
    kind: "repeat",
    repeatHours: 0.1,
    steps: [
      {
        title: "Kazan kaynıyor",
        text: "Minik'in şifa kazanı boş kalmasın! Merhemin gücü toz edilmiş kurt dişinden gelir: kurtları, çakalları avla, beş diş götür.",
        label: "Kurt Dişi",
        objective: "collect",
        target: "wolf_fang",
        count: 5,
        npc: "crafter",
        minLevel: 3,
        rewardXpPct: 6,
        rewardGold: 120,
        rewardItem: "hp_s",
        rewardQty: 10,
      },
    ],
  },
  {
    id: "tas_kiran",
    name: "Taş Kıran",
    map: "ova",
    kind: "side",
    steps: [
      {
        title: "Gökten düşen taş",
        text: "O taşlar yerden bitmedi, gökten düştü. Birini kır ki altındaki ot yine yeşersin.",
        label: "Bahar Metin Taşı",
        objective: "stone",
        target: "stone_ova",
        count: 1,
        minLevel: 4,
        rewardXp: 500,
        rewardGold: 300,
        rewardItem: "rs_atak_1",
        rewardQty: 1,
      },
      {
        title: "Taşın kardeşleri",
        text: "Kırdığın taşın yası tutuluyor: ikisi daha uğulduyor geceleri. Onları da sustur, ova uykusuna kavuşsun.",
        label: "Bahar Metin Taşı",
        objective: "stone",
        target: "stone_ova",
        count: 2,
        minLevel: 9,
        rewardXp: 2_200,
        rewardGold: 500,
        rewardItem: "enchant_add",
        rewardQty: 1,
      },
      {
        title: "Yolun açık olsun",
        text: "Artık ovaya sığmıyorsun. Onuncu seviyeye gel; kuzeyin kapısı sana açılsın.",
        label: "10. seviyeye ulaş",
        objective: "level",
        target: "10",
        count: 10,
        rewardXp: 600,
        rewardGold: 500,
      },
    ],
  },
  patrol("ova", 6),
  ...LAND_QUESTS,
];

export const QUESTS: QuestDef[] = CHAINS.map((chain) => {
  const map = mapOf(chain.map);
  return {
    ...chain,
    mapName: map.name,
    mapMinLevel: map.minLevel,
    giver: chain.giver ?? map.names.questNpc ?? "",
    steps: chain.steps.map((step, index) => {
      const sources = step.objective === "collect" ? droppedBy(step.target) : undefined;
      return {
        minLevel: map.minLevel,
        ...whereabouts(map, sources ?? [step.target], !sources),
        ...step,
        step: index + 1,
        sources,
        rewardItemName: step.rewardItem && ITEMS[step.rewardItem]?.name,
      };
    }),
  };
});

/**
 * Where monsters live, as seen from the town in the middle of the map: `hint` names the nearest place, `hintAll` the
 * nearest few. They name the map as well, because the tracker also shows them in other lands.
 */
function whereabouts(
  { camps, name }: GameMap,
  monsters: string[],
  isPrey: boolean,
): Pick<QuestStep, "hint" | "hintAll"> {
  const near = camps
    .filter(({ monsterId }) => monsters.includes(monsterId))
    .sort((a, b) => Math.hypot(a.x, a.z) - Math.hypot(b.x, b.z));
  const directions = near.map(({ x, z }) => DIRECTIONS[(Math.round(Math.atan2(z, x) / (Math.PI / 4)) + 8) % 8]!);
  if (directions.length === 0) return {};
  const list = (texts: Iterable<string>) => new Intl.ListFormat("tr").format([...new Set(texts)].slice(0, 3));
  const places = list(directions);
  const owners = [...new Set(near.map(({ monsterId }) => MONSTERS[monsterId]!.name))];
  const roam = owners.length > 1 ? "dolaşırlar" : "dolaşır";
  const hintAll = `${name}: ${isPrey ? `${places} bulunur` : `${list(owners)} bırakır; ${places} ${roam}`}.`;
  return { hint: `${name}, ${directions[0]}`, hintAll };
}
