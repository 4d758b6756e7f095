/** What new players are told, once each, when it matters. */

export interface Hint {
  id: string;
  title: string;
  /** Keys stand in it as "{action}". */
  text: string;
  /** Selector of the element that the bubble points at. */
  target?: string;
}

const hudButton = (id: string): string => `.hud-btn[data-btn=${id}]`;

const HINTS = {
  move: {
    title: "Yola çık",
    text: "{moveForward} {moveLeft} {moveBack} {moveRight} ile yürürsün; yere kısa bir tık da oraya götürür. Sağ tuşu basılı tutup kamerayı çevir, tekerlekle yakınlaş.",
  },
  help: {
    title: "Yardım hep burada",
    text: "Sınıflar, eşyalar, zindanlar ve dahası: F1'e ya da “?” düğmesine bas.",
    target: ".onb-help-btn",
  },
  emote: {
    title: "Selam ver",
    text: "Sohbete /selam ya da /dans yaz, ya da bu düğmeden bir hareket seç. Yürüyünce hareket biter.",
    target: ".onb-emote-btn",
  },
  attack: {
    title: "Yakında bir canavar var",
    text: "{attack} ile vur, {skill1} {skill2} {skill3} {skill4} ile becerilerini kullan. Canavara çift tıklarsan yanına yürüyüp saldırırsın.",
    target: ".skillbar",
  },
  loot: {
    title: "Yerde ganimet var",
    text: "Yanına yürü ve {interact} ile al. Basılı tutarsan yakındakileri sırayla toplarsın.",
  },
  stats: {
    title: "Nitelik puanın var",
    text: "Karakter penceresini {character} ile aç ve puanlarını dağıt.",
    target: hudButton("character"),
  },
  skills: {
    title: "Beceri puanın var",
    text: "Beceriler penceresini {skills} ile aç ve bir beceriyi güçlendir.",
    target: hudButton("skills"),
  },
  bag_full: {
    title: "Çantan doldu",
    text: "Gereksizleri Satıcı'ya sat, kalanları Depocu'ya bırak ya da Pazarcı'da ilana koy.",
    target: hudButton("inventory"),
  },
  upgrade_material: {
    title: "Yükseltme malzemesi buldun",
    text: "Demirci'ye götür: eşyaların +9'a kadar güçlenir. Her basamakta başarısız olma ihtimali artar.",
    target: hudButton("inventory"),
  },
  death: {
    title: "Yenildin, ama bitmedi",
    text: "Az sonra yeniden kalkarsın. Yanında iksir bulundur: {potionHp} can, {potionMp} mana verir. İksirleri kasabadaki Satıcı satar.",
  },
  npc_smith: {
    title: "Demirci",
    text: "Eşyalarını yükseltir, efsunlar ve taş takar. Konuşmak için {interact} tuşuna bas ya da ona tıkla.",
  },
  npc_merchant: {
    title: "Satıcı",
    text: "İksir ve malzeme satar, istemediğin eşyaları alır. Konuşmak için {interact} tuşuna bas.",
  },
  npc_teleporter: {
    title: "Işınlayıcı",
    text: "Seviyen yettikçe seni yeni haritalara götürür. Konuşmak için {interact} tuşuna bas.",
  },
  npc_crafter: { title: "Minik", text: "Topladığın malzemelerden eşya üretir. Konuşmak için {interact} tuşuna bas." },
  npc_market: {
    title: "Pazarcı",
    text: "Diğer oyuncuların sattıklarını al ya da kendi eşyanı ilana koy. Konuşmak için {interact} tuşuna bas.",
  },
  npc_storage: {
    title: "Depocu",
    text: "Eşyalarını saklar; deposu hesabındaki bütün karakterlerin ortak deposudur. Konuşmak için {interact} tuşuna bas.",
  },
  npc_quest: {
    title: "Burada bir görev var",
    text: "Başında sarı “!” olanlar görev verir. Aldığın görevleri {quests} ile günlükte görürsün.",
    target: hudButton("quests"),
  },
  npc_stable: { title: "Seyis", text: "Binek görevini verir, atını boyar. Konuşmak için {interact} tuşuna bas." },
  npc_dungeon: {
    title: "Zindan kapısı",
    text: "Grubunla buradan zindana girersin. Koşulları görmek için {interact} tuşuna bas.",
  },
  party: {
    title: "Birlikte daha güçlü",
    text: "Bir oyuncuya tıkla ve “Gruba Davet Et” de. Grup, kazandığı tecrübeyi paylaşır.",
    target: hudButton("friends"),
  },
  guild: {
    title: "Bir loncan olsun",
    text: "Artık bir loncaya başvurabilir ya da kendi loncanı kurabilirsin: {guild}.",
    target: hudButton("guild"),
  },
  new_map: {
    title: "Yeni topraklar",
    text: "10. seviyeye ulaştın: Işınlayıcı seni sıradaki haritaya götürür.",
    target: ".minimap",
  },
  dungeon_level: {
    title: "İlk zindan açıldı",
    text: "25. seviyedesin. Bir grup kur ve kasabadaki zindan kapısına git.",
  },
  horse: {
    title: "Bir at seni bekliyor",
    text: "25. seviyedesin: Seyis'in binek görevini bitir, at senin olsun. Sonra {mount} ile binersin.",
    target: hudButton("mount"),
  },
} satisfies Record<string, Omit<Hint, "id">>;

export type HintId = keyof typeof HINTS;

export function hintOf(id: HintId): Hint {
  return { id, ...HINTS[id] };
}
