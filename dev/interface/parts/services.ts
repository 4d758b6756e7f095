import { coatSwatch } from "#entities/horses/horse-coats";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { BuffBar } from "#windows/buffs/buff-bar";
import { MerchantWindow } from "#windows/merchant/merchant-window";
import { MountPanel } from "#windows/mount/mount-panel";
import { TravelCastBar } from "#windows/mount/travel-cast-bar";
import { type SmithTab, SmithWindow } from "#windows/smith/smith-window";
import { buildDisplay, type Display } from "../display";
import type { Stage } from "../stage";

const WAYS: Record<string, (display: Display, stage: Stage) => void> = {
  "merchant-buy": (display, stage) => showMerchant(display, stage, "buy"),
  "smith-upgrade": (display, stage) => showSmith(display, stage, "upgrade"),
  "smith-stones": (display, stage) => showSmith(display, stage, "stones"),
  riding: showRider,
};

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  WAYS[way]?.(buildDisplay(stage), stage);
}

const isPending = () => false;

export function showMerchant({ hud }: Display, { map, self, tooltip, log }: Stage, tab: "buy" | "sell"): void {
  const window = new MerchantWindow(hud.root, map, tooltip, {
    buy: (itemId, qty) => log("buy", itemId, qty),
    sell: (ref, ask) => log("sell", ref, ask),
    sellJunk: () => log("junk"),
  });
  window.setTab(tab);
  window.show(true);
  window.render({ view: { ...self, level: 9, gold: 640 }, busy: false });
}

export function showSmith({ hud }: Display, { map, self, tooltip, log }: Stage, tab: SmithTab): void {
  const window = new SmithWindow(hud.root, map, tooltip, {
    upgrade: (blessing, protection) => log("upgrade", blessing, protection),
    enchantAdd: () => log("add"),
    enchantChange: () => log("change"),
    transfer: () => log("transfer"),
    select: (ref) => log("select", ref),
    socketAdd: (uid) => log("set", uid),
    socketOpen: () => log("open"),
    socketRemove: (index) => log("remove", index),
    stoneCombine: (itemId) => log("combine", itemId),
  });
  window.setTab(tab);
  window.show(true);
  window.render({ view: self, item: self.equipped.weapon ?? null, isPending, busy: false });
}

function showRider({ hud }: Display, { map, self, log }: Stage): void {
  const travel = new TravelCastBar(hud.root);
  const panel = new MountPanel(hud.root, coatSwatch, (coat) => log("coat", coat));
  hud.setSelf({ ...self, gold: 1_234_567_890, premium: 1_500_000 }); // the longest sums, which must not cover the buffs
  showEffects(hud.root, map, ["warrior_warcry", "xp_scroll", "item:tonic_oak"]);
  const start = performance.now();
  travel.onCast({ kind: "start", what: "town", ms: 5000 }, start);
  travel.frame(start + 3000);
  panel.frame(start, true);
  panel.openDialog("Seyis Aslan", { owned: true, coat: "black" }, self.gold, 500, false, "Kor Tulpar");
}

/** Shows the given buffs and two ailments. */
export function showEffects(host: HTMLElement, { skills }: MapInfo, buffs: readonly string[]): void {
  const bar = new BuffBar(host, skills);
  const start = performance.now();
  for (const id of buffs) bar.onBuff(id, 1e6, 3, start);
  bar.onDebuff("poison", 3e5, start, 3);
  bar.onDebuff("slow", 9e4, start);
  bar.update(start + 5e4, buffs.join(), { dead: false, stunned: false, status: "poison:3,slow" });
}
