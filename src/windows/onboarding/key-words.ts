import { type ActionId, keyBindings } from "#control/input/key-bindings";

/** Writes the keys as they are bound now: "{inventory}" becomes "I". */
export function withKeyNames(text: string): string {
  return text.replace(/\{(\w+)\}/g, (_, action: ActionId) => keyBindings().label(action));
}
