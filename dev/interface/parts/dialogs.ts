import { askQuantity, confirmByTyping, confirmDialog } from "#ui/frame/dialogs";
import { openRecallDialog } from "#windows/mount/recall-dialog";
import type { Stage } from "../stage";

export const ways = ["confirm", "quantity", "typing", "recall"];

export function show({ hud, log }: Stage, way: string): void {
  const warning = { text: "Eşyalar sonsuza dek yok olur; geri alınamaz, karşılığında bir şey verilmez.", danger: true };
  const answer = {
    quantity: () => askQuantity(hud, "Kaç tane ayırmak istiyorsun?", 200),
    recall: () => openRecallDialog(hud, "Kızılyaprak Ormanı", "12 dk sonra"),
    typing: () => confirmByTyping(hud, "Gökbörü +5 yok edilsin mi?", [warning], "Yok et"),
  }[way];
  const asked =
    answer?.() ?? confirmDialog(hud, "9 eşya silinsin mi?", [warning, "En değerlisi: Gökbörü +5"], "Evet, sil");
  asked.then((given) => log("answer", given));
}
