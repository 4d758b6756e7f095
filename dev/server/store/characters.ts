import type { CharId, ClassId } from "#shared/protocol/words";
import type { Account } from "./accounts";
import type { Character } from "./character";
import { newCharacter } from "./new-character";

export const CHARACTERS_PER_ACCOUNT = 4;

export class Characters {
  private readonly byId = new Map<CharId, Character>();
  private nextId = 1;

  create(account: Account, name: string, cls: ClassId, flag: string): Character {
    const character = newCharacter(this.nextId++, account, name, cls, flag);
    this.byId.set(character.id, character);
    account.characters.push(character);
    account.current = character;
    return character;
  }

  byNumber(id: CharId): Character | undefined {
    return this.byId.get(id);
  }

  /** Big and small letters count alike, by Turkish rules. */
  byName(name: string): Character | undefined {
    const wanted = name.toLocaleLowerCase("tr");
    for (const character of this.byId.values()) if (character.name.toLocaleLowerCase("tr") === wanted) return character;
    return undefined;
  }

  all(): IterableIterator<Character> {
    return this.byId.values();
  }

  remove(character: Character): void {
    this.byId.delete(character.id);
  }
}
