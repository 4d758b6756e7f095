export type ShopCategory = "halka" | "silah_parlamasi" | "zirh_parlamasi" | "skill" | "isim" | "unvan" | "diger";

/** Something sold for Ejder Parası. */
export interface PremiumProduct {
  id: string;
  name: string;
  description: string;
  price: number;
  /** Without end when absent. */
  days?: number;
  /** `diger` when absent. */
  category?: ShopCategory;
  /** Absent for VIP time and the season's premium track. */
  itemId?: string;
  /** On sale, or coming soon. */
  status: "satista" | "yakinda";
}
