/** Talking to NPCs, by key or by click, and the windows that this opens. */

import type { NpcInteract, NpcService, UiContext } from "#session/ui-controller/ui-context";
import type { QuestNpcRole } from "#shared/protocol/catalogue/quests";
import type { AnsweredAction } from "#shared/protocol/results";
import type { EntityId } from "#shared/protocol/words";
import type { ArenaEvent } from "#shared/protocol/world/arena";
import { arenaEventRows } from "#ui/hud/arena-rows";
import { teleportRows } from "#windows/teleporter/teleport-rows";
import { type NpcSpotRole, nearestNpcRole, npcList, npcRoleDistance } from "./npc-reach";

/** An open window closes when the player is this much farther away than the reach for talking, metres. */
const NPC_RANGE_SLACK = 3;

interface Npc {
  /** Notice when the player clicks the NPC from too far away. */
  approach: string;
  /** Notice when the window closes because the player has walked away. */
  left: string;
  /** The NPC's name in quest steps that are completed by talking. */
  quests?: QuestNpcRole;
  service?: NpcService;
}

const NPCS: Record<NpcSpotRole, Npc> = {
  smith: {
    approach: "Demirciye yaklaş",
    left: "Demirciden uzaklaştın",
    quests: "npc",
    service: "smith",
  },
  teleporter: {
    approach: "Işınlayıcıya yaklaş",
    left: "Işınlayıcıdan uzaklaştın",
    quests: "teleporter",
  },
  merchant: {
    approach: "Satıcıya yaklaş",
    left: "Satıcıdan uzaklaştın",
    quests: "merchant",
    service: "merchant",
  },
  crafter: {
    approach: "Minik'e yaklaş",
    left: "Minik'ten uzaklaştın",
    quests: "crafter",
    service: "crafting",
  },
  quest: {
    approach: "Bekçi yanına yaklaş",
    left: "Bekçiden uzaklaştın",
  },
  market: {
    approach: "Pazarcıya yaklaş",
    left: "Pazarcıdan uzaklaştın",
    service: "market",
  },
  stable: {
    approach: "Seyise yaklaş",
    left: "Seyisten uzaklaştın",
  },
  storage: {
    approach: "Depocuya yaklaş",
    left: "Depocudan uzaklaştın",
    service: "storage",
  },
  scholar: {
    approach: "Bilgine yaklaş",
    left: "Bilginden uzaklaştın",
    service: "research",
  },
};

/** Only one of these windows is open at a time. The scholar's window (`research`) can stay open beside them. */
const EXCLUSIVE = ["smith", "merchant", "crafting", "market", "storage"] as const satisfies readonly NpcService[];
const BESIDE_BAG: ReadonlySet<NpcService> = new Set(["smith", "merchant", "market", "storage"]);

/** While one of these requests waits for its answer, the teleporter's rows are disabled. */
const TELEPORT_WAITS_FOR: readonly AnsweredAction[] = [
  "teleport",
  "upgrade",
  "enchantChange",
  "enchantAdd",
  "transfer",
  "transferUndo",
  "fieldCraft",
  "socketAdd",
  "socketOpen",
  "socketRemove",
  "stoneCombine",
  "skillTrain",
  "bagSort",
  "splitStack",
  "sellJunk",
  "bulkSell",
  "bulkDestroy",
];

export function createNpcInteract(ui: UiContext): NpcInteract {
  const { map, hud, entities, selfId, pos, me, send, pending, mountUi } = ui.deps;
  const { npcRange } = map.rules;
  const spots = npcList(map);
  let arenaEvents: readonly ArenaEvent[] = [];
  /** Server clock minus ours. */
  let arenaOffset = 0;
  /** The second for which the teleporter's countdowns were last drawn. */
  let shownSecond = 0;

  /** What else happens when the window of a service opens. */
  const opened: { [S in NpcService]?: () => void } = {
    smith() {
      ui.selectedUid ??= ui.shown?.equipped.weapon?.uid ?? null;
      ui.windows.inventory.select(ui.selectedUid);
      ui.smithWork.renderSmith();
    },
    merchant() {
      ui.windows.merchant.setTab("buy");
      ui.smithWork.renderMerchant();
    },
  };

  const openTeleport = () => {
    const { latest, windows, results } = ui;
    const isBusy = results.revealing || TELEPORT_WAITS_FOR.some((action) => pending.isPending(action));
    const rows = teleportRows(map.maps, map.id, latest?.level ?? 1, latest?.gold ?? 0);
    const hasEvents = !map.arena && !map.dungeon;
    windows.teleport.open(
      isBusy ? rows.map((row) => ({ ...row, disabled: row.disabled ?? "Bekle…" })) : rows,
      hasEvents ? arenaEventRows(arenaEvents, Date.now() + arenaOffset, latest?.vip?.active === true) : [],
    );
  };

  /** `toggle`: if the NPC's window is already open, closes it. */
  const talk = (role: NpcSpotRole, toggle: boolean) => {
    const { quests, service } = NPCS[role];
    const { teleport, questDialog } = ui.windows;
    if (quests) ui.quests.turnInTalk(quests);
    if (service) {
      questDialog.close(); // the dialog of another NPC close by would cover the window
      if (!toggle || !ui.windows[service].close()) interact.openService(service);
    } else if (role === "teleporter") {
      if (!toggle || !teleport.close()) openTeleport();
    } else if (role === "stable") {
      if (!toggle || !ui.quests.closeStable()) ui.quests.talkStable();
    } else if (!toggle || !questDialog.close()) ui.quests.open("quest");
  };

  const isFoe = (id: EntityId): boolean => {
    const { duelOpponent, warEnemy } = ui.deps;
    const player = entities.players.get(id)?.state;
    const enemyGuild = warEnemy?.();
    return (
      duelOpponent?.() === id ||
      (!!enemyGuild && player?.guild === enemyGuild) ||
      (me()?.inArena === true && player?.inArena === true)
    );
  };
  const clickPlayer = (id: EntityId): boolean => {
    if (id === selfId || isFoe(id) || !entities.players.has(id)) return false;
    (ui.deps.onPlayerClick ?? interact.inspectPlayer)(id);
    return true;
  };

  /** Windows that close when the player walks away from their NPC. */
  const leashes: { role: () => NpcSpotRole; close: () => boolean }[] = [
    { role: () => "teleporter", close: () => ui.windows.teleport.close() },
    { role: () => ui.quests.role, close: () => ui.windows.questDialog.close() },
    { role: () => "stable", close: () => mountUi?.closeDialog() === true },
    ...(["smith", "merchant", "market", "storage", "scholar", "crafter"] as const).map((role) => ({
      role: () => role,
      close: () => ui.windows[NPCS[role].service!].close(),
    })),
  ];

  const interact: NpcInteract = {
    nearRole(role, slack = 0) {
      const place = pos();
      return place !== null && npcRoleDistance(place, spots, role) <= npcRange + slack;
    },
    nearAnyNpc() {
      const place = pos();
      return place !== null && nearestNpcRole(place, spots, npcRange) !== null;
    },
    interact() {
      const place = pos();
      const role = place && nearestNpcRole(place, spots, npcRange);
      if (!role) return false;
      talk(role, true);
      return true;
    },
    worldClick(x, y) {
      const picked = entities.pickAtScreen(x, y);
      if (picked === null) return false;
      const role = picked === "npc" ? "smith" : picked;
      if (!isNpcRole(role)) return clickPlayer(role);
      if (interact.nearRole(role)) talk(role, false);
      else if (role === "quest") hud.notice(`${map.questNpc?.name ?? "Bekçi"} yanına yaklaş`, "info");
      else hud.notice(NPCS[role].approach, "info");
      return true;
    },
    inspectPlayer(id) {
      const player = entities.players.get(id);
      if (!player) return;
      ui.windows.inspect.load(id, player.state.name, () => send("inspect", { playerId: id }));
    },
    openService(service) {
      if (ui.tradeBusy()) return;
      ui.smithWork.endChoice();
      for (const rival of EXCLUSIVE) if (rival !== service) ui.windows[rival].close();
      // The bag opens first: on a small screen, the window that opened last lies on top.
      if (BESIDE_BAG.has(service)) ui.windows.inventory.open();
      ui.windows[service].open();
      opened[service]?.();
    },
    refreshTeleport() {
      if (ui.windows.teleport.isOpen) openTeleport();
    },
    pickMap(mapId) {
      if (!ui.revealBusy()) ui.request("teleport", { mapId });
    },
    setArenaEvents(events, offset) {
      arenaEvents = events;
      arenaOffset = offset;
      interact.refreshTeleport();
    },
    frame() {
      const second = Math.floor(Date.now() / 1000);
      if (second !== shownSecond) interact.refreshTeleport();
      shownSecond = second;
      for (const leash of leashes) {
        const role = leash.role();
        if (interact.nearRole(role, NPC_RANGE_SLACK) || !leash.close()) continue;
        if (role === "storage") ui.takingEndedAt = performance.now();
        hud.notice(NPCS[role].left, "info");
      }
    },
  };
  return interact;
}

function isNpcRole(key: string): key is NpcSpotRole {
  return Object.hasOwn(NPCS, key);
}
