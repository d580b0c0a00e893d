/** Parses a stored value. Returns null if there is none. */
export function decodeJSON(text: string | null | undefined): unknown {
  return text ? JSON.parse(text) : null;
}
