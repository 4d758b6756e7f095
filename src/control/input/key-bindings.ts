/**
 * Which key does what. Each action has up to two keys. They are stored by their position on the keyboard (`code`), so
 * they stay the same when the keyboard layout changes.
 */
import { localStoreOrNull } from "#platform/page/page";
import { keyCodeName } from "./key-names";

export interface KeyAction {
  id: ActionId;
  label: string;
  group: "Hareket" | "Savaş" | "Diğer" | "Pencereler";
  /** The action lasts as long as the key is held. */
  held: boolean;
  /** Key codes, at most two. */
  defaults: readonly string[];
  /** The player can't change its key. */
  fixed: boolean;
}

const ACTIONS = {
  moveForward: held("İleri", "Hareket", "KeyW", "ArrowUp"),
  moveBack: held("Geri", "Hareket", "KeyS", "ArrowDown"),
  moveLeft: held("Sola", "Hareket", "KeyA", "ArrowLeft"),
  moveRight: held("Sağa", "Hareket", "KeyD", "ArrowRight"),
  mount: press("Binek", "Hareket", "KeyZ"),
  autoRun: press("Otomatik koşu (aç / kapat)", "Hareket", "KeyT", "NumLock"),
  attack: held("Saldırı (basılı tut)", "Savaş", "Space"),
  skill1: press("Beceri 1", "Savaş", "Digit1"),
  skill2: press("Beceri 2", "Savaş", "Digit2"),
  skill3: press("Beceri 3", "Savaş", "Digit3"),
  skill4: press("Beceri 4", "Savaş", "Digit4"),
  potionHp: press("Can iksiri", "Savaş", "KeyQ"),
  potionMp: press("Mana iksiri", "Savaş", "KeyF"),
  quick1: press("Hızlı yuva 1", "Savaş", "Digit5"),
  quick2: press("Hızlı yuva 2", "Savaş", "Digit6"),
  quick3: press("Hızlı yuva 3", "Savaş", "Digit7"),
  quick4: press("Hızlı yuva 4", "Savaş", "Digit8"),
  targetNext: press("Sonraki hedef", "Savaş", "Tab"),
  autoHunt: press("Oto Av", "Savaş", "KeyH"),
  interact: press("Al / Konuş", "Diğer", "KeyE"),
  chat: press("Sohbet", "Diğer", "Enter", "NumpadEnter"),
  diagnostics: press("Teşhis paneli", "Diğer", "F9"),
  menu: { ...press("Menü / Kapat", "Diğer", "Escape"), fixed: true },
} satisfies Record<string, Omit<KeyAction, "id">>;

/**
 * Names of all actions. This layer may not import the windows, so their list extends this interface with its names, and
 * adds its keys by `addWindowKeys`.
 */
export interface ActionNames extends Record<keyof typeof ACTIONS, unknown> {}
export type ActionId = keyof ActionNames;

const actions: KeyAction[] = Object.entries(ACTIONS).map(([id, about]) => ({ id: id as ActionId, ...about }));

/** In the order in which the options show them. If two actions have the same key, the first one gets it. */
export const DEFAULT_KEY_BINDINGS: readonly KeyAction[] = actions;

export type KeySlots = readonly [string | null, string | null];
type Bindings = Readonly<Record<ActionId, KeySlots>>;

const NO_KEYS: KeySlots = [null, null];

const RESERVED_KEYS = new Set(["Escape", "MetaLeft", "MetaRight", "ContextMenu", "F5", "F11", "F12"]);
const STORAGE_KEY = "mmo.keys.v1";

export class KeyBindings {
  private current: Bindings;
  private owners: ReadonlyMap<string, ActionId>;
  private readonly listeners = new Set<() => void>();

  constructor(private readonly storage: Storage | null) {
    this.current = storedBindings(storage);
    this.owners = ownersOf(this.current);
  }

  get bindings(): Bindings {
    return this.current;
  }

  /** The action that the key is bound to. */
  action(code: string): ActionId | null {
    return this.owners.get(code) ?? null;
  }

  /** The action's keys, without empty slots. */
  codes(action: ActionId): string[] {
    return this.current[action].filter((code) => code !== null);
  }

  /** Name of the first key, "—" without one. */
  label(action: ActionId): string {
    // A window's action has no entry if the windows' keys were not added, as in previews.
    const [first, second] = this.current[action] ?? NO_KEYS;
    return keyCodeName(first ?? second);
  }

  /** `conflict`: the action that had this key before and has lost it. */
  set(action: ActionId, slot: 0 | 1, code: string): { ok: boolean; conflict: ActionId | null; bindings: Bindings } {
    if (isFixed(action) || !isBindable(code)) return { ok: false, conflict: null, bindings: this.current };
    const conflict = actions.find(({ id }) => id !== action && this.current[id].includes(code))?.id ?? null;
    const next = { ...this.current };
    if (conflict) next[conflict] = without(next[conflict], code);
    const [first, second] = without(next[action], code);
    next[action] = slot === 0 ? [code, second] : [first, code];
    this.apply(next);
    return { ok: true, conflict, bindings: next };
  }

  clear(action: ActionId, slot: 0 | 1): void {
    if (isFixed(action)) return;
    const [first, second] = this.current[action];
    this.apply({ ...this.current, [action]: slot === 0 ? [null, second] : [first, null] });
  }

  reset(): void {
    this.apply(defaultBindings());
  }

  /** Returns a function that removes the listener. */
  onChange(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /** Called when another tab has stored other keys: the next change here would overwrite them. */
  reread(): void {
    this.show(storedBindings(this.storage));
  }

  private apply(next: Bindings): void {
    const defaults = defaultBindings();
    const changed = actions.filter(({ id }) => next[id].some((code, slot) => code !== defaults[id][slot]));
    try {
      this.storage?.setItem(STORAGE_KEY, JSON.stringify(Object.fromEntries(changed.map(({ id }) => [id, next[id]]))));
    } catch {
      // Storage is blocked: the bindings last until the page is closed.
    }
    this.show(next);
  }

  private show(next: Bindings): void {
    this.current = next;
    this.owners = ownersOf(next);
    for (const listener of [...this.listeners]) {
      try {
        listener();
      } catch (error) {
        console.warn("Tuş dinleyicisi hata verdi:", error);
      }
    }
  }
}

let instance: KeyBindings | null = null;

/** The page's only instance. */
export function keyBindings(): KeyBindings {
  if (instance) return instance;
  const bindings = new KeyBindings(localStoreOrNull());
  addEventListener("storage", ({ key }) => key === STORAGE_KEY && bindings.reread());
  instance = bindings;
  return bindings;
}

/** Adds the keys of the windows between those of fighting and those of the menu. Call it before `keyBindings`. */
export function addWindowKeys(windows: Readonly<Record<string, { name: string; key: string }>>): void {
  const added = Object.entries(windows).map(([id, { name, key }]) => ({
    id: id as ActionId,
    ...press(name, "Pencereler", key),
  }));
  const place = actions.findIndex(({ id }) => id === "chat");
  actions.splice(place, 0, ...added);
}

/** Whether the action opens or closes a window. */
export function isWindowAction(action: ActionId | null): boolean {
  return actions.some(({ id, group }) => id === action && group === "Pencereler");
}

function isFixed(action: ActionId): boolean {
  return actions.some(({ id, fixed }) => fixed && id === action);
}

function press(label: string, group: KeyAction["group"], ...defaults: string[]): Omit<KeyAction, "id"> {
  return { label, group, held: false, defaults, fixed: false };
}

function held(label: string, group: KeyAction["group"], ...defaults: string[]): Omit<KeyAction, "id"> {
  return { label, group, held: true, defaults, fixed: false };
}

/** Reserved keys can't be bound: Escape always opens the game menu, and the others belong to the browser. */
export function isBindable(code: unknown): code is string {
  return typeof code === "string" && code !== "" && !RESERVED_KEYS.has(code);
}

function without([first, second]: KeySlots, code: string): KeySlots {
  return [first === code ? null : first, second === code ? null : second];
}

function defaultBindings(): Record<ActionId, KeySlots> {
  const slots = DEFAULT_KEY_BINDINGS.map(({ id, defaults }) => [id, [defaults[0] ?? null, defaults[1] ?? null]]);
  return Object.fromEntries(slots) as Record<ActionId, KeySlots>;
}

function storedBindings(storage: Storage | null): Bindings {
  const bindings = defaultBindings();
  try {
    const stored: unknown = JSON.parse(storage?.getItem(STORAGE_KEY) ?? "null");
    if (typeof stored !== "object" || stored === null) return bindings;
    for (const { id, fixed } of DEFAULT_KEY_BINDINGS) {
      const slots: unknown = Object.hasOwn(stored, id) ? (stored as Record<string, unknown>)[id] : null;
      if (fixed || !Array.isArray(slots)) continue;
      bindings[id] = [isBindable(slots[0]) ? slots[0] : null, isBindable(slots[1]) ? slots[1] : null];
    }
  } catch {
    return defaultBindings();
  }
  return bindings;
}

function ownersOf(bindings: Bindings): ReadonlyMap<string, ActionId> {
  const owners = new Map<string, ActionId>();
  for (const { id } of actions) {
    for (const code of bindings[id]) {
      if (code !== null && !owners.has(code)) owners.set(code, id);
    }
  }
  return owners;
}
