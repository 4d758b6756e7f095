/** Everything that lives, in rows before the camera: one picture for each name. */
import type { EntityView } from "../../src/entities/view/entity-view";
import { npcPosts } from "../../src/session/enter-world/parts/place-npcs";
import type { MapInfo } from "../../src/shared/protocol/catalogue/map-info";
import type { DropState, MonsterState, PlayerState } from "../../src/shared/protocol/room-state";
import type { ClassId, Rarity } from "../../src/shared/protocol/words";
import { monsterEntry, playerEntry } from "./room-entries";

interface Room {
  players: Map<string, PlayerState>;
  monsters: Map<string, MonsterState>;
  drops: Map<string, DropState>;
}

/** Metres from the camera that sees the whole row. */
type LineUp = () => number;

const GEAR_LEVELS = [1, 10, 20, 30, 40, 50, 60, 70, 80, 90, 99];
const TO_CAMERA = -Math.PI / 2;
const IN_A_ROW = 6;
const COATS = ["brown", "black", "white", "chestnut", "grey", "golden"];

export function lineUps(map: MapInfo, room: Room, view: EntityView): Map<string, LineUp> {
  const { players, monsters, drops } = room;
  const found = new Map<string, LineUp>();
  const add = (name: string, arrange: LineUp) => {
    found.set(name, () => {
      for (const entries of [players, monsters, drops]) entries.clear();
      return arrange();
    });
  };
  /** Rows of six, the second one behind the gaps of the first. */
  const spot = (index: number, gap: number) => {
    const row = Math.floor(index / IN_A_ROW);
    return { x: ((index % IN_A_ROW) - 2.5 + row * 0.5) * gap, z: row * gap * 1.6, facing: TO_CAMERA + 0.35 };
  };

  for (const cls of ["warrior", "assassin", "mage"] as const satisfies ClassId[]) {
    add(cls, () => {
      for (const [index, level] of GEAR_LEVELS.entries()) {
        players.set(`${cls}${level}`, playerEntry(map, cls, level, spot(index, 1.5)));
      }
      return 6.6;
    });
  }
  add("riders", () => {
    for (const [index, mountCoat] of COATS.entries()) {
      const cls = (["warrior", "assassin", "mage"] as const)[index % 3]!;
      const place = { ...spot(index, 2.4), facing: TO_CAMERA + 0.9, mounted: true, mountCoat };
      players.set(`rider${index}`, playerEntry(map, cls, [10, 50, 90][index % 3]!, place));
    }
    return 11;
  });
  add("pets", () => {
    for (const [index, petSpecies] of Object.keys(map.pets?.species ?? {}).entries()) {
      const place = { ...spot(index, 1.6), petSpecies, petName: petSpecies };
      players.set(`owner${index}`, playerEntry(map, "assassin", 20, place));
    }
    return 6.5;
  });

  const kinds = Object.entries(map.monsters);
  const groups: [string, number, string[]][] = [
    ["monsters", 3, kinds.filter(([id, { kind }]) => kind === "normal" && !id.startsWith("stone")).map(([id]) => id)],
    ["bosses", 5.5, kinds.filter(([, { kind }]) => kind === "boss").map(([id]) => id)],
    ["stones", 3, kinds.filter(([id]) => id.startsWith("stone")).map(([id]) => id)],
  ];
  for (const [name, gap, ids] of groups) {
    for (let start = 0; start < ids.length; start += IN_A_ROW) {
      add(`${name}-${start / IN_A_ROW + 1}`, () => {
        for (const [index, id] of ids.slice(start, start + IN_A_ROW).entries()) {
          monsters.set(id, monsterEntry(id, spot(index, gap)));
        }
        players.set("beside", playerEntry(map, "warrior", 30, { x: 0, z: -gap * 0.6, facing: TO_CAMERA }));
        return gap * 3.9;
      });
    }
  }

  add("loot", () => {
    const tiers = Object.entries(map.items).filter(([, { rareTier }], index, all) => {
      return rareTier && all.findIndex(([, other]) => other.rareTier === rareTier) === index;
    });
    const lying: Partial<DropState>[] = [
      { gold: 5 },
      { gold: 900 },
      { isChest: true },
      ...(["common", "rare", "epic", "legendary"] as Rarity[]).map((rarity) => ({ rarity, itemId: "sword_l30" })),
      ...tiers.map(([itemId]) => ({ itemId })),
      { itemId: "hp_s" },
    ];
    for (const [index, drop] of lying.entries()) {
      const { x, z } = spot(index, 1.3);
      const plain = { itemId: "", plus: 0, rarity: "" as const, gold: 0, isChest: false };
      drops.set(`drop${index}`, { ...plain, ownerId: "", lockUntil: 0, sharedWith: "", ...drop, x, z });
    }
    return 8;
  });
  // Once they stand there, they stay: they come last.
  add("folk", () => {
    for (const [index, { options }] of npcPosts(map).entries()) {
      const { x, z, facing } = spot(index, 1.8);
      view.addNpc(x, z, facing, options);
    }
    return 7.5;
  });
  return found;
}
