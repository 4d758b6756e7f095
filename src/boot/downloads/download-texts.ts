import type { DownloadState } from "./download-controller";
import { onMobileData } from "./download-plan";

const MB = 1_048_576;
const GB = 1_073_741_824;

export function mbText(bytes: number): string {
  const megabytes = Math.max(0, bytes) / MB;
  return megabytes >= 100 ? String(Math.round(megabytes)) : oneDecimal(megabytes);
}

export function sizeText(bytes: number): string {
  return bytes >= GB ? `${oneDecimal(bytes / GB)} GB` : `${mbText(bytes)} MB`;
}

function oneDecimal(value: number): string {
  return value.toFixed(1).replace(".", ",");
}

function downloadPercent({ haveBytes, allBytes }: DownloadState): number {
  return allBytes === 0 ? 100 : Math.min(100, Math.floor((haveBytes / allBytes) * 100));
}

function progressText(state: DownloadState): string {
  return `%${downloadPercent(state)} · ${mbText(state.haveBytes)} / ${mbText(state.allBytes)} MB`;
}

export function filesStatusText(state: DownloadState): string {
  const { phase, stop, missingFiles } = state;
  const missing = mbText(state.missingBytes);
  if (!state.ready) return "Dosyalar kontrol ediliyor…";
  if (phase === "running" && state.waiting) return `Bağlantı bekleniyor, yeniden denenecek… ${progressText(state)}`;
  if (phase === "running") return `İndiriliyor… ${progressText(state)}. Oynamaya devam edebilirsin.`;
  if (phase === "paused" && stop === "metered")
    return `Mobil veriye geçildi, indirme duraklatıldı. ${progressText(state)}`;
  if (phase === "paused") return `Duraklatıldı. ${progressText(state)}`;
  if (stop === "space") {
    const needed = mbText(state.short || state.missingBytes);
    return `Telefonda yeterli boş yer yok: ${needed} MB daha gerekiyor. Yer açıp tekrar dene.`;
  }
  if (stop === "failed")
    return `${state.failed} dosya indirilemedi (${missing} MB). Bağlantını kontrol edip tekrar dene.`;
  if (missingFiles === 0) return "Tüm dosyalar telefonda. Yeni bir haritaya girerken beklemezsin.";
  if (state.update) return `Güncelleme: ${missing} MB (${missingFiles} dosya) indirilmeyi bekliyor.`;
  return `Henüz inmemiş: ${missing} MB (${missingFiles} dosya). Hepsini şimdi indirirsen yeni bir haritaya girerken beklemezsin.`;
}

export function filesNetNote({ missingFiles, missingBytes, device }: DownloadState): { text: string; warn: boolean } {
  if (missingFiles === 0) return { text: "", warn: false };
  if (onMobileData(device)) {
    const cost = `Şu an mobil veri kullanıyorsun: ${mbText(missingBytes)} MB kotandan gider. Wi-Fi önerilir.`;
    return { text: cost, warn: true };
  }
  if (device.net === "none") return { text: "İnternet bağlantısı yok.", warn: true };
  return { text: device.net === "wifi" ? "Wi-Fi bağlı." : "Wi-Fi önerilir.", warn: false };
}

/** Text of the progress line over the game; "" if nothing is being downloaded. */
export function filesChipText(state: DownloadState): string {
  if (state.phase !== "running") return "";
  return state.waiting ? "Dosyalar: bağlantı bekleniyor" : `Dosyalar ${progressText(state)}`;
}
