import type { PremiumProduct, ShopCategory } from "#shared/protocol/catalogue/shop";
import { COSMETICS } from "./items/cosmetics";

/** Item ids at the merchant. */
export const SHOP = [
  "hp_s",
  "mp_s",
  "hp_m",
  "mp_m",
  "hp_l",
  "mp_l",
  "hp_x",
  "mp_x",
  "town_scroll",
  "memory_scroll",
  "pickaxe",
  "pet_food",
  "u_iron",
  "u_steel",
  "enchant_change",
  "s_announce",
  "tonic_wind",
  "book_warrior",
  "book_assassin",
  "book_mage",
  ...[1, 10, 20, 30, 40].flatMap((level) =>
    ["sword", "dagger", "staff", "armor", "cloak", "robe", "shield", "bracer", "helmet", "hood", "boots"].map(
      (family) => `${family}_l${level}`,
    ),
  ),
];

type Offer = [itemId: string, category: ShopCategory, price: number, description: string, days?: number];

const UNSEEN_ON_PHONES = "Telefonlarda düşük grafik kalitesinde görünmez.";
const OFFERS: Offer[] = [
  ["ring_fire", "halka", 900, `Ayağının altında sönmeyen bir kor çemberi. ${UNSEEN_ON_PHONES}`, 30],
  ["ring_holy", "halka", 1_400, `Gecenin ortasında bile yolunu bulursun. ${UNSEEN_ON_PHONES}`],
  ["ring_void", "halka", 1_400, `Bakan bir daha bakar, sonra geri çekilir. ${UNSEEN_ON_PHONES}`],
  ["wglow_kor", "silah_parlamasi", 700, "Silahın ocaktan yeni çıkmış gibi.", 30],
  ["wglow_golge", "silah_parlamasi", 700, "Karanlık, kabzana dolanır.", 30],
  ["aglow_altin", "zirh_parlamasi", 800, "Her dikişte ince bir altın ışık.", 30],
  ["aglow_buz", "zirh_parlamasi", 800, "Zırhını kırağı kaplar.", 30],
  ["sfx_w_alev", "skill", 1_200, "Savaşçı becerileri alevle iner."],
  ["sfx_a_kan", "skill", 1_200, "Suikastçı becerileri kızıl iz bırakır."],
  ["sfx_m_mavi", "skill", 1_200, "Büyücü ateşi maviye döner."],
  ["frame_gold", "isim", 600, "İsmin altın bir çerçevede durur.", 30],
  ["title_bozkir", "unvan", 500, "İsminin üstünde: Bozkırın Oğlu."],
  ["costume_yolcu", "diger", 2_000, "Zırhının yerine kervan yolcusunun kumaş giysileri görünür."],
  ["look_hilal", "diger", 1_500, "Silahın hilal gibi parlar."],
  ["mount_kor", "diger", 2_500, "Yelesi kor, nalı kıvılcım."],
  ["egg_ejder", "diger", 1_800, "Yumurtadan çıkınca ilk seni görecek."],
  ["s_wheel_ticket", "diger", 90, "Kader Çarkı'nı bir kez çevirir."],
];

export const PREMIUM_SHOP: PremiumProduct[] = [
  {
    id: "vip_30",
    name: "VIP 30 Gün",
    description: "Daha çok tecrübe, altın ve eşya; çantanın üçüncü sayfası açılır.",
    price: 1_500,
    days: 30,
    category: "diger",
    status: "satista",
  },
  {
    id: "premium_pass",
    name: "Premium Sezon Yolu",
    description: "Sezon Yolu'nun ikinci sırasındaki ödülleri açar.",
    price: 1_200,
    category: "diger",
    status: "satista",
  },
  ...OFFERS.map(
    ([itemId, category, price, description, days]): PremiumProduct => ({
      id: itemId,
      name:
        COSMETICS[itemId]?.name ??
        { egg_ejder: "Yavru Ejder Yumurtası", s_wheel_ticket: "Çark Bileti" }[itemId] ??
        itemId,
      description,
      price,
      days,
      category,
      itemId,
      status: "satista",
    }),
  ),
];
