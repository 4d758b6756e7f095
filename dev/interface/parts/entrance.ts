/** What stands between the player and the world. */
import { showCharacterCreation } from "#boot/login/character-create";
import { showCharacterSelect } from "#boot/login/character-select";
import { showBanScreen, showForgotPassword, showLoginScreen, showNewPassword } from "#boot/login/login-screens";
import type { CharacterSummary } from "#shared/protocol/http";
import type { Stage } from "../stage";

const FOUR = (["warrior", "mage", "assassin", "warrior"] as const).map(
  (cls, id): CharacterSummary => ({
    id,
    cls,
    name: `Ümmügülsümşahin${id}`,
    level: 99,
    mapId: "ova",
    mapName: "Kızılyaprak Ormanı",
    channel: 1,
  }),
);
const CHANNELS = { ova: [1, 2].map((channel) => ({ channel, status: "busy" as const })) };

const WAYS: Record<string, (host: HTMLElement) => Promise<unknown>> = {
  "sign-in": (host) => showLoginScreen(host, "Oturumun başka bir cihazda kapatıldı. Yeniden giriş yap."),
  forgot: showForgotPassword,
  "new-password": (host) => showNewPassword(host, ""),
  banned: (host) => showBanScreen(host, { reason: "Başka bir oyuncuya ağır hakaret ve tehdit", until: Date.now() }),
  choice: (host) => showCharacterSelect(host, { characters: FOUR, max: 4, channels: CHANNELS }),
  creation: (host) => showCharacterCreation(host, "", FOUR),
};

export const ways = Object.keys(WAYS);

export function show({ log }: Stage, way: string): void {
  void WAYS[way]?.(document.querySelector<HTMLElement>("#ui")!).then(log);
}
