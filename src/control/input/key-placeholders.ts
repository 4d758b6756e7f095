import { type ActionId, keyBindings } from "./key-bindings";

/** Replaces action names in braces with their current keys: "{inventory}" becomes "I". */
export function withKeyNames(text: string): string {
  return text.replace(/\{(\w+)\}/g, (_, action: ActionId) => keyBindings().label(action));
}

/** Calls `write` now, and again whenever the player changes the keys. For texts that stay on the screen. */
export function onKeysChange(write: () => void): void {
  write();
  keyBindings().onChange(write);
}
