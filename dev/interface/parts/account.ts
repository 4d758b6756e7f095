/** What the account's own windows show, with the server's answers filled in. */
import { ServerApi } from "#platform/server/server-api";
import { deletionGate } from "#windows/account/account-deletion";
import { AccountWindow } from "#windows/account/account-settings";
import { buildDisplay } from "../display";
import type { Stage } from "../stage";

const DAY = 86_400_000;

export const ways = ["security", "deletion", "gate"];

export async function show(stage: Stage, way: string): Promise<void> {
  const now = Date.now();
  const device = { id: 1, label: "Android uygulaması · Samsung Galaxy", current: false, lastUsedAt: now - 40 * DAY };
  Object.assign(ServerApi, {
    account: async () => ({ username: "tugrulhanzadeler", email: "ümmügülsüm.şahinoğlu@çokuzunbirposta.com" }),
    devices: async () => ({ devices: [{ ...device, id: 2, current: true }, device], remembered: true }),
    deleteStatus: async () => ({ pending: way !== "security", dueAt: now + 14 * DAY, graceDays: 14 }),
  } satisfies Partial<typeof ServerApi>);
  if (way === "gate") {
    void deletionGate(document.querySelector<HTMLElement>("#ui")!, "").then(stage.log);
    return;
  }
  const window = new AccountWindow(buildDisplay(stage).hud.root);
  window.open();
}
