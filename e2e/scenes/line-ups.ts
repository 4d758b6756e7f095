/** Everything that lives, in rows before the camera: one picture for each name, and one of all together. */
import type { EntityView } from "#entities/view/entity-view";
import { npcPosts } from "#session/parts/place-npcs";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { DropState, MonsterState, PlayerState } from "#shared/protocol/room-state";
import type { ClassId, Rarity } from "#shared/protocol/words";
import { monsterEntry, playerEntry } from "./room-entries";

interface Room {
  players: Map<string, PlayerState>;
  monsters: Map<string, MonsterState>;
  drops: Map<string, DropState>;
}

/** Looks along +z. */
interface Camera {
  distance: number;
  /** Height of the point that the camera looks at, and how far this point lies behind the first row. */
  height: number;
  behind?: number;
  /** Radians from straight above: at half of pi, the camera looks along the ground. */
  beta: number;
}

type LineUp = () => Camera;

const CLASSES = ["warrior", "assassin", "mage"] as const satisfies ClassId[];
const GEAR_LEVELS = [1, 10, 20, 30, 40, 50, 60, 70, 80, 90, 99];
const COATS = ["brown", "black", "red", "white", "altin", "altin_yagiz", "gumus", "kizil_kara", "kizil_ak", "kor"];
const TO_CAMERA = -Math.PI / 2;
const AWAY = Math.PI / 2;
const IN_A_ROW = 6;

export function lineUps(map: MapInfo, room: Room, view: EntityView): Map<string, LineUp> {
  const { players, monsters, drops } = room;
  const found = new Map<string, LineUp>();
  const add = (name: string, arrange: LineUp) => {
    found.set(name, () => {
      for (const entries of [players, monsters, drops]) entries.clear();
      view.clearPreview();
      return arrange();
    });
  };
  const close = (distance: number, height = 1.3): Camera => ({ distance, height, beta: 1.35 });
  /** Rows of six, the second one behind the gaps of the first. */
  const spot = (index: number, gap: number) => {
    const row = Math.floor(index / IN_A_ROW);
    return { x: ((index % IN_A_ROW) - 2.5 + row * 0.5) * gap, z: row * gap * 1.6, facing: TO_CAMERA + 0.35 };
  };
  const inRow = (index: number, count: number, gap: number, z: number) => {
    return { x: (index - (count - 1) / 2) * gap, z, facing: TO_CAMERA + 0.25 };
  };

  const gear = (cls: ClassId, place: (index: number) => Partial<PlayerState>) => {
    for (const [index, level] of GEAR_LEVELS.entries()) {
      players.set(`${cls}${level}`, playerEntry(map, cls, level, place(index)));
    }
  };
  const riders = (place: (index: number) => Partial<PlayerState>) => {
    for (const [index, mountCoat] of COATS.entries()) {
      const rides = { ...place(index), facing: TO_CAMERA + 0.9, mounted: true, mountCoat };
      players.set(`rider${index}`, playerEntry(map, CLASSES[index % 3]!, [10, 50, 90, 30][index % 4]!, rides));
    }
  };
  /** Pets stand behind their owners, so the owners turn their backs to the camera. */
  const pets = (place: (index: number) => Partial<PlayerState>) => {
    for (const [index, petSpecies] of Object.keys(map.pets?.species ?? {}).entries()) {
      const owner = { ...place(index), facing: AWAY, petSpecies };
      players.set(`owner${index}`, playerEntry(map, CLASSES[index % 3]!, 20, owner));
    }
  };
  const tiers = Object.entries(map.items).filter(([, { rareTier }], index, all) => {
    return rareTier && all.findIndex(([, other]) => other.rareTier === rareTier) === index;
  });
  const loot = (place: (index: number) => { x: number; z: number }) => {
    const lying: Partial<DropState>[] = [
      { gold: 5 },
      { gold: 900 },
      { gold: 5000 },
      { isChest: true },
      ...(["common", "rare", "epic", "legendary"] as Rarity[]).map((rarity) => ({ rarity, itemId: "sword_l30" })),
      ...tiers.map(([itemId]) => ({ itemId })),
      ...["hp_s", "book_mage", "rs_atak_4", "silver_ore", "armor_l50"].map((itemId) => ({ itemId })),
    ];
    for (const [index, drop] of lying.entries()) {
      const { x, z } = place(index);
      const plain = { itemId: "", plus: 0, rarity: "" as const, gold: 0, isChest: false };
      drops.set(`drop${index}`, { ...plain, ownerId: "", lockUntil: 0, sharedWith: "", ...drop, x, z });
    }
  };
  const folk = (place: (index: number) => { x: number; z: number; facing: number }) => {
    for (const [index, { options }] of npcPosts(map).entries()) {
      const { x, z, facing } = place(index);
      view.addNpc(x, z, facing, options);
    }
  };

  for (const cls of CLASSES) {
    add(cls, () => {
      gear(cls, (index) => spot(index, 1.5));
      return close(6.2);
    });
  }
  /** In turn: mythic gear, gear with +9, and bought effects. */
  add("precious", () => {
    const mythic = ["armor sword", "cloak dagger", "robe staff"].map((set) => set.split(" "));
    for (let index = 0; index < 3 * IN_A_ROW; index++) {
      const [armor, weapon] = mythic[index % 3]!.map((family) => `${family}_l90_m`);
      const worn = [{ armorId: armor, weaponId: weapon }, { weaponPlus: 9, armorPlus: 9 }, { cosFx: "|kor|zehir||" }];
      const dress = worn[Math.floor(index / 3) % 3]!;
      players.set(`precious${index}`, playerEntry(map, CLASSES[index % 3]!, 50, { ...spot(index, 1.6), ...dress }));
    }
    return close(7.5);
  });
  add("riders", () => {
    riders((index) => spot(index, 2.6));
    return close(10.5, 2);
  });
  add("pets", () => {
    pets((index) => inRow(index, 7, 0.95, 1.2));
    return { distance: 4.6, height: 0.75, beta: 1.25 };
  });

  const kinds = Object.entries(map.monsters);
  const groups: [string, number, string[]][] = [
    ["monsters", 3, kinds.filter(([, { kind }]) => kind === "normal").map(([id]) => id)],
    ["bosses", 5.5, kinds.filter(([, { kind }]) => kind === "boss").map(([id]) => id)],
    ["stones", 3, kinds.filter(([, { kind }]) => kind === "stone").map(([id]) => id)],
  ];
  for (const [name, gap, ids] of groups) {
    for (let start = 0; start < ids.length; start += IN_A_ROW) {
      add(`${name}-${start / IN_A_ROW + 1}`, () => {
        for (const [index, id] of ids.slice(start, start + IN_A_ROW).entries()) {
          monsters.set(id, monsterEntry(id, spot(index, gap)));
        }
        players.set("beside", playerEntry(map, "warrior", 30, { x: 0, z: -gap * 0.6, facing: TO_CAMERA }));
        return close(gap * 3.6, gap * 0.55);
      });
    }
  }
  const poses = { hunts: "move", blows: "attack", hits: "hit", fallen: "dead" } as const;
  const fighters = groups[0]![2].map((id) => ({ look: map.monsters[id]!.model }));
  for (const [name, pose] of Object.entries(poses)) {
    for (let start = 0; start < fighters.length; start += 2 * IN_A_ROW) {
      add(`${name}-${start / (2 * IN_A_ROW) + 1}`, () => {
        void view.preview(fighters.slice(start, start + 2 * IN_A_ROW), pose, { x: 0, z: 0 }, { x: 1, z: -6 });
        return { distance: 17, height: 1, behind: 2, beta: 1.25 };
      });
    }
  }
  add("loot", () => {
    loot((index) => spot(index, 1.3));
    return close(6.5);
  });

  // Townsfolk can't be removed again, so they come last.
  add("folk", () => {
    folk((index) => spot(index, 1.8));
    return close(7.5);
  });
  add("room", () => {
    loot((index) => inRow(index, 16, 1.05, -8.5));
    pets((index) => inRow(index, 7, 2, -5));
    for (const [row, cls] of CLASSES.entries()) gear(cls, (index) => inRow(index, 11, 1.9, -2.4 + row * 2.2));
    folk((index) => inRow(index, 10, 2.6, 5));
    riders((index) => inRow(index, 10, 3.2, 9));
    const herds = [
      { ids: groups[0]![2], perRow: 14, gap: 3.1, z: 13.5, deep: 4 },
      { ids: groups[2]![2], perRow: 11, gap: 5.4, z: 29, deep: 0 },
      { ids: groups[1]![2], perRow: 9, gap: 8.5, z: 37, deep: 10 },
    ];
    for (const { ids, perRow, gap, z, deep } of herds) {
      for (const [index, id] of ids.entries()) {
        const row = Math.floor(index / perRow);
        const place = inRow(index % perRow, Math.min(perRow, ids.length - row * perRow), gap, z + row * deep);
        monsters.set(id, monsterEntry(id, place));
      }
    }
    return { distance: 33, height: 0, behind: 7.5, beta: 1.1 };
  });
  return found;
}
