import type { TitleStyle } from "#shared/protocol/catalogue/map-info";
import type { ItemDef, MaterialKind } from "#shared/protocol/items";

/** Looks by the kind of item that carries them; the key of a row is the item's id and its model. */
const LOOKS: Partial<Record<MaterialKind, Record<string, string>>> = {
  costume: {
    costume_ejder: "Ejder Soyu Kostümü",
    costume_gece: "Gece Yolcusu Kostümü",
    costume_mahzen: "Mahzen Bekçisi Kostümü",
    costume_buzul: "Buzul Hanı Kostümü",
    costume_azdaha: "Azdaha Kostümü",
    costume_yolcu: "İpek Yolu Kostümü",
    costume_sampiyon: "Er Meydanı Kostümü",
    costume_vip_altin: "Altın Otağ Kostümü",
  },
  weapon_look: {
    look_alev: "Alev Dili",
    look_mahzen: "Mahzen Yadigârı",
    look_buzul: "Buzul Kırığı",
    look_azdaha: "Azdaha Dişi",
    look_hilal: "Hilal Işığı",
    look_korpence: "Kor Pençe",
    look_ejderkiran: "Ejder Biçen",
    look_vip_altin: "Altın Otağ Silahı",
  },
  mount_look: {
    mount_altin: "Altın Eyerli Ahalteke",
    mount_altin_yagiz: "Altın Eyerli Yağız",
    mount_gumus: "Gümüş Kır",
    mount_kizil_kara: "Kızıl Koşumlu Kara",
    mount_kizil_ak: "Kızıl Koşumlu Ak",
    mount_kor: "Kor Tulpar",
  },
  name_frame: { frame_gold: "Altın Çerçeve" },
  foot_ring: {
    ring_arcane: "Sır Halkası",
    ring_fire: "Ateş Halkası",
    ring_frost: "Kırağı Halkası",
    ring_nature: "Bahar Halkası",
    ring_storm: "Fırtına Halkası",
    ring_blood: "Kan Halkası",
    ring_void: "Boşluk Halkası",
    ring_holy: "Nur Halkası",
  },
  weapon_glow: glows("wglow", "Silah Parlaması"),
  armor_glow: glows("aglow", "Zırh Parlaması"),
  skill_fx: {
    sfx_w_alev: "Alev Hüneri",
    sfx_w_buz: "Buz Hüneri",
    sfx_w_hiclik: "Hiçlik Hüneri",
    sfx_a_kan: "Kan İzi",
    sfx_a_zehir: "Zehir İzi",
    sfx_a_ayaz: "Ayaz İzi",
    sfx_m_mavi: "Mavi Alev Sihri",
    sfx_m_zumrut: "Zümrüt Sihri",
    sfx_m_hiclik: "Hiçlik Sihri",
  },
  title: {
    title_bozkir: "Bozkırın Oğlu",
    title_golge: "Gölge Avcısı",
    title_ejder: "Ejder Terbiyecisi",
  },
};

const CLASS_OF_SKIN = { w: "warrior", a: "assassin", m: "mage" } as const;

export const COSMETICS: Record<string, ItemDef> = {};

for (const [materialKind, looks] of Object.entries(LOOKS) as [MaterialKind, Record<string, string>][])
  for (const [id, name] of Object.entries(looks)) {
    const skinClass = /^sfx_([wam])_/.exec(id)?.[1] as keyof typeof CLASS_OF_SKIN | undefined;
    COSMETICS[id] = {
      name,
      slot: "material",
      materialKind,
      cls: skinClass ? CLASS_OF_SKIN[skinClass] : "any",
      levelReq: 1,
      price: 0,
      model: id,
    };
  }

/** By the id behind `title_`. */
export const COSMETIC_TITLES: Record<string, Omit<TitleStyle, "minLevel">> = {
  bozkir: { title: "Bozkırın Oğlu", color: "#e0b45a" },
  golge: { title: "Gölge Avcısı", color: "#b48ae8" },
  ejder: { title: "Ejder Terbiyecisi", color: "#f07848" },
};

function glows(kind: "wglow" | "aglow", word: string): Record<string, string> {
  const styles = { kor: "Kor", buz: "Buz", zehir: "Zehir", golge: "Gölge", altin: "Altın" };
  return Object.fromEntries(Object.entries(styles).map(([id, name]) => [`${kind}_${id}`, `${name} ${word}`]));
}
