import { type ActionId, keyBindings } from "./key-bindings";

/** Writes the keys as they are bound now: "{inventory}" becomes "I". */
export function withKeyNames(text: string): string {
  return text.replace(/\{(\w+)\}/g, (_, action: ActionId) => keyBindings().label(action));
}

/** For what stays on the screen: written now, and again whenever the player binds other keys. */
export function onKeysChange(write: () => void): void {
  write();
  keyBindings().onChange(write);
}
