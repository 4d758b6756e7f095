/** Many servers leave out what is empty. This one does, too, so that the client never takes it for granted. */
export function withoutEmpty<T>(value: T): T {
  if (Array.isArray(value)) return value.map(withoutEmpty) as T;
  if (typeof value !== "object" || value === null) return value;
  const filled = Object.entries(value).filter(([, field]) => !isEmpty(field));
  return Object.fromEntries(filled.map(([name, field]) => [name, withoutEmpty(field)])) as T;
}

function isEmpty(field: unknown): boolean {
  return field === null || field === "" || (typeof field === "object" && Object.keys(field).length === 0);
}
