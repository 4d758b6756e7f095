import { appendEl } from "#platform/page/elements";
import { apiErrorText } from "#platform/page/screen";
import { askAndVerify, ServerApi } from "#platform/server/server-api";
import type { DeviceInfo } from "#shared/protocol/http";
import { onPress } from "#ui/frame/on-press";
import { appendMessage, appendSection, showMessage } from "./account-form";
import { relativeDayText } from "./account-texts";

const NOT_REMEMBERED_TEXT = "Bu cihazda oturum hatırlanmıyor: sekmeyi ya da oyunu kapatınca biter.";

/** The devices that open the account without a password. */
export function buildDeviceList(getToken: () => string, onSignedOutHere: () => void) {
  const el = appendSection(
    document.createElement("div"),
    "section",
    "Oturum açık cihazlar",
    "“Beni hatırla” ile şifre sormadan açılan cihazlar. Tanımadığın bir cihaz varsa çıkışını yap ve şifreni değiştir.",
  );
  const list = appendEl("div", "dev-list", el);
  const message = appendMessage(el);

  async function refresh(): Promise<void> {
    showMessage(message, "");
    list.textContent = "Yükleniyor…";
    try {
      const { devices, remembered } = await ServerApi.devices(getToken());
      list.replaceChildren(...devices.map(deviceRow));
      if (!remembered) list.prepend(appendEl("p", "dev-plain gd-note", null, NOT_REMEMBERED_TEXT));
      if (devices.length === 0) appendEl("p", "gd-note", list, "Oturumu açık kalan cihaz yok.");
    } catch (failure) {
      list.replaceChildren();
      showMessage(message, apiErrorText(failure));
    }
  }

  function deviceRow(device: DeviceInfo): HTMLElement {
    const row = appendEl("div", "dev-row gd-row");
    row.classList.toggle("current", device.current);
    const words = appendEl("div", "gd-grow", row);
    appendEl("div", "dev-label", words, device.label || "Bilinmeyen cihaz");
    const lastUse = `Son kullanım: ${relativeDayText(device.lastUsedAt)}`;
    appendEl("div", "dev-use", words, device.current ? `Bu cihaz · ${lastUse}` : lastUse);
    const signOut = appendEl("button", "gd-btn", row, device.current ? "Bu cihazdan çık" : "Çıkışını yap");
    signOut.type = "button";
    onPress(signOut, async () => {
      if (device.current && !confirm("Bu cihazdan çıkış yapılsın mı?")) return;
      signOut.disabled = true;
      showMessage(message, "");
      try {
        if (device.current) {
          await ServerApi.logout(getToken());
          onSignedOutHere();
        } else {
          await askAndVerify(
            () => ServerApi.revokeDevice(getToken(), device.id),
            async () => {
              const { devices } = await ServerApi.devices(getToken());
              if (devices.some(({ id }) => id === device.id)) throw new Error("Still there");
            },
          );
          await refresh();
        }
      } catch (failure) {
        showMessage(message, apiErrorText(failure));
        signOut.disabled = false;
      }
    });
    return row;
  }

  return { el, refresh };
}
