import type { EquipSlot } from "#shared/protocol/words";
import { ITEMS } from "../content/items/catalogue";
import { raiseLevel } from "../simulation/experience";
import { newItem } from "./bag";
import type { Character } from "./character";
import type { World } from "./world";

type Row = [name: string, cls: Character["cls"], level: number, flag: string, gear: number, plus: number];

const ROWS: Row[] = [
  ["Aybüke", "mage", 41, "tr", 40, 7],
  ["Tonyukuk", "warrior", 36, "az", 30, 6],
  ["Çağrı", "assassin", 28, "tr", 20, 5],
  ["Umay", "mage", 17, "kz", 10, 4],
  ["Börteçine", "warrior", 12, "tr", 10, 2],
];
const FAMILIES: Record<Character["cls"], string[]> = {
  warrior: ["sword", "armor", "shield", "helmet", "boots", "ring"],
  assassin: ["dagger", "cloak", "bracer", "hood", "boots", "ring"],
  mage: ["staff", "robe", "bracer", "hood", "boots", "ring"],
};

/** People who are never online: they fill the rankings and the market while few play. */
export class Residents {
  readonly list: Character[] = [];

  constructor({ characters }: World) {
    for (const [name, cls, level, flag, gear, plus] of ROWS) {
      if (characters.byName(name)) continue;
      const character = characters.create(lodging(name), name, cls, flag);
      raiseLevel(character, level);
      character.xp = level * 317; // somewhere on the way to the next level
      for (const family of FAMILIES[cls]) {
        const item = newItem(`${family}_l${gear}`, 1, { plus });
        character.equipped[ITEMS[item.itemId]!.slot as EquipSlot] = item;
      }
      this.list.push(character);
    }
  }
}

/** An account that nobody can sign in to. */
function lodging(username: string): Character["account"] {
  return {
    id: 0,
    username,
    email: null,
    password: { salt: Buffer.alloc(0), hash: Buffer.alloc(0) },
    ban: null,
    deletionDueAt: 0,
    characters: [],
    current: null,
    premium: 0,
    vipUntil: 0,
    vipPoints: 0,
  };
}
