import { computeMiningLevel } from "#shared/economy/mining";
import { countItem } from "#shared/items/bag";
import type { WorldObject } from "#shared/protocol/world/world-objects";
import { id, record } from "../checks";
import { SYSTEMS } from "../content/systems";
import { done, refused } from "../room/answers";
import { happened, when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import type { WorldRoom } from "../room/world-room";
import { distance } from "../simulation/geometry";
import { beginTravelCast, isBusy } from "../simulation/slow-work";
import { hasRoomFor, newItem, putIntoBag } from "../store/bag";

const { config } = SYSTEMS;
const VEIN_RESTS_MS = 3 * 60_000;
const SPOT_RESTS_MS = 4 * 60_000;
const SEARCH_MS = 4_000;
const LENIENCY = 1;

/** What a room's ground holds. */
interface Treasures {
  veins: WorldObject[];
  spot: WorldObject | null;
}
const treasures = new WeakMap<WorldRoom, Treasures>();

when("joined", (player) => {
  const { veins, spot } = treasuresOf(player.room);
  const now = Date.now();
  player.send("veins", { now, list: veins });
  player.send("hiddenSpot", { now, spot });
});

on("mineStart", record({ veinId: id }), (player, { veinId }) => {
  const { room, character } = player;
  const { veins } = treasuresOf(room);
  const vein = veins.find((known) => known.id === veinId);
  const refusal = whyNot(player, vein, config.mining_range, "Damar henüz dolmadı");
  if (refusal || !vein) return refused(refusal ?? "");
  if (countItem(character.bag, "pickaxe") === 0) return refused("Kazmak için çantanda Kazma olmalı");
  const { level } = computeMiningLevel(config, character.miningXp);
  const haste = Math.max(config.mining_min_percent, 100 - (level - 1) * config.mining_speed_percent_per_level);
  beginTravelCast(player, { ms: config.mining_seconds * 10 * haste, what: "mine" }, () => {
    if (vein.readyAt > Date.now()) {
      player.answer("mine", refused("Senden önce biri kazdı"));
      return;
    }
    const ore = newItem(oreOf(room.map.minLevel), 1 + Math.floor(Math.random() * 3) + Math.floor(level / 8));
    if (!putIntoBag(character, ore)) {
      player.answer("mine", refused("Çantan dolu"));
      return;
    }
    vein.readyAt = Date.now() + VEIN_RESTS_MS;
    character.miningXp += config.mining_xp_per_vein;
    happened("did", player, "ore");
    player.changed();
    room.tell("veins", { now: Date.now(), list: veins });
    player.answer("mine", done({ message: `${ore.qty} cevher çıkardın` }));
  });
  return undefined;
});

on("searchStart", record({ spotId: id }), (player, { spotId }) => {
  const { room, character } = player;
  const ground = treasuresOf(room);
  const spot = ground.spot?.id === spotId ? ground.spot : undefined;
  const refusal = whyNot(player, spot, config.hidden_search_range, "Burada şimdilik bir şey yok");
  if (refusal || !spot) return refused(refusal ?? "");
  beginTravelCast(player, { ms: SEARCH_MS, what: "search" }, () => {
    const [apple, herb] = [newItem("golden_apple"), newItem("healing_herb")];
    // Room for both, before luck decides: else an apple without room would be an herb at the next attempt.
    const hasRoom = hasRoomFor(character, apple) && hasRoomFor(character, herb);
    if (ground.spot !== spot || !hasRoom) {
      player.answer("search", refused(ground.spot === spot ? "Çantan dolu" : "Senden önce biri buldu"));
      return;
    }
    const find = Math.random() * 100 < config.hidden_apple_chance ? apple : herb;
    putIntoBag(character, find);
    ground.spot = hideAgain(room, spot);
    player.changed();
    room.tell("hiddenSpot", { now: Date.now(), spot: ground.spot });
    const what = find.itemId === "golden_apple" ? "Bir Kadim Elma buldun!" : "Toprağın altından bir Lokman Otu çıktı";
    player.answer("search", done({ message: what }));
  });
  return undefined;
});

function whyNot(player: Player, place: WorldObject | undefined, range: number, resting: string): string | null {
  if (!place || player.state.dead) return resting;
  if (distance(place, player.state) > range + LENIENCY) return "Daha yakına gel";
  if (place.readyAt > Date.now()) return resting;
  if (player.state.mounted) return "Önce attan in";
  return isBusy(player) ? "Önce elindeki işi bitir" : null;
}

function treasuresOf(room: WorldRoom): Treasures {
  let known = treasures.get(room);
  if (!known) {
    const { veins, hidden, id: map } = room.map;
    known = {
      veins: veins.map((place, index) => ({ id: `${map}_vein_${index}`, ...place, readyAt: 0 })),
      spot: hidden[0] ? { id: `${map}_spot_0`, ...hidden[0], readyAt: 0 } : null,
    };
    treasures.set(room, known);
  }
  return known;
}

/** Elsewhere on the map, and not at once. */
function hideAgain({ map }: WorldRoom, found: WorldObject): WorldObject {
  const next = (map.hidden.findIndex(({ x, z }) => x === found.x && z === found.z) + 1) % map.hidden.length;
  return { id: `${map.id}_spot_${next}`, ...map.hidden[next]!, readyAt: Date.now() + SPOT_RESTS_MS };
}

function oreOf(level: number): string {
  if (level >= 60) return "gold_ore";
  return level >= 20 ? "silver_ore" : "iron_ore";
}
