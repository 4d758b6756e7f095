/** What new players are told, once each, when it matters. */

export interface Hint {
  id: string;
  title: string;
  /** Keys stand in it as "{action}". */
  text: string;
  /** For those who play with fingers, where the text speaks of keys or the mouse. */
  touch?: string;
  /** Selector of the element that the bubble points at. */
  target?: string;
}

const hudButton = (id: string): string => `.hud-btn[data-btn=${id}]`;

const npc = (title: string, offer: string): Omit<Hint, "id"> => ({
  title,
  text: `${offer} Konuşmak için {interact} tuşuna bas ya da ona tıkla.`,
  touch: `${offer} Konuşmak için ona dokun.`,
});

const HINT_TEXTS = {
  move: {
    title: "Yola çık",
    text: "{moveForward} {moveLeft} {moveBack} {moveRight} ile yürürsün; yere kısa bir tık da oraya götürür. Sağ tuşu basılı tutup kamerayı çevir, tekerlekle yakınlaş.",
    touch:
      "Soldaki çubukla yürürsün; yere dokunmak da oraya götürür. Ekranı kaydırıp kamerayı çevir, iki parmakla yakınlaş.",
  },
  help: {
    title: "Yardım hep burada",
    text: "Sınıflar, eşyalar, zindanlar ve dahası: F1'e ya da “?” düğmesine bas.",
    touch: "Sınıflar, eşyalar, zindanlar ve dahası: sağ üstteki menüde “Yardım”a dokun.",
    target: ".onb-help-btn",
  },
  emote: {
    title: "Selam ver",
    text: "Sohbete /selam ya da /dans yaz, ya da bu düğmeden bir hareket seç. Yürüyünce hareket biter.",
    touch: "Menüdeki “Hareketler”den birini seç ya da sohbete /selam yaz. Yürüyünce hareket biter.",
    target: ".onb-emote-btn",
  },
  attack: {
    title: "Yakında bir canavar var",
    text: "{attack} tuşuyla vur, {skill1} {skill2} {skill3} {skill4} tuşlarıyla becerilerini kullan. Canavara çift tıklarsan yanına yürüyüp saldırırsın.",
    touch:
      "Sağ alttaki büyük düğmeyle vur, çevresindekilerle becerilerini kullan. Canavara dokunursan yanına yürüyüp saldırırsın.",
    target: ".skillbar",
  },
  loot: {
    title: "Yerde ganimet var",
    text: "Yanına yürü ve {interact} ile al. Basılı tutarsan yakındakileri sırayla toplarsın.",
    touch: "Yanına yürü ve “Al” düğmesine dokun. Basılı tutarsan yakındakileri sırayla toplarsın.",
  },
  stats: {
    title: "Nitelik puanın var",
    text: "Karakter penceresini {character} ile aç ve puanlarını dağıt.",
    touch: "Menüden “Karakter”i aç ve puanlarını dağıt.",
    target: hudButton("character"),
  },
  skills: {
    title: "Beceri puanın var",
    text: "Beceriler penceresini {skills} ile aç ve bir beceriyi güçlendir.",
    touch: "Menüden “Beceriler”i aç ve bir beceriyi güçlendir.",
    target: hudButton("skills"),
  },
  bag_full: {
    title: "Çantan doldu",
    text: "Gereksizleri Satıcı'ya sat, kalanları Depocu'ya bırak ya da Pazarcı'da pazara koy.",
    target: hudButton("inventory"),
  },
  upgrade_material: {
    title: "Yükseltme malzemesi buldun",
    text: "Demirci'ye götür: eşyaların +9'a kadar güçlenir. Her basamakta başarı şansı azalır.",
    target: hudButton("inventory"),
  },
  death: {
    title: "Yenildin, ama bitmedi",
    text: "Az sonra yeniden kalkarsın. Yanında iksir bulundur: {potionHp} can, {potionMp} mana verir. İksirleri kasabadaki Satıcı satar.",
    touch:
      "Az sonra yeniden kalkarsın. Yanında iksir bulundur: kırmızısı can, mavisi mana verir. İksirleri kasabadaki Satıcı satar.",
  },
  npc_smith: npc("Demirci", "Eşyalarını yükseltir, efsunlar ve taş takar."),
  npc_merchant: npc("Satıcı", "İksir ve malzeme satar, istemediğin eşyaları alır."),
  npc_teleporter: npc("Işınlayıcı", "Seviyen yettikçe seni yeni haritalara götürür."),
  npc_crafter: npc("Minik", "Topladığın malzemelerden eşya üretir."),
  npc_market: npc("Pazarcı", "Diğer oyuncuların sattıklarını al ya da kendi eşyanı pazara koy."),
  npc_storage: npc("Depocu", "Eşyalarını saklar; deposu hesabındaki bütün karakterlerin ortak deposudur."),
  npc_quest: {
    title: "Burada bir görev var",
    text: "Başında sarı “!” olanlar görev verir. Aldığın görevleri Görevler penceresinde ({quests}) görürsün.",
    touch: "Başında sarı “!” olanlar görev verir. Aldığın görevleri menüdeki “Görevler”de görürsün.",
    target: hudButton("quests"),
  },
  npc_stable: npc("Seyis", "Atını boyar. İlk atını Başlangıç Ovası'ndaki Seyis verir."),
  npc_dungeon: npc("Zindan bekçisi", "Seni ve grubunu zindana götürür."),
  party: {
    title: "Birlikte daha güçlü",
    text: "Bir oyuncuya tıkla ve “Gruba Davet Et” de. Yakınındaki grup arkadaşların da her canavardan tecrübe kazanır.",
    touch:
      "Bir oyuncuya dokun ve “Gruba Davet Et” de. Yakınındaki grup arkadaşların da her canavardan tecrübe kazanır.",
    target: hudButton("friends"),
  },
  guild: {
    title: "Bir loncan olsun",
    text: "Artık bir loncaya başvurabilir ya da kendi loncanı kurabilirsin: Lonca penceresini {guild} ile aç.",
    touch: "Artık bir loncaya başvurabilir ya da kendi loncanı kurabilirsin: menüde “Lonca”.",
    target: hudButton("guild"),
  },
  new_map: {
    title: "Yeni topraklar",
    text: "10. seviyeye ulaştın: Işınlayıcı seni sıradaki haritaya götürür.",
    target: ".minimap",
  },
  dungeon_level: {
    title: "İlk zindan açıldı",
    text: "Bir grup kur; ilk zindanın kapısı Fısıltı Vadisi'nin kasabasında.",
  },
  horse: {
    title: "Bir at seni bekliyor",
    text: "Başlangıç Ovası'ndaki Seyis'in “Süvari Yolu” görevini bitir, at senin olsun. Sonra {mount} ile binersin.",
    touch: "Başlangıç Ovası'ndaki Seyis'in “Süvari Yolu” görevini bitir, at senin olsun. Sonra at düğmesiyle binersin.",
    target: hudButton("mount"),
  },
} satisfies Record<string, Omit<Hint, "id">>;

export type HintId = keyof typeof HINT_TEXTS;

export function hintOf(id: HintId): Hint {
  return { id, ...HINT_TEXTS[id] };
}
