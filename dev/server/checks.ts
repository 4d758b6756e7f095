/**
 * Checks for what comes from outside. A check takes anything and answers a value of its type, or throws `BadPayload`.
 * `record` ties the checks to a type of the protocol, so that a forgotten or misspelt field does not compile.
 */

export class BadPayload extends Error {}

export type Check<T> = (value: unknown) => T;

export function whole(min: number, max: number): Check<number> {
  return (value) => {
    if (!Number.isSafeInteger(value) || (value as number) < min || (value as number) > max) throw new BadPayload();
    return value as number;
  };
}

export function decimal(min: number, max: number): Check<number> {
  return (value) => {
    if (typeof value !== "number" || !(value >= min && value <= max)) throw new BadPayload();
    return value;
  };
}

export function text(maxLength: number): Check<string> {
  return (value) => {
    if (typeof value !== "string" || value.length > maxLength) throw new BadPayload();
    return value;
  };
}

export const flag: Check<boolean> = (value) => {
  if (typeof value !== "boolean") throw new BadPayload();
  return value;
};

export function oneOf<const T>(...words: readonly T[]): Check<T> {
  return (value) => {
    if (!words.includes(value as T)) throw new BadPayload();
    return value as T;
  };
}

export function optional<T>(check: Check<T>): Check<T | undefined> {
  return (value) => (value === undefined ? undefined : check(value));
}

export function list<T>(check: Check<T>, maxLength: number): Check<T[]> {
  return (value) => {
    if (!Array.isArray(value) || value.length > maxLength) throw new BadPayload();
    return value.map(check);
  };
}

/** Checks the named fields and drops all others. */
export function record<T extends object>(fields: { [K in keyof T]-?: Check<T[K]> }): Check<T> {
  const entries = Object.entries(fields) as [string, Check<unknown>][];
  return (value) => {
    if (typeof value !== "object" || value === null || Array.isArray(value)) throw new BadPayload();
    const checked: Record<string, unknown> = {};
    for (const [name, check] of entries) {
      const field = check(Object.hasOwn(value, name) ? (value as Record<string, unknown>)[name] : undefined);
      if (field !== undefined) checked[name] = field;
    }
    return checked as T;
  };
}

/** The first check that accepts the value decides. */
export function either<A, B>(first: Check<A>, second: Check<B>): Check<A | B> {
  return (value) => {
    try {
      return first(value);
    } catch {
      return second(value);
    }
  };
}

/** Both records together. */
export function both<A extends object, B extends object>(first: Check<A>, second: Check<B>): Check<A & B> {
  return (value) => ({ ...first(value), ...second(value) });
}

export const nothing: Check<Record<string, never>> = () => ({});

/** Set when the player has agreed to something. */
export const yes = optional(oneOf(true as const));

/** An id of a catalogue, an item or an entity. */
export const id: Check<string> = text(80);

/** A number that the server gave: a character, a request, a guild, a mail. */
export const number: Check<number> = whole(0, Number.MAX_SAFE_INTEGER);
